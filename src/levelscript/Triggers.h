#pragma once

#include "scene/LevelScriptBase.h"
#include "scene/SceneEvents.h"

// Who is where, and walls that come and go.
namespace game {

class ScriptEnterTrigger final : public LevelScriptBase {  // until somebody (1) is in a volume (2)
    void OnEnter() override;
    void OnTrigger(const OnTriggerInfo& info);
};

// Whenever somebody (1) enters a volume (3) one stage runs (2), when he leaves it another (4).
class ScriptLoopTrigger final : public LevelScriptBase {
    void OnEnter() override;
    void OnEntered(const OnTriggerInfo& info);
    void OnLeft(const OnTriggerInfo& info);
    void Start(int32_t stage);

    Ref<LevelScriptBase> m_Working;
};

// A wall of a type (1; 0: none) at a place of the map (2) that looks so (3), cuts paths (4), stops who comes
// from one side (5), and swallows bullets (6).
void LockRoad(const LevelScriptBase& script);

// Monsters of a label (1; 0: no more) vanish in a box of the map (2) that looks so (3).
class ScriptCreateDestroyWall final : public LevelScriptBase {
    void OnEnter() override;
    void OnTrigger(const OnTriggerInfo& info);
};

void ClearScene(const LevelScriptBase& script);  // things, walls and volumes; "1" (1): enemies, too

}  // namespace game
