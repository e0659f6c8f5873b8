#pragma once

#include "framework/Module.h"

namespace game {

// Holds the running level. A stand-in until there is such a thing: it answers as in an empty world.
class SceneDataManager final : public Module {
public:
    static const ClassOf<SceneDataManager, Module> s_Class;

    void ClearData() {}
    void InitSceneData(int /*mapId*/) {}
    void ResetPlayerSkill() {}
    void ClearAllPreLoad() {}
    void PreLoadLevelCharacter(int /*levelId*/) {}
    void PreLoadPlayerSkill() {}
    bool IsAllPreLoadFinished() const { return true; }
    void StartScript(int /*levelId*/) {}

    bool PauseProcedure = false;  // the main procedure waits with its Lua table
    bool IsUseLuaScript = true;   // scripts run the levels
};

}  // namespace game
