#pragma once

#include <algorithm>

#include "engine/sound/Microphone.h"

namespace game {

// Hands out a recording as fast as it is asked for.
struct PlayedMicrophone final : MicrophoneDevice {
    std::vector<float> m_Samples;
    size_t m_Read = 0;

    std::vector<std::string> GetNames() const override { return {"file"}; }
    void Start(int) override { m_Read = 0; }
    size_t Read(std::span<float> samples) override {
        const size_t count = std::min({samples.size(), m_Samples.size() - m_Read});
        std::copy_n(m_Samples.begin() + static_cast<ptrdiff_t>(m_Read), count, samples.begin());
        m_Read += count;
        return count;
    }
    void Stop() override {}
};

}  // namespace game
