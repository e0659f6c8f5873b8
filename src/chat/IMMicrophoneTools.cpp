/*
 * Records one voice message at a time and turns sound into bytes that can be sent, and back. A
 * recording is started into the static clip that all callers share; ending it cuts the clip to
 * what was really recorded, packs it and stops the microphone. The table offers the same steps to
 * scripts, and SetData makes a clip of bytes that were received.
 */
#include "chat/IMMicrophoneTools.h"

#include "base/Log.h"
#include "chat/IMManager.h"
#include "core/PlainMembers.h"
#include "engine/sound/Microphone.h"

namespace game {

// Scripts may also hear of something between two frames.
static Microphone& GetMicrophone() { return IMManager::GetInstance()->GetWorld().Get<Microphone>(); }

const ClassInfo IMMicrophoneTools::s_Class{
    "IMMicrophoneTools",
    nullptr,
    {
        Function(
            "TryStartRecording", +[] { return TryStartRecording(GetMicrophone()); }),
        Function(
            "EndRecording",
            +[] {
                const Recording recording = EndRecording(GetMicrophone());
                const bool isSound = !recording.m_Data.empty();
                return std::tuple(isSound ? std::optional(recording.m_Data) : std::nullopt,
                                  recording.m_Seconds, isSound ? clip : nullptr);
            }),
        Function(
            "GetRealAudioClip",
            +[](Shared<AudioClip> whole) {
                // Here whole is the caller's own handle, so the cut leaves the shared clip alone,
                // and the shorter sound has to be handed back as the second result.
                const std::string data = GetRealAudioClip(GetMicrophone(), whole);
                return std::tuple(data, whole);
            }),
        Property(
            "maxRecordTime", +[] { return maxRecordTime; }),
        Property(
            "samplingRate", +[] { return samplingRate; }),
        Property(
            "clip", +[] { return clip; }),
        Function("SetData", &IMMicrophoneTools::SetData),
        Function("bytesToFloat", &IMMicrophoneTools::bytesToFloat),
    }};

// It outlives whoever records, and goes with the program.
Shared<AudioClip>& IMMicrophoneTools::clip = *new Shared<AudioClip>;

bool IMMicrophoneTools::TryStartRecording(Microphone& microphone) {
    microphone.Stop();
    // Emptied before the attempt, so that a failed start returns false and not the former
    // recording.
    clip = nullptr;
    LogErrors("the microphone", [&] { clip = microphone.Start(maxRecordTime, samplingRate); });
    return clip;
}

IMMicrophoneTools::Recording IMMicrophoneTools::EndRecording(Microphone& microphone) {
    if (!clip) return {};
    // Only a microphone that still runs is tested; one that has stopped by itself keeps its clip
    // whatever position it reports.
    const bool isTooShort = microphone.IsRecording() && microphone.GetPosition() < samplingRate;
    if (isTooShort) clip = nullptr;
    Recording recording;
    // This reads the microphone's position, so it has to come before Stop.
    if (clip) recording.m_Data = GetRealAudioClip(microphone, clip);
    // Whole seconds, rounded down: 20,000 samples at 8,000 a second give 2.
    if (clip) recording.m_Seconds = clip->GetSampleCount() / samplingRate;
    microphone.Stop();
    return recording;
}

std::string IMMicrophoneTools::GetRealAudioClip(const Microphone& microphone, Shared<AudioClip>& clip) {
    std::vector<float> samples = clip->GetSamples();
    const size_t channels = static_cast<size_t>(clip->GetChannels());
    const size_t position = static_cast<size_t>(microphone.GetPosition()) * channels;
    // At 0 or past the end the whole sound stays; else 12,000 steps of two channels keep 24,000
    // floats.
    if (position > 0 && position < samples.size()) samples.resize(position);
    clip = AudioClip::FromSamples(clip->GetName(), samples, clip->GetChannels(), clip->GetRate());
    return VoiceData::Pack(samples);
}

Shared<AudioClip> IMMicrophoneTools::SetData(std::string_view bytes, const std::string& name) {
    const auto samples = VoiceData::Unpack(bytes);
    return samples ? AudioClip::FromSamples(name, *samples, 1, samplingRate) : nullptr;
}

float IMMicrophoneTools::bytesToFloat(uint8_t firstByte, uint8_t secondByte) {
    // The cast to int16_t brings back the sign: 0x00 and 0xC0 give -16384, thus -0.5.
    return static_cast<float>(static_cast<int16_t>(firstByte | secondByte << 8)) / 32768;
}

}  // namespace game
