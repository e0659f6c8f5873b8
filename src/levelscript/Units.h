#pragma once

#include "scene/LevelScriptBase.h"

// Things of the level: crates, traps, things to pick up.
namespace game {

// A thing (2) with a label (1) at a place of the map (3) or beside somebody (3, 5); 0 (4) takes the first one
// away.
void CreateSceneUnit(const LevelScriptBase& script);
void CreateSceneUnitInCharacterPoint(const LevelScriptBase& script);

void SetCrushActive(const LevelScriptBase& script);  // whether (1) all of a row (2) can break
void SetDriftOfSceneUnits(
    const LevelScriptBase& script);  // later ones of a label (1): side (2), speed (3), phase (4)

// A thing (1) plays a clip (2), and goes with its end (3).
class ScriptSceneUnitPlayAnimation final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;

    int32_t m_Unit = 0;
};

}  // namespace game
