#include "art/motion/Bake.h"

#include <algorithm>
#include <cmath>

#include "art/motion/Springs.h"

namespace art {
namespace {

// Way of the sole's lowest point from one frame to the next; below 0 if the foot is not on the ground.
float SlideOf(const Body& body, Side side, const Frame& now, const Frame& next) {
    const bool stands = now.stands[side] > .99f && next.stands[side] > .99f;
    if (!stands || now.lifted[side] > .003f || next.lifted[side] > .003f) return -1;
    const size_t foot = size_t(body.Bone(side == Left ? "FootL" : "FootR"));
    float lowest = .04f;
    float slide = -1;
    for (vec3 point : body.Sole()) {
        point.x *= side == Left ? 1.f : -1.f;
        const vec3 from = Transform(now.bones[foot], point) + now.root;
        const vec3 to = Transform(next.bones[foot], point) + next.root;
        if (from.y + to.y < lowest) {
            lowest = from.y + to.y;
            slide = glm::length(vec2(to.x - from.x, to.z - from.z));
        }
    }
    return slide;
}

}  // namespace

std::vector<Frame> Bake(const Body& body, const Clip& clip) {
    const Player player(body, clip);
    const int last = std::max(1, int(std::lround(clip.length * FramesPerSecond)));
    std::vector<Frame> frames;
    for (int i = 0; i <= last; i++) frames.push_back(player.At(float(i) / FramesPerSecond));
    if (!body.Hanging().empty()) Swing(body, clip, frames);
    return frames;
}

Faults Inspect(const Body& body, const Clip& clip, const std::vector<Frame>& frames) {
    Faults faults;
    float way = 0;
    float standing = 0;
    for (size_t i = 0; i + 1 < frames.size() && !clip.skid; i++) {
        for (const Side side : {Left, Right}) {
            const float slide = SlideOf(body, side, frames[i], frames[i + 1]);
            if (slide >= 0) {
                way += slide;
                standing += 1 / FramesPerSecond;
                faults.worstSlide = std::max(faults.worstSlide, slide * FramesPerSecond);
            }
        }
    }
    faults.slide = standing > 0 ? way / standing : 0;
    for (size_t bone = 0; bone < body.Bones().size() && clip.loop; bone++) {
        for (const vec3 end : {vec3(0), vec3(0, 0, .5f)}) {
            const vec3 first = Transform(frames.front().bones[bone], end);
            faults.seam =
                std::max(faults.seam, glm::distance(first, Transform(frames.back().bones[bone], end)));
        }
    }
    for (const Frame& frame : frames) {
        if (!clip.air) {
            const float lowest = std::min({body.Lowest(frame.bones), body.LowestOfArm(Left, frame.bones),
                                           body.LowestOfArm(Right, frame.bones)});
            faults.sink = std::max(faults.sink, -lowest - frame.root.y);
        }
    }
    return faults;
}

}  // namespace art
