#pragma once

#include "effect/EffectBase.h"

namespace game {

class Line;

// A beam from one fighter to another.
class LineEffectData : public DurationEffectData {
public:
    static const ClassOf<LineEffectData, DurationEffectData> s_Class;
    LineEffectData() : LineEffectData(&s_Class) {}

    Ref<Character> Target;
    int32_t OwnerPoint = 0, TargetPoint = 0;  // hit points
    bool IsListed = false;                    // the owner knows of it, so that there is only one

protected:
    explicit LineEffectData(const ClassInfo* itsClass) : DurationEffectData(itsClass) {}
};

// Goes where both go, until one of them goes or its time is over. Its template has the ends as its children
// "1" and "3".
class LineEffect : public DurationEffect {
public:
    static const ClassOf<LineEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void Place() override;

    Shared<LineEffectData> m_Data;
    Ref<Object> m_Start, m_End;
};

// The same as a short flash.
class LightingEffectData final : public LineEffectData {
public:
    static const ClassOf<LightingEffectData, LineEffectData> s_Class;
    LightingEffectData() : LineEffectData(&s_Class) {}
};

class LightingEffect final : public LineEffect {
public:
    static const ClassOf<LightingEffect, LineEffect> s_Class;
};

// How an air wall of the level looks: green while the player may pass, blue while he may not.
class WallEffectData final : public EffectData {
public:
    static const ClassOf<WallEffectData, EffectData> s_Class;
    WallEffectData() : EffectData(&s_Class) {}

    int32_t WallId = 0;
    bool IsGreen = false;
};

class WallEffect final : public EffectBase {
public:
    static const ClassOf<WallEffect, EffectBase> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnLock(int32_t wall) { SetOpen(wall, false); }
    void OnUnlock(int32_t wall) { SetOpen(wall, true); }
    void SetOpen(int32_t wall, bool isOpen);
    void ShowTouch();

    Shared<WallEffectData> m_Data;
    Ref<Object> m_Wall;
    bool m_IsShown = true;
};

}  // namespace game
