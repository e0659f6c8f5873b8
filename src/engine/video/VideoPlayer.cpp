#include "engine/video/VideoPlayer.h"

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

AudioSource& VideoPlayer::GetSpeaker() const { return GetObject().GetOrAdd<AudioSource>(); }

void VideoPlayer::Open(const Shared<Video>& video, bool playsAtOnce) {
    Close();
    if (!video) return;
    m_Pictures = std::make_unique<VideoPictures>(video->GetBytes());
    m_Video = video;
    GetSpeaker().SetClip(video->GetSound());
    if (playsAtOnce) Play();
}

void VideoPlayer::Close() {
    if (!m_Video) return;
    GetSpeaker().SetClip(nullptr);
    m_Pictures.reset();
    m_Video = nullptr;
    m_IsPlaying = m_HasStarted = false;
    m_Position = 0;
}

void VideoPlayer::Play() {
    if (!m_Video || m_IsPlaying || !IsRunning()) return;
    if (m_Position >= GetLength()) m_Position = 0;
    m_IsPlaying = true;
    GetSpeaker().SetPosition(GetPosition());
    GetSpeaker().Play();
}

void VideoPlayer::Pause() {
    if (!m_IsPlaying) return;
    m_IsPlaying = false;
    GetSpeaker().Pause();
}

void VideoPlayer::SetPosition(float seconds) {
    m_Position = Clamp(seconds, 0, GetLength());
    if (m_Video) GetSpeaker().SetPosition(GetPosition());
}

void VideoPlayer::OnUpdate() {
    if (!m_Video) return;
    // The sound leads while there is any.
    const AudioSource& speaker = GetSpeaker();
    if (m_IsPlaying && speaker.IsPlaying()) m_Position = speaker.GetPosition();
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
