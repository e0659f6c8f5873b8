#pragma once

#include <vector>

#include "art/motion/Player.h"

namespace art {

// How far a reduced motion may be from the exact one, for every bone at every frame.
struct Tolerance {
    float distance;  // in heads
    float angle;     // in radians
};

// Keys of one bone against its parent; the numbers are frames at 60 a second.
struct BoneTrack {
    std::vector<int> turnKeys;
    std::vector<quat> turns;
    std::vector<int> moveKeys;  // only the hips move
    std::vector<vec3> moves;
    std::vector<int> scaleKeys;  // only a head that is squashed
    std::vector<vec3> scales;
};

// Motion as few keys with straight lines between them.
std::vector<BoneTrack> ReduceToKeys(const Body& body, const std::vector<Frame>& frames, Tolerance tolerance);

// Frames that must stay so that `isNear(a, b)` holds for all pieces; it tells whether the way from a to b may
// be straight.
template <typename IsNear>
std::vector<int> KeysOf(int last, const IsNear& isNear) {
    std::vector<int> keys = {0};
    while (keys.back() < last) {
        int next = keys.back() + 1;
        while (next < last && isNear(keys.back(), next + 1)) next++;
        keys.push_back(next);
    }
    return keys;
}

// The same for a way through space that may be missed by `allowed(frame)`.
template <typename Allowed>
std::vector<int> KeysOfWay(const std::vector<vec3>& way, const Allowed& allowed) {
    return KeysOf(int(way.size()) - 1, [&](int from, int to) {
        for (int frame = from + 1; frame < to; frame++) {
            const float share = float(frame - from) / float(to - from);
            const vec3 straight = glm::mix(way[size_t(from)], way[size_t(to)], share);
            if (glm::distance(straight, way[size_t(frame)]) > allowed(frame)) return false;
        }
        return true;
    });
}

template <typename T>
std::vector<T> Pick(const std::vector<T>& values, const std::vector<int>& keys) {
    std::vector<T> picked;
    for (const int key : keys) picked.push_back(values[size_t(key)]);
    return picked;
}

}  // namespace art
