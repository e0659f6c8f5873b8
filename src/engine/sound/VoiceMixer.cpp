#include "engine/sound/VoiceMixer.h"

#include <algorithm>
#include <cmath>

namespace game {
namespace {

constexpr size_t kBlock = 256;
constexpr float kFadeIn = 0.03f;    // seconds; music begins inside its own tail
constexpr float kFadeOut = 0.005f;  // just no click

// A curve through four samples, at a place between the second and the third.
float Between(float a, float b, float c, float d, float part) {
    const float slope = (c - a) / 2;
    const float rest = c - b - slope;
    const float bend = (d - b) / 2 - slope - rest * 2;
    return b + part * (slope + part * (rest - bend + part * bend));
}

// Loud moments bend instead of breaking.
float SoftClip(float x) {
    constexpr float kKnee = 0.7f, kRest = 0.28f;
    const float size = std::abs(x);
    return size < kKnee ? x : std::copysign(kKnee + kRest * std::tanh((size - kKnee) / kRest), x);
}

}  // namespace

void VoiceMixer::Render(std::span<const Voice> voices, std::span<float> stereo) {
    Match(voices);
    std::ranges::fill(stereo, 0.0f);
    for (Playing& playing : m_Playing)
        for (size_t at = 0; at < stereo.size() && !playing.m_Ended; at += kBlock * 2)
            Add(playing, stereo.subspan(at, std::min(kBlock * 2, stereo.size() - at)));
    for (float& x : stereo) x = SoftClip(x);
    std::erase_if(m_Playing, [](const Playing& playing) { return playing.m_Ended && !playing.m_Listed; });
}

void VoiceMixer::Match(std::span<const Voice> voices) {
    for (Playing& playing : m_Playing) playing.m_Listed = false;
    for (const Voice& voice : voices) {
        const auto known =
            std::ranges::find(m_Playing, voice.m_Run, [](const Playing& p) { return p.m_Voice.m_Run; });
        if (known != m_Playing.end()) {
            known->m_Voice = voice;
            known->m_Listed = true;
            known->m_FadeStep = std::abs(known->m_FadeStep);  // back before it was gone
            continue;
        }
        Playing& fresh = m_Playing.emplace_back();
        fresh.m_Voice = voice;
        fresh.m_At = voice.m_Start * voice.m_Data->GetRate();
        fresh.m_Gains = {voice.m_Left, voice.m_Right, voice.m_MiddleLeft, voice.m_MiddleRight};
        if (voice.m_Looping || voice.m_Start > 0) {
            fresh.m_Fade = 0;
            fresh.m_FadeStep = 1 / (kFadeIn * kRate);
        }
    }
    for (Playing& playing : m_Playing)
        if (!playing.m_Listed) playing.m_FadeStep = -1 / (kFadeOut * kRate);
}

void VoiceMixer::Add(Playing& playing, std::span<float> stereo) {
    const Voice& voice = playing.m_Voice;
    const SampleData& data = *voice.m_Data;
    const auto length = static_cast<int64_t>(data.GetLength());
    const double step = static_cast<double>(voice.m_Speed) * data.GetRate() / kRate;
    const size_t frames = stereo.size() / 2;
    const int16_t* samples =
        data.Get(static_cast<size_t>(playing.m_At + static_cast<double>(frames) * step) + 3);
    const int64_t channels = data.GetChannels();
    const auto sample = [&](int64_t at, int64_t channel) {
        if (at < 0 && playing.m_WentRound) at += length;
        if (at >= length && voice.m_Looping) at %= length;
        return at < 0 || at >= length ? 0.0f : SampleData::ToFloat(samples[at * channels + channel]);
    };

    Gains& gains = playing.m_Gains;
    const float part = 1 / static_cast<float>(frames);
    const Gains grow{(voice.m_Left - gains.m_Left) * part, (voice.m_Right - gains.m_Right) * part,
                     (voice.m_MiddleLeft - gains.m_MiddleLeft) * part,
                     (voice.m_MiddleRight - gains.m_MiddleRight) * part};
    for (size_t i = 0; i < stereo.size(); i += 2) {
        if (playing.m_At >= static_cast<double>(length)) {
            if (!voice.m_Looping) {
                playing.m_Ended = true;
                return;
            }
            playing.m_At = std::fmod(playing.m_At, static_cast<double>(length));
            playing.m_WentRound = true;
        }
        const auto at = static_cast<int64_t>(playing.m_At);
        const auto between = static_cast<float>(playing.m_At - static_cast<double>(at));
        const auto read = [&](int64_t channel) {
            return Between(sample(at - 1, channel), sample(at, channel), sample(at + 1, channel),
                           sample(at + 2, channel), between);
        };
        const float left = read(0), right = channels > 1 ? read(1) : left, middle = (left + right) / 2;
        stereo[i] += playing.m_Fade * (left * gains.m_Left + middle * gains.m_MiddleLeft);
        stereo[i + 1] += playing.m_Fade * (right * gains.m_Right + middle * gains.m_MiddleRight);

        playing.m_At += step;
        gains.m_Left += grow.m_Left;
        gains.m_Right += grow.m_Right;
        gains.m_MiddleLeft += grow.m_MiddleLeft;
        gains.m_MiddleRight += grow.m_MiddleRight;
        playing.m_Fade = std::min(playing.m_Fade + playing.m_FadeStep, 1.0f);
        if (playing.m_Fade <= 0 && playing.m_FadeStep < 0) {
            playing.m_Ended = true;
            return;
        }
    }
}

}  // namespace game
