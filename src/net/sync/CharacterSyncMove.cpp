/*
 * Walks a fighter towards the place the server last told, so that it arrives about when the
 * reported speed would bring it there. SetMoveToPos stores the target and plans a time from the
 * fighter's m_Velocity, so the velocity has to be set before the call. OnFixedUpdate then corrects
 * speed and height against the time left, and MoveToPos spends that plan frame by frame and counts
 * m_Time down. Flights from DoMove take another path: they place the fighter along a curve and end
 * in a knock-down, and starting either kind of movement cancels the other.
 */
#include "net/sync/CharacterSyncMove.h"

#include <algorithm>

#include "action/Appear.h"
#include "character/kinds/Kinds.h"
#include "common/Geometry.h"
#include "engine/Tweens.h"

namespace game {
namespace {

constexpr float kNear = 0.02f;  // so near is there
constexpr float kDrift = 0.5f;  // from here on the way between two targets counts, not the way that is left
constexpr float kSlowNear = 0.2f, kBraking = 20;  // metres, a second
constexpr float kCoasting = 8;                    // how fast the speed fades when no news come
constexpr float kLate = 0.5f;                     // seconds, after which something is in his way

Vec3 Flat(Vec3 vector) { return {vector.x, 0, vector.z}; }

}  // namespace

CharacterSyncMove::CharacterSyncMove(Character& owner) : m_Owner(owner), m_Target(owner.GetPosition()) {}

void CharacterSyncMove::SetMoveToPos(Vec3 point, bool useHeight, bool isSkill) {
    const Vec3 position = m_Owner.GetPosition(), velocity = m_Owner.m_Velocity;
    // One's own fighter walks by himself: where the last hit threw him was long ago.
    const Vec3 before = m_Owner.BelongsToPlayer() ? position : m_Target;
    m_Target = point;
    m_Flight.reset();
    m_UsesHeight = useHeight;
    m_ReportedSpeed = Length(Flat(velocity));
    m_MostSpeed = m_ReportedSpeed * (isSkill ? 5 : 2);
    m_Up = point.y > position.y ? 1.0f : -1.0f;
    m_VerticalSpeed = useHeight ? std::abs(velocity.y) : 0;
    m_IsMoving = m_ReportedSpeed > 0 || m_VerticalSpeed > 0;
    m_Speed = m_Time = 0;
    Aim();
    if (float distance = GetFlatDistance(); m_ReportedSpeed > 0 && distance > kNear) {
        m_Speed = m_ReportedSpeed;
        // A fighter that has strayed from the previous target gets the time for the gap between
        // the two targets, so it catches up. With 3 m left, targets 1 m apart and a speed of 2,
        // m_Time is 0.5 s, not 1.5; the next update wants 6 but is held to m_MostSpeed, 4.
        if (Distance(before, point) > kNear && Distance(position, before) > kDrift)
            distance = std::min(distance, Distance(before, point));
        m_Time = distance / m_Speed;
        PlanHeight();
    } else if (m_VerticalSpeed > 0) {
        m_Time = std::abs(point.y - position.y) / m_VerticalSpeed;
    }
}

void CharacterSyncMove::ResetNetMove() {
    m_IsMoving = false;
    m_Flight.reset();
    m_Speed = m_VerticalSpeed = 0;
}

float CharacterSyncMove::GetFlatDistance() const { return Length(Flat(m_Target - m_Owner.GetPosition())); }

void CharacterSyncMove::Aim() { m_Direction = Normalized(Flat(m_Target - m_Owner.GetPosition())); }

void CharacterSyncMove::PlanHeight() {
    if (!m_UsesHeight) return;
    const float way = m_Target.y - m_Owner.GetPosition().y, step = m_Owner.GetWorld().GetClock().m_Step;
    m_VerticalSpeed = std::max(0.0f, m_Up * way / m_Time);
    if (std::abs(way) < step * m_VerticalSpeed) m_VerticalSpeed = std::abs(way) / step;
}

CHARACTER_STATE CharacterSyncMove::GetToldState() const {
    const std::optional<BGGSFSMBaseData>& told = m_Owner.GetCharacterData()->m_NetPackage;
    return static_cast<CHARACTER_STATE>(told ? told->nStateId : 0);
}

void CharacterSyncMove::OnFixedUpdate() {
    // Fly may send a state message that ends this object, so the reference is asked before a
    // member is touched again.
    const Ref<CharacterSyncMove> self(this);
    Fly();
    if (!self || !m_IsMoving) return;
    const CHARACTER_STATE state = GetToldState();
    if (state == CHARACTER_STATE::CS_IDLE) {
        Aim();
        const float distance = GetFlatDistance();
        // At 0.1 m the speed is held to 2; the limit does not sink below 1, so the last bit does
        // not drag on.
        if (distance <= kSlowNear) m_Speed = Clamp(m_Speed, 0, std::max(1.0f, distance * kBraking));
        // m_Time runs on below zero in MoveToPos; half a second past due the fighter is put on the
        // spot even if something blocks it.
        if (distance > kNear && m_Time > -kLate) return;
        m_Owner.GetObject().SetPosition({m_Target.x, m_Owner.GetPosition().y, m_Target.z});
        const BGGSFSMBaseData idle =
            *m_Owner.GetCharacterData()->m_NetPackage;  // it will be replaced by this
        ResetNetMove();
        m_Owner.ChangeStateNet(idle);  // after which it may be gone
    } else if (m_Time > 0) {
        Aim();
        m_Speed = Clamp(GetFlatDistance() / m_Time, 0, m_MostSpeed);
        PlanHeight();
    } else {
        const float part = kCoasting * m_Owner.GetWorld().GetClock().m_Step;
        m_Speed = state == CHARACTER_STATE::CS_MOVE ? Lerp(m_Speed, 0, part) : 0;
        m_VerticalSpeed = 0;
    }
}

bool CharacterSyncMove::MoveToPos(float seconds) {
    if (!m_IsMoving) return false;
    if (m_Owner.m_Velocity == Vec3{}) return m_IsMoving = false;
    m_Time -= seconds;
    float step = m_Speed * seconds;
    // Who runs goes on until there are news. All others have no business behind their target, however long
    // the frame.
    if (GetToldState() != CHARACTER_STATE::CS_MOVE) step = std::min(step, GetFlatDistance());
    m_Owner.GetCCManager().Move(m_Direction * step + Vec3{0, m_Up * m_VerticalSpeed * seconds, 0});
    if (!m_Owner.IsLockedToSides()) m_Owner.SetFaceDir(Normalized(m_Owner.m_Velocity));
    else if (dynamic_cast<CharacterMonster*>(&m_Owner)) m_Owner.SetFaceDir(m_Owner.GetCharacterDirection());
    else m_Owner.SetFaceDir(m_Direction);
    return m_Speed > 0;
}

void CharacterSyncMove::DoLinerMove(Vec3 end, float seconds, bool toGround, const Callback<>& done) {
    if (toGround) end = std::get<Vec3>(OtherTool::GetPointOnGround(end.x, end.z));
    auto& tweens = m_Owner.GetWorld().Get<Tweens>();
    tweens.StopAll(m_Owner.GetObject());
    tweens.Move(m_Owner.GetObject(), end, seconds, done);
}

void CharacterSyncMove::DoMove(Vec3 top, Vec3 end, float seconds, Vec2 wall) {
    // ResetNetMove also clears m_Flight, so it has to come before the new flight is stored.
    ResetNetMove();
    m_Target = std::get<Vec3>(OtherTool::GetPointOnGround(end.x, end.z));
    m_Flight = Flight{m_Owner.GetPosition(), top, wall, seconds};
}

void CharacterSyncMove::Fly() {
    if (!m_Flight) return;
    const float seconds = m_Flight->m_Seconds;
    float& passed = m_Flight->m_Passed;
    passed = std::min(seconds, passed + m_Owner.GetWorld().GetClock().m_Step);
    const bool hasEnded = passed >= seconds;
    // A flight of zero seconds ends in its first step and never divides by zero.
    const Vec3 point = GetFlightPoint(hasEnded ? 1 : passed / seconds);
    if (point.y < m_Owner.GetPosition().y && m_Owner.GetCurAppear() == m_Owner.m_KnockFlyUpAppear.get())
        m_Owner.ChangeAppear(*m_Owner.m_KnockFlyDownAppear, true);
    m_Owner.GetObject().SetPosition(point);
    if (!hasEnded) return;
    m_Flight.reset();
    m_Owner.GetAI().SendStateMessage(CHARACTER_STATE::CS_KNOCKDOWN);
}

// A curve that the top pulls up. It stops at the wall.
Vec3 CharacterSyncMove::GetFlightPoint(float part) const {
    // A quadratic curve does not reach its middle point, so the top's height is doubled: from 0
    // over a top of 2 back to 0, the pull is 4 and halfway the height is 0.5 * 4 = 2. Past the
    // wall, x and z are pinned while the height follows the curve; wall.y holds the z.
    const auto& [start, top, wall, seconds, passed] = *m_Flight;
    const Vec3 pull{top.x, top.y + std::abs(top.y), top.z};
    const float rest = 1 - part;
    Vec3 point = start * (rest * rest) + pull * (2 * rest * part) + m_Target * (part * part);
    const bool isPast = m_Target.x < top.x ? point.x < wall.x : m_Target.x > top.x && point.x > wall.x;
    if (isPast) point = {wall.x, point.y, wall.y};
    return point;
}

}  // namespace game
