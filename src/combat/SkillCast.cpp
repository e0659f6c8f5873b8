/*
 * Carries a skill from the cast to its stop. CastASkill pays the costs, starts a cool-down or
 * opens a follow-up, and triggers passive skills; the PlayNext methods then put one SkillAppear
 * after another on the owner, and StopSkill clears the state. m_CurrentStage names the stage to
 * play next, so it equals the one on show only while that one repeats. A chain is a pair of skills
 * whose Combo_Skill point at each other, the first one and the one now due, timed by the first
 * one's m_FinishComboTime. Events and passive skills may exchange the skills, which is why methods
 * here hold what they still need.
 */
#include "base/Random.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"

// How a skill is cast, plays its stages and opens the way for a follow-up.

namespace game {
namespace {

enum CoolDown { kFromCast = 0, kFromStop = 1 };              // CD_Type
enum AutoEnter { kAlways = 1, kWhenHit, kWhenBeHit, kToo };  // AUTO_ENTER
enum Combo { kFree = 1, kWithOwnBuff, kWithTargetsBuff };    // Skill_Combo
constexpr int32_t kNeedsAmmunition = 1;                      // COST_POWER
constexpr int32_t kTurnsAtRandom = 2;                        // AUTO_TURNFACE

}  // namespace

void Skill::CastSkill() {
    const Shared<Skill> keep = this;  // a passive skill may exchange all of them
    const Shared<SkillDamageInfo> cast = new SkillDamageInfo(this);
    m_SkillOwner->GetAI().SendStateMessage(CHARACTER_STATE::CS_SKILL, {this, cast});
    // The state message may have cost the skill its owner, and what follows needs him.
    if (!m_SkillOwner) return;
    // Leaves no combo time on this skill's own clock; the first one's clock is another and runs
    // on.
    if (Combo_Skill) m_FinishComboTime = Now();
    if (!IsOnline()) CastASkill();
}

void Skill::CastASkill() {
    const Shared<Skill> keep = this;
    ++m_SkillOwner->HitCount;
    m_OverDashTime = false;
    if (IsFollowed()) ExitCombo();  // it begins anew
    if (CheckSkillCombo()) {
        OpenCombo();
    } else {
        // The end of a chain starts the cool-down of its first skill. If A opened B, casting B
        // comes here with Combo_Skill = A, so this must run before ExitCombo cuts that link. A
        // skill without a partner starts its own, unless CD_Type makes it wait for StopSkill.
        if (!IsOnline() && (Combo_Skill || m_SkillConfigInfo->CD_Type == kFromCast))
            (Combo_Skill ? *Combo_Skill : *this).ResetCastSkillMarkTime();
        ExitCombo();
    }
    SetMPCost();
    SetPointCost();
    // Separate from the info that CastSkill sends, so strikes and charge steps counted there do
    // not show in this one.
    const Shared<SkillDamageInfo> cast = new SkillDamageInfo(this);
    if (const Ptr<SkillController> skills = GetController(); skills && skills->GetPassiveSkillManager())
        skills->GetPassiveSkillManager()->TriggerPassiveSkill(
            PassiveSkillTriggerType::PassiveSkillTriggerType_ReleaseSkill, cast.Get(), nullptr);
}

// Whether its partner comes after it.
bool Skill::IsFollowed() const {
    // True if the partner is the very skill that this one leads to, or if the controller does not
    // count this one as a child. In both cases this is the head of the pair, and a new cast has to
    // drop the old link.
    const Ptr<SkillController> skills = Combo_Skill ? GetController() : nullptr;
    return skills && (Combo_Skill->GetSkillID() == m_SkillConfigInfo->Skill_Combo_Next ||
                      !skills->IsComboChildSkill(m_SkillID));
}

// The next skill takes this one's button. Within a chain it is still the first one whose time runs.
void Skill::OpenCombo() {
    // In a chain A, B, C, casting A links A with B. Casting B finds A as first, renews A's time,
    // lets go of B and links A with C.
    const Shared<Skill> first = Combo_Skill ? Combo_Skill.Get() : this;
    first->ResetSkillComboMarkTime();
    const Ptr<SkillController> skills = GetController();
    const Shared<Skill> next = skills ? skills->GetSkill(m_SkillConfigInfo->Skill_Combo_Next) : nullptr;
    if (!next) return;
    // The other chain loses its follow-up here, so its first skill goes on cool-down as if that
    // chain had run out.
    if (const Shared<Skill> other = next->Combo_Skill.Get(); other && other != first) {
        next->ExitCombo();  // it can follow but one
        other->ResetCastSkillMarkTime();
    }
    if (first.Get() != this) Combo_Skill = nullptr;
    first->Combo_Skill = next.Get();
    next->Combo_Skill = first.Get();
    BGEvent.SendEvent(EVENT_UI_COMBO_CHANGE_SKILL, this);
    // The follow-up begins with its own cool-down, so it can be cast only after that, while the
    // chain's time already runs.
    next->ResetCastSkillMarkTime();
}

void Skill::SetMPCost() const {
    if (!IsOnline() && m_SkillConfigInfo->Power > 0)
        m_SkillOwner->GetProperty().AddCurMP(-m_SkillConfigInfo->Power);
}

// Uses in store are taken online as well, unlike MP and the cool-down.
void Skill::SetPointCost() {
    if (m_PointCost > 0) CurPoint -= m_PointCost;
}

void Skill::TakeBack() {
    EndCD();
    if (!IsOnline()) m_SkillOwner->GetProperty().AddCurMP(m_SkillConfigInfo->Power);
    // Uses may have come back since the cast, so the sum is capped: 3 of 3 with a cost of 1 stays
    // 3.
    CurPoint = std::min(CurPoint + m_PointCost, MaxPoint);
}

// Whom another one has replaced already is no more the current one.
void Skill::StopSkill() {
    if (m_SkillConfigInfo->CD_Type == kFromStop) ResetCastSkillMarkTime();
    m_IsIndicator = false;
    m_CurrentStage = ST_None;
    if (const Ptr<SkillController> skills = GetController(); skills && skills->GetCurrentSkill() == this)
        skills->SetCurrentSkill(nullptr);
    m_SkillTarget = nullptr;
    ClearSkillRangeIndicator();
    // Comes last, as its event may exchange the skills, and nothing of this one is read after it.
    SetComboOverCD();
}

// ---- stages ----

void Skill::PlayStageAppear(SkillAppear& appear, const Shared<SkillDamageInfo>& cast) {
    appear.SetSkillDamageInfo(cast);
    m_CanSwitch = false;
    m_CurSkillAppear = &appear;
    // A stage that repeats stays the next one, and each round counts its victims anew.
    const SkillStageRow* row = appear.GetSkillStageConfig();
    const bool repeats = row && row->CYCLE_COUNT == 1;
    if (repeats) m_SkillOwner->ClearSkillStageInfo();
    m_SkillOwner->ChangeAppear(appear, false);
    // Moved on only after ChangeAppear, so that whatever runs inside it still finds the row of the
    // stage that begins. Stage 1 leaves a 2 here; a repeating stage 2 leaves 2.
    if (!repeats) ++m_CurrentStage;
}

bool Skill::HasAmmunition(const SkillStageRow* stage, Ptr<SkillDamageInfo> cast) const {
    const std::vector<int32_t> cost =
        stage ? OtherTool::SplitToInt(stage->COST_POWER, "|") : std::vector<int32_t>();
    // "1|5" asks for 5 rounds; fewer than two numbers, or another first number, ask for none. The
    // method only compares and takes nothing.
    if (cost.size() < 2 || cost[0] != kNeedsAmmunition) return true;
    const int32_t need = cast && cast->MaxChargeCount != 0 ? GetSkillBulletCost() : cost[1];
    return m_SkillOwner->GetProperty().GetCurAmmu() >= need;
}

bool Skill::PlayNextStage(const Shared<SkillDamageInfo>& cast, bool autoTurnAround, bool /*isDash*/) {
    // With autoTurnAround the number stays at ST_None, and the appear that belongs to it is played
    // ahead of stage 1.
    if (m_CurrentStage == ST_None && !autoTurnAround) m_CurrentStage = 1;
    const Ptr<SkillAppear> appear = GetSkillAppear(m_CurrentStage);
    if (!appear) return false;
    const bool isRemote = dynamic_cast<CharacterPlayerNet*>(m_SkillOwner.Get());
    // A remote player's stage is shown without asking for ammunition. A false return leaves the
    // current appear in place, but the stage number may already have become 1.
    if (!isRemote && !HasAmmunition(GetCurSkillStageData(), cast.Get())) return false;
    PlayStageAppear(*appear, cast);
    return true;
}

bool Skill::PlayNextAutoStage(const Shared<SkillDamageInfo>& cast) {
    const Ptr<SkillAppear> appear = GetSkillAppear(m_CurrentStage);
    const SkillStageRow* row = GetCurSkillStageData();
    if (!appear || !row || !IsCanAutoEnter(*row) || !HasAmmunition(row, cast.Get())) return false;
    // Before the stage is played, so that its activation meets the new direction and the angle in
    // the cast.
    if (cast && !row->MOVE_RANDOMANGLE.empty()) TurnAtRandom(*row, *cast);
    PlayStageAppear(*appear, cast);
    return true;
}

bool Skill::IsRoundTheLast() {
    const SkillStageRow* next = GetCurSkillStageData();
    // The stage on show and the next one are the same only if it repeats; for other stages there
    // is no round to speak of.
    if (!next || next->CYCLE_COUNT != 1 || !m_CurSkillAppear ||
        m_CurSkillAppear->GetStage() != m_CurrentStage)
        return false;
    auto* player = dynamic_cast<CharacterPlayer*>(m_SkillOwner.Get());
    // The button decides for a player who fights by himself. For everyone else the rounds go on
    // while there is a target within the skill's area.
    if (player && player->BelongsToPlayer() && !player->IsInAutoFight()) return !player->IsPressing(*this);
    const Ptr<Character> target = m_SkillOwner->GetMyCurrentTarget();
    return !target || !GameEntry::Character->GetTargetIsInSkillArea(*m_SkillOwner, this, target);
}

bool Skill::HasStruck() const {
    const Ptr<SkillDamageInfo> cast = m_CurSkillAppear ? m_CurSkillAppear->GetSkillDamageInfo() : nullptr;
    // Without a cast nothing can be waited for, so that counts as struck.
    return !cast || cast->nDamageIndex > 0;
}

bool Skill::IsCanAutoEnter(const SkillStageRow& stage) const {
    // The hit flags come from the stage before, not from the one about to enter. If that has no
    // appear, both conditional kinds refuse.
    const Ptr<SkillAppear> last = GetSkillAppear(GetLastSkillStage());
    switch (stage.AUTO_ENTER) {
        case kAlways:
        case kToo: return true;
        case kWhenHit: return last && last->m_IsHit;
        case kWhenBeHit: return last && last->m_IsBeHit;
        default: return false;
    }
}

// It goes on at an angle, and every other time to the other side.
void Skill::TurnAtRandom(const SkillStageRow& stage, SkillDamageInfo& cast) const {
    const std::vector<int32_t> angles = OtherTool::SplitToInt(stage.MOVE_RANDOMANGLE, "|");
    if (angles.size() < 2) return;
    const int32_t angle = GameRandom.Int(angles[0], angles[1]);
    if (stage.AUTO_TURNFACE != kTurnsAtRandom) return;
    using Side = CharacterDirection;
    Side side = m_SkillOwner->GetCharacterDirection();
    if (GameRandom.Int(0, 2) == 1) {
        side = side == Side::Right ? Side::Left : Side::Right;
        m_SkillOwner->SetCharacterDirection(side);
        m_SkillOwner->ForceSetToDir(side);
    }
    cast.ForceSetDir = side;
    // The sign follows the side after the possible turn: a drawn 30 becomes -30 to the right and
    // stays 30 to the left.
    cast.MoveAngle = side == Side::Right ? -angle : angle;
}

// ---- follow-ups: a script that hears of one may exchange all his skills ----

float Skill::GetSkillComboTime() const {
    return static_cast<float>(std::max(m_FinishComboTime - Now(), 0.0));
}

float Skill::GetSkillComboRatio() const {
    const float whole = m_SkillConfigInfo->Skill_Combo_Time;
    return whole > 0 ? GetSkillComboTime() / whole : 0;
}

void Skill::ResetSkillComboMarkTime() { m_FinishComboTime = Now() + m_SkillConfigInfo->Skill_Combo_Time; }

bool Skill::CheckSkillCombo() const {
    switch (GetModifiers().GetComboType(m_SkillConfigInfo)) {
        case kFree: return true;
        case kWithOwnBuff: return CheckHaveBuff(m_SkillOwner.Get());
        case kWithTargetsBuff: return CheckHaveBuff(m_SkillOwner->GetMyCurrentTarget());
        default: return false;
    }
}

bool Skill::CheckHaveBuff(Ptr<Character> character) const {
    if (!character) return false;
    // A buff type goes first, and the single ID is asked only if the type is 0. With both 0 the
    // combo does not open.
    if (m_ComboBuffType != 0) return character->GetBuffs().IsHaveBuffType(m_ComboBuffType);
    return m_ComboBuffID != 0 && character->GetBuffs().IsHaveBuff(m_ComboBuffID);
}

void Skill::SetComboOverCD() {
    const Shared<Skill> keep = this;
    const Ptr<SkillController> skills = GetController();
    // Without a partner the chain can no longer go on, so a combo time still running turns into a
    // cool-down at once.
    if (!Combo_Skill) {
        if (IsInCombo()) ResetCastSkillMarkTime();
        return;
    }
    if (!Combo_Skill->Combo_Skill.Is(this) || !skills) return;
    // StopSkill often comes before the time is over. The skill then waits in the controller's
    // list, and UpdateSkillInfo calls this method again: with 3 s of combo time and a stop after 1
    // s, the cool-down starts about 2 s later if no follow-up was cast.
    if (IsInCombo()) return skills->AddToWaitComboSkill(*this);
    if (skills->GetReleaseIndexBySkill(this) < 0) return;
    ResetCastSkillMarkTime();
    // Listeners may exchange the skills, so the partner is held by a reference that is asked again
    // after the event.
    const Ref<Skill> next = Combo_Skill;
    BGEvent.SendEvent(EVENT_UI_COMBO_EXITCOMBO, next.Get());  // its button still asks whose turn it is
    if (next) next->Combo_Skill = nullptr;
    Combo_Skill = nullptr;
}

// Cuts the link without starting a cool-down, which is left to the callers; they need the partner
// before this call, not after.
void Skill::ExitCombo() {
    if (!Combo_Skill) return;
    const Shared<Skill> keep = this;
    Combo_Skill->Combo_Skill = nullptr;
    BGEvent.SendEvent(EVENT_UI_COMBO_EXITCOMBO, this);
    Combo_Skill = nullptr;
}

}  // namespace game
