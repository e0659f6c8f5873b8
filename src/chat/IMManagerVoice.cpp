// The voice messages of IMManager.

#include <algorithm>
#include <ctime>

#include "chat/IMManager.h"
#include "chat/IMMicrophoneTools.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/sound/SoundExtension.h"
#include "engine/sound/Microphone.h"

namespace game {

// Each voice has a second of its own.
static std::string NameOfFile(const std::string& userId) {
    static time_t last = 0;
    // At least one more than last time: two calls in second 100 give 100 and 101. The names also
    // keep growing when the system clock is set back.
    last = std::max(std::time(nullptr), last + 1);
    tm local;
    localtime_r(&last, &local);
    // Fourteen digits and the closing zero need 15 bytes.
    char text[16];
    std::strftime(text, sizeof text, "%Y%m%d%H%M%S", &local);
    return std::string(text) + "_" + userId;
}

void IMManager::GetMicrophoneStatus() {
    OnGetMicrophoneStatusEvent(!GetWorld().Get<Microphone>().GetNames().empty());
}

bool IMManager::SendAudioMessage(const std::string& szRequestID) {
    MessageData message;
    message.RequestId = szRequestID;
    message.FilePath = NameOfFile(m_UserId);
    // Checked before the microphone starts and before m_RecordingId changes, so a repeated id does
    // not disturb the recording under way.
    if (!m_Recordings.emplace(szRequestID, message).second)
        throw std::invalid_argument("the request '" + szRequestID + "' has recorded already");
    m_RecordingId = szRequestID;
    return IMMicrophoneTools::TryStartRecording(GetWorld().Get<Microphone>());
}

void IMManager::CancleAudioMessage() {
    GetWorld().Get<Microphone>().Stop();
    IMMicrophoneTools::clip = nullptr;
}

// The microphone is stopped first, whichever id is given. Only the id of the last recording goes
// on to the upload.
void IMManager::StopAudioMessage(const std::string& szRequestID) {
    const IMMicrophoneTools::Recording recording =
        IMMicrophoneTools::EndRecording(GetWorld().Get<Microphone>());
    if (recording.m_Data.empty() || szRequestID != m_RecordingId) return;
    MessageData& message = m_Recordings.at(szRequestID);
    if (message.AudioSize > 0) return;  // it has been sent
    const Shared<AudioClip>& clip = IMMicrophoneTools::clip;
    message.Duration = recording.m_Seconds;
    message.AudioSize = static_cast<int32_t>(recording.m_Data.size());
    // Kept under the file's name, so the user's own voice plays without a download.
    m_Clips[message.FilePath] =
        AudioClip::FromSamples(message.FilePath, clip->GetSamples(), clip->GetChannels(), clip->GetRate());
    // Has to stand before the upload, because OnAudioSent looks here and reports nothing if the
    // entry is missing.
    m_SentAudios[message.FilePath] = message;
    m_Files.Upload(szRequestID, message.FilePath, recording.m_Data, On(&IMManager::OnAudioSent, this));
}

void IMManager::OnAudioSent(const std::string& fileName, const std::string& error) {
    const auto sent = m_SentAudios.extract(fileName);
    if (sent)
        OnSendAudioMessageStatusEvent(sent.mapped().RequestId, error.empty(), fileName, error,
                                      sent.mapped().Duration);
}

// Gives the clip if it is here already; otherwise the result is empty and OnDownloadEvent tells
// later. Only the first request for a name starts a download, and later ones join its set and are
// told together.
Shared<AudioClip> IMManager::DownloadAudioFile(const std::string& szRequestID, const std::string& fileName) {
    if (const Shared<AudioClip> clip = FindClip(fileName)) return clip;
    if (!m_Downloads.contains(fileName))
        m_Files.Download(szRequestID, fileName, On(&IMManager::OnAudioReceived, this));
    m_Downloads[fileName].insert(szRequestID);
    return {};
}

void IMManager::OnAudioReceived(const std::string& fileName, const std::string& error,
                                const std::string& data) {
    // Taken out before the callbacks, so that a script may ask for the file again from within one
    // after an error.
    const auto download = m_Downloads.extract(fileName);
    if (!download) return;
    // Stored before the scripts are told, so that StartPlayAudio already works inside the
    // callback.
    if (error.empty()) m_AudioData[fileName] = data;
    for (const std::string& request : download.mapped()) OnDownloadEvent(request, error.empty(), fileName);
}

bool IMManager::HasAudioResource(const std::string& fileName) const {
    return !fileName.empty() && (m_Clips.contains(fileName) || m_AudioData.contains(fileName));
}

// Data is unpacked when it is first wanted.
Shared<AudioClip> IMManager::FindClip(const std::string& fileName) {
    // The raw data leaves the map whether or not it can be unpacked. If no clip comes of it, the
    // next DownloadAudioFile asks the server again.
    if (const auto data = m_AudioData.extract(fileName))
        if (const Shared<AudioClip> made = IMMicrophoneTools::SetData(data.mapped(), fileName))
            m_Clips[fileName] = made;
    const auto clip = m_Clips.find(fileName);
    return clip == m_Clips.end() ? nullptr : clip->second;
}

bool IMManager::StartPlayAudio(const std::string& fileName) {
    const Shared<AudioClip> clip = FindClip(fileName);
    if (!clip) return false;
    // One source is made at the first playback and used again for later ones, so a new voice
    // replaces the one that is playing.
    if (!m_Source) m_Source = &GetObject().Add<AudioSource>();
    m_Source->SetClip(clip);
    if (GameEntry::Sound) m_Source->SetVolume(SoundExtension::GetVolume(*GameEntry::Sound, "Sound"));
    m_Source->Play();
    // Without this, the end of the replaced voice would still be told, in the middle of the new
    // one.
    m_Playing.Stop();
    m_Playing = StartRoutine(TellOfEnd(clip->GetLength(), fileName));
    return true;
}

// The name is taken by value, because the routine outlives the call that started it and a
// reference would dangle after the wait.
Routine IMManager::TellOfEnd(float seconds, std::string fileName) {
    co_await Seconds(seconds);
    OnPlayCompletionEvent(fileName);
}

void IMManager::StopPlayAudio() {
    if (m_Source) m_Source->SetClip(nullptr);
}

void IMManager::SendUploadFileDate(const std::string& fileId) {
    // Goes out on BGEvent and not on the chat's own bus. It does not touch m_Files.
    BGEvent.SendEvent(EVENT_SYS_UPLOAD_FILE_DATA, fileId);
}

}  // namespace game
