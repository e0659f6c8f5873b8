#include "art/motion/Player.h"

#include <algorithm>
#include <cmath>

#include "art/motion/Limb.h"

namespace art {
namespace {

std::string Name(const char* bone, Side side) { return std::string(bone) + (side == Left ? "L" : "R"); }

// Seconds that a bone runs before its key. Hips lead and hands trail, as in every living body.
float Lead(const std::string& bone) {
    if (bone == "Hips") return .033f;
    if (bone == "Spine1") return .024f;
    if (bone == "Chest") return .016f;
    return bone.starts_with("Arm") ? .006f : bone.starts_with("Hand") ? -.03f : 0.f;
}

mat3 Blend(const mat4& from, const mat3& to, float share) {
    return glm::mat3_cast(Slerp(glm::quat_cast(mat3(from)), glm::quat_cast(to), share));
}

}  // namespace

Frame Player::At(float time) const {
    const float leg = m_Body.LegLength();
    Frame frame;
    frame.root = (m_Clip.At("Root", time) + vec3(0, 0, m_Clip.speed * time)) * leg;
    Build(time, 0, frame);

    const Foot feet[2] = {FootAt(Left, time, frame), FootAt(Right, time, frame)};
    const float missing = std::max(Missing(Left, feet[Left], frame), Missing(Right, feet[Right], frame));
    if (missing > 0) Build(time, std::min(missing, leg * .5f), frame);
    Plant(Left, feet[Left], frame);
    Plant(Right, feet[Right], frame);

    if (m_Clip.Has("AimR")) {
        Aim(time, frame);
        Grip(time, frame);
    }
    LayDown(time, frame);
    if (!m_Clip.air) {
        LiftArm(Left, frame);
        LiftArm(Right, frame);
    }
    return frame;
}

vec3 Player::Angles(const std::string& bone, float time) const {
    float lead = Lead(bone);
    if (!m_Clip.loop)
        lead *= glm::smoothstep(0.f, .1f, time) * glm::smoothstep(0.f, .1f, m_Clip.length - time);
    return m_Clip.At(bone, time + lead);
}

void Player::Build(float time, float lowered, Frame& frame) const {
    const std::vector<Bone>& bones = m_Body.Bones();
    const float leg = m_Body.LegLength();
    const vec3 at = m_Clip.At("At", time) * leg;
    frame.bones.resize(bones.size());
    for (size_t i = 0; i < bones.size(); i++) {
        const Bone& bone = bones[i];
        const vec3 angles = Angles(bone.name, time);
        if (bone.parent < 0) {
            const float standing = m_Body.AnkleHeight() + leg;
            frame.bones[i] = Placed(Euler(angles), at + vec3(0, standing - lowered, 0));
            continue;
        }
        const mat4& parent = frame.bones[size_t(bone.parent)];
        frame.bones[i] = parent * Placed(JointTurn(bone.name, angles), bone.offset);
        if (bone.name == "Head") {  // looks against the figure's heading, however the body turns
            const float tall = 1 + m_Clip.At("Squash", time).x;
            const float wide = 1 / std::sqrt(tall);
            const mat3 squash(wide, 0, 0, 0, tall, 0, 0, 0, wide);
            frame.bones[i] = Placed(Euler(angles) * squash, Place(frame.bones[i]));
        }
    }
}

Player::Foot Player::FootAt(Side side, float time, Frame& frame) const {
    const std::string bone = Name("Foot", side);
    const vec3 goal = m_Clip.At(Name("F", side), time);
    frame.stands[side] = m_Clip.At(Name("Stand", side), time).x;
    frame.lifted[side] = goal.y;

    vec3 ankle = goal * m_Body.LegLength();
    if (!m_Clip.skid) ankle -= vec3(frame.root.x, 0, frame.root.z);
    const vec3 angles = Angles(bone, time);
    const vec2 over = m_Body.AnkleOver(angles.x);
    ankle += JointTurn(bone, vec3(0, angles.y, 0)) * vec3(0, over.x, over.y);
    return {JointTurn(bone, angles), ankle};
}

// How far the hips must come down for the leg to reach its foot. Begins while the foot comes down, else the
// hips would drop in one frame.
float Player::Missing(Side side, const Foot& foot, const Frame& frame) const {
    if (frame.stands[side] <= 0) return 0;
    const vec3 way = foot.ankle - Place(frame.bones[size_t(m_Body.Bone(Name("Thigh", side)))]);
    const float reach = m_Body.LegLength() * .992f;
    const float down = std::sqrt(std::max(0.f, reach * reach - way.x * way.x - way.z * way.z));
    return (-way.y - down) * frame.stands[side] * (1 - glm::smoothstep(0.f, .3f, frame.lifted[side]));
}

void Player::Plant(Side side, const Foot& foot, Frame& frame) const {
    const float share = frame.stands[side];
    if (share <= 0) return;
    mat4& thigh = frame.bones[size_t(m_Body.Bone(Name("Thigh", side)))];
    const size_t shinBone = size_t(m_Body.Bone(Name("Shin", side)));
    const size_t footBone = size_t(m_Body.Bone(Name("Foot", side)));
    const vec3 hip = Place(thigh);
    const vec3 ankle = glm::mix(Place(frame.bones[footBone]), foot.ankle, share);

    // The knee looks where hips and foot look, carried along as the leg swings.
    const mat3 hips(frame.bones[0]);
    const vec3 toes = glm::normalize(vec3(foot.turn[2].x, 1e-4f, foot.turn[2].z));
    const vec3 ahead = glm::normalize(hips[2] + toes * .8f);
    const vec3 way = glm::normalize(ankle - hip);
    const vec3 knee = glm::dot(-hips[1], way) > -.98f ? Between(-hips[1], way) * ahead : ahead;

    const Limb leg = Reach(hip, ankle, glm::length(m_Body.Bones()[shinBone].offset),
                           glm::length(m_Body.Bones()[footBone].offset),
                           glm::mix(vec3(thigh[2]), knee, share), Bend::Forward);
    thigh = leg.upper;
    frame.bones[shinBone] = leg.lower;
    frame.bones[footBone] = Placed(Blend(frame.bones[footBone], foot.turn, share), leg.end);
}

// The weapon points against the heading, whatever the wrist does. Both its ends stay above the floor.
void Player::Aim(float time, Frame& frame) const {
    mat4& hand = frame.bones[size_t(m_Body.Bone("HandR"))];
    mat3 turn = Euler(Angles("AimR", time));
    const vec2 reach = m_Body.WeaponReach();
    if (!m_Clip.air && reach.y > 0) {
        const float height = std::max(hand[3].y - Floor(frame) - .12f, 0.f);
        vec3 along = turn[2];
        along.y = std::clamp(along.y, -height / reach.y, height / reach.x);
        const float flat = glm::length(vec2(along.x, along.z));
        if (flat > 1e-3f) {
            const float rest = std::sqrt(std::max(0.f, 1 - along.y * along.y)) / flat;
            along = vec3(along.x * rest, along.y, along.z * rest);
        }
        turn = glm::mat3_cast(Between(turn[2], glm::normalize(along))) * turn;
    }
    hand = Placed(turn, Place(hand));
}

// Lays the left hand on the handle, as far before the right one as the clip says and the arm allows.
void Player::Grip(float time, Frame& frame) const {
    float ahead = Angles("GripL", time).x;
    float share = glm::smoothstep(0.f, .25f, std::abs(ahead));
    if (share <= 0) return;
    const size_t foreBone = size_t(m_Body.Bone("ForeL")), handBone = size_t(m_Body.Bone("HandL"));
    mat4& arm = frame.bones[size_t(m_Body.Bone("ArmL"))];
    mat4& fore = frame.bones[foreBone];
    mat4& hand = frame.bones[handBone];
    const vec3 foreOffset = m_Body.Bones()[foreBone].offset, handOffset = m_Body.Bones()[handBone].offset;
    const float upper = glm::length(foreOffset), lower = glm::length(handOffset);

    const mat4& holder = frame.bones[size_t(m_Body.Bone("HandR"))];
    const vec3 handle(holder[2]);
    const vec3 grip = Place(holder) - vec3(holder[1]) * .2f;
    const vec3 shoulder = Place(arm);
    const float nearest = glm::dot(shoulder - grip, handle);
    const float away = glm::length(shoulder - grip - handle * nearest);
    const float reach = upper + lower + .17f;
    if (away < reach) {
        const float span = std::sqrt(reach * reach - away * away);
        ahead = std::clamp(ahead, nearest - span, nearest + span);
        share *= std::min(std::abs(ahead) / .3f, 1.f);
    } else {
        share *= 1 - glm::smoothstep(reach, reach * 1.25f, away);
    }

    const vec3 palm = grip + handle * ahead;
    const vec3 way = glm::normalize(palm - shoulder);
    const vec3 elbow = mat3(frame.bones[size_t(m_Body.Bone("Chest"))]) * vec3(.75f, -.8f, -.25f);
    const Limb limb = Reach(shoulder, palm - way * .2f, upper, lower, -elbow, Bend::Backward);
    arm = Placed(Blend(arm, mat3(limb.upper), share), shoulder);
    fore = Placed(Blend(fore, mat3(limb.lower), share), Transform(arm, foreOffset));

    vec3 fingers = glm::normalize(handle - way * glm::dot(handle, way));
    if (glm::dot(fingers, vec3(fore[2])) < 0) fingers = -fingers;
    const mat3 closed(glm::cross(-way, fingers), -way, fingers);
    hand = Placed(Blend(hand, closed, share), Transform(fore, handOffset));
}

// Rolling, lying, kneeling: the body itself rests on the floor, not the feet.
void Player::LayDown(float time, Frame& frame) const {
    const float share = m_Clip.At("Rest", time).x;
    if (share <= 0) return;
    const float lowest = m_Body.Lowest(frame.bones);
    for (mat4& bone : frame.bones) bone[3].y -= lowest * share;
}

// Raises an arm at the shoulder until it no longer sinks into the floor.
void Player::LiftArm(Side side, Frame& frame) const {
    const size_t arm = size_t(m_Body.Bone(Name("Arm", side)));
    const size_t fore = size_t(m_Body.Bone(Name("Fore", side)));
    const size_t hand = size_t(m_Body.Bone(Name("Hand", side)));
    for (int round = 0; round < 10; round++) {
        const float depth = Floor(frame) - m_Body.LowestOfArm(side, frame.bones);
        if (depth < .01f) return;
        const vec3 shoulder = Place(frame.bones[arm]);
        const vec3 way = Place(frame.bones[hand]) - vec3(frame.bones[hand][1]) * .3f - shoulder;
        const float length = glm::length(way);
        const vec3 axis = glm::cross(way / length, vec3(0, 1, 0)) - vec3(frame.bones[0][0]) * .2f;
        const float flat = std::max(.4f, glm::length(vec2(way.x, way.z)) / length);
        const mat4 raise = Moved(shoulder) *
                           Placed(AxisAngle(axis, std::min(.6f, depth / length / flat)), vec3(0)) *
                           Moved(-shoulder);
        for (const size_t bone : {arm, fore, hand}) frame.bones[bone] = raise * frame.bones[bone];
    }
}

}  // namespace art
