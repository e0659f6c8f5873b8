#pragma once

#include "base/OrderedMap.h"
#include "combat/Skill.h"
#include "combat/SkillData.h"

namespace game {

class PassiveSkillManager;
class SkillAppear;

// A character's skills: which it has, which it casts, and which may start now. Input, AI, buffs and level
// scripts all ask the same way:
//     if (skills.CheckSkillCastState(1003)) skills.ReleaseSkill(skills.GetSkill(1003));
class SkillController final : public Counted {
public:
    static const ClassOf<SkillController> s_Class;
    SkillController(Character& owner, const std::vector<SkillData>& skills);
    ~SkillController() override;

    using Skills = std::vector<Shared<Skill>>;

    // Makes one that the character lacks, if the tables know it.
    Ptr<Skill> GetSkill(int32_t id);
    const OrderedMap<int32_t, Shared<Skill>>& GetAllSkills() const { return m_Skills; }
    Skills GetSkillsOfType(int32_t type);       // the column Skill_Type
    Skills GetSkillsWithButtons(int32_t type);  // the same, but of the active ones only as many as have them
    const std::vector<SkillData>& GetSkillNames() const { return m_SkillDatas; }
    void SetAllSkillLevel(int32_t level);
    static bool IsWeaponSkill(const Skill& skill);

    Ptr<Skill> GetCurrentSkill() const { return m_CurSkill.Get(); }  // that is being cast
    void SetCurrentSkill(Ptr<Skill> skill) { m_CurSkill = skill; }
    Ptr<Skill> GetLastSkill() const { return m_LastSkill.Get(); }  // the last one that has a follow-up

    // ---- may it start? ----
    // Don't call this just to look: it counts down, turns the character, picks its target and tells the
    // player that he needs one, unless he has not pressed anything. Uses in store are for the caller to ask.
    bool CheckSkillCastState(int32_t id, bool isPressed = true);
    bool IsStateFor(const Skill& skill) const;  // of all that it asks, only what the character does now
    bool GetSkillCanAllow(Ptr<Skill> skill, bool isPressed = true);  // there is somebody to hit; turns to him
    bool GetBulletIsCanFire();                                       // the main weapon in use
    bool GetBulletIsCanFire(Ptr<Skill> skill) const;
    bool GetMianWeapon1CanFire() { return IsMainWeaponReady(1); }
    bool GetMianWeapon2CanFire() { return IsMainWeaponReady(2); }
    bool IsComboChildSkill(int32_t id) const { return GetCobomSkillParSkill(id) != 0; }
    int32_t GetCobomSkillParSkill(int32_t id) const;  // whom it follows; 0 when nobody

    // ---- release: see SkillRelease.cpp ----
    bool ReleaseSkill(Ptr<Skill> skill);  // false: no cast has begun; perhaps a dash has
    bool SetIsAutoTurn(Skill& skill);
    bool JudgeIsDash(Skill& skill, Ptr<Character> target, bool judgeMinDis);
    bool GetTargetIsInDashRange(Ptr<Character> target, Ptr<Skill> skill, bool judgeMinDis) const;
    void JudgeIsAutoturnRange(int32_t id);  // turns to whom the stick points at
    static RelationType JudegSkillTargetType(const ConfigModel::SkillInfoInfo* row);
    void AutoTurnToTarget(const EntityLogic* target) const;
    void ForceToStopSkill();

    // For AI stages, from what scripts have put into CharacterAI.
    Ptr<Skill> GetAvailableSkill(int32_t aiStage) const;
    Ptr<Skill> GetAvailableSkillInDitanceStage(int32_t aiStage, int32_t distanceStage) const;
    Ptr<Skill> GetStageCommonSkill(int32_t aiStage) const;

    // ---- slots: by them the AI and the buttons find skills ----
    int32_t GetReleaseIndexBySkill(Ptr<Skill> skill) const;  // -1 when it is in none
    Ptr<Skill> GetSkillByAutoReleaseIndex(int32_t index) const;
    void ResetAIAutoReleaseSkill(int32_t id, int32_t index);
    void SetSlotSkills(const std::vector<int32_t>& skills) { m_SlotSkills = skills; }
    std::vector<int32_t> m_SlotSkills;  // of the buttons; scripts set them
    Skills m_AIAutoReleaseSkills;       // the first is the AI's usual attack
    int32_t CurrAIAutoReleaseIndex = 0;
    std::vector<int32_t> WeaponSkills;

    // ---- cool-downs: see SkillClocks.cpp ----
    void UpdateSkillInfo(float seconds);  // the player's character calls it every frame
    void ResetAllSkillCD();
    void ResetPreCD();
    void ResetPetSkillCDTime();  // that all manual skills of a pet share
    float GetPetSkillCDTime() const;
    float GetPetSkillCDRatio() const;
    void AddToUpdatePointSkill(Skill& skill);
    void AddToWaitComboSkill(Skill& skill);

    // ---- passive skills ----
    Ptr<PassiveSkillManager> GetPassiveSkillManager() const { return m_PassiveSkillManager.Get(); }
    void SetPassiveSkillManager(Ptr<PassiveSkillManager> manager);
    void AddPassiveSkill(const std::vector<SkillData>& skills,
                         PassiveSkillType type);  // in place of its others
    void ClearPassiveSkillBySkillType(PassiveSkillType type);
    void InitPassiveSkills();  // those that he brings along; once he has this controller
    // Tells those of both fighters of a hit.
    void PassiveSkillTriggerEffect(Character& target, const AttackInfo& attack, const DamageResult& result);

private:
    Shared<Skill> MakeSkill(int32_t id, int32_t level);
    bool IsInCastState(int32_t castState) const;
    bool IsMainWeaponReady(int32_t slot);
    Ptr<EntityLogic> FindAutoTurnEntity(Skill& skill) const;
    Ptr<Skill> ChooseSkill(const std::vector<int32_t>& ids) const;
    double Now() const;

    Ref<Character> m_Owner;
    std::vector<SkillData> m_SkillDatas;
    OrderedMap<int32_t, Shared<Skill>> m_Skills;
    Ref<Skill> m_CurSkill, m_LastSkill;
    std::vector<Ref<Skill>> m_WaitComboSkillList, m_UpdatePointSkillList;
    Shared<PassiveSkillManager> m_PassiveSkillManager;
    float m_PetSkillCD = 0;
    double m_PetSkillFinishMarkTime = 0;
};

}  // namespace game
