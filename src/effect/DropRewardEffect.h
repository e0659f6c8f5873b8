#pragma once

#include "effect/EffectBase.h"

namespace game {

class Animation;

// Loot for a fighter. Making it draws the hop that it makes, so that it lands where the camera can follow.
class DropRewardEffectData final : public EffectData {
public:
    static const ClassOf<DropRewardEffectData, EffectData> s_Class;
    DropRewardEffectData() : EffectData(&s_Class) {}
    // The colour is one of a text: "[ffcc00]" or "ffcc00"; white when it is none.
    DropRewardEffectData(Vec3 position, Character& owner, const std::string& hudAssetName,
                         const std::string& hudInfo, const std::string& color, const std::string& animName,
                         const std::string& flyEffectName, float flyEffectShowTime);

    float FlyEffectShowTime = 0;  // seconds on the ground
    std::string FlyEffectName;    // its tail while it flies
    game::Color Color;            // of the label
    std::string HudInfo, HUDAssetName;
    Vec3 Position, Rotation;
    float YAddSpeed = 18;  // how it falls
    float StartYSpeed = 0, HoriSpeed = 0;
    Vec3 HoriDir;
    std::string AnimName;  // a clip that it plays when it lands

private:
    void DrawHop();
};

// Hops out, lies on the ground below its label, and flies to its owner. Its template has the loot as its
// child "A", with the clips "Fly" and "Idle".
class DropRewardEffect final : public EffectBase {
public:
    static const ClassOf<DropRewardEffect, EffectBase> s_Class;

private:
    enum class Phase : uint8_t { Hops, Lands, Lies, Flies };

    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void Hop(float seconds);
    void Settle();
    void FlyToOwner(float seconds);
    void OnTailLoaded(const std::string& key, Object& tail);
    void Play(const std::string& clip);
    void ShowLabel();

    Shared<DropRewardEffectData> m_Data;
    Phase m_Phase = Phase::Hops;
    float m_RiseSpeed = 0;
    float m_ShowTime = 0;
    Ref<Object> m_Loot, m_Tail, m_Label;
    Ref<Animation> m_Animation;
};

}  // namespace game
