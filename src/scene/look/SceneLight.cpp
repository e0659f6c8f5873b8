/*
 * Copies a scene's light maps and fog from the world's SceneLook into fields, and back again.
 * Renderers keep their own index and scale for the maps: saving the scene saves them as well, but
 * loading it does not load them, so their LoadSettings has to be called separately.
 * SpotLightController stands apart and moves its object after a target found by name.
 */
#include "scene/look/SceneLight.h"

#include "engine/World.h"
#include "engine/picture/Picture.h"
#include "engine/picture/Renderer.h"

namespace game {

const ClassOf<SceneLightMapSetting, Component> SceneLightMapSetting::s_Class{
    "SceneLightMapSetting",
    Field("lightmapFar", &SceneLightMapSetting::m_LightmapFar),
    Field("lightmapNear", &SceneLightMapSetting::m_LightmapNear),
    Field("shadowMask", &SceneLightMapSetting::m_ShadowMask),
    Field("mode", &SceneLightMapSetting::m_Mode),
    Field("HasFog", &SceneLightMapSetting::m_HasFog),
    Field("FogMode", &SceneLightMapSetting::m_FogMode),
    Field("FogColor", &SceneLightMapSetting::m_FogColor),
    Field("StartDistance", &SceneLightMapSetting::m_StartDistance),
    Field("EndDistance", &SceneLightMapSetting::m_EndDistance),
    Method("SaveSettings", &SceneLightMapSetting::SaveSettings),
    Method("LoadSettings", &SceneLightMapSetting::LoadSettings),
};
const ClassOf<RendererLightMapSetting, Component> RendererLightMapSetting::s_Class{
    "RendererLightMapSetting",
    Field("lightmapIndex", &RendererLightMapSetting::m_LightmapIndex),
    Field("lightmapScaleOffset", &RendererLightMapSetting::m_LightmapScaleOffset),
    Method("SaveSettings", &RendererLightMapSetting::SaveSettings),
    Method("LoadSettings", &RendererLightMapSetting::LoadSettings),
    Function("IsLightMapGo", &RendererLightMapSetting::IsLightMapGo),
};
const ClassOf<SpotLightController, Component> SpotLightController::s_Class{
    "SpotLightController",
    Field("FollowType", &SpotLightController::m_FollowType),
    Field("FollowSpeed", &SpotLightController::m_FollowSpeed),
    Field("FollowHeight", &SpotLightController::m_FollowHeight),
    Field("Target", &SpotLightController::m_TargetName),
};

void SceneLightMapSetting::SaveSettings() {
    const Ptr<SceneLook> look = GetWorld().Get<Picture>().GetLook();
    if (!look) return;
    m_Mode = look->m_LightmapMode;
    // Emptied first, or a second save would append to the maps of the first. The three lists are
    // filled side by side, so entry i of each belongs to the same map, and the order of the look
    // is kept for the renderers' indices.
    m_LightmapFar.clear(), m_LightmapNear.clear(), m_ShadowMask.clear();
    for (const SceneLook::Lightmap& map : look->m_Lightmaps) {
        m_LightmapFar.push_back(map.m_Color);
        m_LightmapNear.push_back(map.m_Direction);
        m_ShadowMask.push_back(map.m_Mask);
    }
    for (RendererLightMapSetting* renderer : GetWorld().All<RendererLightMapSetting>())
        renderer->SaveSettings();
    m_HasFog = look->m_Fog.m_On;
    // The fog values of an earlier save stay in the fields, but LoadSettings ignores them while
    // m_HasFog is false.
    if (!m_HasFog) return;
    m_FogMode = look->m_Fog.m_Mode;
    m_FogColor = look->m_Fog.m_Color;
    m_StartDistance = look->m_Fog.m_Start;
    m_EndDistance = look->m_Fog.m_End;
}

void SceneLightMapSetting::LoadSettings() {
    const Ptr<SceneLook> look = GetWorld().Get<Picture>().GetLook();
    if (!look) return;
    // Without saved fog only the switch is turned off, and the look keeps its other fog values.
    if (m_HasFog) look->m_Fog = {true, m_FogMode, m_FogColor, m_StartDistance, m_EndDistance};
    look->m_Fog.m_On = m_HasFog;
    look->m_LightmapMode = m_Mode;
    // Shadow masks do not count here. With two far maps, one near map and three masks, two maps
    // result: the second has no direction, and the third mask is dropped.
    const size_t count = std::max(m_LightmapFar.size(), m_LightmapNear.size());
    // With nothing saved the look keeps its present maps, though fog and mode have been set by
    // now.
    if (count == 0) return;
    const auto at = [](const std::vector<Shared<Texture>>& textures, size_t i) {
        return i < textures.size() ? textures[i] : nullptr;
    };
    look->m_Lightmaps.clear();
    for (size_t i = 0; i < count; ++i)
        look->m_Lightmaps.push_back({at(m_LightmapFar, i), at(m_LightmapNear, i), at(m_ShadowMask, i)});
}

// Also false for null. Save and load ask this first, which is why they can use the renderer
// without a check.
bool RendererLightMapSetting::IsLightMapGo(Ptr<Object> object) { return object && object->Get<Renderer>(); }

void RendererLightMapSetting::SaveSettings() {
    if (!IsLightMapGo(&GetObject())) return;
    m_LightmapIndex = GetObject().Get<Renderer>()->m_LightmapIndex;
    m_LightmapScaleOffset = GetObject().Get<Renderer>()->m_LightmapScaleOffset;
}

// The index points into the look's list of maps, so it fits only while that list has the order it
// had when saved.
void RendererLightMapSetting::LoadSettings() {
    if (!IsLightMapGo(&GetObject())) return;
    GetObject().Get<Renderer>()->m_LightmapIndex = m_LightmapIndex;
    GetObject().Get<Renderer>()->m_LightmapScaleOffset = m_LightmapScaleOffset;
}

std::span<const EnumName> NamesOf(SpotLightController::FollowType) {
    static constexpr EnumName names[] = {{"FollowTarget", 0}, {"RandomMove", 1}};
    return names;
}

// Looked up once: an object of that name that appears later is not followed.
void SpotLightController::OnStart() { m_Target = GetWorld().Find(m_TargetName); }

void SpotLightController::OnLateUpdate() {
    // With RandomMove the light stays where it is.
    if (m_FollowType != FollowType::FollowTarget || !m_Target) return;
    const Vec3 target = m_Target->GetPosition(), now = GetObject().GetPosition();
    // Each frame starts anew at m_FollowHeight above the target, so the sinking towards it never
    // adds up. Right above a target at y = 0, with height 5, speed 1 and a frame of 0.02 seconds,
    // the light is at 4.98 each time. Further off, most of the step goes sideways.
    GetObject().SetPosition(MoveToward({now.x, target.y + m_FollowHeight, now.z}, target,
                                       m_FollowSpeed * GetWorld().GetClock().m_FrameTime));
}

}  // namespace game
