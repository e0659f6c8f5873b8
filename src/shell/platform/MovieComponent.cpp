/*
 * Plays one video at a time on a player that sits in a child object. PlayOnTexture closes the
 * former video, hands the player's texture to a widget and opens what Find comes up with: shipped
 * content first, then a downloaded file. The current name is set only for a video that was found
 * and is cleared by Close, so it tells the other calls whether there is one.
 */
#include "shell/platform/MovieComponent.h"

#include "base/Files.h"
#include "common/GameEvent.h"
#include "widget/Sprite.h"

namespace game {

const ClassOf<MovieComponent, Module> MovieComponent::s_Class{
    "MovieComponent",
    Method("PlayOnTexture", &MovieComponent::PlayOnTexture),
    Method("Play", &MovieComponent::Play),
    Method("Pause", &MovieComponent::Pause),
    Method("Close", &MovieComponent::Close),
    Method("Rewind", &MovieComponent::Rewind),
    Method("Seek", &MovieComponent::Seek),
    Method("PlayToAppointTimeAndPause", &MovieComponent::PlayToAppointTimeAndPause),
    Method("SetVolume", &MovieComponent::SetVolume),
    Property("Mute", &MovieComponent::IsMute, &MovieComponent::SetMute),
    Property("MovieDuration", &MovieComponent::GetMovieDuration),
    Method("GetCurPlayTime", &MovieComponent::GetCurPlayTime),
    Method("GetCurRemaindTime", &MovieComponent::GetCurRemaindTime),
    Property("MediaPlayer", &MovieComponent::GetMediaPlayer),
};

void MovieComponent::OnCreated() {
    // The player must exist before any script call, as the methods use it without a test.
    m_MediaPlayer = &GetObject().AddChild("Movie").Add<VideoPlayer>();
    m_MediaPlayer->m_Started = On(&MovieComponent::OnStarted, this);
}

void MovieComponent::OnStarted() { BGEvent.SendEvent(EVENT_UI_MOVIESTARTPLAY); }

void MovieComponent::PlayOnTexture(const std::string& video, TextureView& widget) {
    Close();
    widget.SetTexture(m_MediaPlayer->GetTexture());
    const Shared<Video> found = Find(video);
    if (found) m_curPlayName = found->GetName();
    // Reached without a video too; the name is then still empty from Close.
    m_MediaPlayer->Open(found, true);
}

Shared<Video> MovieComponent::Find(const std::string& video) {
    Assets& assets = GetWorld().GetAssets();
    // Shipped content that fails to load falls through to the downloaded file.
    if (assets.GetContent().Has(video))
        if (const Shared<Video> shipped = assets.Load<Video>(video)) return shipped;
    Shared<Video> downloaded;
    // A missing or unreadable file is logged, and the caller gets an empty pointer.
    LogErrors("the video " + video, [&] {
        const std::filesystem::path file = FileBelow(PersistentFolder() / "Config", video);
        downloaded = Video::FromFile(file.string(), ReadFile(file));
    });
    return downloaded;
}

void MovieComponent::Close() {
    m_curPlayName.clear();
    m_MediaPlayer->Close();
}

void MovieComponent::PlayToAppointTimeAndPause(int32_t position) {
    // Without a current video there is nothing to seek in.
    if (m_curPlayName.empty()) return;
    Pause();
    Seek(position);
}

}  // namespace game
