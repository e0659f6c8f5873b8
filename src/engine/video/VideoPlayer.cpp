#include "engine/video/VideoPlayer.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/video/VideoPictures.h"

namespace game {

const ClassOf<VideoPlayer, Component> VideoPlayer::s_Class{
    "VideoPlayer",
    Method("Open", &VideoPlayer::Open),
    Method("Close", &VideoPlayer::Close),
    Property("IsOpen", &VideoPlayer::IsOpen),
    Method("Play", &VideoPlayer::Play),
    Method("Pause", &VideoPlayer::Pause),
    Property("IsPlaying", &VideoPlayer::IsPlaying),
    Property("Position", &VideoPlayer::GetPosition, &VideoPlayer::SetPosition),
    Property("Length", &VideoPlayer::GetLength),
    Property("Volume", &VideoPlayer::GetVolume, &VideoPlayer::SetVolume),
    Property("Muted", &VideoPlayer::IsMuted, &VideoPlayer::SetMuted),
    Property("Texture", &VideoPlayer::GetTexture),
};

VideoPlayer::VideoPlayer() { m_Texture->m_Wrap = Texture::Wrap::Clamp; }
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Open(const Shared<Video>& video, bool playsAtOnce) {
    Close();
    m_Texture->m_Width = m_Texture->m_Height = 0;
    m_Texture->m_Pixels.clear();
    if (!video) return;
    m_Pictures = std::make_unique<VideoPictures>(video->GetBytes());
    m_Video = video;
    m_Speaker = &GetObject().GetOrAdd<AudioSource>();
    m_Speaker->SetClip(video->GetSound());
    m_Speaker->SetVolume(m_Volume);
    m_Speaker->SetMuted(m_Muted);
    if (playsAtOnce) Play();
}

void VideoPlayer::Close() {
    if (!m_Video) return;
    if (m_Speaker) m_Speaker->SetClip(nullptr);
    m_Speaker = nullptr;
    m_Pictures.reset();
    m_Video = nullptr;
    m_IsPlaying = m_HasStarted = false;
    m_Position = 0;
}

void VideoPlayer::Play() {
    if (!m_Video || m_IsPlaying || !IsRunning()) return;
    if (m_Position >= GetLength()) m_Position = 0;
    m_IsPlaying = true;
    if (!m_Speaker) return;
    m_Speaker->SetPosition(GetPosition());
    m_Speaker->Play();
}

void VideoPlayer::Pause() {
    if (!m_IsPlaying) return;
    m_IsPlaying = false;
    if (m_Speaker) m_Speaker->Pause();
}

void VideoPlayer::SetVolume(float volume) {
    m_Volume = volume;
    if (m_Speaker) m_Speaker->SetVolume(volume);
}

void VideoPlayer::SetMuted(bool muted) {
    m_Muted = muted;
    if (m_Speaker) m_Speaker->SetMuted(muted);
}

void VideoPlayer::SetPosition(float seconds) {
    m_Position = seconds > 0 ? std::min(seconds, GetLength()) : 0;
    if (!m_Speaker) return;
    m_Speaker->SetPosition(GetPosition());
    if (m_IsPlaying && !m_Speaker->IsPlaying()) m_Speaker->Play();  // it had ended before the pictures
}

void VideoPlayer::OnUpdate() {
    if (!m_Video) return;
    // The sound leads while there is any.
    const AudioSource* speaker = m_Speaker;
    if (m_IsPlaying && speaker && speaker->IsPlaying()) m_Position = speaker->GetPosition();
    else if (m_IsPlaying && m_HasStarted) m_Position += GetWorld().GetClock().m_UnscaledFrameTime;
    m_Pictures->Show(m_Position, *m_Texture);

    const bool begins = m_IsPlaying && !m_HasStarted;
    if (begins) m_HasStarted = true;
    if (m_Position >= GetLength()) {
        m_Position = GetLength();
        m_IsPlaying = m_HasStarted = false;
    }
    if (begins) m_Started();
}

}  // namespace game
