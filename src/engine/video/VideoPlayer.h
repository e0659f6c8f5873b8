#pragma once

#include <memory>

#include "core/Callback.h"
#include "engine/Component.h"
#include "engine/Texture.h"
#include "engine/sound/AudioSource.h"
#include "engine/video/Video.h"

namespace game {

class VideoPictures;

// Plays a video onto a texture, in real time, and its sound through an AudioSource on the same object. The
// last picture stays when the video has ended or is closed, until another one is opened.
class VideoPlayer final : public Component {
public:
    static const ClassOf<VideoPlayer, Component> s_Class;
    VideoPlayer();
    ~VideoPlayer() override;

    void Open(const Shared<Video>& video, bool playsAtOnce);
    void Close();
    bool IsOpen() const { return m_Video; }

    void Play();  // from the beginning when it has ended
    void Pause();
    bool IsPlaying() const { return m_IsPlaying; }
    float GetPosition() const { return static_cast<float>(m_Position); }  // seconds
    void SetPosition(float seconds);  // its picture shows in the next frame, also when it does not play
    float GetLength() const { return m_Video ? m_Video->GetLength() : 0; }

    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);
    bool IsMuted() const { return m_Muted; }
    void SetMuted(bool muted);

    Ptr<Texture> GetTexture() const { return m_Texture.Get(); }

    Callback<> m_Started;  // once for each time it begins, with the first picture

private:
    void OnUpdate() override;
    void OnDisabled() override { Pause(); }

    Shared<Video> m_Video;
    std::unique_ptr<VideoPictures> m_Pictures;
    Shared<Texture> m_Texture = new Texture;
    Ref<AudioSource> m_Speaker;  // while a video is open
    float m_Volume = 1;
    bool m_Muted = false;
    bool m_IsPlaying = false, m_HasStarted = false;
    double m_Position = 0;
};

}  // namespace game
