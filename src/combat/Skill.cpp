/*
 * Fills a skill from its config rows, builds one appearance for each stage, and answers whether it
 * may be cast and how far it reaches. A derived Init runs Skill::Init first, which loads the rows
 * and the stage count, and then MakeAppears, which relies on both that count and the owner. The
 * questions about casting and reach read the row and the owner directly, and most of them need
 * both to be set. Reach is worked out anew at each call from the row and the owner's modifiers.
 * The table at the end gives scripts the same members, private ones included.
 */
#include "combat/Skill.h"

#include "base/Random.h"
#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/BattleHelper.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "config/tables/SkillTables.h"
#include "core/PlainMembers.h"
#include "effect/GroundMarks.h"
#include "scene/LevelState.h"

// A skill's rows, and what can be asked of it.

namespace game {
namespace {

// The first number of Skill_Combo_Value, which tells what the second one means.
enum ComboValue { kBuffType = 1, kBuffId = 2 };
constexpr int32_t kInTheAir = 5;    // in CHAR_STATE
constexpr int32_t kWhileBeHit = 7;  // there, for who has just been hit

// Compares whole numbers and not text, so 5 is not found in "15|7". An empty list of numbers holds
// nothing.
bool Holds(std::string_view numbers, int32_t number) {
    const std::vector<int32_t> all = OtherTool::SplitToInt(numbers, "|");
    return std::ranges::find(all, number) != all.end();
}

// "10|20": from 10 percent less to 20 percent more.
float DrawFloating(std::string_view interval) {
    const std::vector<float> percent = OtherTool::SplitToFloat(interval, "|");
    // An interval with fewer than two numbers gives the factor 1, which leaves the distance as the
    // row has it.
    return percent.size() < 2 ? 1 : GameRandom.Float(1 - percent[0] / 100, 1 + percent[1] / 100);
}

}  // namespace

// Each derived class passes its own s_Class, so the base learns the concrete class.
Skill::Skill(const ClassInfo* itsClass) : Counted(itsClass) {}
// Defined here and not in the header, because the lists of unique_ptr need the complete
// SkillAppear to destroy what they own, and the header only declares that type.
Skill::~Skill() = default;
void Skill::SetSkillOwner(Character& owner) { m_SkillOwner = &owner; }

// Can run again on a living skill, also from a script: it takes the row for the present id and
// puts clocks, points, combo values and range changes back to their start.
void Skill::Init() {
    m_SkillConfigInfo = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(m_SkillID);
    // This return does not end the derived Init, so that one tests the row again before it builds
    // appearances.
    if (!m_SkillConfigInfo) return;
    const ConfigModel::SkillInfoInfo& row = *m_SkillConfigInfo;
    // Cleared before the lookup, so that a group without stage rows ends with no stages instead of
    // the former ones.
    m_SkillStagesInfo.clear();
    if (const auto* stages =
            DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(row.SKILL_GROUP))
        m_SkillStagesInfo.assign(stages->begin(), stages->end());
    m_SkillGroup = row.SKILL_GROUP;
    // MakeAppears and GetNextStage go by this count, so it has to follow the list whenever that is
    // filled.
    m_SkillStageCount = static_cast<int32_t>(m_SkillStagesInfo.size());
    ExitCombo();
    m_CastMarkTime = m_FinishMarkTime = m_FinishComboTime = 0;
    m_CurCD = m_PointCDTime = m_PointRecTimer = 0;
    m_CanSwitch = false;
    m_ComboBuffType = m_ComboBuffID = MaxPoint = CurPoint = m_PointCost = 0;
    // Reads Pre_CD from the row, so it may only be called once the row is known to be there.
    ResetPreCD();
    ResetSkillChange();

    const std::vector<float> dash = OtherTool::SplitToFloat(row.DASH_RANGE, "|");
    // The level is asked here and not at each dash, so a change in what it allows counts from the
    // next Init. With fewer than three numbers the ranges keep their values, but CanDash() is
    // false and they do not matter.
    m_CanDash = dash.size() >= 3 && LevelState::Get().CanDash();
    if (m_CanDash) {
        DashRange_X = dash[0];
        DashRange_Z = dash[1];
        DashRange_minDis = dash[2];
    }
    // "1|300" asks for a buff of type 300, "2|300" for the buff with the id 300. The one not named
    // stays 0 from the reset above, as do both for any other first number.
    if (const std::vector<int32_t> combo = OtherTool::SplitToInt(row.Skill_Combo_Value, "|");
        combo.size() >= 2) {
        if (combo[0] == kBuffType) m_ComboBuffType = combo[1];
        if (combo[0] == kBuffId) m_ComboBuffID = combo[1];
    }
    // In the order cost, points at the start, most points, points recovered: "1|2|3|1" starts with
    // 2 of 3 and a use costs 1. With fewer than four numbers cost and points both stay 0, so
    // IsPointEnough() holds and the skill is not limited by points.
    if (const std::vector<int32_t> point = OtherTool::SplitToInt(row.Point, "|"); point.size() >= 4) {
        m_PointCost = point[0];
        CurPoint = point[1];
        MaxPoint = point[2];
        m_RecoverPoint = point[3];
        m_PointCDTime = row.Point_CD;
        // Only a skill with points is handed over, and only if its owner is set and has a
        // controller by now.
        if (const Ptr<SkillController> skills = GetController()) skills->AddToUpdatePointSkill(*this);
    }
}

// A is the kind of appearance for the stages from 1 on; stage 0 gets a TurnAroundAppear for every
// kind of skill. The owner must be set, as each appearance is given him.
template <class A>
void Skill::MakeAppears() {
    const auto add = [&](std::unique_ptr<SkillAppear> appear) {
        // The appearance gets its owner before its Init, and joins the list only afterwards, so
        // GetSkillAppear does not find it while it is being set up.
        appear->SetOwner(*m_SkillOwner);
        appear->Init();
        m_SkillAppears.push_back(std::move(appear));
    };
    // Old appearances are kept alive only if one of them is current; otherwise the clear() below
    // destroys them.
    if (m_CurSkillAppear) {
        if (m_CurSkillAppear->IsActive()) m_CurSkillAppear->DeActive();  // it may hold him
        // A script that hears of a blow can do this, and the stage that strikes has still to come to its end.
        std::ranges::move(m_SkillAppears, std::back_inserter(m_FormerAppears));
        // From here GetLastSkillStage() answers 1 again, as before the first stage was played.
        m_CurSkillAppear = nullptr;
    }
    // Moving leaves empty pointers behind. They have to go, or the new appearances would not start
    // at index 0.
    m_SkillAppears.clear();
    // This one must come first, so that the index in the list equals the stage: three stages make
    // four entries, 0 to 3.
    add(std::make_unique<TurnAroundAppear>(*this, 0));
    for (int32_t stage = 1; stage <= GetSkillStageCount(); ++stage) add(std::make_unique<A>(*this, stage));
}

void MagicSkill::Init() {
    Skill::Init();
    if (m_SkillConfigInfo) MakeAppears<MagicSkillAppear>();
    // Skill::Init leaves the current stage alone, so each derived Init puts it back, even without
    // a row.
    SetSkillStage(ST_None);
}

void MonsterMagicSkill::Init() {
    Skill::Init();
    if (m_SkillConfigInfo) MakeAppears<MonsterMagicSkillAppear>();
    SetSkillStage(ST_None);
}

// Counts as active until the last stage is reached, also between two stages and right after Init.
// With three stages it is true at 0, 1 and 2 whatever the appearances say; at 3 they decide.
bool MonsterMagicSkill::IsSkillCommonActive() const {
    return GetSkillStage() < GetSkillStageCount() || Skill::IsSkillCommonActive();
}

// None before the appearances are made.
Ptr<SkillAppear> Skill::GetCommonAttack() const { return GetSkillAppear(0); }

// Includes the turn at stage 0, but not the appearances kept from before the last set-up.
bool Skill::IsSkillCommonActive() const {
    return std::ranges::any_of(m_SkillAppears, [](const auto& appear) { return appear->IsActive(); });
}

bool Skill::IsCurSkillWeapon() const {
    return IsOfMainWeapon() || IsOfPickedUpWeapon() || GetType() == Constant::SkillType::Item;
}

// Copes with a missing owner, unlike GetModifiers() and Now() below, which must not be called
// without one.
Ptr<SkillController> Skill::GetController() const {
    return m_SkillOwner ? m_SkillOwner->GetSkills() : nullptr;
}
const SkillModifiers& Skill::GetModifiers() const { return m_SkillOwner->GetModifiers(); }
double Skill::Now() const { return m_SkillOwner->GetWorld().GetClock().m_GameTime; }

// ---- stages ----

int32_t Skill::GetNextStage() const {
    // Stops at the last stage and does not start over: of three stages, 2 leads to 3 and 3 stays
    // 3.
    return m_CurrentStage < GetSkillStageCount() ? m_CurrentStage + 1 : m_CurrentStage;
}

// Taken from the current appearance, since m_CurrentStage may already name the stage to come.
int32_t Skill::GetLastSkillStage() const { return m_CurSkillAppear ? m_CurSkillAppear->GetStage() : 1; }

const SkillStageRow* Skill::GetSkillStageData(int32_t stage) const {
    // Searches by the id in the row, while GetSkillAppear goes by position. Both mean the same
    // stage only as long as the ids of a group run from 1 in the order of its rows.
    const auto found = std::ranges::find(m_SkillStagesInfo, stage,
                                         [](const SkillStageRow* row) { return row->SKILL_STAGE_ID; });
    return found == m_SkillStagesInfo.end() ? nullptr : *found;
}

Ptr<SkillAppear> Skill::GetSkillAppear(int32_t stage) const {
    return stage >= 0 && static_cast<size_t>(stage) < m_SkillAppears.size()
               ? m_SkillAppears[static_cast<size_t>(stage)].get()
               : nullptr;
}

bool Skill::StrikesAtOnce() const {
    // Only the first row is asked, and its ANIMATION must be the word null itself; an empty one
    // does not count. A skill without stages gives false.
    return !m_SkillStagesInfo.empty() && m_SkillStagesInfo[0]->ANIMATION == "null";
}

// ---- may it be cast? ----

SkillCanNotCastReason Skill::IsCanCastSkill() const {
    using Reason = SkillCanNotCastReason;
    const CharacterAI& ai = m_SkillOwner->GetAI();
    // The order decides which reason is told when several apply: a skill that cools down and also
    // lacks MP reports the cool-down.
    if (IsInCD()) return Reason::SCNCR_SKILL_IN_CD;
    if (!IsMPEnough()) return Reason::SCNCR_MP_NOT_ENOUGH;
    if (ai.IsInState(CHARACTER_STATE::CS_DIE)) return Reason::SCNCR_IS_DEAD;
    // Whoever is being hit can cast only what lists 7 in CHAR_STATE. Otherwise he gets the same
    // reason as the dead, so callers cannot tell the two apart by it.
    if (ai.IsInState(CHARACTER_STATE::CS_BE_HIT))
        return CheckIsStateCanRelease(kWhileBeHit) ? Reason::SCNCR_CAST : Reason::SCNCR_IS_DEAD;
    return m_IsInSleepBuff ? Reason::SCNCR_IN_SLEEPBUFF : Reason::SCNCR_CAST;
}

bool Skill::IsMPEnough() const { return m_SkillOwner->GetProperty().GetCurMP() >= m_SkillConfigInfo->Power; }

float Skill::MPCostEnough() const {
    const int32_t cost = m_SkillConfigInfo->Power;
    // A cost of 0 or less counts as fully met, which also keeps the division away from 0.
    return cost > 0 ? Clamp(static_cast<float>(m_SkillOwner->GetProperty().GetCurMP() / cost), 0, 1) : 1;
}

bool Skill::CheckIsStateCanRelease(int32_t castState) const {
    // Without a row no state allows the cast.
    return m_SkillConfigInfo && Holds(m_SkillConfigInfo->CHAR_STATE, castState);
}

bool Skill::IsDistanceSatisfied() const {
    // Only the main player is held to this; for all others it is true at once. A skill with 5 in
    // its CHAR_STATE passes wherever he is.
    return !m_SkillOwner->IsMainPlayer() || Holds(m_SkillConfigInfo->CHAR_STATE, kInTheAir) ||
           m_SkillOwner->GetCCManager().IsGround() ||  // also on top of a thing
           BattleHelper::GetDistanceFromCharacterAndGround(m_SkillOwner.Get());
}

// ---- aim and reach ----

void Skill::RefreshCastInfo(bool isIndicator, Vec3 direction, const std::vector<Vec3>& positions) {
    // The whole aim is replaced, and it stays until the next call. The last of the positions is
    // the one that GetLastCastPosition() returns.
    m_IsIndicator = isIndicator;
    m_CastDirection = direction;
    m_CastPosition = positions;
}

void Skill::RefreshCastInfo(bool isIndicator, Vec3 direction, Vec3 position) {
    RefreshCastInfo(isIndicator, direction, std::vector{position});
}

// An aim is told as it is seen: y leads into the picture.
float Skill::GetAimAngle() const {
    const int32_t type = m_SkillConfigInfo->INDICATE_TYPE;
    // The picture's y becomes the world's z: an aim of (0, 1, 0) turns into (0, 0, 1), flat on the
    // ground.
    const Vec3 way{m_CastDirection.x, 0, m_CastDirection.y};
    const bool isAimed = type == IndicatorEffectData::Line || type == IndicatorEffectData::Sector;
    // A zero direction has no angle, so it is sorted out before the owner's own direction is
    // compared with it.
    if (!m_IsIndicator || !isAimed || way == Vec3{}) return 0;
    return OtherTool::GetAngle(VectorOf(m_SkillOwner->GetCharacterDirection()), way);
}

void Skill::ClearSkillRangeIndicator() {
    if (m_SkillRangeIndicator) m_SkillRangeIndicator->Destroy();
    // Forgotten after it is destroyed, so a second call does nothing.
    m_SkillRangeIndicator = nullptr;
}

// The names cross over: this one pairs CASTING_DIS with m_CastDis_Z, and GetCastDisZ pairs
// CASTING_DIS_X with m_CastDis_X. The two versions for the AI pair them the same way, so change
// all four together.
float Skill::GetCastDis() const {
    return m_SkillConfigInfo->CASTING_DIS + GetModifiers().GetSkillRangeChange(m_SkillID).m_CastDis_Z;
}
float Skill::GetCastDisZ() const {
    return m_SkillConfigInfo->CASTING_DIS_X + GetModifiers().GetSkillRangeChange(m_SkillID).m_CastDis_X;
}
// Only the row's distance is varied; the modifier's part is added in full. With "10|20", a
// distance of 5 and a change of 1, the result lies between 5.5 and 7. Each call draws anew, so
// keep the result if two tests must agree.
float Skill::GetCastDisForAI() const {
    return DrawFloating(m_SkillConfigInfo->FLOATING_INTERVAL_X) * m_SkillConfigInfo->CASTING_DIS +
           GetModifiers().GetSkillRangeChange(m_SkillID).m_CastDis_Z;
}
// Draws for itself from its own interval, so the two directions vary independently of each other.
float Skill::GetCastDisZForAI() const {
    return DrawFloating(m_SkillConfigInfo->FLOATING_INTERVAL_Y) * m_SkillConfigInfo->CASTING_DIS_X +
           GetModifiers().GetSkillRangeChange(m_SkillID).m_CastDis_X;
}

// The setters add to these values, so changes of 2 and then 3 make 5 until this is called. Init
// calls it too, so whatever was added before Init is lost.
void Skill::ResetSkillChange() {
    m_SectorRadiusChange = m_SectorAngleChange = m_RectLengthChange = m_RectWidthChange = m_CircleRadius = 0;
}

// ---- for scripts ----

const ClassOf<Skill> Skill::s_Class{
    "Skill",
    Property("m_SkillConfigInfo", &Skill::GetRow, &Skill::SetRow),
    Field("m_SkillOwner", &Skill::m_SkillOwner),
    Field("m_CanSwitch", &Skill::m_CanSwitch),
    Field("m_IsIndicator", &Skill::m_IsIndicator),
    Field("m_IsInSleepBuff", &Skill::m_IsInSleepBuff),
    Field("m_CastDirection", &Skill::m_CastDirection),
    Field("HitTargets", &Skill::HitTargets),
    Field("Combo_Skill", &Skill::Combo_Skill),
    Field("MaxPoint", &Skill::MaxPoint),
    Field("CurPoint", &Skill::CurPoint),
    Property("m_SkillID", &Skill::GetSkillID, &Skill::SetSkillID),
    Property("m_SkillLevel", &Skill::GetSkillLevel, &Skill::SetSkillLevel),
    Property("m_CurrentStage", &Skill::GetSkillStage, &Skill::SetSkillStage),
    Field("SkillStageCount", &Skill::m_SkillStageCount),
    Field("curSkillAppear", &Skill::m_CurSkillAppear),
    Property("m_SkillTarget", &Skill::GetSkillTarget, &Skill::SetSkillTarget),
    Field("m_SkillStagesInfo", &Skill::m_SkillStagesInfo),
    Field("m_SkillGroup", &Skill::m_SkillGroup),
    Field("m_CurCD", &Skill::m_CurCD),
    Property(
        "PointCDTime", +[](const Skill& self) { return self.m_PointCDTime; }),
    Property(
        "PointRecTimer", +[](const Skill& self) { return self.m_PointRecTimer; }),
    Property(
        "CastMarkTime", +[](const Skill& self) { return self.m_CastMarkTime; }),
    Property(
        "FinishMarkTime", +[](const Skill& self) { return self.m_FinishMarkTime; }),
    Property(
        "FinishComboTime", +[](const Skill& self) { return self.m_FinishComboTime; }),
    Property(
        "FinishPreCDMarkTime", +[](const Skill& self) { return self.m_FinishPreCDMarkTime; }),
    Property("CanDash", &Skill::CanDash),
    Method("Init", &Skill::Init),
    Method("SetSkillOwner", &Skill::SetSkillOwner),
    Method("SetSkillID", &Skill::SetSkillID),
    Method("GetSkillID", &Skill::GetSkillID),
    Method("SetSkillLevel", &Skill::SetSkillLevel),
    Method("GetSkillLevel", &Skill::GetSkillLevel),
    Method("SetSkillTarget", &Skill::SetSkillTarget),
    Method("GetSkillTarget", &Skill::GetSkillTarget),
    Method("SetSkillStage", &Skill::SetSkillStage),
    Method("GetSkillStage", &Skill::GetSkillStage),
    Method("SetSkillCanSwitch", &Skill::SetSkillCanSwitch),
    Method("GetSkillWeight", &Skill::GetSkillWeight),
    Method("GetSkillBulletCost", &Skill::GetSkillBulletCost),
    Method("IsCurSkillCommon", &Skill::IsCurSkillCommon),
    Method("IsCurSkillWeapon", &Skill::IsCurSkillWeapon),
    Method("IsPetManualSkill", &Skill::IsPetManualSkill),
    Method("GetNextStage", &Skill::GetNextStage),
    Method("GetLastSkillStage", &Skill::GetLastSkillStage),
    Method("GetSkillStageData", &Skill::GetSkillStageData),
    Method("GetCurSkillStageData", &Skill::GetCurSkillStageData),
    Method("GetCurrSkillStageData", &Skill::GetCurrSkillStageData),
    Method("GetAllSkillStageInfoInfo", &Skill::GetAllSkillStageInfoInfo),
    Method("GetSkillAppear", &Skill::GetSkillAppear),
    Method("GetCommonAttack", &Skill::GetCommonAttack),
    Method("RefreshCastInfo", Overload<bool, Vec3, Vec3>(&Skill::RefreshCastInfo)),
    Method("RefreshCastInfo", Overload<bool, Vec3, const std::vector<Vec3>&>(&Skill::RefreshCastInfo)),
    Method("GetLastCastPosition", &Skill::GetLastCastPosition),
    Method("ClearSkillRangeIndicator", &Skill::ClearSkillRangeIndicator),
    Method(
        "OnShowSkillRangeIndicator",
        +[](Skill& self, const SkillStageRow* /*stage*/) { self.ClearSkillRangeIndicator(); }),
    Method("SetSectorRadiusChange", &Skill::SetSectorRadiusChange),
    Method("SetSectorAngleChange", &Skill::SetSectorAngleChange),
    Method("SetRectLengthChange", &Skill::SetRectLengthChange),
    Method("SetRectWidthChange", &Skill::SetRectWidthChange),
    Method("SetCircleRadiusChange", &Skill::SetCircleRadiusChange),
    Method("GetSectorRadiusChange", &Skill::GetSectorRadiusChange),
    Method("GetSectorAngleChange", &Skill::GetSectorAngleChange),
    Method("GetRectLengthChange", &Skill::GetRectLengthChange),
    Method("GetRectWidthChange", &Skill::GetRectWidthChange),
    Method("GetCircleRadiusChange", &Skill::GetCircleRadiusChange),
    Method("ResetSkillChange", &Skill::ResetSkillChange),
    Method("GetCastDis", &Skill::GetCastDis),
    Method("GetCastDisZ", &Skill::GetCastDisZ),
    Method("GetCastDisMin", &Skill::GetCastDisMin),
    Method("GetCastDisForAI", &Skill::GetCastDisForAI),
    Method("GetCastDisZForAI", &Skill::GetCastDisZForAI),
    Method("IsCanCastSkill", &Skill::IsCanCastSkill),
    Method("IsMPEnough", &Skill::IsMPEnough),
    Method("MPCostEnough", &Skill::MPCostEnough),
    Method("IsDistanceSatisfied", &Skill::IsDistanceSatisfied),
    Method("CheckIsStateCanRelease", &Skill::CheckIsStateCanRelease),
    Method("CastSkill", &Skill::CastSkill),
    Method("CastASkill", &Skill::CastASkill),
    Method("StopSkill", &Skill::StopSkill),
    Method("PlayNextStage", &Skill::PlayNextStage),
    Method("PlayNextAutoStage", &Skill::PlayNextAutoStage),
    Method(
        "PlayStageAppear",
        +[](Skill& self, SkillAppear& appear) { self.PlayStageAppear(appear, appear.GetSkillDamageInfo()); }),
    Method("IsCanAutoEnter", &Skill::IsCanAutoEnter),
    Method("IsSkillCommonActive", &Skill::IsSkillCommonActive),
    Method("IsInCombo", &Skill::IsInCombo),
    Method("GetSkillComboTime", &Skill::GetSkillComboTime),
    Method("GetSkillComboRatio", &Skill::GetSkillComboRatio),
    Method("ResetSkillComboMarkTime", &Skill::ResetSkillComboMarkTime),
    Method("CheckSkillCombo", &Skill::CheckSkillCombo),
    Method("CheckHaveBuff", &Skill::CheckHaveBuff),
    Method("SetComboOverCD", &Skill::SetComboOverCD),
    Method("ExitCombo", &Skill::ExitCombo),
    Method("GetSkillCD", &Skill::GetSkillCD),
    Method("ResetCastSkillMarkTime", &Skill::ResetCastSkillMarkTime),
    Method("GetCurSkillCD", &Skill::GetCurSkillCD),
    Method("GetSkillCDTime", &Skill::GetSkillCDTime),
    Method("GetSkillCDRatio", &Skill::GetSkillCDRatio),
    Method("IsInCD", &Skill::IsInCD),
    Method("ChangeSkillCurCD", &Skill::ChangeSkillCurCD),
    Method("IsInPreCD", &Skill::IsInPreCD),
    Method("ResetPreCD", &Skill::ResetPreCD),
    Method("GetSkillPreCDTime", &Skill::GetSkillPreCDTime),
    Method("GetSkillPreCDRatio", &Skill::GetSkillPreCDRatio),
    Method("ChangeSkillCurPreCD", &Skill::ChangeSkillCurPreCD),
    Method("CopySkillCD", &Skill::CopySkillCD),
    Method("SetMPCost", &Skill::SetMPCost),
    Method("SetPointCost", &Skill::SetPointCost),
    Method("IsPointEnough", &Skill::IsPointEnough),
    Method("UpdatePoint", &Skill::UpdatePoint),
    Method("GetPointCDRadio", &Skill::GetPointCDRadio),
};
// Lists no members of its own; the second type argument names Skill as its base. The constructor
// passes this object on to Skill.
const ClassOf<MagicSkill, Skill> MagicSkill::s_Class{"MagicSkill"};
const ClassOf<MonsterMagicSkill, Skill> MonsterMagicSkill::s_Class{"MonsterMagicSkill"};

}  // namespace game
