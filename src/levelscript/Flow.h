#pragma once

#include "common/GameEvent.h"
#include "scene/LevelScriptBase.h"

// How a level's scripts branch, stop each other and run further tables.
namespace game {

// Runs another table (1) as a group of its own and waits until that says that it is done.
class ScriptGoScriptGroup final : public LevelScriptBase {
    void OnEnter() override;
    void OnGroupFinish(int32_t group);
    int32_t m_GroupId = 0;
};

void ClearOtherScripts(const LevelScriptBase& script);
void FinishGroup(const LevelScriptBase& script);
void StartStages(const LevelScriptBase& script);       // (1 to 6)
void StartRandomStage(const LevelScriptBase& script);  // one of "stage|weight" (1 to 6)
void StopStages(const LevelScriptBase& script);        // (1 to 6), which cannot start again

}  // namespace game
