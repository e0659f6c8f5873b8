#pragma once

#include "framework/Events.h"
#include "scene/LevelScriptBase.h"

// What moves a level on as a whole. Its maps count from 0: the first one, then those of NEXT_MAP_ID.
namespace game {

// Another map (1) takes the place of the present one (2).
class SceneScriptLoadSceneMap final : public LevelScriptBase {
    void OnEnter() override;
    void OnSceneLoaded(const SceneLoaded& scene);
    void OnLevel() override;
    void Finish();

    std::string m_Scene;
};

void LoadMapAhead(const LevelScriptBase& script);  // (1): nobody sees it until it takes its place

class ScriptWaitGameInit final : public LevelScriptBase {  // until the player is there: then the fight begins
    void OnEnter() override { Check(); }
    void OnUpdate(float /*seconds*/) override { Check(); }
    void Check();
};

void EndGame(const LevelScriptBase& script);  // 1 (1): it is won

}  // namespace game
