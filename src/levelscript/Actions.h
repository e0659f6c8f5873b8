#pragma once

#include "scene/LevelScriptBase.h"

// What fighters shall do where they are.
namespace game {

// Whoever is meant (1) casts a skill (2), by its number (3 is 1) or by its slot. Labels above 0 are waited
// for.
class ScriptSkill final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void Release();
};

// A box of walls of a type (2; 0 takes it away) goes with somebody (1), at a place (3) and of a size (4).
class ScriptCharacterLock final : public LevelScriptBase {
    void OnEnter() override { Lock(); }
    void OnUpdate(float /*seconds*/) override { Lock(); }
    void Lock();
};

void PlayAnimations(const LevelScriptBase& script);      // whoever is meant (1) plays a clip (2)
void TurnCharacters(const LevelScriptBase& script);      // to the right (2 is 1), left, or somebody (3)
void SetAnimationStates(const LevelScriptBase& script);  // idle (2 is 1), or the joy of victory (2)
void HideCharacters(const LevelScriptBase& script);      // 1 (2) hides, 0 shows
void SetRelivePoint(const LevelScriptBase& script);      // a path point (1), by its text
void LockDirections(const LevelScriptBase& script);  // how all of a label (2) may look (1), later ones, too
void SetDriftOfCharacters(
    const LevelScriptBase& script);  // later ones of a label (1): side (2), speed (3), phase (4)

}  // namespace game
