#pragma once

#include "effect/EffectBase.h"

namespace game {

class CharacterData;
class SceneUnitData;

class CommonEffectData final : public DurationEffectData {
public:
    static const ClassOf<CommonEffectData, DurationEffectData> s_Class;
    CommonEffectData() : DurationEffectData(&s_Class) {}

    Vec3 Position, Rotation;
    bool SetAlpha = false;     // fades in and out
    bool IsHideInDie = false;  // with the owner
};

// Stands at a place in the world, for a while or, with a negative duration, for ever.
class CommonEffect final : public DurationEffect {
public:
    static const ClassOf<CommonEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnCharacterDie(Ptr<CharacterData> data);
    void OnOccupyChange(Ptr<SceneUnitData> ring);
    void SetMaterialsColor(float alpha);

    Shared<CommonEffectData> m_Data;
    std::vector<Shared<Material>> m_Fading;
    std::optional<Color> m_RingColor;
};

class CommonFollowEffectData final : public DurationEffectData {
public:
    static const ClassOf<CommonFollowEffectData, DurationEffectData> s_Class;
    CommonFollowEffectData() : DurationEffectData(&s_Class) {}

    bool IsHideInDie = false;
    bool IsInGround = false;  // below the place where it hangs
};

// What clears effects away by their owner and label: his death, and EVENT_UI_CLEAR_CHARACTER_POINTEFFECT.
class OwnedEffect : public DurationEffect {
public:
    static const ClassOf<OwnedEffect, DurationEffect> s_Class;

protected:
    void OnShow(const Value& data) override;

    Shared<CommonFollowEffectData> m_Data;

private:
    void OnCharacterDie(Ptr<CharacterData> data);
    void OnClearPointEffect(std::string_view request);
};

// Hangs on its owner, for a while or, with a negative duration, for ever.
class CommonFollowEffect final : public OwnedEffect {
public:
    static const ClassOf<CommonFollowEffect, OwnedEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void Place() override;
};

// Shows that armour has held a blow, and goes where its owner's chest goes.
class ArmorEffect final : public OwnedEffect {
public:
    static const ClassOf<ArmorEffect, OwnedEffect> s_Class;

private:
    void Place() override;
};

class SpeicalFollowEffectData final : public DurationEffectData {
public:
    static const ClassOf<SpeicalFollowEffectData, DurationEffectData> s_Class;
    SpeicalFollowEffectData() : DurationEffectData(&s_Class) {}

    float Height = 0;
};

// Goes where its owner goes, always at the same height, until he goes.
class SpeicalFollowEffect final : public DurationEffect {
public:
    static const ClassOf<SpeicalFollowEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void Place() override;

    Shared<SpeicalFollowEffectData> m_Data;
};

}  // namespace game
