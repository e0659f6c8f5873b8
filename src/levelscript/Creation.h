#pragma once

#include "scene/LevelScriptBase.h"

// Who comes into the level.
namespace game {

// Label (1), monster such as "M1" (2), state in which its AI begins (4), camp (5).
void CreateCharacter(const LevelScriptBase& script);                  // at a spawn point of the map (3)
void CreateCharacterInCharacterPoint(const LevelScriptBase& script);  // at a fighter (3), or beside him (6)
void CreateCharacterNpc(const LevelScriptBase& script);  // who is also his label (1), spawn point (2)

}  // namespace game
