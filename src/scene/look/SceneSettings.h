#pragma once

#include "engine/Object.h"

// Scenery that follows the player's options.
namespace game {

// An object that he can do without, such as falling leaves.
class SceneEffectSetting final : public Component {
public:
    static const ClassOf<SceneEffectSetting, Component> s_Class;

private:
    void OnCreated() override;
    void OnSceneEffectSetting(bool on) { GetObject().SetActive(on); }
};

// Plants below it sway in the wind, or stand still and are drawn as one.
class ScenePlantSetting final : public Component {
public:
    static const ClassOf<ScenePlantSetting, Component> s_Class;

private:
    void OnCreated() override;
    void OnPlantChange();
};

}  // namespace game
