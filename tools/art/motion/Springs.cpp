#include "art/motion/Springs.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

constexpr float FrameTime = 1 / 60.f;
constexpr int StepsPerFrame = 4;
constexpr float Stiffness = 190;
constexpr float AirDrag = 7;
constexpr float JointDrag = 13;
constexpr float Gravity = 20;  // heads per second squared
constexpr float TopSpeed = 30;
constexpr float AboveFloor = .14f;
constexpr float HeadRadius = .64f;

// One hanging bone, as a weight on a stick that wants back to its rest.
class Spring {
public:
    Spring(const Body& body, const HangingBone& hanging)
        : m_Bone(size_t(hanging.bone)),
          m_Parent(size_t(body.Bones()[m_Bone].parent)),
          m_Offset(body.Bones()[m_Bone].offset),
          m_Rest(hanging.rest),
          m_Length(std::max(glm::length(hanging.tip), .1f)),
          m_Way(glm::normalize(hanging.tip + vec3(0, 1e-4f, 0))),
          m_Head(size_t(body.Bone("Head"))) {}

    size_t Bone() const { return m_Bone; }
    mat4 Joint(const std::vector<mat4>& bones) const { return bones[m_Parent] * Moved(m_Offset); }

    void Settle(const std::vector<mat4>& bones, vec3 root) {
        m_Joint = Place(Joint(bones)) + root;
        m_Tip = m_Joint + RestTurn(bones) * m_Way * m_Length;
        m_Speed = vec3(0);
    }

    // Moves on by one frame and turns the bone. `floor` is nullptr in the air.
    void Advance(std::vector<mat4>& bones, vec3 root, const float* floor) {
        const mat3 rest = RestTurn(bones);
        const vec3 joint = Place(Joint(bones)) + root;
        const vec3 jointSpeed = (joint - m_Joint) / FrameTime;
        m_Joint = joint;
        const vec3 target = joint + rest * m_Way * m_Length;
        for (int step = 0; step < StepsPerFrame; step++) {
            const float time = FrameTime / StepsPerFrame;
            const vec3 pull =
                (target - m_Tip) * Stiffness - m_Speed * AirDrag - (m_Speed - jointSpeed) * JointDrag;
            m_Speed += (pull - vec3(0, Gravity, 0)) * time;
            const vec3 tip = Allowed(m_Tip + m_Speed * time, rest, bones, root, floor);
            m_Speed = (tip - m_Tip) / time;
            m_Speed *= std::min(1.f, TopSpeed / std::max(glm::length(m_Speed), 1e-6f));
            m_Tip = tip;
        }
        bones[m_Bone] = Placed(Towards(rest, glm::normalize(m_Tip - joint)), joint - root);
    }

private:
    mat3 RestTurn(const std::vector<mat4>& bones) const { return WithoutScale(Joint(bones) * mat4(m_Rest)); }

    vec3 OnStick(vec3 place) const { return m_Joint + glm::normalize(place - m_Joint) * m_Length; }

    // Keeps the tip at its length, out of the head and above the floor.
    vec3 Allowed(vec3 tip, const mat3& rest, const std::vector<mat4>& bones, vec3 root,
                 const float* floor) const {
        if (m_Way.y < 0) {
            const vec3 middle = Transform(bones[m_Head], vec3(0, .5f, 0)) + root;
            if (m_Parent == m_Head) {
                const vec3 inwards = glm::normalize(middle - m_Joint);
                const float most = glm::dot(rest * m_Way, inwards) + .06f;
                const vec3 way = glm::normalize(tip - m_Joint);
                tip = m_Joint + way - inwards * std::max(glm::dot(way, inwards) - most, 0.f);
            }
            tip = OnStick(tip);
            const float distance = glm::distance(tip, middle);
            if (distance < HeadRadius) tip = middle + (tip - middle) * (HeadRadius / distance);
        }
        tip = OnStick(tip);
        if (floor && tip.y < *floor + AboveFloor) tip = OnStick(vec3(tip.x, *floor + AboveFloor, tip.z));
        return tip;
    }

    // Turns the rest position by the shortest way, so the bone does not twist.
    mat3 Towards(const mat3& rest, vec3 way) const {
        const auto frame = [&](vec3 along) {
            const vec3 side = glm::normalize(rest[0] - along * glm::dot(rest[0], along));
            return mat3(along, side, glm::cross(along, side));
        };
        return frame(way) * glm::transpose(frame(rest * m_Way)) * rest;
    }

    size_t m_Bone;
    size_t m_Parent;
    vec3 m_Offset;
    mat3 m_Rest;
    float m_Length;
    vec3 m_Way;
    size_t m_Head;
    vec3 m_Joint{0};
    vec3 m_Tip{0};
    vec3 m_Speed{0};
};

class Swinger {
public:
    Swinger(const Body& body, const Clip& clip, std::vector<Frame>& frames)
        : m_Body(body), m_Clip(clip), m_Frames(frames), m_Last(int(frames.size()) - 1) {
        for (const HangingBone& hanging : body.Hanging()) m_Springs.emplace_back(body, hanging);
        for (Spring& spring : m_Springs) {
            const int start = clip.loop ? -RoundsBefore * m_Last : -FramesBefore;
            spring.Settle(FrameAt(start).bones, RootAt(start));
        }
    }

    void OneShot() {
        for (int i = -FramesBefore; i <= m_Last; i++) Advance(i);
    }

    // Swings in for some rounds, then fades the last two into each other: the end meets the beginning.
    void Loop() {
        for (int i = -RoundsBefore * m_Last; i < -m_Last; i++) Advance(i);
        std::vector<std::vector<mat4>> before;
        for (int i = -m_Last; i <= 0; i++) before.push_back(Advance(i).bones);
        Fade(m_Frames[0], before[0], 0);
        for (int i = 1; i <= m_Last; i++) Fade(Advance(i), before[size_t(i)], float(i) / float(m_Last));
    }

private:
    static constexpr int FramesBefore = 30;
    static constexpr int RoundsBefore = 4;

    Frame& FrameAt(int i) {
        const int inLoop = i == m_Last ? i : ((i % m_Last) + m_Last) % m_Last;
        return m_Frames[size_t(m_Clip.loop ? inLoop : std::max(i, 0))];
    }

    vec3 RootAt(int i) {
        vec3 root = FrameAt(i).root;
        if (m_Clip.loop) root.z = m_Clip.speed * m_Body.LegLength() * float(i) * FrameTime;
        root.y += Risen(i);
        return root;
    }

    float Risen(int i) const { return m_Clip.rise * m_Body.LegLength() * float(i) * FrameTime; }

    Frame& Advance(int i) {
        Frame& frame = FrameAt(i);
        const float floor = Risen(i);
        for (Spring& spring : m_Springs)
            spring.Advance(frame.bones, RootAt(i), m_Clip.air ? nullptr : &floor);
        return frame;
    }

    void Fade(Frame& frame, const std::vector<mat4>& before, float share) const {
        for (const Spring& spring : m_Springs) {
            mat4& bone = frame.bones[spring.Bone()];
            const quat turn =
                Slerp(glm::quat_cast(mat3(bone)), glm::quat_cast(mat3(before[spring.Bone()])), share);
            bone = Placed(glm::mat3_cast(turn), Place(spring.Joint(frame.bones)));
        }
    }

    const Body& m_Body;
    const Clip& m_Clip;
    std::vector<Frame>& m_Frames;
    const int m_Last;
    std::vector<Spring> m_Springs;
};

}  // namespace

void Swing(const Body& body, const Clip& clip, std::vector<Frame>& frames) {
    Swinger swinger(body, clip, frames);
    if (clip.loop) swinger.Loop();
    else swinger.OneShot();
}

}  // namespace art
