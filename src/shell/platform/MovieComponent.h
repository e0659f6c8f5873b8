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
    void Play() { GetMediaPlayer().Play(); }
    void Pause() { GetMediaPlayer().Pause(); }
    void Close();
    void Rewind() { Seek(0); }
    void Seek(int32_t position) { GetMediaPlayer().SetPosition(static_cast<float>(position) / 1000); }
    void PlayToAppointTimeAndPause(int32_t position);  // its picture stays

    void SetVolume(float volume) { GetMediaPlayer().SetVolume(volume); }
    bool IsMute() const { return GetMediaPlayer().IsMuted(); }
    void SetMute(bool mute) { GetMediaPlayer().SetMuted(mute); }

    int32_t GetMovieDuration() const { return ToMilliseconds(GetMediaPlayer().GetLength()); }
    int32_t GetCurPlayTime() const { return ToMilliseconds(GetMediaPlayer().GetPosition()); }
    int32_t GetCurRemaindTime() const { return GetMovieDuration() - GetCurPlayTime(); }
    VideoPlayer& GetMediaPlayer() const;

private:
    void OnCreated() override;
    void OnStarted();
    Shared<Video> Find(const std::string& video);
    static int32_t ToMilliseconds(float seconds) { return static_cast<int32_t>(seconds * 1000); }

    std::string m_curPlayName;  // empty when none is open
};

}  // namespace game
