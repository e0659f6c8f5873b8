#include "scene/camera/Follow.h"

namespace game {
namespace {

constexpr float kNear = 0.1f;     // so near to its goal the rig stands still
constexpr float kSnap = 0.05f;    // so near to a bound it is there
constexpr float kSlowest = 0.4f;  // of its speed, close to the goal

// Outside of its range a value eases back, so that a shrinking box never jumps; from inside it cannot leave.
float KeepAbove(float next, float now, float low, float part) {
    return now <= low ? Lerp(now, low, part) : std::max(next, low);
}
float KeepBelow(float next, float now, float high, float part) {
    return now >= high ? Lerp(now, high, part) : std::min(next, high);
}

// A box narrower than the view is seen from its middle.
std::pair<float, float> GetRange(float low, float high) {
    if (low <= high) return {low, high};
    return {(low + high) / 2, (low + high) / 2};
}

}  // namespace

std::span<const EnumName> NamesOf(LockCameraLeftRight) {
    static constexpr EnumName names[] = {
        {"None", 0}, {"LockLeft", 1}, {"LockRight", 2}, {"LockLeftRight", 3}};
    return names;
}
std::span<const EnumName> NamesOf(LockCameraUpDown) {
    static constexpr EnumName names[] = {{"None", 0}, {"LockDown", 1}, {"LockUp", 2}, {"LockUpDown", 3}};
    return names;
}

Vec3 CameraBox::GetGoal(Vec3 target, float half) const {
    const auto [left, right] = GetRange(m_Left + half, m_Right - half);
    return {Clamp(target.x, left, right), target.y, Clamp(target.z, m_Back, m_Forward)};
}

Vec3 CameraBox::Follow(Vec3 now, Vec3 target, float half, float widened, float speed, float seconds) const {
    const auto [left, right] = GetRange(m_Left + half - widened, m_Right - half + widened);
    const Vec3 goal{Clamp(target.x, left, right), target.y, Clamp(target.z, m_Back, m_Forward)};
    const float distance = Distance(now, goal);
    const float part = Clamp(distance * speed * kSlowest, speed * kSlowest, speed) * seconds;
    const Vec3 next = distance > kNear ? Lerp(now, goal, part) : now;

    const auto isLocked = [&](LockCameraLeftRight side) {
        return m_LockLeftRight == side || m_LockLeftRight == LockCameraLeftRight::LockLeftRight;
    };
    float x = next.x;
    if (x <= now.x) x = isLocked(LockCameraLeftRight::LockLeft) ? now.x : KeepAbove(x, now.x, left, part);
    if (x >= now.x) x = isLocked(LockCameraLeftRight::LockRight) ? now.x : KeepBelow(x, now.x, right, part);

    const float toBound = speed * seconds;
    float z = Clamp(next.z, m_Back, m_Forward);
    if (now.z < m_Back) z = m_Back - now.z < kSnap ? m_Back : Lerp(now.z, m_Back, toBound);
    else if (now.z > m_Forward) z = now.z - m_Forward < kSnap ? m_Forward : Lerp(now.z, m_Forward, toBound);
    const auto isLockedInDepth = [&](LockCameraUpDown side) {
        return m_LockUpDown == side || m_LockUpDown == LockCameraUpDown::LockUpDown;
    };
    if (z < now.z && isLockedInDepth(LockCameraUpDown::LockDown)) z = now.z;
    if (z > now.z && isLockedInDepth(LockCameraUpDown::LockUp)) z = now.z;
    return {x, next.y, z};
}

}  // namespace game
