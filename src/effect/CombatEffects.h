#pragma once

#include "character/Enumerations.h"
#include "effect/EffectBase.h"
#include "schema/ConfigModel/Names.h"

// What fighters show at their hit points: blows, skill stages, clips, buffs, deaths.

namespace game {

// A blow, on whom the stage names: its target or the attacker.
class BeHitEffectData final : public DurationEffectData {
public:
    static const ClassOf<BeHitEffectData, DurationEffectData> s_Class;
    BeHitEffectData() : DurationEffectData(&s_Class) {}

    const ConfigModel::SkillStageInfoInfo* SkillStageInfo = nullptr;
    int32_t HitPoint = 0;
    CharacterDirection BeHitDirection =
        CharacterDirection::None;  // where the attacker looks; turns the sparks
};

class BeHitEffect final : public DurationEffect {
public:
    static const ClassOf<BeHitEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

// A skill stage. While the camera is close on the skill, the effect is seen with it.
class SkillEffectData final : public DurationEffectData {
public:
    static const ClassOf<SkillEffectData, DurationEffectData> s_Class;
    SkillEffectData() : DurationEffectData(&s_Class) {}

    const ConfigModel::SkillStageInfoInfo* SkillStageInfo = nullptr;
    int32_t EffectPoint = 0;
};

class SkillEffect final : public DurationEffect {
public:
    static const ClassOf<SkillEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void CheckLayer();
};

// A clip of the table of character animations.
class AnimationEffectData final : public DurationEffectData {
public:
    static const ClassOf<AnimationEffectData, DurationEffectData> s_Class;
    AnimationEffectData() : DurationEffectData(&s_Class) {}

    const ConfigModel::CharacterAnimationInfo* CharacterAnimationInfo = nullptr;
    int32_t Point = 0;
};

class AnimationEffect final : public DurationEffect {
public:
    static const ClassOf<AnimationEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
};

// A stage of the AI that plays a clip; stays until it is hidden.
class AIAnimationEffectData final : public EffectData {
public:
    static const ClassOf<AIAnimationEffectData, EffectData> s_Class;
    AIAnimationEffectData() : EffectData(&s_Class) {}

    const ConfigModel::AIStageAnimationInfo* AIStageAnimationInfo = nullptr;
};

class AIAnimationEffect final : public EffectBase {
public:
    static const ClassOf<AIAnimationEffect, EffectBase> s_Class;

private:
    void OnShow(const Value& data) override;
};

// A buff. Without a duration above 0 it stays as long as the buff.
class BuffEffectData final : public DurationEffectData {
public:
    static const ClassOf<BuffEffectData, DurationEffectData> s_Class;
    BuffEffectData() : DurationEffectData(&s_Class) {}

    const ConfigModel::BuffConfigInfo* BuffConfigInfo = nullptr;
    int32_t FollowType = 0;  // as EffectBase::Placing, and 3: on the ground below the bearer
    int32_t EffectPoint = 0;
};

class BuffEffect final : public DurationEffect {
public:
    static const ClassOf<BuffEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void Place() override;

    Shared<BuffEffectData> m_Data;
};

// A death. Who vanishes at once leaves it behind.
class DieEffectData final : public DurationEffectData {
public:
    static const ClassOf<DieEffectData, DurationEffectData> s_Class;
    DieEffectData() : DurationEffectData(&s_Class) {}

    int32_t Point = 0;
};

class DieEffect final : public DurationEffect {
public:
    static const ClassOf<DieEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void Place() override;

    Ref<Object> m_FollowPoint;
};

}  // namespace game
