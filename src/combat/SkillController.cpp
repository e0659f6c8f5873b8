/*
 * Builds and holds a character's skills and answers whether one may start at this moment. The
 * constructor turns the data that the character brings along into skills, which go into m_Skills,
 * found by id, and into m_AIAutoReleaseSkills, found by slot; GetSkill later adds missing ones to
 * the map alone. CheckSkillCastState passes from cool-downs and costs to the target and then to
 * the AI state, and a caller asks it before ReleaseSkill. Passive skills belong to a separate
 * manager, which hits reach through PassiveSkillTriggerEffect. The table at the end opens the
 * controller to scripts.
 */
#include "combat/SkillController.h"

#include "action/AnimationEventCallBack.h"
#include "action/states/Ground.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillAppear.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"
#include "core/PlainMembers.h"
#include "script/Lua.h"

// Which skills a character has, and whether one may start now.

namespace game {
namespace {

using CS = CHARACTER_STATE;

constexpr int32_t kPassive = 2;    // Skill_Form
constexpr size_t kMostActive = 4;  // as many as there are buttons

// The column CHAR_STATE.
enum SkillCastState {
    // The numbers must agree with the tables, so a new state belongs at the end: put in the
    // middle, it would shift those after it. From 1 in this order, kMove is 3 and kFrozen 13.
    kIdle = 1,
    kAttack,
    kMove,
    kRun,
    kJump,
    kBeHit,
    kBeFly,
    kBeVehicle,
    kBeBorn,
    kPlayAnimation,
    kDash,
    kDizzy,
    kFrozen,
};

// A character without m_MoveAppear does not count as running, so in CS_MOVE it matches kMove and
// not kRun.
bool IsInRun(const Character& character) {
    return character.m_MoveAppear && character.m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun;
}

}  // namespace

// The whole list is kept in m_SkillDatas, passive entries too, because InitPassiveSkills hands it
// to the manager in a later call.
SkillController::SkillController(Character& owner, const std::vector<SkillData>& skills)
    : Counted(&s_Class),
      m_Owner(&owner),
      m_SkillDatas(skills),
      m_PassiveSkillManager(new PassiveSkillManager(owner)) {
    // Without this row the pet cool-down stays at 0.
    if (const auto* row = DataConfigSystemConstantInfoList::Singleton().GetInfoById("PetSkillCD"))
        m_PetSkillCD = static_cast<float>(StringUtil::ToInt(row->VALUE1));
    for (const SkillData& data : skills) {
        const auto* row = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(data.nSkillID);
        // Leaves out ids that the table lacks, passive skills and repeats. With 1001, 1001, 1002
        // there are two skills, and 1001 keeps the level of its first entry.
        if (!row || row->Skill_Form == kPassive || m_Skills.find(data.nSkillID) != m_Skills.end()) continue;
        if (data.nSkillDataType == SkillDataType::WeaponSkill) WeaponSkills.push_back(data.nSkillID);
        // Slots follow the order of the data, so the first usable entry becomes slot 0.
        m_AIAutoReleaseSkills.push_back(MakeSkill(data.nSkillID, data.nSkillLevel));
    }
}

// Opens the ring of counted references in which skill, stage and cast would otherwise keep one
// another alive after the controller is gone. Stages are asked for from 0 upwards until one is
// missing.
SkillController::~SkillController() {
    // A cast holds its skill, and the stage that plays holds the cast.
    for (const auto& [id, skill] : m_Skills)
        for (int32_t stage = 0; const Ptr<SkillAppear> appear = skill->GetSkillAppear(stage); ++stage)
            appear->SetSkillDamageInfo(nullptr);
}

// Owner, id and level are set before Init, and MaxPoint is read after it. An entry already in
// m_Skills under this id is replaced, so both callers look there first.
Shared<Skill> SkillController::MakeSkill(int32_t id, int32_t level) {
    const Shared<Skill> skill = new MagicSkill;
    skill->SetSkillOwner(*m_Owner);
    skill->SetSkillID(id);
    skill->SetSkillLevel(level);
    skill->Init();
    m_Skills[id] = skill;
    if (skill->MaxPoint > 0) AddToUpdatePointSkill(*skill);
    return skill;
}

// A look-up may add to m_Skills, so don't call this while walking over that map. A skill made here
// gets no slot: GetReleaseIndexBySkill gives -1 for it until ResetAIAutoReleaseSkill puts it into
// one.
Ptr<Skill> SkillController::GetSkill(int32_t id) {
    if (const auto known = m_Skills.find(id); known != m_Skills.end()) return known->second.Get();
    // Id 0 stands for no skill and is refused before the table is asked.
    if (id == 0 || !DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(id)) return nullptr;
    // It starts at level 0, not at the 1 that SkillData has by default, and stays there until
    // somebody sets another level.
    const Shared<Skill> skill = MakeSkill(id, 0);
    // Its clips are to show and sound like those of the others.
    if (const Ptr<AnimationEventCallBack> clips = m_Owner->GetObject().GetBelow<AnimationEventCallBack>())
        clips->RegistASkillAnimationEvent(id);
    // The local reference ends here; the one in m_Skills keeps the skill alive for the caller.
    return skill.Get();
}

// Six active skills are cut to the first four. The min matters when there are fewer: resizing two
// to four would add two empty pointers.
SkillController::Skills SkillController::GetSkillsWithButtons(int32_t type) {
    Skills found = GetSkillsOfType(type);
    if (type == Constant::SkillType::Active) found.resize(std::min(found.size(), kMostActive));
    return found;
}

// For the pet type the answer comes from the pet's own controller and holds one skill at most; for
// other types it comes from m_Skills, in the order of that map.
SkillController::Skills SkillController::GetSkillsOfType(int32_t type) {
    Skills found;
    if (type == Constant::SkillType::Pet) {
        const auto data = m_Owner->GetPetData().As<CharacterPetData>();
        // Each missing link, be it the data, the manual skill or a visible pet, ends in a null
        // skill and so in an empty list.
        const std::optional<PetSkillData> manual = data ? data->GetManualSkill() : std::nullopt;
        const Ptr<CharacterPet> pet = m_Owner->GetPet();
        const Ptr<SkillController> skills = pet && pet->IsVisible() ? pet->GetSkills() : nullptr;
        const Ptr<Skill> skill = manual && skills ? skills->GetSkill(manual->skillId) : nullptr;
        // A skill that still cools down is left out, so an empty list can also mean that the pet
        // must wait.
        if (skill && skill->GetSkillCDTime() <= 0) found.emplace_back(skill);
        return found;
    }
    for (const auto& [id, skill] : m_Skills)
        if (skill->GetType() == type) found.push_back(skill);
    return found;
}

// Reaches the skills made so far, those from GetSkill included. One that is made afterwards starts
// at its own level again.
void SkillController::SetAllSkillLevel(int32_t level) {
    for (const auto& [id, skill] : m_Skills) skill->SetSkillLevel(level);
}

bool SkillController::IsWeaponSkill(const Skill& skill) {
    return skill.IsOfMainWeapon() || skill.IsOfPickedUpWeapon();
}

// ---- may it start? ----

bool SkillController::CheckSkillCastState(int32_t id, bool isPressed) {
    // This may make the skill, so even a refused question can leave a new entry in m_Skills.
    const Ptr<Skill> skill = GetSkill(id);
    // The order counts: the chain stops at the first refusal, and GetSkillCanAllow, which can turn
    // the character and change its target, comes last. Moved forward, it would turn him for a
    // skill that is cooling down or that he cannot pay for.
    if (!skill || skill->m_IsInSleepBuff || skill->IsInCD() || skill->IsInPreCD() || !skill->IsMPEnough() ||
        !skill->IsDistanceSatisfied() || !GetBulletIsCanFire(skill) || !GetSkillCanAllow(skill, isPressed))
        return false;
    // While a follow-up waits it is offered instead; alone, a follow-up cannot start.
    if (skill->Combo_Skill ? skill->IsInCombo() : IsComboChildSkill(id)) return false;
    return IsStateFor(*skill);
}

// One match is enough: "1|3" allows the skill to somebody who stands or walks, but not to one who
// runs, which is 4. A list without entries allows nothing.
bool SkillController::IsStateFor(const Skill& skill) const {
    const std::vector<int32_t> states = OtherTool::SplitToInt(skill.m_SkillConfigInfo->CHAR_STATE, "|");
    return std::ranges::any_of(states, [&](int32_t state) { return IsInCastState(state); });
}

bool SkillController::IsInCastState(int32_t castState) const {
    // A held character still gets past the next test for kDizzy and kFrozen, so a skill that lists
    // 12 or 13 can start while its owner is in that state.
    const CharacterAI& ai = m_Owner->GetAI();
    // Who is about to be held begins nothing more.
    if (m_Owner->IsHeld() && castState != kDizzy && castState != kFrozen) return false;
    switch (castState) {
        // Stopping, landing and interacting count as standing, so a skill that lists 1 need not
        // wait for them to end.
        case kIdle: return ai.IsInAnyState({CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_LAND, CS::CS_INTERACTION});
        case kAttack: return ai.IsInState(CS::CS_SKILL);
        // CS_MOVE is shared out between this case and the next by the move mode, so exactly one of
        // the two fits a moving character.
        case kMove: return ai.IsInState(CS::CS_MOVE) && !IsInRun(*m_Owner);
        case kRun: return ai.IsInState(CS::CS_MOVE) && IsInRun(*m_Owner);
        case kJump:  // who has just landed begins no further fall
            // Rising always fits. Falling fits only in the air, because the state can still be
            // CS_FALLDOWN when the ground is already reached.
            return ai.IsInState(CS::CS_JUMPUP) ||
                   (ai.IsInState(CS::CS_FALLDOWN) && !m_Owner->GetCCManager().IsGround());
        case kBeHit: return ai.IsInState(CS::CS_BE_HIT);
        case kBeFly: return ai.IsInAnyState({CS::CS_KNOCKFLY, CS::CS_KNOCKDOWN});
        case kBeVehicle: return ai.IsInAnyState({CS::CS_DriveVehicle, CS::CS_GoIntoVehicle});
        case kBeBorn: return ai.IsInState(CS::CS_BORN);
        case kPlayAnimation: return ai.IsInState(CS::CS_PLAYANIMATION);
        case kDash: return ai.IsInState(CS::CS_DASH);
        case kDizzy: return ai.IsInState(CS::CS_DIZZY);
        case kFrozen: return ai.IsInState(CS::CS_FROZEN);
        // A number outside the enum matches no state, so it neither allows a skill nor disturbs
        // the others in its list.
        default: return false;
    }
}

// Looks for a rival near by, then falls back on the target that a player already has. isPressed
// has no influence on the answer, only on the tip.
bool SkillController::GetSkillCanAllow(Ptr<Skill> skill, bool isPressed) {
    if (!skill) return false;
    // Such a skill returns before the search, so direction and target stay as they are.
    if (skill->m_SkillConfigInfo->ALLOW_NOTARGET == 1) return true;
    if (const Ptr<Character> rival =
            GameEntry::Character->GetNearestRivalCampCharacterInAlert(*m_Owner, {})) {
        // A rival found here replaces the present target, even one that was chosen earlier.
        m_Owner->UpdateDirection(*rival, true);
        m_Owner->SetMyCurrentTarget(rival);
        return true;
    }
    // Characters that are not a player's stop here: they need a rival within the alert and cannot
    // go on with an old target.
    if (!m_Owner->BelongsToPlayer()) return false;
    if (m_Owner->GetMyCurrentTarget()) return true;
    // Whoever asks with isPressed false gets the same refusal without a message on the screen.
    if (isPressed) BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, UILanguage::GetText("SkillNeedTarget"));
    return false;
}

// Having just enough will do: 3 rounds pay for a cost of 3, and a cost of 0 passes with none left.
bool SkillController::GetBulletIsCanFire(Ptr<Skill> skill) const {
    return skill && m_Owner->GetProperty().GetCurAmmu() >= skill->GetSkillBulletCost();
}

bool SkillController::GetBulletIsCanFire() {
    // Only slots 1 and 2 hold main weapons; with another one in use the answer is false and no
    // weapon is looked up.
    const int32_t slot = m_Owner->GetCharacterData()->GetCurrUseMainWeapon();
    return (slot == 1 || slot == 2) && IsMainWeaponReady(slot);
}

// An empty slot is not ready. GetSkill makes the weapon's skill if the character lacks it, which
// is why this method cannot be const.
bool SkillController::IsMainWeaponReady(int32_t slot) {
    const Ptr<ServerWeaponData> weapon = m_Owner->GetCharacterData()->GetHaveWeaponDataFitByPos(slot);
    return weapon && GetBulletIsCanFire(GetSkill(weapon->GetSkillId()));
}

// Searches only the skills that the character has by now, so a follow-up whose parent was never
// made counts as standing alone. If two parents name the same follow-up, the first in the map is
// given.
int32_t SkillController::GetCobomSkillParSkill(int32_t id) const {
    for (const auto& [parent, skill] : m_Skills)
        if (skill->m_SkillConfigInfo->Skill_Combo_Next == id) return parent;
    return 0;
}

// ---- slots ----

int32_t SkillController::GetReleaseIndexBySkill(Ptr<Skill> skill) const {
    // Compares the objects and not their ids, so a skill of the same id that belongs to another
    // character is not found.
    const auto found =
        std::ranges::find(m_AIAutoReleaseSkills, static_cast<Skill*>(skill), &Shared<Skill>::Get);
    return found == m_AIAutoReleaseSkills.end() ? -1
                                                : static_cast<int32_t>(found - m_AIAutoReleaseSkills.begin());
}

Ptr<Skill> SkillController::GetSkillByAutoReleaseIndex(int32_t index) const {
    // The sign is tested before the cast, since -1 would become a huge size_t. So the -1 of
    // GetReleaseIndexBySkill can be passed in and gives null.
    return index >= 0 && static_cast<size_t>(index) < m_AIAutoReleaseSkills.size()
               ? m_AIAutoReleaseSkills[static_cast<size_t>(index)].Get()
               : nullptr;
}

void SkillController::ResetAIAutoReleaseSkill(int32_t id, int32_t index) {
    // Replaces what an existing slot holds and never adds one: with two slots, index 2 is ignored.
    // An id that the tables don't know empties the slot, because GetSkill gives null.
    if (index >= 0 && static_cast<size_t>(index) < m_AIAutoReleaseSkills.size())
        m_AIAutoReleaseSkills[static_cast<size_t>(index)] = GetSkill(id);
}

// ---- passive skills ----

void SkillController::SetPassiveSkillManager(Ptr<PassiveSkillManager> manager) {
    // Null means a fresh manager, not none. The methods below use m_PassiveSkillManager without a
    // test and rely on this.
    m_PassiveSkillManager = manager;
    if (!manager) m_PassiveSkillManager = new PassiveSkillManager(*m_Owner);
}

// Passes on the full list, the entries that already became active skills included.
void SkillController::InitPassiveSkills() { m_PassiveSkillManager->InitPassiveSkill(m_SkillDatas); }

// Replaces by type, so calling it twice does not pile skills up, and an empty list simply clears
// the type. Each entry is added under its own nPassiveSkillType; if that differs from the type
// given here, the next call for this type does not remove it.
void SkillController::AddPassiveSkill(const std::vector<SkillData>& skills, PassiveSkillType type) {
    m_PassiveSkillManager->RemoveAllSkillBySkillType(type);
    for (const SkillData& skill : skills)
        m_PassiveSkillManager->AddPassiveSkill(skill.nSkillID, skill.nSkillLevel, skill.nPassiveSkillType);
}

void SkillController::ClearPassiveSkillBySkillType(PassiveSkillType type) {
    m_PassiveSkillManager->RemoveAllSkillBySkillType(type);
}

// An ordinary hit sets off two triggers, HitTarget for the striker and then BeHit for the one
// struck. A critical one adds Cri and BeCrit in the same order, four in all.
void SkillController::PassiveSkillTriggerEffect(Character& target, const AttackInfo& attack,
                                                const DamageResult& result) {
    using Trigger = PassiveSkillTriggerType;
    // Held as Ref and tested anew in each tell, so that a fighter who is gone after an earlier
    // trigger is passed over.
    const Ref<Character> owner = m_Owner, victim = &target;
    const auto tell = [&](const Ref<Character>& one, Trigger trigger, const Ref<Character>& other) {
        // A fighter without a controller is skipped, while the other one still gets his own
        // trigger.
        const Ptr<SkillController> skills = one ? one->GetSkills() : nullptr;
        if (skills && other)
            skills->GetPassiveSkillManager()->TriggerPassiveSkill(trigger, attack.SkillDamageInfo.Get(),
                                                                  other.Get(), attack);
    };
    tell(owner, Trigger::PassiveSkillTriggerType_HitTarget, victim);
    tell(victim, Trigger::PassiveSkillTriggerType_BeHit, owner);
    if (result.resultType != DamageResultType::DT_CRIT_DAMAGE) return;
    tell(owner, Trigger::PassiveSkillTriggerType_Cri, victim);
    tell(victim, Trigger::PassiveSkillTriggerType_BeCrit, owner);
}

// The strings are the names that scripts use, odd spellings included. Renaming a C++ member is
// harmless to them; changing its string is not.
const ClassOf<SkillController> SkillController::s_Class{
    "SkillController",
    Field("m_SlotSkills", &SkillController::m_SlotSkills),
    Field("m_AIAutoReleaseSkills", &SkillController::m_AIAutoReleaseSkills),
    Field("CurrAIAutoReleaseIndex", &SkillController::CurrAIAutoReleaseIndex),
    Field("WeaponSkills", &SkillController::WeaponSkills),
    Property("PassiveSkillManager", &SkillController::GetPassiveSkillManager,
             &SkillController::SetPassiveSkillManager),
    Method("GetSkill", &SkillController::GetSkill),
    Method("GetAllSkills", &SkillController::GetAllSkills),
    Method(
        "GetAllSkillByType",
        +[](SkillController& self, int32_t type, const ScriptRef& list) {
            // Scripts get the list cut to the buttons, not the full one of GetSkillsOfType.
            const Skills found = self.GetSkillsWithButtons(type);
            // The same skills go into the caller's list and into the return value, so a script may
            // use either.
            FillList(list, found);
            return found;
        }),
    Method("GetSkillNames", &SkillController::GetSkillNames),
    Field("m_SkillDatas", &SkillController::m_SkillDatas),
    Method(
        "IsWeaponSkill", +[](SkillController&, const Skill& skill) { return IsWeaponSkill(skill); }),
    Method("SetSlotSkills", &SkillController::SetSlotSkills),
    Method("SetAllSkillLevel", &SkillController::SetAllSkillLevel),
    Method("GetCurrentSkill", &SkillController::GetCurrentSkill),
    Method("SetCurrentSkill", &SkillController::SetCurrentSkill),
    Method("GetLastSkill", &SkillController::GetLastSkill),
    Method("GetReleaseIndexBySkill", &SkillController::GetReleaseIndexBySkill),
    Method("GetSkillByAutoReleaseIndex", &SkillController::GetSkillByAutoReleaseIndex),
    Method("ResetAIAutoReleaseSkill", &SkillController::ResetAIAutoReleaseSkill),
    Method(
        "CheckSkillCastState",
        +[](SkillController& self, int32_t id) { return self.CheckSkillCastState(id); }),
    Method(
        "GetSkillCanAllow",
        +[](SkillController& self, Ptr<Skill> skill) { return self.GetSkillCanAllow(skill); }),
    Method("GetBulletIsCanFire", Overload<>(&SkillController::GetBulletIsCanFire)),
    Method("GetBulletIsCanFire", Overload<Ptr<Skill>>(&SkillController::GetBulletIsCanFire)),
    Method("GetMianWeapon1CanFire", &SkillController::GetMianWeapon1CanFire),
    Method("GetMianWeapon2CanFire", &SkillController::GetMianWeapon2CanFire),
    Method("IsComboChildSkill", &SkillController::IsComboChildSkill),
    Method("GetCobomSkillParSkill", &SkillController::GetCobomSkillParSkill),
    Method("ReleaseSkill", &SkillController::ReleaseSkill),
    Method(
        "ReqCastSkill", +[](SkillController&, Ptr<Skill> /*skill*/) {}),
    Method("JudgeIsAutoturnRange", &SkillController::JudgeIsAutoturnRange),
    Method("SetIsAutoTurn", &SkillController::SetIsAutoTurn),
    Method("JudgeIsDash", &SkillController::JudgeIsDash),
    Method("GetTargetIsInDashRange", &SkillController::GetTargetIsInDashRange),
    Method(
        "JudegSkillTargetType",
        +[](SkillController&, const ConfigModel::SkillInfoInfo* row) { return JudegSkillTargetType(row); }),
    Method(
        "AutoTurnToTarget", +[](const SkillController& self, Ptr<EntityLogic> target,
                                int32_t /*stage*/) { self.AutoTurnToTarget(target); }),
    Method(
        "AutoTurnToTarget",
        +[](const SkillController& self, Character& target) {
            // This form, which takes a Character, also makes him the current target; the one
            // above, which takes any EntityLogic, only turns.
            self.m_Owner->SetMyCurrentTarget(&target);
            self.AutoTurnToTarget(&target);
        }),
    Method("ForceToStopSkill", &SkillController::ForceToStopSkill),
    Method("GetAvailableSkill", &SkillController::GetAvailableSkill),
    Method("GetAvailableSkillInDitanceStage", &SkillController::GetAvailableSkillInDitanceStage),
    Method("GetStageCommonSkill", &SkillController::GetStageCommonSkill),
    Method("ResetAllSkillCD", &SkillController::ResetAllSkillCD),
    Method("ResetPreCD", &SkillController::ResetPreCD),
    Method("GetPetSkillCDTime", &SkillController::GetPetSkillCDTime),
    Method("GetPetSkillCDRatio", &SkillController::GetPetSkillCDRatio),
    Method("ResetPetSkillCDTime", &SkillController::ResetPetSkillCDTime),
    Method("UpdateSkillInfo", &SkillController::UpdateSkillInfo),
    Method("AddToUpdatePointSkill", &SkillController::AddToUpdatePointSkill),
    Method("AddToWaitComboSkill", &SkillController::AddToWaitComboSkill),
    Method("AddPassiveSkill", &SkillController::AddPassiveSkill),
    Method("ClearPassiveSkillBySkillType", &SkillController::ClearPassiveSkillBySkillType),
    Method(
        "PassiveSkillTriggerEffect",
        +[](SkillController& self, Character& target, const SkillStageRow* /*stage*/,
            const AttackInfo& attack,
            const DamageResult& result) { self.PassiveSkillTriggerEffect(target, attack, result); }),
};

}  // namespace game
