#pragma once

#include <array>
#include <memory>

#include "character/Entity.h"
#include "combat/Attack.h"
#include "common/Constant.h"
#include "schema/ConfigModel/SkillInfoInfo.h"

// Why a skill cannot be cast now.
#define SKILL_CAN_NOT_CAST_REASONS(X) \
    X(SCNCR_CAST, 0) /* it can */     \
    X(SCNCR_MP_NOT_ENOUGH, 1)         \
    X(SCNCR_SKILL_IN_CD, 2)           \
    X(SCNCR_IS_DEAD, 3)               \
    X(SCNCR_IN_SKILL_STATUS, 4) X(SCNCR_IN_CITY, 5) X(SCNCR_NO_ENEMY, 6) X(SCNCR_IN_SLEEPBUFF, 7)

namespace game {

class SkillAppear;
class SkillController;
class SkillModifiers;

NAMED_ENUM(SkillCanNotCastReason, SKILL_CAN_NOT_CAST_REASONS)

// One skill of one character: its rows, its stages, and what of it runs just now - cool-down, uses in store,
// follow-ups, aim. The character's SkillController owns it; bullets in flight and casts share it.
//
// A cast: SkillController::ReleaseSkill -> CastSkill -> the character's SkillState, which plays one stage
// after the other -> each stage's SkillAppear strikes at its moments -> StopSkill when the state ends.
// Skill.cpp holds its rows and what can be asked; SkillCast.cpp casting, stages and follow-ups;
// SkillClocks.cpp cool-downs and uses.
class Skill : public Counted {
public:
    static const ClassOf<Skill> s_Class;
    ~Skill() override;

    // After the owner, the id and the level are set. Without a row for the id it stays empty.
    virtual void Init();
    virtual Ptr<SkillAppear> GetCommonAttack() const;  // its first appearance
    virtual bool IsSkillCommonActive() const;          // one of its stages plays

    // ---- what it is ----
    void SetSkillOwner(Character& owner);
    Ptr<Character> GetOwner() const { return m_SkillOwner.Get(); }
    void SetSkillID(int32_t id) { m_SkillID = id; }
    int32_t GetSkillID() const { return m_SkillID; }
    void SetSkillLevel(int32_t level) { m_SkillLevel = level; }
    int32_t GetSkillLevel() const { return m_SkillLevel; }
    int32_t GetSkillWeight() const { return m_SkillConfigInfo->WEIGHT; }
    int32_t GetSkillBulletCost() const { return m_SkillConfigInfo->MP; }
    int32_t GetType() const { return m_SkillConfigInfo->Skill_Type; }  // as Constant::SkillType has it
    bool IsCurSkillCommon() const { return GetType() == Constant::SkillType::Common; }
    bool IsOfMainWeapon() const { return GetType() == Constant::SkillType::MainWeapon; }
    bool IsOfPickedUpWeapon() const { return GetType() == Constant::SkillType::PickedUpWeapon; }
    bool IsCurSkillWeapon() const;  // also items, unlike SkillController::IsWeaponSkill
    bool IsFinisher() const { return GetType() == Constant::SkillType::Finisher; }
    bool IsPetManualSkill() const { return GetType() == Constant::SkillType::Pet; }

    Ptr<const ConfigModel::SkillInfoInfo> m_SkillConfigInfo;  // scripts may make a skill without a row
    Ref<Character> m_SkillOwner;

    // ---- stages: 0 turns around, the rows' stages count from 1 ----
    static constexpr int32_t ST_None = 0;
    int32_t GetSkillStage() const { return m_CurrentStage; }  // the next to be played
    void SetSkillStage(int32_t stage) { m_CurrentStage = stage; }
    int32_t GetNextStage() const;
    int32_t GetLastSkillStage() const;  // that was played last; 1 before any
    int32_t GetSkillStageCount() const { return m_SkillStageCount; }
    const SkillStageRow* GetSkillStageData(int32_t stage) const;
    const SkillStageRow* GetCurSkillStageData() const { return GetSkillStageData(m_CurrentStage); }
    const SkillStageRow* GetCurrSkillStageData() const { return GetSkillStageData(GetLastSkillStage()); }
    const std::vector<const SkillStageRow*>& GetAllSkillStageInfoInfo() const { return m_SkillStagesInfo; }
    Ptr<SkillAppear> GetSkillAppear(int32_t stage) const;  // none beyond the last one
    bool StrikesAtOnce() const;  // it has no clip, so it does not matter what its owner does
    void SetSkillCanSwitch(bool can) { m_CanSwitch = can; }
    bool m_CanSwitch = false;  // a skill of the same weight may take its place

    // ---- casting ----
    SkillCanNotCastReason IsCanCastSkill() const;
    bool IsMPEnough() const;
    float MPCostEnough() const;        // the part of its power that is there, up to 1
    bool IsDistanceSatisfied() const;  // the player stands, or the skill is one of the air
    bool CheckIsStateCanRelease(int32_t castState) const;
    void CastSkill();
    void CastASkill();  // pays for it and starts its cool-down: online when the server says so
    void StopSkill();
    void TakeBack();  // what the cast has cost, as nothing has come of it
    bool PlayNextStage(const Shared<SkillDamageInfo>& cast, bool autoTurnAround, bool isDash);
    bool PlayNextAutoStage(const Shared<SkillDamageInfo>& cast);  // if it follows by itself
    bool IsRoundTheLast();   // a stage that repeats: its button is up, or nobody is left to strike
    bool HasStruck() const;  // the cast that runs

    // ---- aim: set for the next cast ----
    void SetSkillTarget(Ptr<Entity> target) { m_SkillTarget = target; }
    Ptr<Entity> GetSkillTarget() const { return m_SkillTarget.Get(); }
    void RefreshCastInfo(bool isIndicator, Vec3 direction, const std::vector<Vec3>& positions);
    void RefreshCastInfo(bool isIndicator, Vec3 direction, Vec3 position);
    Vec3 GetLastCastPosition() const { return m_CastPosition.empty() ? Vec3() : m_CastPosition.back(); }
    void ClearSkillRangeIndicator();
    bool m_IsIndicator = false;
    Vec3 m_CastDirection;
    Ref<Object> m_SkillRangeIndicator;
    std::vector<Ref<Character>> HitTargets;  // whom a stage with lines holds

    // ---- reach: from edge to edge, ahead and in depth ----
    float GetCastDisMin() const { return m_SkillConfigInfo->CASTING_DIS_MIN; }
    float GetCastDis() const;
    float GetCastDisZ() const;
    float GetCastDisForAI() const;  // varies from call to call, so that a crowd does not stand in line
    float GetCastDisZForAI() const;
    // Degrees from his side to where a line or a sector was aimed; 0 for all others, and when nobody has
    // aimed.
    float GetAimAngle() const;
    void SetSectorRadiusChange(float change) { m_SectorRadiusChange += change; }
    void SetSectorAngleChange(float change) { m_SectorAngleChange += change; }
    void SetRectLengthChange(float change) { m_RectLengthChange += change; }
    void SetRectWidthChange(float change) { m_RectWidthChange += change; }
    void SetCircleRadiusChange(float change) { m_CircleRadius += change; }
    float GetSectorRadiusChange() const { return m_SectorRadiusChange; }
    float GetSectorAngleChange() const { return m_SectorAngleChange; }
    float GetRectLengthChange() const { return m_RectLengthChange; }
    float GetRectWidthChange() const { return m_RectWidthChange; }
    float GetCircleRadiusChange() const { return m_CircleRadius; }
    void ResetSkillChange();

    // ---- a dash toward who is out of reach ----
    bool CanDash() const { return m_CanDash && !m_OverDashTime; }
    bool m_OverDashTime = false;  // the last one took too long
    float DashRange_X = 0, DashRange_Z = 0, DashRange_minDis = 0;

    // ---- follow-ups: two skills that name each other; for a while the second takes the first one's button
    // ----
    bool IsInCombo() const { return GetSkillComboTime() > 0; }
    float GetSkillComboTime() const;   // seconds left
    float GetSkillComboRatio() const;  // the same as a part of the whole
    void ResetSkillComboMarkTime();
    bool CheckSkillCombo() const;
    bool CheckHaveBuff(Ptr<Character> character) const;
    void SetComboOverCD();  // when the time for it is over
    void ExitCombo();
    Ref<Skill> Combo_Skill;

    // ---- cool-down ----
    float GetSkillCD() const;
    void ResetCastSkillMarkTime();  // it starts now
    float GetCurSkillCD() const;    // seconds left of its own
    float GetSkillCDTime() const;   // seconds left, also of the one that all skills of a pet share
    float GetSkillCDRatio() const;
    bool IsInCD() const;
    void ChangeSkillCurCD(float seconds) { m_FinishMarkTime += seconds; }
    void EndCD() { m_FinishMarkTime = 0; }
    // Before it can be cast for the first time. This only runs while somebody asks: each question counts down
    // by one frame.
    bool IsInPreCD();
    void ResetPreCD() { m_FinishPreCDMarkTime = m_SkillConfigInfo->Pre_CD; }
    float GetSkillPreCDTime() const { return std::max(m_FinishPreCDMarkTime, 0.0f); }
    float GetSkillPreCDRatio() const;
    void ChangeSkillCurPreCD(float seconds) { m_FinishPreCDMarkTime += seconds; }
    void CopySkillCD(const Skill& other);
    bool m_IsInSleepBuff = false;  // a buff silences skills of its type

    // ---- uses in store ----
    bool IsPointEnough() const { return CurPoint >= m_PointCost; }
    void UpdatePoint(float seconds);
    float GetPointCDRadio() const;  // how far the next one is
    int32_t MaxPoint = 0, CurPoint = 0;

protected:
    explicit Skill(const ClassInfo* itsClass);
    template <class A>
    void MakeAppears();  // one for each stage

private:
    const SkillModifiers& GetModifiers() const;
    Ptr<SkillController> GetController() const;
    const ConfigModel::SkillInfoInfo* GetRow() const { return m_SkillConfigInfo; }
    void SetRow(const ConfigModel::SkillInfoInfo* row) { m_SkillConfigInfo = row; }
    double Now() const;
    bool HasAmmunition(const SkillStageRow* stage, Ptr<SkillDamageInfo> cast) const;
    bool IsCanAutoEnter(const SkillStageRow& stage) const;
    void TurnAtRandom(const SkillStageRow& stage, SkillDamageInfo& cast) const;
    void PlayStageAppear(SkillAppear& appear, const Shared<SkillDamageInfo>& cast);
    bool IsFollowed() const;
    void OpenCombo();
    void SetMPCost() const;
    void SetPointCost();

    int32_t m_SkillID = 0, m_SkillLevel = 0, m_SkillGroup = 0, m_SkillStageCount = 0;
    std::vector<const SkillStageRow*> m_SkillStagesInfo;
    std::vector<std::unique_ptr<SkillAppear>> m_SkillAppears;   // by stage
    std::vector<std::unique_ptr<SkillAppear>> m_FormerAppears;  // from before it was set up anew
    Ref<SkillAppear> m_CurSkillAppear;
    int32_t m_CurrentStage = ST_None;
    Ref<Entity> m_SkillTarget;
    std::vector<Vec3> m_CastPosition;
    float m_SectorRadiusChange = 0, m_SectorAngleChange = 0, m_RectLengthChange = 0, m_RectWidthChange = 0,
          m_CircleRadius = 0;
    bool m_CanDash = false;
    int32_t m_ComboBuffType = 0, m_ComboBuffID = 0;  // that a follow-up needs

    // Game times; 0: never.
    double m_CastMarkTime = 0, m_FinishMarkTime = 0, m_FinishComboTime = 0;
    float m_FinishPreCDMarkTime = 0;
    int32_t m_PointCost = 0, m_RecoverPoint = 0;
    float m_PointCDTime = 0, m_PointRecTimer = 0;
    mutable float m_CurCD = 0;  // seconds that were left when last asked for
};

// The kind that every character has.
class MagicSkill final : public Skill {
public:
    static const ClassOf<MagicSkill, Skill> s_Class;
    MagicSkill() : Skill(&s_Class) {}
    void Init() override;
};

// Its stages are announced, but play no clips. Only scripts make it.
class MonsterMagicSkill final : public Skill {
public:
    static const ClassOf<MonsterMagicSkill, Skill> s_Class;
    MonsterMagicSkill() : Skill(&s_Class) {}
    void Init() override;
    bool IsSkillCommonActive() const override;
};

}  // namespace game
