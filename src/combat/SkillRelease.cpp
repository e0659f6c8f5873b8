/*
 * Takes a skill from the request to its cast, to a dash in its place or to a forced stop.
 * ReleaseSkill asks SetIsAutoTurn, which picks a target and lets JudgeIsDash send the AI into
 * CS_DASH; then nothing is cast. Otherwise m_CurSkill is set and CastSkill follows, and it is
 * m_CurSkill that ForceToStopSkill ends later. The methods for AI stages stand apart: they choose
 * among skills already made, by the id lists in CharacterAI.
 */
#include "action/states/Ground.h"
#include "action/states/SkillState.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleHelper.h"
#include "combat/SkillController.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "framework/SettingModule.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

// How a skill is released: who strikes turns to somebody, dashes to him if he is out of reach, and casts.

namespace game {
namespace {

using Alert = CharacterManager::Alert;

namespace AreaType = Constant::AreaType;

enum AutoTurn { kAtFirstRelease = 1, kAtEachRelease = 2 };  // IS_AUTOTURN
constexpr int32_t kAimsAtFriends = 3;                       // Skill_Target
constexpr float kDashHigh = 4;

// Without a stage, as when nothing plays yet, the stick has no say.
bool StickMayTurn(const SkillStageRow* stage) {
    return stage && (stage->IS_JOYSTICK_MOVE == 2 || stage->IS_JOYSTICK_MOVE == 3);
}

}  // namespace

bool SkillController::ReleaseSkill(Ptr<Skill> released) {
    if (!released) return false;
    // Callbacks and state changes below may drop the last other reference to the controller or the
    // skill; these two keep both alive until the return.
    const Shared<SkillController> keep = this;
    const Shared<Skill> skill(released);
    // Such a skill has no cast: its effect is reported at once as damage index 1, and m_CurSkill
    // stays as it was. Hence the false.
    if (skill->StrikesAtOnce()) {
        const Shared<SkillDamageInfo> cast = new SkillDamageInfo(skill.Get());
        cast->nDamageIndex = 1;
        m_Owner->OnSkillAniCallback(skill->GetSkillID(), 1, cast);
        return false;
    }
    // Death is tested first, so that a dead character neither turns nor dashes.
    if (m_Owner->IsInState(CHARACTER_STATE::CS_DIE) || !SetIsAutoTurn(*skill)) return false;
    // Only a different skill that is still playing is stopped; the next stage of the same one goes
    // on undisturbed.
    if (const Shared<Skill> last = m_Owner->GetAI().Get<SkillState>().m_CurSkill.Get();
        last && last != skill && m_Owner->IsInState(CHARACTER_STATE::CS_SKILL))
        last->StopSkill();  // the state goes on with the new one
    m_Owner->IsCanCombo = false;
    // Set before CastSkill, so whoever asks for the current skill during the cast already gets the
    // new one.
    m_CurSkill = skill.Get();
    // A skill without a follow-up leaves the older entry alone: after 1001, which leads to 1002,
    // and then 1002, which leads nowhere, m_LastSkill is still 1001.
    if (skill->m_SkillConfigInfo->Skill_Combo_Next >= 1) m_LastSkill = skill.Get();
    if (skill->IsOfMainWeapon()) m_Owner->RemoveWeapon(false);
    skill->CastSkill();
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_SKILL, skill.Get());
    return true;
}

// False: a dash has begun instead.
bool SkillController::SetIsAutoTurn(Skill& skill) {
    const ConfigModel::SkillInfoInfo& row = *skill.m_SkillConfigInfo;
    if (skill.m_IsIndicator) {  // without a target he looks where he aims already
        AutoTurnToTarget(skill.GetSkillTarget());
        return true;
    }
    if (!GameEntry::Setting->GetBool(Constant::Setting::AutoTurn)) return true;
    const bool isFirst = skill.GetSkillStage() == Skill::ST_None;
    // With 1 he turns only while no stage plays, with 2 at each release. With other values the
    // skill is cast as he stands, and no dash is considered.
    if (row.IS_AUTOTURN != kAtEachRelease && !(row.IS_AUTOTURN == kAtFirstRelease && isFirst)) return true;

    const float radius = m_Owner->GetProperty().Radius, range = row.IS_AUTOTURN_RANGE;
    const auto find = [&](const Alert& alert) {
        return GameEntry::Character->GetNearestRivalCampCharacterInAlert(*m_Owner, alert);
    };
    Ptr<Character> target = nullptr;
    if (range != 0) {
        // The rectangle is tried before the circle, so somebody within it is preferred to a nearer
        // one beside it. With range 5, radius 1 and a cast distance of 2 it measures 5.5 by 3.
        target = find({true, range + radius * 0.5f, skill.GetCastDisZ() + radius, AreaType::Rectangle});
        if (!target) target = find({true, range, range, AreaType::Circle});
    }
    // Only a skill that must have a target searches again with the default alert.
    if (!target && row.ALLOW_NOTARGET == 0) target = find({});
    if (target) {
        AutoTurnToTarget(target);
        m_Owner->SetMyCurrentTarget(target);
        // The answer is turned round: a dash that has begun means that the cast must not.
        return !JudgeIsDash(skill, target, true);
    }
    const Ptr<EntityLogic> thing = FindAutoTurnEntity(skill);
    // With nobody and nothing found, JudgeIsDash gets null and searches for itself within
    // DashRange_X.
    if (!thing) return !JudgeIsDash(skill, nullptr, true);
    AutoTurnToTarget(thing);
    return true;
}

// A thing that breaks, or a fighter further away. A stick that points back asks for those behind.
Ptr<EntityLogic> SkillController::FindAutoTurnEntity(Skill& skill) const {
    const CharacterManager& characters = *GameEntry::Character;
    // Looks behind only if the stick is in use, the stage lets it turn him and it points back. If
    // nobody is there, the ordinary search below still runs.
    if (m_Owner->m_IsRockerControl && StickMayTurn(skill.GetCurSkillStageData()) &&
        BattleHelper::GetCharacterDirectionByRockerControl(m_Owner->m_JoyStickDirection,
                                                           m_Owner->GetCharacterDirection()))
        if (const Ptr<EntityLogic> behind = characters.GetBackEntity(*m_Owner, skill)) return behind;
    return characters.GetAutoTurnEntity(*m_Owner, skill);
}

void SkillController::AutoTurnToTarget(const EntityLogic* target) const {
    if (target) m_Owner->UpdateDirection(*target, true);
}

// Without a row the target counts as hostile.
RelationType SkillController::JudegSkillTargetType(const ConfigModel::SkillInfoInfo* row) {
    return row && row->Skill_Target == kAimsAtFriends ? RelationType::Friendly : RelationType::Hostile;
}

// ---- dashes ----

bool SkillController::JudgeIsDash(Skill& skill, Ptr<Character> target, bool judgeMinDis) {
    if (!skill.CanDash()) return false;
    const CharacterManager& characters = *GameEntry::Character;
    if (!target) {
        Alert around{true, skill.DashRange_X, skill.DashRange_X, AreaType::Circle};
        around.m_Relation = JudegSkillTargetType(skill.m_SkillConfigInfo);
        target = characters.GetNearestRivalCampCharacterInAlert(*m_Owner, around);
    }
    // Whoever the skill already reaches needs no dash, so the cast goes ahead.
    if (!target || characters.GetTargetIsInSkillArea(*m_Owner, &skill, target) ||
        !GetTargetIsInDashRange(target, &skill, judgeMinDis))
        return false;
    // Turning and choosing the target come before the message that changes the state; from here on
    // the caller must not cast.
    AutoTurnToTarget(target);
    m_Owner->SetMyCurrentTarget(target);
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_DASH, {&skill, static_cast<Character*>(target)});
    return true;
}

bool SkillController::GetTargetIsInDashRange(Ptr<Character> target, Ptr<Skill> skill,
                                             bool judgeMinDis) const {
    if (!target || !skill || !target->IsAvailable()) return false;
    const float radius = m_Owner->GetProperty().Radius;
    const Vec3 way = OtherTool::ConvertVector3To2(target->GetPosition() - m_Owner->GetPosition());
    const float distance = Length(way) - radius + target->GetProperty().Radius;
    // Too near is refused as well as too far. The least distance counts only with judgeMinDis,
    // which a release sets and JudgeIsAutoturnRange does not.
    if (distance < skill->GetCastDisZ() || (judgeMinDis && distance < skill->DashRange_minDis)) return false;
    // Either test is enough; the rectangle is asked only when the distance exceeds DashRange_X.
    return distance <= skill->DashRange_X ||
           GameEntry::Character->GetCharacterIsInRect(m_Owner->GetObject(), *target, {}, skill->DashRange_Z,
                                                      skill->DashRange_X + radius * 0.5f, kDashHigh, 0);
}

void SkillController::JudgeIsAutoturnRange(int32_t id) {
    const Ptr<Skill> skill = GetSkill(id);
    if (!skill || !skill->CanDash()) return;
    Alert ahead{true, skill->DashRange_X, skill->DashRange_Z, AreaType::Rectangle};
    // Swings the search area from where he faces to where the stick points.
    ahead.m_OffsetAngle =
        OtherTool::GetAngle(m_Owner->GetObject().GetForward(), m_Owner->m_JoyStickDirection);
    const CharacterManager& characters = *GameEntry::Character;
    const Ptr<Character> target = characters.GetNearestRivalCampCharacterInAlert(*m_Owner, ahead);
    if (!target || target == m_Owner->GetMyCurrentTarget()) return;
    // For somebody out of the skill's reach JudgeIsDash begins the dash as part of this test. If
    // that fails too, the present target stays.
    if (!characters.GetTargetIsInSkillArea(*m_Owner, skill, target) && !JudgeIsDash(*skill, target, false))
        return;
    m_Owner->SetMyCurrentTarget(target);
    AutoTurnToTarget(target);
}

// ---- stopping ----

void SkillController::ForceToStopSkill() {
    const Shared<SkillController> keep = this;
    const Shared<Skill> skill = static_cast<Skill*>(GetCurrentSkill());
    // No skill counts as struck, so the two places that test hasStruck may use skill without
    // asking for null.
    const bool hasStruck = !skill || skill->HasStruck();
    if (const Ptr<Skill> next = hasStruck ? nullptr : skill->Combo_Skill.Get()) next->ExitCombo();
    if (skill) {
        // A common skill only has its stage reset; others are stopped in full.
        if (skill->IsCurSkillCommon()) skill->SetSkillStage(Skill::ST_None);
        else skill->StopSkill();
    }
    CharacterAI& ai = m_Owner->GetAI();
    if (ai.IsInState(CHARACTER_STATE::CS_SKILL)) ReturnToIdle(ai);
    if (!hasStruck) skill->TakeBack();  // last: some waits begin as the state ends
    m_Owner->GetEffects().StopAllSkillEffect(false);
}

// ---- for AI stages ----

static const std::vector<int32_t>& Find(const std::map<int32_t, std::vector<int32_t>>& table, int32_t key) {
    // Lives for the whole run, so a reference to it can be returned for a missing key.
    static const std::vector<int32_t> none;
    const auto found = table.find(key);
    return found == table.end() ? none : found->second;
}

// The one of most weight; of equal ones the first.
Ptr<Skill> SkillController::ChooseSkill(const std::vector<int32_t>& ids) const {
    // Weights 3, 5, 5 give the second, since only a greater one takes over. Ids that the character
    // lacks are passed over and not made, and null means that none can be cast now.
    Ptr<Skill> best = nullptr;
    for (const int32_t id : ids) {
        const auto found = m_Skills.find(id);
        if (found == m_Skills.end() || found->second->IsCanCastSkill() != SkillCanNotCastReason::SCNCR_CAST)
            continue;
        if (!best || found->second->GetSkillWeight() > best->GetSkillWeight()) best = found->second.Get();
    }
    return best;
}

Ptr<Skill> SkillController::GetAvailableSkill(int32_t aiStage) const {
    return ChooseSkill(Find(m_Owner->GetAI().m_AIStageSkills, aiStage));
}

Ptr<Skill> SkillController::GetAvailableSkillInDitanceStage(int32_t aiStage, int32_t distanceStage) const {
    const CharacterAI& ai = m_Owner->GetAI();
    // The AI stage is only a condition here; the candidates come from the list of the distance
    // stage.
    return ai.m_AIStageSkills.count(aiStage) ? ChooseSkill(Find(ai.m_DisStageSkills, distanceStage))
                                             : nullptr;
}

// Gives the first common skill of the stage without asking whether it can be cast, so that is left
// to the caller.
Ptr<Skill> SkillController::GetStageCommonSkill(int32_t aiStage) const {
    for (const int32_t id : Find(m_Owner->GetAI().m_AIStageSkills, aiStage))
        if (const auto found = m_Skills.find(id);
            found != m_Skills.end() && found->second->IsCurSkillCommon())
            return found->second.Get();
    return nullptr;
}

}  // namespace game
