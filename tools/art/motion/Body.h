#pragma once

#include <array>
#include <string>
#include <vector>

#include "art/figure/Skeleton.h"

namespace art {

enum Side { Left, Right };

struct BodyPoint {
    vec3 place;
    glm::u8vec4 bones;
    glm::u8vec4 weights;
};

// A bone that hangs: hair, ears, cloth. `tip` is where its end would be in its own frame.
struct HangingBone {
    int bone;
    vec3 tip;
    mat3 rest{1};
};

// What the player of clips must know about a figure; all in heads.
class Body {
public:
    Body(Skeleton skeleton, std::vector<mat4> bind, const std::vector<BodyPoint>& points,
         std::vector<HangingBone> hanging, vec2 weaponReach);

    int Bone(const std::string& name) const;
    const std::vector<struct Bone>& Bones() const { return m_Skeleton.bones; }
    const std::vector<HangingBone>& Hanging() const { return m_Hanging; }
    vec2 WeaponReach() const { return m_WeaponReach; }  // behind and before the grip

    float LegLength() const { return m_LegLength; }
    float AnkleHeight() const { return m_AnkleHeight; }
    // Height and way of the ankle while a foot, pitched by so many degrees, rolls over its real sole.
    vec2 AnkleOver(float pitch) const;

    // Lowest point of the posed mesh. Hair and cloth never count; the arms only for LowestOfArm.
    float Lowest(const std::vector<mat4>& bones) const { return LowestOf(m_Trunk, bones); }
    float LowestOfArm(Side side, const std::vector<mat4>& bones) const {
        return LowestOf(m_Arms[side], bones);
    }
    // Widens a box by the whole posed mesh.
    void Enclose(const std::vector<mat4>& bones, vec3& low, vec3& high) const;
    // Sole of the left foot, in its bone's frame.
    const std::vector<vec3>& Sole() const { return m_Sole; }

private:
    void SortPoints(const std::vector<BodyPoint>& points);
    void MeasureSole();
    float LowestOf(const std::vector<BodyPoint>& points, const std::vector<mat4>& bones) const;

    Skeleton m_Skeleton;
    std::vector<mat4> m_ToBone;
    std::vector<HangingBone> m_Hanging;
    vec2 m_WeaponReach;
    float m_LegLength;
    float m_AnkleHeight;
    std::vector<vec3> m_Sole;
    std::array<vec2, 181> m_Roll{};  // for -90 to 90 degrees
    std::vector<BodyPoint> m_Trunk;
    std::array<std::vector<BodyPoint>, 2> m_Arms;
    std::vector<BodyPoint> m_Others;
};

}  // namespace art
