#include "art/motion/Clip.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

bool IsFootPlace(const std::string& channel) { return channel == "FL" || channel == "FR"; }

float Slope(const Key& from, const Key& to, int axis) {
    return (to.value[axis] - from.value[axis]) / (to.time - from.time);
}

// Speed of one axis in the key `index`, for the piece that ends or begins there.
float Speed(const Clip& clip, const std::vector<Key>& keys, size_t index, int axis, bool feet,
            bool arriving) {
    const Key& key = keys[index];
    if (feet && !clip.skid && key.value.y <= 0) return 0;
    if (key.hard) return arriving ? 2 * Slope(keys[index - 1], key, axis) : 0;
    const size_t last = keys.size() - 1;
    if ((index == 0 || index == last) && !clip.loop) return 0;
    const size_t before = index == 0 ? last : index;
    const size_t after = index == last ? 0 : index;
    const float in = Slope(keys[before - 1], keys[before], axis);
    const float out = Slope(keys[after], keys[after + 1], axis);
    if (in * out <= 0) return 0;
    const float timeIn = keys[before].time - keys[before - 1].time;
    const float timeOut = keys[after + 1].time - keys[after].time;
    return 3 * (timeIn + timeOut) / ((2 * timeOut + timeIn) / in + (timeOut + 2 * timeIn) / out);
}

}  // namespace

vec3 Clip::At(const std::string& channel, float time) const {
    const auto found = channels.find(channel);
    if (found == channels.end()) return vec3(0);
    const std::vector<Key>& keys = found->second;
    const bool feet = IsFootPlace(channel);
    vec3 rounds(0);
    if (loop) {
        const float round = std::floor(time / length);
        time -= round * length;
        if (feet) rounds.z = round * speed * length;
    }
    time = std::max(time, keys[0].time);
    if (time >= keys.back().time) return keys.back().value + rounds;
    size_t i = 0;
    while (time >= keys[i + 1].time) i++;
    const Key& from = keys[i];
    const Key& to = keys[i + 1];
    const float span = to.time - from.time;
    const float s = (time - from.time) / span;
    const float s2 = s * s, s3 = s2 * s;
    vec3 value;
    for (int axis = 0; axis < 3; axis++) {
        const float leaving = Speed(*this, keys, i, axis, feet, false) * span;
        const float arriving = Speed(*this, keys, i + 1, axis, feet, true) * span;
        value[axis] = (2 * s3 - 3 * s2 + 1) * from.value[axis] + (s3 - 2 * s2 + s) * leaving +
                      (3 * s2 - 2 * s3) * to.value[axis] + (s3 - s2) * arriving;
    }
    if (feet && !skid && from.value.y <= 0 && to.value.y <= 0) {
        const std::string foot = channel == "FL" ? "FootL" : "FootR";
        const float way = glm::length(vec2(to.value.x - from.value.x, to.value.z - from.value.z)) +
                          std::abs(At(foot, from.time).y - At(foot, to.time).y) * .004f;
        if (way > .03f) value.y += std::min(.04f + .16f * way, .22f) * 4 * s * (1 - s);
    }
    return value + rounds;
}

}  // namespace art
