#pragma once

#include "character/Character.h"
#include "scene/LevelScriptBase.h"

// What scripts change of fighters who are there, and two switches of the level.
namespace game {

class ScriptStopAI final : public LevelScriptBase {  // 1 (1) stops the AI of whoever is meant (2)
    void OnEnter() override;
    void OnUpdate(float seconds) override;
};

class ScriptAddBuff final : public LevelScriptBase {  // somebody (1) gets buffs (2)
    void OnEnter() override;
};

// How somebody (1) looks out for rivals: type (2), distance (3), angle (4). A mark (5) at a hit point (6)
// shows it until he has found one.
class ScriptChangeCharacterAlertType final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnLevel() override;

    Ref<Character> m_Owner;
    int32_t m_Mark = 0;
};

class ScriptChangeTarget final : public LevelScriptBase {  // somebody (1) turns on another (2)
    void OnEnter() override { OnUpdate(0); }
    void OnUpdate(float seconds) override;
};

class ScriptSetTargetAutoChangeTarget final
    : public LevelScriptBase {  // 1 (2): somebody (1) looks for better ones
    void OnEnter() override { OnUpdate(0); }
    void OnUpdate(float seconds) override;
};

void ChangeAIStage(const LevelScriptBase& script);  // of monsters (1), to a stage (2)
void ChangeCamp(const LevelScriptBase& script);     // whoever is meant (1), to a camp (2)
void LockCharacterHP(
    const LevelScriptBase& script);  // their life (1) stays above a share (2); 1 on, 0 off (3)
void SetAutoFindPoint(const LevelScriptBase& script);  // a path point (1) for who plays by himself
void SetAutoFight(const LevelScriptBase& script);      // 0 (1) shows its button
void SetNotAsTarget(const LevelScriptBase& script);    // 1 (2): nobody aims at them (1)
void SetCharacterHP(const LevelScriptBase& script);    // of whoever is meant (1), to a share (2)
void DieWithoutLife(Character& fighter);               // if none is left
void TellDropCount(const LevelScriptBase& script);     // the scripts hear of (1), (2) and (3)
void DoNothing(const LevelScriptBase& script);

}  // namespace game
