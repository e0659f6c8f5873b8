#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

namespace art {

constexpr double kSampleRate = 48000;

using Samples = std::vector<float>;

struct Stereo {
    Samples left, right;

    Stereo() = default;
    explicit Stereo(size_t length) : left(length), right(length) {}
    size_t Length() const { return left.size(); }
};

inline float Peak(const Samples& samples) {
    float peak = 0;
    for (const float x : samples) {
        peak = std::max(peak, std::abs(x));
    }
    return peak;
}

inline void Scale(Samples& samples, double factor) {
    for (float& x : samples) {
        x = float(x * factor);
    }
}

// The same numbers for the same seed, everywhere.
class Random {
public:
    explicit Random(uint32_t seed) : m_State(seed * 2654435761u + 12345u) {
        for (int i = 0; i < 4; i++) {
            Next();
        }
    }
    static uint32_t SeedOf(std::string_view name) {
        uint32_t seed = 2166136261u;
        for (const char c : name) {
            seed = (seed ^ uint8_t(c)) * 16777619u;
        }
        return seed;
    }

    uint32_t Next() {
        m_State ^= m_State << 13;
        m_State ^= m_State >> 17;
        m_State ^= m_State << 5;
        if (!m_State) m_State = 1;
        return m_State;
    }
    double Share() { return Next() / 4294967296.0; }  // 0 to 1
    double Swing() { return Share() * 2 - 1; }        // -1 to 1

private:
    uint32_t m_State;
};

}  // namespace art
