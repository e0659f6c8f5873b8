/*
 * Lets a character rest, move and come to a stop, and gives other states their way back to rest. A
 * move takes two steps: SetParam stores its kind and goal, then Enter hands them to the owner's
 * m_MoveAppear, so the parameters must be set before the change of state. Execute watches that
 * appearance, and once it is no longer active leads to rest or, for a player after a long enough
 * run, to the stopping state.
 */
#include "action/states/Ground.h"

#include "action/states/Vehicles.h"
#include "character/kinds/Kinds.h"

namespace game {

static constexpr float kSlidesAfter = 0.5f;  // seconds of running

void ReturnToIdle(CharacterAI& ai) {
    if (ai.GetOwner().IsInVehicle) ai.ChangeTo<DriveVehicleState>();
    else ai.ChangeTo<IdleState>();
}

void WalkOnOrRest(CharacterAI& ai) {
    const Character& owner = ai.GetOwner();
    if (!owner.m_IsRockerControl || owner.m_JoyStickDirection == Vec3{}) return ReturnToIdle(ai);
    ai.Get<MoveState>().SetParam({MoveType::MT_MoveToDir, owner.m_JoyStickDirection, 1.0f});
    ai.ChangeTo<MoveState>();
}

void IdleState::Enter(CharacterAI& ai) {
    ai.SetCharacterState(kState);
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_IdleAppear, true);
}

void MoveState::SetParam(const StateParams& params) {
    // With nothing passed the last values stay. After an Exit the type is MT_Null, for which Enter
    // sets no new goal.
    if (params.IsEmpty()) return;
    m_MoveType = params.Constant<MoveType>(0);
    switch (m_MoveType) {
        case MoveType::MT_MoveToTarget: m_Target = params.Get<Character>(1); break;
        case MoveType::MT_MoveToDir: m_MoveDir = params.Vector(1).value_or(Vec3{}); break;
        case MoveType::MT_MoveToPos:
        case MoveType::MT_TransToPos: m_MovePos = params.Vector(1).value_or(Vec3{}); break;
        default: break;
    }
    m_MoveSpeed = static_cast<float>(params.Number(2, m_MoveSpeed));
    m_StopDis = static_cast<float>(params.Number(3));
    m_Reached = params.Call(4);
}

void MoveState::Enter(CharacterAI& ai) {
    MoveAppear& moving = *ai.GetOwner().m_MoveAppear;
    // Who moves already only gets a new goal below; the state is not set a second time.
    if (!ai.IsInState(kState)) ai.SetCharacterState(kState, moving.GetMoveMode());
    switch (m_MoveType) {
        case MoveType::MT_MoveToTarget:
            // Without a target the stored position serves instead.
            moving.SetMovePosition(m_MoveType, m_Target ? m_Target->GetPosition() : m_MovePos, m_StopDis,
                                   m_Target.Get(), m_Reached);
            break;
        case MoveType::MT_MoveToDir: moving.SetMoveDirection(m_MoveType, m_MoveDir, m_MoveSpeed); break;
        case MoveType::MT_MoveToPos:
        case MoveType::MT_TransToPos:
            moving.SetMovePosition(m_MoveType, m_MovePos, m_StopDis, nullptr, m_Reached);
            break;
        default: break;  // the move before goes on
    }
    ai.GetOwner().ChangeAppear(moving, true);
}

void MoveState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    m_MoveTime += owner.GetWorld().GetClock().m_FrameTime;
    // Who may not move is stopped at once, even halfway. Only MT_TransToPos goes on regardless.
    if (!owner.GetCCManager().m_IsCanMove && m_MoveType != MoveType::MT_TransToPos) return ReturnToIdle(ai);
    // If the character is already in another state, going to rest from here would undo that
    // change.
    if (owner.m_MoveAppear->IsActive() || !ai.IsInState(kState)) return;
    // The time counts all of the move, while the mode is the one at its end: after 0.4 seconds a
    // forward run goes straight to rest, after 0.5 a player slides out.
    const bool slides =
        owner.m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun && m_MoveTime >= kSlidesAfter;
    if (slides && dynamic_cast<CharacterPlayer*>(&owner)) ai.ChangeTo<StopMoveState>();
    else ReturnToIdle(ai);
}

void MoveState::Exit(CharacterAI&) {
    m_MoveTime = 0;
    m_MovePos = m_MoveDir = {};
    m_Target = nullptr;
    m_MoveType = MoveType::MT_Null;
}

void StopMoveState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    owner.m_Velocity = Normalized(owner.m_MoveAppear->m_MoveDir);  // the report of this state carries it
    ai.SetCharacterState(kState);
    owner.ChangeAppear(*owner.m_StopMoveAppear, false);
}

void StopMoveState::Execute(CharacterAI& ai) {
    if (!ai.GetOwner().m_StopMoveAppear->IsActive()) ReturnToIdle(ai);
}

}  // namespace game
