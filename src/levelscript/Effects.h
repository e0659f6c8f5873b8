#pragma once

#include "scene/LevelScriptBase.h"

// Music, sounds, effects on fighters, and the finger that points at a button.
namespace game {

void PlayBackgroundMusic(const LevelScriptBase& script);  // 1 (1) plays a piece (2), else it ends

// On somebody (1): an effect (2) for so long (3) at a hit point (5), with a label (6); 1 (4) clears those of
// the label.
void ShowEffectOnCharacter(const LevelScriptBase& script);

void PlaySoundOfUnit(
    const LevelScriptBase& script);  // of a thing (1): a sound (2) and its label (3); 0 (4) ends it
void ShowTargetIndicator(const LevelScriptBase& script);  // its form reads (1), (2) and (3)

}  // namespace game
