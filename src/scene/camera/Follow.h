#pragma once

#include "core/Type.h"

namespace game {

// What scripts may forbid the camera, each as seen on the screen.
enum class LockCameraLeftRight : int32_t { None, LockLeft, LockRight, LockLeftRight };
enum class LockCameraUpDown : int32_t { None, LockDown, LockUp, LockUpDown };
std::span<const EnumName> NamesOf(LockCameraLeftRight);
std::span<const EnumName> NamesOf(LockCameraUpDown);

// The part of the ground that the camera shows, and how its rig follows a target in there. The view, not the
// rig, stays between left and right; the rig stays between back and forward.
struct CameraBox {
    float m_Left = 0, m_Right = 0, m_Back = 0, m_Forward = 0;
    LockCameraLeftRight m_LockLeftRight = LockCameraLeftRight::None;
    LockCameraUpDown m_LockUpDown = LockCameraUpDown::None;

    bool IsPoint() const { return m_Left == m_Right && m_Back == m_Forward; }
    // Where the rig would stand for that target; `half` is half the view's width there.
    Vec3 GetGoal(Vec3 target, float half) const;
    // The rig's next place on its way from the present one. `widened`: how much further to the sides it may
    // go.
    Vec3 Follow(Vec3 now, Vec3 target, float half, float widened, float speed, float seconds) const;
};

}  // namespace game
