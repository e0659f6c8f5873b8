#pragma once

#include "effect/EffectBase.h"

namespace game {

class Skill;

// Marks on the ground that say where a skill will go. Their templates are one metre wide and are scaled; what
// has a direction lies behind its object.

// Where the player aims with his thumb.
class IndicatorEffectData final : public DurationEffectData {
public:
    static const ClassOf<IndicatorEffectData, DurationEffectData> s_Class;
    IndicatorEffectData() : DurationEffectData(&s_Class) {}

    enum Shape : int32_t { Line = 1, Sector, Point, Range };
    int32_t Type = 0;
    Ref<Skill> skill;
};

// Stays with its owner until it is hidden, and tells the skill where it is aimed.
class IndicatorEffect final : public DurationEffect {
public:
    static const ClassOf<IndicatorEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnAim(const Value& info);
    void OnChangeColor(bool isCancelled);
    void Place() override;

    Shared<IndicatorEffectData> m_Data;
    std::vector<Shared<Material>> m_Materials;
    Vec3 m_Away;                 // of a point, from the owner
    float m_Ahead = 0;           // until the thumb aims; 0: not simply ahead
    bool m_FollowsLook = false;  // the owner's, likewise
    int32_t m_RangeEffect = 0;   // the circle of the skill's reach
};

// Where a stage will strike.
class SkillWarningEffectData final : public DurationEffectData {
public:
    static const ClassOf<SkillWarningEffectData, DurationEffectData> s_Class;
    SkillWarningEffectData() : DurationEffectData(&s_Class) {}

    enum Shape : int32_t { Rectangle = 1, Sector, Circle };
    int32_t Type = 0;
    float Form1 = 0, Form2 = 0;  // length and width; radius and angle; radius
    Vec3 GetPosition() const { return m_Position; }
    void SetPosition(Vec3 place);  // on the ground there

private:
    Vec3 m_Position;
};

class SkillWarningEffect final : public DurationEffect {
public:
    static const ClassOf<SkillWarningEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
};

}  // namespace game
