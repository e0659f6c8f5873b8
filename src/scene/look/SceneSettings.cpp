/*
 * Makes scenery obey two saved options. Each component reads its option when it is created and
 * registers for an event that tells of later changes. One switches its object on or off; the other
 * gives the plant materials below it another shader and then has StaticBatch join or separate the
 * renderers there.
 */
#include "scene/look/SceneSettings.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/World.h"
#include "engine/picture/Material.h"
#include "engine/picture/Renderer.h"
#include "framework/SettingModule.h"
#include "scene/look/StaticBatch.h"

namespace game {
namespace {

constexpr const char* kSwaying = "Shader/SceneShader/DynamicGrass.shader";
constexpr const char* kStill = "Shader/SceneShader/AlphaTest-Diffuse_DoubleFace.shader";

}  // namespace

const ClassOf<SceneEffectSetting, Component> SceneEffectSetting::s_Class{"SceneEffectSetting"};
const ClassOf<ScenePlantSetting, Component> ScenePlantSetting::s_Class{"ScenePlantSetting"};

// It hears the event also while its object is inactive.
void SceneEffectSetting::OnCreated() {
    BGEvent.RegistEvent(EVENT_SYS_SCENEEFFECT_TRIGGER, On(&SceneEffectSetting::OnSceneEffectSetting, this));
    GetObject().SetActive(GameEntry::Setting->GetBool(Constant::Setting::SceneEffect));
}

void ScenePlantSetting::OnCreated() {
    OnPlantChange();
    BGEvent.RegistEvent(EVENT_SYS_Scene_Plant, On(&ScenePlantSetting::OnPlantChange, this));
}

void ScenePlantSetting::OnPlantChange() {
    const bool isSwaying = GameEntry::Setting->GetBool(Constant::Setting::Plant);
    const Shared<Shader> shader = GetWorld().GetAssets().Load<Shader>(isSwaying ? kSwaying : kStill);
    for (const Renderer* renderer : GetObject().GetAllBelow<Renderer>())
        for (const Shared<Material>& material : renderer->GetSharedMaterials()) {
            const Ptr<Shader> now = material ? material->GetShader() : nullptr;
            // The new shader is loaded by its path, but the old one is known by its name; a
            // material with any other shader stays as it is. These are shared materials, so the
            // change reaches whoever else uses them.
            if (now && (now->GetShaderName() == "Custom/DynamicGrass" ||
                        now->GetShaderName() == "Transparent/Cutout/Tarn Diffuse_DoubleFace"))
                material->SetShader(shader.Get());
        }
    // Combine separates first, so this may run again with the same option.
    if (isSwaying) StaticBatch::Separate(GetObject());
    else StaticBatch::Combine(GetObject());
}

}  // namespace game
