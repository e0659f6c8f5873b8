/*
 * Takes a fighter into a vehicle, keeps him sitting or driving there, and lets him out.
 * GoIntoVehicleState reads the ride's texts and hands clip and speed on to StayVehicleState for a
 * passenger, or to DriveVehicleState and its appearance for a driver. The states share the gravity
 * and direction switches in CharacterData and the IsInVehicle mark, which are set on the way in
 * and must be cleared on the way out. DriveVehicleState passes its goal to DriveVehicleAppear,
 * which moves him and makes the state forget the goal once it is reached.
 */
#include "action/states/Vehicles.h"

#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "framework/SettingModule.h"

namespace game {

// Gravity would pull him out of the seat and auto direction would turn him. The switches stay on
// until End, which DriveVehicleState does not call itself: a skill cast while driving keeps them.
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
    owner.OnRealtimeShadow(GameEntry::Setting->GetInt(Constant::Setting::Shadow));
}

// Without a clip for his seat he stands in it, or the one before would go on.
static int32_t ChooseClip(const Character& owner, int32_t wanted) {
    return owner.GetHaveAnimation(wanted) ? wanted : static_cast<int32_t>(AppearState::Idle);
}

// Undoes both Begin and SetInVehicle, without a change of state.
void LeaveVehicle(Character& owner) {
    End(owner);
    SetInVehicle(owner, false);
}

// Fills the following states without entering GoIntoVehicleState, so no clip of getting in is
// played.
void PrepareRide(Character& owner, const StateParams& params) {
    GoIntoVehicleState& state = owner.GetAI().Get<GoIntoVehicleState>();
    state.SetParam(params);
    state.HandOn(owner.GetAI());
}

void GoIntoVehicleState::SetParam(const StateParams& params) {
    // With fewer than three parameters the values of the last call stay.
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
    // A driver, or a passenger without a clip, gets no appearance here, so Execute finds none
    // active and moves on to the next state.
    if (m_TurnType != 1 || m_GoinAnimId <= 0) return;
    owner.m_GoIntoVehicleAppear->SetAnimationId(m_GoinAnimId);
    owner.ChangeAppear(*owner.m_GoIntoVehicleAppear, false);
}

// Type 1 is the passenger; other values, 0 included, make a driver.
void GoIntoVehicleState::HandOn(CharacterAI& ai) const {
    if (m_TurnType == 1) {
        ai.Get<StayVehicleState>().m_StayAnimId = m_StayAnimId;
    } else {
        ai.Get<StayVehicleState>().m_Seat = nullptr;  // where he sat before may go
        ai.Get<DriveVehicleState>().m_StayAnimId = m_StayAnimId;
        ai.Get<DriveVehicleState>().ForgetGoal();  // of the last ride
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
    // A passenger's mark is cleared here and set again by StayVehicleState::Enter, so he is also
    // out if another state follows. A driver keeps the mark and loses just the switches, which
    // DriveVehicleState::Enter sets again.
    if (m_TurnType == 1) LeaveVehicle(ai.GetOwner());
    else End(ai.GetOwner());
}

void StayVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    owner.m_StayVehicleAppear->SetAnimationId(ChooseClip(owner, m_StayAnimId));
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
    // Without a clip Execute can leave on its first run.
    if (m_GoOutAnimId <= 0) return;
    owner.m_GoOutVehicleAppear->SetAnimationId(m_GoOutAnimId);
    owner.ChangeAppear(*owner.m_GoOutVehicleAppear, false);
}

void GoOutVehicleState::Execute(CharacterAI& ai) {
    if (ai.GetOwner().m_GoOutVehicleAppear->IsActive()) return;
    // Gravity was off, so he may be in the air when the clip ends; then he falls, and not as a
    // runner.
    if (ai.GetOwner().GetCCManager().IsGround()) ai.ChangeTo<IdleState>();
    else FallFrom(ai, false);
}

void GoOutVehicleState::Exit(CharacterAI& ai) { LeaveVehicle(ai.GetOwner()); }

// ---- driving ----

void DriveVehicleState::SetParam(const StateParams& params) {
    // Stop distance and callback are replaced by every call, even an empty one; the goal below is
    // kept when the parameters are empty.
    m_StopDis = static_cast<float>(params.Number(3));
    m_Reached = params.Call(4);
    if (params.IsEmpty()) return;
    m_IsNewGoal = true;
    m_MoveType = params.Constant<MoveType>(0);
    if (m_MoveType == MoveType::MT_MoveToTarget) m_Target = params.Get<Character>(1);
    else if (m_MoveType == MoveType::MT_MoveToDir) m_MoveDir = params.Vector(1).value_or(Vec3{});
    else m_MovePos = params.Vector(1).value_or(m_MovePos);
}

// MT_Null is what DriveVehicleAppear::IsOver takes as having nowhere to go.
void DriveVehicleState::ForgetGoal() {
    m_MoveType = MoveType::MT_Null;
    m_Reached = {};
}

// After a skill, too: then he drives on.
void DriveVehicleState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    Begin(ai, kState);
    DriveVehicleAppear& driving = static_cast<DriveVehicleAppear&>(*owner.m_DriveVehicleAppear);
    driving.SetDriverAnim(ChooseClip(owner, m_StayAnimId));
    // If the target is gone this is null, and he heads for the position last noted in m_MovePos.
    const Ptr<Character> target = m_MoveType == MoveType::MT_MoveToTarget ? m_Target.Get() : nullptr;
    if (target) m_MovePos = target->GetPosition();  // where he goes when it is gone
    if (m_MoveType == MoveType::MT_MoveToDir) driving.SetMoveDirection(m_MoveType, m_MoveDir, 1);
    else driving.SetMovePosition(m_MoveType, m_MovePos, m_StopDis, target, m_Reached);
    // The path index goes back to 1 for a new goal only. Coming back from a skill he keeps his
    // place on the path, not driving it from the start again.
    if (std::exchange(m_IsNewGoal, false)) driving.BeginPath();
    owner.ChangeAppear(driving, false);
    SetInVehicle(owner, true);
}

void DriveVehicleAppear::Active() { PlayUntilChanged(); }  // Update chooses the clips

void DriveVehicleAppear::OnDeActive() {
    MoveAppear::OnDeActive();
    m_VehicleSpeed = 0;
}

bool DriveVehicleAppear::IsOver() {
    switch (m_MoveType) {
        case MoveType::MT_Null: return true;
        // Steering by stick ends when the stick is let go, provided the vehicle has a speed.
        case MoveType::MT_MoveToDir: return !GetOwner().m_IsRockerControl && m_VehicleSpeed > 0;
        default: return MoveAppear::IsOver();
    }
}

// At its goal he stays in it.
void DriveVehicleAppear::Update(float seconds) {
    Character& owner = GetOwner();
    const bool isHeld = owner.IsHeld();  // he goes on afterwards
    // Held or at the goal, he takes the neutral clips below. Being held returns before the goal is
    // forgotten, so the drive resumes later.
    if (!isHeld && !IsOver()) return MoveAppear::Update(seconds);
    owner.PlayDriverAnimation("Driver");
    PlayClip(m_DriverAnimName);
    if (isHeld) return;
    owner.AStartPath.reset();  // by which others know that he waits
    // Forgotten before the callback is told: if that sets a new goal, forgetting afterwards would
    // wipe it out.
    owner.GetAI().Get<DriveVehicleState>().ForgetGoal();
    m_Reached.Tell(owner);
}

void DriveVehicleAppear::MoveToDir() {
    GetOwner().Move(m_MoveDir, m_VehicleSpeed);
    ShowDirection();
}

void DriveVehicleAppear::ShowPathStep(float /*speed*/) {
    // On a path he faces right whichever way it leads, so ShowDirection picks the lean by z alone.
    GetOwner().SetCharacterDirection(CharacterDirection::Right);
    GetOwner().SetFaceDir(CharacterDirection::Right);
    ShowDirection();
}

// The vehicle leans into the picture or out of it, and so does who drives it.
void DriveVehicleAppear::ShowDirection() {
    const bool looksRight = GetOwner().GetCharacterDirection() == CharacterDirection::Right;
    const float x = m_MoveDir.x, z = m_MoveDir.z;
    // Depth goes before x, so a diagonal shows the lean. Facing right, z = 1 gives clip "1" and z
    // = -1 gives "2"; facing left it is the other way round.
    if (z != 0) {
        GetOwner().PlayDriverAnimation(z > 0 ? "DriverUp" : "DriverDown");
        return PlayClip(m_DriverAnimName + (looksRight == (z > 0) ? "1" : "2"));
    }
    if (x != 0) GetOwner().PlayDriverAnimation(x < 0 ? "DriverBack" : "DriverForward");
    PlayClip(m_DriverAnimName);
}

// Not every figure leans.
void DriveVehicleAppear::PlayClip(const std::string& clip) {
    // The name is noted only if the clip did start. A running clip is not begun again, and a
    // figure lacking this one keeps what it shows.
    if (animationName != clip && GetOwner().PlayAnimation(clip, true, 0.3f)) animationName = clip;
}

}  // namespace game
