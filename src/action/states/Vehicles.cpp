#include "action/states/Vehicles.h"

#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "framework/SettingModule.h"

namespace game {

static void Begin(CharacterAI& ai, CHARACTER_STATE state) {
    CharacterData& data = *ai.GetOwner().GetCharacterData();
    data.StopAutoDirection = data.StopGravity = true;
    ai.SetCharacterState(state);
}

static void End(Character& owner) {
    CharacterData& data = *owner.GetCharacterData();
    data.StopAutoDirection = data.StopGravity = false;
}

// A vehicle hides the still shadow of who sits in it.
static void SetInVehicle(Character& owner, bool isIn) {
    owner.IsInVehicle = isIn;
    owner.OnRealtimeShadow(GameEntry::Setting->GetInt(Constant::Setting::Shadow, 0));
}

void LeaveVehicle(Character& owner) {
    End(owner);
    SetInVehicle(owner, false);
}

void PrepareRide(Character& owner, const StateParams& params) {
    GoIntoVehicleState& state = owner.GetAI().Get<GoIntoVehicleState>();
    state.SetParam(params);
    state.HandOn(owner.GetAI());
}

void GoIntoVehicleState::SetParam(const StateParams& params) {
    if (!params.Has(2)) return;
    m_TurnType = StringUtil::ToInt(params.Text(0));
    m_GoinAnimId = StringUtil::ToInt(params.Text(1));
    m_StayAnimId = StringUtil::ToInt(params.Text(2));
    m_Speed = StringUtil::ToFloat(params.Text(3));
    m_SkillType = params.Text(4);
}

void GoIntoVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    SetInVehicle(owner, true);
    owner.ForceSetToDir(owner.GetCharacterDirection());
    HandOn(ai);
    if (m_TurnType != 1 || m_GoinAnimId <= 0) return;
    owner.m_GoIntoVehicleAppear->SetAnimationId(m_GoinAnimId);
    owner.ChangeAppear(*owner.m_GoIntoVehicleAppear, false);
}

void GoIntoVehicleState::HandOn(CharacterAI& ai) const {
    if (m_TurnType == 1) {
        ai.Get<StayVehicleState>().m_StayAnimId = m_StayAnimId;
    } else {
        ai.Get<DriveVehicleState>().m_StayAnimId = m_StayAnimId;
        static_cast<DriveVehicleAppear&>(*ai.GetOwner().m_DriveVehicleAppear).m_VehicleSpeed = m_Speed;
    }
}

void GoIntoVehicleState::Execute(CharacterAI& ai) {
    if (ai.GetOwner().m_GoIntoVehicleAppear->IsActive()) return;
    if (m_TurnType == 1) ai.ChangeTo<StayVehicleState>();
    else ai.ChangeTo<DriveVehicleState>();
}

// The seat takes him in again.
void GoIntoVehicleState::Exit(CharacterAI& ai) {
    if (m_TurnType == 1) LeaveVehicle(ai.GetOwner());
    else End(ai.GetOwner());
}

void StayVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    owner.m_StayVehicleAppear->SetAnimationId(m_StayAnimId);
    owner.ChangeAppear(*owner.m_StayVehicleAppear, false);
    SetInVehicle(owner, true);
}

void StayVehicleState::Exit(CharacterAI& ai) { LeaveVehicle(ai.GetOwner()); }

void GoOutVehicleState::SetParam(const StateParams& params) {
    if (!params.IsEmpty()) m_GoOutAnimId = StringUtil::ToInt(params.Text(0));
}

void GoOutVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    if (m_GoOutAnimId <= 0) return;
    owner.m_GoOutVehicleAppear->SetAnimationId(m_GoOutAnimId);
    owner.ChangeAppear(*owner.m_GoOutVehicleAppear, false);
}

void GoOutVehicleState::Execute(CharacterAI& ai) {
    if (ai.GetOwner().m_GoOutVehicleAppear->IsActive()) return;
    if (ai.GetOwner().GetCCManager().IsGround()) ai.ChangeTo<IdleState>();
    else FallFrom(ai, false);
}

void GoOutVehicleState::Exit(CharacterAI& ai) { LeaveVehicle(ai.GetOwner()); }

// ---- driving ----

void DriveVehicleState::SetParam(const StateParams& params) {
    m_StopDis = static_cast<float>(params.Number(3));
    m_Reached = params.Call(4);
    if (params.IsEmpty()) return;
    m_MoveType = params.Constant<MoveType>(0);
    if (m_MoveType == MoveType::MT_MoveToTarget) m_Target = params.Get<Character>(1);
    else if (m_MoveType == MoveType::MT_MoveToDir) m_MoveDir = params.Vector(1).value_or(Vec3{});
    else m_MovePos = params.Vector(1).value_or(m_MovePos);
}

void DriveVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    DriveVehicleAppear& driving = static_cast<DriveVehicleAppear&>(*owner.m_DriveVehicleAppear);
    driving.SetDriverAnim(m_StayAnimId);
    const StateCallback reached = std::exchange(m_Reached, {});
    const MoveType type =
        std::exchange(m_MoveType, MoveType::MT_Null);  // who comes back has no goal any more
    const Ptr<Character> target = type == MoveType::MT_MoveToTarget ? m_Target.Get() : nullptr;
    if (type == MoveType::MT_MoveToDir) driving.SetMoveDirection(type, m_MoveDir);
    else
        driving.SetMovePosition(type, target ? target->GetPosition() : m_MovePos, m_StopDis, reached, target);
    owner.ChangeAppear(driving, false);
    SetInVehicle(owner, true);
}

void DriveVehicleAppear::SetMovePosition(MoveType type, Vec3 point, float stopDis,
                                         const StateCallback& reached, Ptr<Character> target) {
    m_MovePathIndex = 1;
    m_MoveType = type;
    m_MovePoint = point;
    m_StopDis = stopDis;
    m_Target = target;
    m_Reached = reached;
}

void DriveVehicleAppear::SetMoveDirection(MoveType type, Vec3 direction) {
    m_MoveType = type;
    m_MoveDir = direction;
    m_StopDis = 0;
    m_Target = nullptr;
    m_Reached = {};
    if (!GetOwner().GetCharacterData()->GetAutoControl()) m_MovePoint = {};
}

void DriveVehicleAppear::Active() { PlayUntilChanged(); }  // Update chooses the clips

void DriveVehicleAppear::OnDeActive() {
    Appear::OnDeActive();
    m_VehicleSpeed = 0;
}

bool DriveVehicleAppear::CanMoveDeActive() {
    Character& owner = GetOwner();
    const Vec3 here = owner.GetPosition();
    const bool isTargetGone = m_MoveType == MoveType::MT_MoveToTarget && !m_Target;
    const Vec3 goal = m_MoveType == MoveType::MT_MoveToTarget && m_Target
                          ? m_Target->GetPosition()
                          : Vec3{m_MovePoint.x, here.y, m_MovePoint.z};
    bool isOver =
        isTargetGone || (m_MoveType != MoveType::MT_MoveToDir && game::Distance(here, goal) <= m_StopDis);
    if (m_MoveType == MoveType::MT_MoveToPos || m_MoveType == MoveType::MT_MoveToTarget)
        isOver |= !owner.AStartPath || m_MovePathIndex >= owner.AStartPath->m_Points.size();
    if (m_MoveType == MoveType::MT_MoveToDir) isOver |= !owner.m_IsRockerControl && m_VehicleSpeed > 0;
    if (m_MoveType == MoveType::MT_Null) isOver = true;
    if (isOver) owner.AStartPath.reset();
    return isOver;
}

void DriveVehicleAppear::Update(float seconds) {
    Character& owner = GetOwner();
    if (owner.IsHeld()) {  // he goes on afterwards
        owner.PlayDriverAnimation("Driver");
        return PlayClip(m_DriverAnimName);
    }
    if (CanMoveDeActive()) {
        owner.PlayDriverAnimation("Driver");
        PlayClip(m_DriverAnimName);
        return m_Reached.Tell(owner);
    }
    if (m_MoveType == MoveType::MT_MoveToDir) {
        m_MoveDir = owner.m_JoyStickDirection;
        owner.Move(m_MoveDir, m_VehicleSpeed);
    } else if (!FollowPath(seconds)) {
        return;
    }
    ShowDirection();
}

bool DriveVehicleAppear::FollowPath(float seconds) {
    Character& owner = GetOwner();
    if (!owner.AStartPath || m_MovePathIndex >= owner.AStartPath->m_Points.size()) {
        owner.AStartPath.reset();
        return false;
    }
    const Vec3 way = owner.AStartPath->m_Points[m_MovePathIndex] - owner.GetPosition(), flat{way.x, 0, way.z};
    const float step = m_VehicleSpeed * seconds, left = Length(flat);
    m_MoveDir = Normalized(flat);
    if (step > left) ++m_MovePathIndex;
    owner.GetCCManager().Move(m_MoveDir * std::min(step, left));
    owner.SetCharacterDirection(CharacterDirection::Right);
    owner.SetFaceDir(CharacterDirection::Right);
    return true;
}

// The vehicle leans into the picture or out of it, and so does who drives it.
void DriveVehicleAppear::ShowDirection() {
    const bool looksRight = GetOwner().GetCharacterDirection() == CharacterDirection::Right;
    const float x = m_MoveDir.x, z = m_MoveDir.z;
    if (z != 0) {
        GetOwner().PlayDriverAnimation(z > 0 ? "DriverUp" : "DriverDown");
        return PlayClip(m_DriverAnimName + (looksRight == (z > 0) ? "1" : "2"));
    }
    if (x != 0) GetOwner().PlayDriverAnimation(x < 0 ? "DriverBack" : "DriverForward");
    PlayClip(m_DriverAnimName);
}

// Not every figure leans.
void DriveVehicleAppear::PlayClip(const std::string& clip) {
    if (animationName != clip && GetOwner().PlayAnimation(clip, true, 0.3f)) animationName = clip;
}

}  // namespace game
