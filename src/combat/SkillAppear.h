#pragma once

#include "action/Appear.h"
#include "combat/Skill.h"

namespace game {

class BuffBase;

class SkillDamageAction;

// Shows one stage of a skill. Meanwhile the character has the stage's armour, size and steering; all of that
// ends with it.
class SkillAppear : public Appear {
public:
    static const ClassOf<SkillAppear, Appear> s_Class;
    SkillAppear(Skill& skill, int32_t stage) : SkillAppear(&s_Class, skill, stage) {}
    ~SkillAppear() override;

    Skill& GetSkill() const { return m_Skill; }  // who keeps it keeps this stage
    int32_t GetSkillID() const { return m_Skill.GetSkillID(); }
    int32_t GetStage() const { return m_Stage; }
    const SkillStageRow* GetSkillStageConfig() const { return m_Row; }  // none for a stage without a row
    float GetTime() const { return m_TimeSinceBegin; }
    Ptr<SkillDamageInfo> GetSkillDamageInfo() const { return m_Cast.Get(); }
    void SetSkillDamageInfo(const Shared<SkillDamageInfo>& cast) { m_Cast = cast; }

    void Active() override;
    void DeActive() override;
    void Update(float seconds) override;
    void PhysicsUpdate(float seconds) override;

    void StartSkillDamageAction();
    void StopSkillDamageAction();

    int32_t isJoystickMove = 0;  // 1, 3: the stick moves it; 2, 3: the stick may turn it at the start

protected:
    SkillAppear(const ClassInfo* itsClass, Skill& skill, int32_t stage);

    void MoveToDir(float seconds);  // a step along m_MoveDir
    bool IsWeaponSkill() const;
    SkillController& GetController() const;

    Skill& m_Skill;
    const int32_t m_Stage;
    const SkillStageRow* m_Row;
    Vec3 m_MoveDir;
    float m_JoyStickMoveSpeed = 0;

private:
    void ApplyToOwner();
    void RestoreOwner();
    void PlayWeaponAnimation() const;
    void End(float left);
    float TakeTimeLeft() const;
    void HearBuffs(bool hears);
    void OnHandleAddBuff(Ptr<BuffBase> buff);
    bool IsReleased() const;
    void OffsetCamera(float seconds);

    Shared<SkillDamageInfo> m_Cast;
    std::unique_ptr<SkillDamageAction> m_SkillDamageAction;
    bool m_IsApplied = false;  // the owner has the stage's armour and size
    float m_ModelHigh = 0, m_StageHigh = 0;  // his own height, and what the stage has made of it
    mutable float m_TimeLeft = 0;  // of the frame in which it ended: the next stage has begun by so much
    uint64_t m_LastFrame = 0;
    float m_CameraTime = 0;  // since it began, in frames' time
    bool m_IsCameraBack = false;
};

// The stages of a MonsterMagicSkill.
class MonsterMagicSkillAppear final : public SkillAppear {
public:
    static const ClassOf<MonsterMagicSkillAppear, SkillAppear> s_Class;
    MonsterMagicSkillAppear(Skill& skill, int32_t stage) : SkillAppear(&s_Class, skill, stage) {}
};

// The stages of a MagicSkill: clip, effects, sounds, the warning on the ground, and steps meanwhile.
class MagicSkillAppear final : public SkillAppear {
public:
    static const ClassOf<MagicSkillAppear, SkillAppear> s_Class;
    MagicSkillAppear(Skill& skill, int32_t stage) : SkillAppear(&s_Class, skill, stage) {}

    void Active() override;
    void Update(float seconds) override;
    void SetWeaponAnimationMoveDir(Vec3 direction);  // who plays by himself moves while he shoots

private:
    struct TimedEffect {
        float m_Time, m_Duration;
        std::string m_Name;
        int32_t m_Point;
    };
    struct TimedSound {
        float m_Time;
        int32_t m_Sound;
    };

    void OnDeActive() override;
    void PlanShow();
    void StartClip();
    void TurnWithStick();
    void ShowWarnEffect();
    void ShowDue();
    void MoveMeanwhile(float seconds);
    bool IsSteered() const { return isJoystickMove == 1 || isJoystickMove == 3; }
    bool SetWeaponAnimationMove(Vec3 direction);
    void WeaponAnimationIdle();

    std::vector<TimedEffect> m_Effects;
    std::vector<TimedSound> m_Sounds;
    bool m_IsMoving = false;
    float m_WarnTime = 0, m_WarnDuration = 0;  // of the warning on the ground; 0: none is to come
};

// Stage 0: lasts until the model looks to the side that the character faces.
class TurnAroundAppear final : public SkillAppear {
public:
    static const ClassOf<TurnAroundAppear, SkillAppear> s_Class;
    TurnAroundAppear(Skill& skill, int32_t stage) : SkillAppear(&s_Class, skill, stage) {}

    void Active() override;
    void Update(float seconds) override;
};

// The moments at which a stage strikes, and the steps of its charge. It lives as long as the stage; a strike
// may end both.
class SkillDamageAction final : public Live {
public:
    static const ClassOf<SkillDamageAction> s_Class;
    SkillDamageAction(Character& owner, int32_t skill, const SkillStageRow& stage, SkillAppear& appear);
    Ptr<SkillAppear> GetSkillAppear() const { return &m_Appear; }
    void SkipTo(float seconds) { m_Time = seconds; }

    void Update(float seconds);

    bool enable = false;  // something is still to come
    Ref<Character> Owner;
    int32_t SkillId;
    std::vector<float> DamageTime;     // its moments, and
    std::vector<int32_t> DamageStage;  // the stage that strikes at each
    int32_t Stage = 0, MaxStage = 0;   // the next moment, and how many there are
    float ChargeTime = 0;  // seconds for each step
    int32_t MaxChargeCount = 0, CurChargeCount = 0;

private:
    void ReadCharge(const SkillStageRow& stage);
    bool HasCharge() const { return MaxChargeCount > 0 && ChargeTime > 0; }
    void Strike();
    void Charge();

    SkillAppear& m_Appear;
    float m_Time = 0;
};

}  // namespace game
