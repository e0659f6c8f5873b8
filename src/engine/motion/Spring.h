#pragma once

#include "engine/Object.h"
#include "engine/motion/Clip.h"

namespace game {

// Lets hair, ears and cloth swing after the body: a weight on a stick that wants back to its rest.
class Spring {
public:
    Spring(const ClipSet::HangingBone& source, float headSize, Object& bone, Ptr<Object> head);

    void Advance(float seconds, float floor);

private:
    void Step(Vec3 jointSpeed, float floor);
    Vec3 OnStick(Vec3 place) const { return m_Joint + Normalized(place - m_Joint) * m_Length; }
    Vec3 KeepOut(Vec3 tip, float floor) const;  // of the head and the ground

    Ref<Object> m_Bone, m_Head;
    Quat m_Rest;
    Vec3 m_Way;  // from the joint to the tip at rest, in the parent's space
    float m_HeadSize;
    bool m_FromHead;  // it grows there, and hangs

    // In the world.
    Vec3 m_Joint, m_Stick, m_ToHead;  // the stick at rest, the way to the head's middle
    float m_Length = 0, m_SeenHeadSize = 0;
    Vec3 m_Tip, m_Speed;
    float m_Time = 0;  // that is still to be stepped
    bool m_Settled = false;
};

}  // namespace game
