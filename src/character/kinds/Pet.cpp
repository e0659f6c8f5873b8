/*
 * Binds a pet to its master, casts its manual skill and reports to the server what it does. The
 * master may appear later than the pet, so GetMaster is asked on showing and again each update;
 * AI, key input and reports wait until it is found. A press of the key travels as the general
 * attack event and comes back through OnHandleAttackCallback, which decides whether to cast. Mesh
 * and talent effect are switched together by OnSetPetState, and both go when the master dies.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "ai/AIFSM.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "effect/EffectManager.h"
#include "engine/Input.h"
#include "hud/controls/FightKeys.h"
#include "net/GameRealTimeComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;

const ClassOf<CharacterPet, Character> CharacterPet::s_Class{"CharacterPet"};

// Casts to a reference, so data of another kind throws std::bad_cast; there is no null to test
// for.
CharacterPetData& CharacterPet::GetPetData() const {
    return dynamic_cast<CharacterPetData&>(*m_CharacterData);
}

void CharacterPet::InitData() {
    Character::InitData();
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    m_IdleAppear = MakeAppear<IdleAppear>(AppearState::Idle, AppearState::Idle);
    m_MoveAppear = MakeAppear<PlayerMoveAppear>(row.MOVE_ANIMATION, row.RUN_ANIMATION, row.IS_BACKMOVE == 1);
    m_IdleSpecialAppear = MakeAppear<IdleSpecialAppear>();
    GetAI().SendStateMessage(CS::CS_IDLE);
}

void CharacterPet::OnShow(const Value& userData) {
    Character::OnShow(userData);
    GetMaster();
    // Where the level hides pets, the visibility event is not listened to, so it cannot bring the
    // mesh back.
    if (LevelState::Get().HidePet()) {
        HideSelf(true);
    } else {
        OnSetPetState();
        Hear(EVENT_SYS_PETSKINMESHRENDER_TRIGGER, &CharacterPet::OnSetPetState);
    }
    ShowTalentEffect(m_CharacterData->CharacterID);
    // The same method serves the event and the direct call. It is heard by each shown pet, which
    // is why it compares the id it is given with its own.
    Hear(EVENT_FIGHT_PETHANDSKILL_CHANGE, &CharacterPet::ShowTalentEffect);
    Hear(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, &CharacterPet::OnHandleAttackCallback);
    Hear(EVENT_FIGHT_CHARACTER_DIE, &CharacterPet::OnHandleCharacterDie);
}

// It may come before its master does.
void CharacterPet::GetMaster() {
    if (m_Master) {
        // A master who already has a pet keeps it; this one steps in only when the place is empty.
        if (!m_Master->GetPet()) m_Master->SetPet(this);  // another one of his has gone
        return;
    }
    m_Master = GameEntry::Character->GetCharacterByCharacterID(GetPetData().MasterID);
    // Nothing is set yet, so the next update simply tries again.
    if (!m_Master) return;
    m_Master->SetPet(this);
    // Only the pet of a master who belongs to the player is reported. Until the master is found
    // the flag is not set here, and so nothing is sent for it by this path.
    m_NeedNetSync = m_Master->BelongsToPlayer();
    // The AI may be missing if the pet came first, because CanInitAIFSM refuses while the master's
    // data is not there. It is made up for here.
    if (!GetAIFSM()) InitAIFSM();
    BGEvent.SendEvent(EVENT_FIGHT_PET_SKILL_CHANGE, GetPetData().MasterID);
}

void CharacterPet::OnUpdate(float seconds, float unscaledSeconds) {
    Character::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    GetMaster();
    GetAI().Update();
    if (IsAvailable() && GetSkills() && BelongsToPlayer()) GetSkills()->UpdateSkillInfo(seconds);
    // Availability is asked anew at each step, because the state or skill update before it may
    // have ended the pet.
    if (IsAvailable() && GetAIFSM() && IsCanUpdateAIFSM()) GetAIFSM()->Update(seconds);
    if (!IsAvailable()) return;
    UpdateKeys();
    UpdateReports();
}

// Asks for the master's data, not for his character, so the answer does not depend on m_Master
// having been found. The pet of a networked master gets no AI here.
bool CharacterPet::CanInitAIFSM() const {
    const Ptr<CharacterData> master =
        GameEntry::Character->GetCharacterDataByCharacterID(GetPetData().MasterID);
    return master && !master->IsNetCharacter;
}

// In the city it only walks with its master.
bool CharacterPet::IsCanUpdateAIFSM() {
    if (!m_Master || m_Master->IsNetCharacter()) return false;
    // Outside the city the AI runs freely. Inside, it runs only in its pet stage, and a pet
    // without an AI passes too, as the caller checks for that itself.
    return !LevelState::Get().IsMainCity() || !GetAIFSM() || GetAIFSM()->IsInPetStage();
}

void CharacterPet::UpdateKeys() {
    const Input& input = GetWorld().GetInput();
    // Only the main player's own pet listens to the key, and most frames end here because the key
    // has neither gone down nor up.
    if (!m_Master || !m_Master->IsMainPlayer() || !(input.WentDown(Key::V) || input.WentUp(Key::V))) return;
    if (FightKeys::Reaches(GetWorld(), Key::V)) PressManualSkill(input.WentDown(Key::V));  // either casts it
}

// Does not cast by itself: it sends the event that a button press would, so the checks in
// OnHandleAttackCallback hold for the key too. Without a manual skill nothing is sent.
void CharacterPet::PressManualSkill(bool isPress) {
    const std::optional<PetSkillData> skill = GetPetData().GetManualSkill();
    if (skill)
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, {.isPress = isPress,
                                                              .skillId = skill->skillId,
                                                              .skillType = SkillBtnType::PetSkill,
                                                              .petSkillData = *skill});
}

void CharacterPet::OnHandleAttackCallback(const SkillInfo& press) {
    const LevelState& scene = LevelState::Get();
    // Gives null if the event carries no pet skill, as with an ordinary attack; that is tested
    // below before the skill is read.
    const auto* skill = press.petSkillData.Find<const PetSkillData>();
    if (!m_Master || !m_Master->BelongsToPlayer() || !IsVisible() || scene.IsStopInput ||
        !scene.IsGameStart || !GetSkills())
        return;
    // The event is shared with other attacks, so this lets through only a pet button whose skill
    // has type 0.
    if (press.skillType != SkillBtnType::PetSkill || !skill || skill->skillType != 0) return;
    // The skill is looked up and released only if its present state allows a cast; otherwise the
    // press is dropped, not kept for later.
    if (GetSkills()->CheckSkillCastState(press.skillId))
        GetSkills()->ReleaseSkill(GetSkills()->GetSkill(press.skillId));
}

// ---- whether it is seen, and its talent ----

void CharacterPet::OnSetPetState() {
    const bool isShown = !GetPetData().IsHide();
    SetMeshState(isShown);
    if (isShown) ShowTalentEffect(m_CharacterData->CharacterID);
    else HideTalentEffect();
}

void CharacterPet::HideTalentEffect() {
    // The id is set to 0 in the same step as it is read, so a second call finds nothing and cannot
    // hide an effect twice.
    if (const int32_t effect = std::exchange(m_TalentEffectEntityId, 0))
        GameEntry::Effect->HideEffect(effect);
}

void CharacterPet::ShowTalentEffect(int64_t pet) {
    if (pet != m_CharacterData->CharacterID) return;
    // The old effect goes first, so a changed talent replaces it and does not add a second one. If
    // the new talent is missing or has no effect, the pet is left with none.
    HideTalentEffect();
    const Shared<PetTalentInformationInfo>& talent = GetPetData().PetTalentInfo;
    if (talent && !talent->strEffect.empty())
        m_TalentEffectEntityId = GameEntry::Effect->ShowCommonFollowEffect(
            AssetUtility::Effect::GetEffectPrefabPath(talent->strEffect), *this, -1,
            GetHitPoint(HitPoint::Point_Bottom));
}

void CharacterPet::OnHandleCharacterDie(Ptr<CharacterData> data) {
    // Deaths of others are passed over; the master is known by his CharacterID. The pet stays in
    // being and only its mesh and talent effect go.
    if (!m_Master || data->CharacterID != m_Master->GetCharacterData()->CharacterID) return;
    SetMeshState(false);
    HideTalentEffect();
}

// ---- what the server is told ----

bool CharacterPet::CanSync() const { return m_NeedNetSync && IsOnline(); }

// The base changes the state first, whatever is reported. The six states listed are not sent from
// here; a skill is reported by AppearChanged, which can name the skill and its stage.
void CharacterPet::ChangeState(CS state, const Value& param) {
    Character::ChangeState(state, param);
    switch (state) {
        case CS::CS_SKILL:
        case CS::CS_BE_HIT:
        case CS::CS_DIE:
        case CS::CS_KNOCKFLY:
        case CS::CS_KNOCKDOWN:
        case CS::CS_STANDUP: return;
        default: break;
    }
    if (CanSync()) GameEntry::GameRealTimeComp->OnStateChange(this, state, param);
}

void CharacterPet::AppearChanged() {
    // Null unless the pet is in its skill state and has a skill controller, so changes of
    // appearance in other states send nothing.
    const Ptr<Skill> skill =
        IsInState(CS::CS_SKILL) && GetSkills() ? GetSkills()->GetCurrentSkill() : nullptr;
    if (skill && CanSync())
        GameEntry::GameRealTimeComp->OnUseSkill(this, skill, skill->GetLastSkillStage(), 0);
}

// As often as those of its master: on other screens it would stand still, and then be elsewhere.
void CharacterPet::UpdateReports() {
    const double now = GetWorld().GetClock().m_RealTime;
    // Uses real time, so slowed or paused game time does not change the rhythm. If the span were
    // 0.1, a report at 5.0 would be followed by none before 5.1 has passed.
    if (!CanSync() || now - m_LastReport <= GlobalConst::SyncFrequencySpan) return;
    // Moved on even if there turns out to be no movement to send, so an idle pet also waits out
    // the span.
    m_LastReport = now;
    SyncCharacterInfo();
}

void CharacterPet::SyncCharacterInfo() {
    if (m_SyncMove.empty()) return;
    // Only the last recorded movement is sent; older ones are out of date and are dropped. It has
    // to be a copy, because a reference into the list would be left dangling by the clear.
    const SyncMoveInfo newest = m_SyncMove.back();
    m_SyncMove.clear();
    GameEntry::GameRealTimeComp->OnValueChange(this, GetAI().GetCharacterState(), newest);
}

}  // namespace game
