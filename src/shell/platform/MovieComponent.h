#pragma once

#include "engine/video/VideoPlayer.h"
#include "framework/Module.h"

namespace game {

class TextureView;

// Shows one video at a time. EVENT_UI_MOVIESTARTPLAY tells when it begins. All times are milliseconds.
class MovieComponent final : public Module {
public:
    static const ClassOf<MovieComponent, Module> s_Class;

    // From the game's content, or else from what it has downloaded. One that cannot be shown is logged.
    void PlayOnTexture(const std::string& video, TextureView& widget);
    void Play() { m_MediaPlayer->Play(); }
    void Pause() { m_MediaPlayer->Pause(); }
    void Close();
    void Rewind() { Seek(0); }
    void Seek(int32_t position) { m_MediaPlayer->SetPosition(static_cast<float>(position) / 1000); }
    void PlayToAppointTimeAndPause(int32_t position);  // its picture stays

    void SetVolume(float volume) { m_MediaPlayer->SetVolume(volume); }
    bool IsMute() const { return m_MediaPlayer && m_MediaPlayer->IsMuted(); }
    void SetMute(bool mute) {
        if (m_MediaPlayer) m_MediaPlayer->SetMuted(mute);
    }

    int32_t GetMovieDuration() const { return ToMilliseconds(m_MediaPlayer->GetLength()); }
    int32_t GetCurPlayTime() const { return ToMilliseconds(m_MediaPlayer->GetPosition()); }
    int32_t GetCurRemaindTime() const { return GetMovieDuration() - GetCurPlayTime(); }
    Ptr<VideoPlayer> GetMediaPlayer() const { return m_MediaPlayer.Get(); }

private:
    void OnCreated() override;
    void OnStarted();
    Shared<Video> Find(const std::string& video);
    static int32_t ToMilliseconds(float seconds) { return Truncate(seconds * 1000); }

    Ref<VideoPlayer> m_MediaPlayer;  // on an object of its own
    std::string m_curPlayName;       // empty when none is open
};

}  // namespace game
