#pragma once

#include "engine/picture/SceneLook.h"

// Light of a scene. The first two keep what a scene's builder has worked out.
namespace game {

class SceneLightMapSetting final : public Component {
public:
    static const ClassOf<SceneLightMapSetting, Component> s_Class;

    void SaveSettings();
    void LoadSettings();

private:
    std::vector<Shared<Texture>> m_LightmapFar, m_LightmapNear, m_ShadowMask;  // colours, directions, masks
    SceneLook::LightmapMode m_Mode = SceneLook::LightmapMode::NonDirectional;
    bool m_HasFog = false;
    SceneLook::Fog::Mode m_FogMode = SceneLook::Fog::Mode::Linear;
    Color m_FogColor;
    float m_StartDistance = 0, m_EndDistance = 0;
};

// Beside a renderer.
class RendererLightMapSetting final : public Component {
public:
    static const ClassOf<RendererLightMapSetting, Component> s_Class;

    void SaveSettings();
    void LoadSettings();
    static bool IsLightMapGo(Ptr<Object> object);

private:
    int32_t m_LightmapIndex = -1;
    Color m_LightmapScaleOffset{1, 1, 0, 0};
};

// A light that follows an object which is there when it starts, such as a boss.
class SpotLightController final : public Component {
public:
    static const ClassOf<SpotLightController, Component> s_Class;
    enum class FollowType : int32_t { FollowTarget, RandomMove };  // the second stands still

private:
    void OnStart() override;
    void OnLateUpdate() override;

    FollowType m_FollowType = FollowType::FollowTarget;
    float m_FollowSpeed = 0, m_FollowHeight = 0;  // metres a second, metres above it
    std::string m_TargetName = "Boss_Morvain01";
    Ref<Object> m_Target;
};
std::span<const EnumName> NamesOf(SpotLightController::FollowType);

}  // namespace game
