/*
 * Turns server messages into local states and casts for players, monsters and pets. Each kind
 * hands its message to the shared ApplyNetState or ApplyNetSkill, and the NetKind picks the
 * branches there. Both may keep the message in m_NetPackage, from which a player who is shown
 * later catches up. For a repeating shot ApplyNetSkill starts a WeaponLoop; GetSpwanBulletTime
 * then asks it how late each shot is, and any state other than a cast stops it.
 */
#include "action/states/Acts.h"
#include "action/states/Air.h"
#include "action/states/Control.h"
#include "action/states/Ground.h"
#include "action/states/Hits.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

// How remote players, monsters and pets follow the server: its states and its casts.

namespace game {

using CS = CHARACTER_STATE;

void Character::ApplyNetState(const BGGSFSMBaseData& state, NetKind kind) {
    const bool isPlayer = kind == NetKind::Player, isMonster = kind == NetKind::Monster,
               isPet = kind == NetKind::Pet;
    const auto wanted = static_cast<CS>(state.nStateId);
    CharacterAI& ai = GetAI();
    // Kept before the checks below, so even a message that they refuse replaces the previous one.
    m_CharacterData->m_NetPackage = state;
    // A monster takes the server's height. The others keep their own, so for them the distance
    // below is measured on the ground only: a player told of a point 5 above him is not far from
    // it.
    m_NetPos = isMonster ? state.GetPosition() : Vec3{state.fPosX, GetPosition().y, state.fPosZ};
    const bool isFar = game::Distance(GetPosition(), m_NetPos) >= 0.02f;
    const bool isDead = IsInState(CS::CS_DIE);
    // The dead listen only to a birth or another death. A late idle or move would otherwise set a
    // corpse on its feet.
    if (isDead && wanted != CS::CS_DIE && wanted != CS::CS_BORN) return;
    // The state type travels in an empty tag, from which the compiler deduces S.
    const auto snapTo = [&]<class S>(std::type_identity<S>) {
        ResetToNetTransform(state, false);
        ai.ChangeTo<S>();
    };
    const auto takeVelocity = [&] {
        ResetToNetCharacterDirection(state);
        // The vertical part stays 0 here; a jump hands fVelocityY to CharacterGravitySpeed
        // instead.
        m_Velocity = {state.fVelocityX, 0, state.fVelocityZ};
    };

    switch (wanted) {
        case CS::CS_IDLE:  // it walks on to there first
            if (isFar && (isPet || (isPlayer && ai.IsInAnyState({CS::CS_MOVE, CS::CS_STOPMOVE}))))
                return ChangeValueNet(state, CS::CS_MOVE);
            // A player caught in the middle of a cast does not walk the rest: he is put in place
            // and told to idle. A monster skips both tests and snaps however far away it is.
            if (isFar && isPlayer && IsInState(CS::CS_SKILL)) {
                ResetToNetTransform(state, false);
                return ai.SendStateMessage(CS::CS_IDLE);
            }
            return snapTo(std::type_identity<IdleState>());
        case CS::CS_MOVE:
        case CS::CS_SKILL: return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_STOPMOVE:
            // Without a move in progress there is nothing to bring to a stop.
            if (!IsInState(CS::CS_MOVE)) return;
            m_MoveAppear->m_MoveDir = state.GetVelocity();
            ResetToNetCharacterDirection(state);
            return ai.ChangeTo<StopMoveState>();
        case CS::CS_PLAYANIMATION:
            if (!isMonster) return;
            // With an id of 0 no new parameter is passed, but the state is still entered.
            if (state.nAnimID != 0) ai.Get<PlayAnimationState>().SetParam({state.nAnimID});
            return ai.ChangeTo<PlayAnimationState>();
        case CS::CS_PICKUP: return isPlayer ? ai.ChangeTo<PickUpState>() : void();
        case CS::CS_DIE:
            // A repeated death must not reach TellDeath again. The one thing it can still do is
            // move a dead pet, at step 3.
            if (isDead) return isPet && state.nStateStep == 3 ? ResetToNetTransform(state, false) : void();
            ResetToNetTransform(state, !isPet);
            ai.ChangeTo<DieState>();
            TellDeath();
            return;
        case CS::CS_BORN:
            ResetToNetTransform(state, false);
            // Players and anyone flagged m_IsRobot are revived; other monsters and pets enter
            // BornState.
            return isPlayer || m_CharacterData->m_IsRobot ? ReLive(false) : ai.ChangeTo<BornState>();
        case CS::CS_Dodge: {
            if (isPet) return;
            ResetToNetCharacterDirection(state);
            ai.ChangeTo<DodgeState>();
            const Vec3 end = state.GetVelocity();  // the place where the roll ends
            // The time follows from the distance and is capped by DodgeTime. Were kSpeed 6, a roll
            // of 3 would need 0.5 seconds, and a DodgeTime of 0.4 would cut it to 0.4.
            const float seconds = game::Distance(GetPosition(), end) / DodgeState::kSpeed;
            return DoLinerMove(end, end, std::min(GetProperty().DodgeTime, seconds));
        }
        case CS::CS_DIZZY: return isPet ? void() : ai.ChangeTo<DizzyState>();
        case CS::CS_FROZEN: return isPet ? void() : ai.ChangeTo<FrozenState>();
        case CS::CS_SLEEP: return isPet ? void() : ai.ChangeTo<SleepState>();
        case CS::CS_CHARM: return isPet ? void() : ai.ChangeTo<CharmState>();
        case CS::CS_GRASP:
            if (isPet) return;
            if (isPlayer) ai.ChangeTo<GraspState>();
            return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_KNOCKFLYDOWN: return isPet ? void() : FallAfterServer();
        case CS::CS_JUMPUP:
            if (IsInAir()) ResetToNetCharacterHeight(state);  // he may jump off a crate
            takeVelocity();
            GetCCManager().CharacterGravitySpeed = state.fVelocityY;
            // The parameters go in before the change, so that they are there when the state
            // begins.
            ai.Get<JumpUpState>().SetParam({GetCharacterDirection(), state.IsRunningJump()});
            ai.ChangeTo<JumpUpState>();
            return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_FALLDOWN:
            takeVelocity();
            // A monster starts to fall unless it is still in its jump; players and pets do so only
            // out of a cast. Otherwise only the velocity and ChangeValueNet take effect.
            if (isMonster ? !IsInState(CS::CS_JUMPUP) : IsInState(CS::CS_SKILL))
                FallFrom(ai, state.IsRunningJump());
            return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_LAND: takeVelocity(); return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_STANDUP: return ai.ChangeTo<StandUpState>();
        case CS::CS_INTERACTION: return isPlayer ? ai.ChangeTo<InteractionState>() : void();
        default: return;
    }
}

// True when it has begun to cast.
bool Character::ApplyNetSkill(const BGGSFSMBaseData& cast, WeaponLoop& loop, NetKind kind) {
    constexpr int32_t kOnlyEffects = 100;
    if (IsInState(CS::CS_DIE)) return false;
    // A sub-skill of at least 1 takes the place of the skill, except for pets: with nSkillID 12
    // and nSubSkillID 3 a player casts 3 and a pet 12. An nSkillID of 0 means no skill, whatever
    // the sub-skill says.
    const int32_t id = cast.nSubSkillID >= 1 && kind != NetKind::Pet ? cast.nSubSkillID : cast.nSkillID;
    const Shared<Skill> skill = cast.nSkillID != 0 && m_SkillController
                                    ? static_cast<Skill*>(m_SkillController->GetSkill(id))
                                    : nullptr;
    if (!skill) {
        loop.m_Start = 0;
        return false;
    }
    // This step plays the effect of the stage and leaves the state, the current skill and
    // m_NetPackage as they are.
    if (cast.nStateStep == kOnlyEffects && kind != NetKind::Pet) {
        PlaySkillEffect(*skill, cast.nSkillStageID);
        return false;
    }
    // Kept only now, so a cast that was refused above does not overwrite the last message.
    m_CharacterData->m_NetPackage = cast;
    ResetToNetCharacterDirection(cast);
    if (kind == NetKind::Pet) ResetToNetTransform(cast, true);
    if (cast.nSkillStageID > 0) ForceSetToDir(GetCharacterDirection());
    // Must come before SetCurrentSkill and SetSkillStage, after which both would always match. A
    // repeat of the same skill and stage keeps the loop running on its old clock.
    if (m_SkillController->GetCurrentSkill() != skill.Get() || cast.nSkillStageID != skill->GetSkillStage())
        loop.m_Start = 0;
    IsCanCombo = false;
    m_SkillController->SetCurrentSkill(skill.Get());
    skill->SetSkillStage(cast.nSkillStageID);
    skill->CastSkill();
    // The cast has begun by now; the rest only readies the main weapon and its loop.
    if (kind == NetKind::Pet || !IsAvailable() || !skill->IsOfMainWeapon()) return true;

    CharacterData& data = *m_CharacterData;
    // Slot 1 is tried last and so wins if both fit. A monster uses whatever weapon it has there,
    // even if the skill ids differ.
    for (const int32_t slot : {2, 1})
        if (const Ptr<ServerWeaponData> weapon = data.GetHaveWeaponDataFitByPos(slot);
            weapon &&
            (weapon->GetSkillId() == skill->GetSkillID() || (slot == 1 && kind == NetKind::Monster)))
            data.SetCurrUseMainWeapon(slot);
    RemoveWeapon(false);
    if (const Ptr<ServerWeaponData> weapon = data.GetHaveWeaponDataFitByPos(data.GetCurrUseMainWeapon()))
        weapon->SetCurrentWeaponPoint(weapon->m_FirePoint);
    const SkillStageRow* stage = skill->GetSkillStageData(skill->GetSkillStage());
    // Only a stage with projectiles and a CYCLE_COUNT of 1 is timed, and a loop that is already
    // running is not restarted.
    if (stage && stage->CYCLE_COUNT == 1 && stage->PROJECTILEINFO != 0 && loop.m_Start == 0) {
        loop.m_Start = GetWorld().GetClock().m_RealTime;
        loop.m_Index = 0;
        loop.m_Times = OtherTool::SplitToFloat(stage->Damage_Time, "|");
        // The end of the round closes the list, a frame and a half after the animation.
        // Damage_Time "0.1|0.3", ANIMATION_OVER 0.5 and frames of 0.02 give 0.1, 0.3 and 0.53.
        loop.m_Times.push_back(stage->ANIMATION_OVER + 1.5f * GetWorld().GetClock().m_FrameTime);
    }
    return true;
}

float WeaponLoop::GetLag(double now) {
    // A start of 0 means that no loop runs, and a list of one holds only the end of a round.
    if (m_Start == 0 || m_Times.size() <= 1) return 0;
    // Each call uses up one entry, so it has to be made once per shot. With a start of 10 and
    // times 0.1, 0.3 and 0.53, a first call at 10.15 returns 0.05; a second at 10.25 is early and
    // returns 0.
    double due = m_Start + m_Times[m_Index];
    if (++m_Index == m_Times.size()) {  // round again: the last one is its end
        due += m_Times[0];
        m_Start = due;
        m_Index = 1;
    }
    return static_cast<float>(std::max(0.0, now - due));
}

// ---- remote players ----

void CharacterPlayerNet::ChangeStateNet(const BGGSFSMBaseData& state) {
    if (static_cast<CS>(state.nStateId) != CS::CS_SKILL) m_WeaponLoop.m_Start = 0;
    ApplyNetState(state, NetKind::Player);
}

void CharacterPlayerNet::PushSkillNet(const BGGSFSMBaseData& skill) {
    // The values follow only if the cast has begun; a refused one changes nothing more.
    if (ApplyNetSkill(skill, m_WeaponLoop, NetKind::Player)) ChangeValueNet(skill, CS::CS_Null);
}

float CharacterPlayerNet::GetSpwanBulletTime() {
    return m_WeaponLoop.GetLag(GetWorld().GetClock().m_RealTime);
}

// ---- monsters ----

void CharacterMonster::ChangeStateNet(const BGGSFSMBaseData& state) {
    if (static_cast<CS>(state.nStateId) != CS::CS_SKILL) m_WeaponLoop.m_Start = 0;
    ApplyNetState(state, NetKind::Monster);
}

void CharacterMonster::PushSkillNet(const BGGSFSMBaseData& skill) {
    // The result is not needed: unlike a player, a monster gets no ChangeValueNet after its cast.
    ApplyNetSkill(skill, m_WeaponLoop, NetKind::Monster);
}

float CharacterMonster::GetSpwanBulletTime() { return m_WeaponLoop.GetLag(GetWorld().GetClock().m_RealTime); }

// ---- pets ----

void CharacterPet::ChangeStateNet(const BGGSFSMBaseData& state) { ApplyNetState(state, NetKind::Pet); }

void CharacterPet::PushSkillNet(const BGGSFSMBaseData& skill) {
    // Without a controller ApplyNetSkill finds no skill and drops the cast.
    if (!GetSkills()) m_SkillController = new SkillController(*this, {});
    // A throwaway is enough, since for a pet ApplyNetSkill returns before it would start a loop.
    WeaponLoop none;
    ApplyNetSkill(skill, none, NetKind::Pet);
}

}  // namespace game
