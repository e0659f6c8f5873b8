#pragma once

#include <cstdint>

#include "base/Maths.h"

namespace game {

// Random numbers that come out the same for the same seed, on every machine.
class Random {
public:
    explicit Random(uint64_t seed = 1) : m_State(seed) {}

    void Seed(uint64_t seed) { m_State = seed; }
    uint64_t Next() {  // all 64 bits
        uint64_t bits = m_State += 0x9e3779b97f4a7c15;
        bits = (bits ^ bits >> 30) * 0xbf58476d1ce4e5b9;
        bits = (bits ^ bits >> 27) * 0x94d049bb133111eb;
        return bits ^ bits >> 31;
    }

    int Int(int from, int to) {  // below `to`; `from` when the range is empty
        const int64_t count = int64_t{to} - from;
        return count > 0
                   ? static_cast<int>(from + static_cast<int64_t>(Next() % static_cast<uint64_t>(count)))
                   : from;
    }
    double Real() { return static_cast<double>(Next() >> 11) * 0x1p-53; }  // in [0, 1)
    float Float(float from, float to) {                                    // both ends included
        const float part = static_cast<float>(Next() >> 40) / 16777215.0f;
        return from * (1 - part) + to * part;
    }
    Vec2 InCircle() {  // of radius 1
        const float angle = Float(0, 6.28318531f), way = std::sqrt(Float(0, 1));
        return {way * std::cos(angle), way * std::sin(angle)};
    }

private:
    uint64_t m_State;
};

// The game's own source; tests seed it.
extern Random GameRandom;

}  // namespace game
