#include "engine/motion/Spring.h"

#include <algorithm>

namespace game {
namespace {

constexpr float kStep = 1 / 240.0f;
constexpr float kStiffness = 190;
constexpr float kAirDrag = 7;
constexpr float kJointDrag = 13;
// In heads, so that large figures swing like small ones.
constexpr float kGravity = 20;
constexpr float kTopSpeed = 30;
constexpr float kAboveFloor = 0.14f;
constexpr float kHeadRadius = 0.64f;
constexpr float kFarthestWay = 3;  // in one frame; beyond it the figure was put elsewhere

}  // namespace

Spring::Spring(const ClipSet::HangingBone& source, float headSize, Object& bone, Ptr<Object> head)
    : m_Bone(&bone),
      m_Head(head),
      m_Rest(source.m_Rest),
      m_Way(source.m_Rest * source.m_Tip),
      m_HeadSize(headSize),
      m_FromHead(head && bone.GetParent() == head) {}

void Spring::Advance(float seconds, float floor) {
    Object* bone = m_Bone;
    if (!bone || !bone->GetParent() || seconds <= 0) return;
    const Matrix& space = bone->GetParent()->GetMatrix();
    const Vec3 joint = space * bone->GetLocalPosition();
    m_Stick = space.Turn(m_Way);
    m_Length = std::max(Length(m_Stick), 0.001f);
    m_SeenHeadSize = m_HeadSize * m_Length / std::max(Length(m_Way), 0.001f);
    if (const Object* head = m_Head) m_ToHead = head->GetMatrix() * Vec3{0, m_HeadSize / 2, 0} - joint;
    if (!m_Settled || Distance(joint, m_Joint) > kFarthestWay) {
        m_Joint = joint;
        m_Tip = joint + m_Stick;
        m_Speed = {};
        m_Settled = true;
    }
    const Vec3 speed = (joint - m_Joint) * (1 / seconds);
    for (m_Time += seconds; m_Time >= kStep; m_Time -= kStep) {
        m_Joint += speed * kStep;
        Step(speed, floor);
    }
    m_Joint = joint;
    m_Tip = OnStick(m_Tip);
    bone->SetLocalRotation(FromTo(m_Way, space.Inverse().Turn(m_Tip - joint)) * m_Rest);
}

void Spring::Step(Vec3 jointSpeed, float floor) {
    const Vec3 pull =
        (m_Joint + m_Stick - m_Tip) * kStiffness - m_Speed * kAirDrag - (m_Speed - jointSpeed) * kJointDrag;
    m_Speed += (pull - Vec3{0, kGravity * m_SeenHeadSize, 0}) * kStep;
    const Vec3 tip = KeepOut(m_Tip + m_Speed * kStep, floor);
    m_Speed = (tip - m_Tip) * (1 / kStep);
    m_Speed = m_Speed * std::min(1.0f, kTopSpeed * m_SeenHeadSize / std::max(Length(m_Speed), 1e-6f));
    m_Tip = tip;
}

Vec3 Spring::KeepOut(Vec3 tip, float floor) const {
    if (m_Head.Get() && m_Way.y < 0) {
        if (m_FromHead) {  // it must not turn further inwards than it rests
            const Vec3 inwards = Normalized(m_ToHead), way = Normalized(tip - m_Joint);
            const float most = Dot(Normalized(m_Stick), inwards) + 0.06f;
            tip = m_Joint + way - inwards * std::max(Dot(way, inwards) - most, 0.0f);
        }
        tip = OnStick(tip);
        const Vec3 middle = m_Joint + m_ToHead;
        const float radius = kHeadRadius * m_SeenHeadSize;
        if (Distance(tip, middle) < radius) tip = middle + Normalized(tip - middle) * radius;
    }
    tip = OnStick(tip);
    const float lowest = floor + kAboveFloor * m_SeenHeadSize;
    return tip.y < lowest ? OnStick({tip.x, lowest, tip.z}) : tip;
}

}  // namespace game
