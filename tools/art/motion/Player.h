#pragma once

#include <array>
#include <vector>

#include "art/motion/Body.h"
#include "art/motion/Clip.h"

namespace art {

struct Frame {
    std::vector<mat4> bones;        // against the root
    vec3 root{0};                   // way of the whole figure
    std::array<float, 2> stands{};  // how far each foot counts as placed on the ground
    std::array<float, 2> lifted{};  // its height there, in leg lengths
};

// Turns a clip's curves into the pose of one body: builds the trunk, plants the feet, aims the weapon, and
// keeps all of it above the floor. Hair and cloth follow later, see Springs.h.
class Player {
public:
    Player(const Body& body, const Clip& clip) : m_Body(body), m_Clip(clip) {}

    Frame At(float time) const;

private:
    struct Foot {
        mat3 turn;
        vec3 ankle;
    };

    vec3 Angles(const std::string& bone, float time) const;
    void Build(float time, float lowered, Frame& frame) const;
    Foot FootAt(Side side, float time, Frame& frame) const;
    float Missing(Side side, const Foot& foot, const Frame& frame) const;
    void Plant(Side side, const Foot& foot, Frame& frame) const;
    void Aim(float time, Frame& frame) const;
    void Grip(float time, Frame& frame) const;
    void LayDown(float time, Frame& frame) const;
    void LiftArm(Side side, Frame& frame) const;
    // The floor, seen from the root.
    float Floor(const Frame& frame) const { return -frame.root.y; }

    const Body& m_Body;
    const Clip& m_Clip;
};

}  // namespace art
