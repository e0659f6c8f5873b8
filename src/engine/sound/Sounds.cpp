#include "engine/sound/Sounds.h"

#include <algorithm>
#include <cmath>

#include "engine/sound/AudioListener.h"

namespace game {
namespace {

// A view may be behind by this much: it still hears a sound's beginning, and its end.
constexpr float kLate = 0.25f;

constexpr float kSpeedOfSound = 340;
constexpr float kFastest = 100;  // units a second; who is faster has been put elsewhere

Vec3 MoveInSecond(Vec3 from, Vec3 to, float seconds) {
    const Vec3 move = seconds > 0 ? (to - from) * (1 / seconds) : Vec3{};
    return Length(move) < kFastest ? move : Vec3{};
}

// Equally loud wherever it stands; in the middle each side has 1.
void Pan(float volume, float pan, float& left, float& right) {
    const float angle = (pan + 1) * 0.785398163f;
    left = volume * 1.41421356f * std::cos(angle);
    right = volume * 1.41421356f * std::sin(angle);
}

}  // namespace

void Sounds::Run(Phase) {
    const float seconds = GetWorld().GetClock().m_UnscaledFrameTime;
    FindEars(seconds);
    std::erase_if(m_Playing, [](const Ref<AudioSource>& source) { return !source || !source->IsPlaying(); });
    for (Ending& ending : m_Endings) ending.m_Time += seconds;
    std::erase_if(m_Endings, [](const Ending& ending) { return ending.m_Time > kLate; });

    m_Heard.clear();
    for (const Ref<AudioSource>& playing : m_Playing) m_Heard.push_back(Listen(*playing, seconds));
    SilenceEchoes();
    for (const Heard& heard : m_Heard) Advance(*heard.m_Source, heard.m_Voice, seconds);
    Choose();
}

// Equal sounds that begin together add up until they are distorted: only the loudest is heard, as long as it
// is.
void Sounds::SilenceEchoes() {
    constexpr double kTogether = 0.04;  // seconds
    std::ranges::stable_sort(m_Heard, std::greater(), &Heard::m_Loudness);
    for (auto heard = m_Heard.begin(); heard != m_Heard.end(); ++heard) {
        const AudioSource& source = *heard->m_Source;
        const auto isSame = [&](const Heard& louder) {
            const AudioSource& other = *louder.m_Source;
            return louder.m_Loudness > 0 && other.m_Clip == source.m_Clip &&
                   std::abs(other.m_RunStart - source.m_RunStart) < kTogether &&
                   std::abs(other.m_RunTime - source.m_RunTime) < kTogether;
        };
        if (source.m_Looping || std::none_of(m_Heard.begin(), heard, isSame)) continue;
        heard->m_Loudness = 0;
        Voice& voice = heard->m_Voice;
        voice.m_Left = voice.m_Right = voice.m_MiddleLeft = voice.m_MiddleRight = 0;
    }
}

void Sounds::FindEars(float seconds) {
    AudioListener* listener = m_Listener;
    if (!listener || !listener->IsRunning()) {
        const std::vector<AudioListener*> all = GetWorld().All<AudioListener>();
        m_Listener = listener = all.empty() ? nullptr : all.front();
        if (listener) m_Ears = listener->GetObject().GetPosition();
    }
    if (!listener) return;
    const Vec3 place = listener->GetObject().GetPosition();
    m_EarsMove = MoveInSecond(m_Ears, place, seconds);
    m_Ears = place;
}

Sounds::Heard Sounds::Listen(AudioSource& source, float seconds) const {
    Voice voice;
    voice.m_Run = source.m_Run;
    voice.m_Data = source.m_Clip->GetData();
    voice.m_Start = source.m_RunTime < kLate ? source.m_RunStart : source.m_Position;
    voice.m_Speed = source.m_Pitch;
    voice.m_Looping = source.m_Looping;

    const float volume =
        source.m_Muted ? 0 : source.m_Volume * (source.m_Bus ? source.m_Bus->GetWholeVolume() : 1);
    const float blend = source.m_SpatialBlend;
    Pan(volume * (1 - blend), source.m_Pan, voice.m_Left, voice.m_Right);

    float near = 1, side = 0;
    const Vec3 place = source.GetObject().GetPosition();
    if (const AudioListener* listener = m_Listener; listener && blend > 0) {
        const Vec3 way = place - m_Ears;
        const float distance = Length(way), left = 1 - distance / source.m_MaxDistance;
        near = distance < source.m_MaxDistance ? left * left : 0;
        if (near > 0) {
            // No sound in the world reaches only one ear, and what is close comes from all around.
            side = Dot(way, listener->GetObject().GetRight()) / std::max(distance, 1.0f) * 0.8f;
            const Vec3 move = MoveInSecond(source.m_Place, place, seconds);
            const float approach = Dot(m_EarsMove - move, Normalized(way)) * source.m_DopplerLevel * blend;
            voice.m_Speed *= Clamp(1 + approach / kSpeedOfSound, 0.5f, 2);
        }
    }
    source.m_Place = place;
    Pan(volume * blend * near, side, voice.m_MiddleLeft, voice.m_MiddleRight);
    return {&source, std::move(voice), source.m_Priority, volume * (1 - blend + blend * near)};
}

void Sounds::Advance(AudioSource& source, const Voice& voice, float seconds) {
    const double length = source.m_Clip->GetLength();
    source.m_RunTime += seconds;
    source.m_Position += static_cast<double>(seconds) * voice.m_Speed;
    if (source.m_Position < length - 1e-6) return;
    if (source.m_Looping && length > 0) {
        source.m_Position = std::fmod(source.m_Position, length);
    } else {
        source.Stop();
        if (m_Endings.size() < kMostVoices) m_Endings.push_back({voice, 0});
    }
}

void Sounds::Choose() {
    std::ranges::stable_sort(m_Heard, [](const Heard& a, const Heard& b) {
        return a.m_Priority != b.m_Priority ? a.m_Priority < b.m_Priority : a.m_Loudness > b.m_Loudness;
    });
    if (m_Heard.size() > kMostVoices) m_Heard.resize(kMostVoices);
    m_Voices.clear();
    for (Heard& heard : m_Heard) m_Voices.push_back(std::move(heard.m_Voice));
    for (const Ending& ending : m_Endings) m_Voices.push_back(ending.m_Voice);
}

}  // namespace game
