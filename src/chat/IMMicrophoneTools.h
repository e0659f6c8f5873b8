#pragma once

#include "chat/VoiceData.h"
#include "core/Class.h"
#include "engine/sound/AudioClip.h"

namespace game {

class Microphone;

// The default microphone and the sounds of voice messages; scripts may use them, too.
struct IMMicrophoneTools {
    static const ClassInfo s_Class;

    static constexpr int32_t maxRecordTime = VoiceData::kLongestSeconds;
    static constexpr int32_t samplingRate = VoiceData::kRate;
    static Shared<AudioClip>& clip;  // that is recorded; cut to its true length when it has ended

    static bool TryStartRecording(Microphone& microphone);
    struct Recording {
        std::string m_Data;  // as it travels; empty for less than a second
        int32_t m_Seconds = 0;
    };
    static Recording EndRecording(Microphone& microphone);
    // Cuts what is being recorded, and gives its data.
    static std::string GetRealAudioClip(const Microphone& microphone, Shared<AudioClip>& clip);
    static Shared<AudioClip> SetData(std::string_view bytes, const std::string& name);  // none of other data
    static float bytesToFloat(uint8_t firstByte, uint8_t secondByte);                   // the low one first
};

}  // namespace game
