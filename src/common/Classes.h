#pragma once

#include "core/Class.h"

// What templates and scripts know of each of the game's folders. Each list stands in its folder's
// Classes.cpp, one class a line.
namespace game {

std::span<const ClassInfo* const> CommonClasses();
std::span<const ClassInfo* const> ConfigClasses();
std::span<const ClassInfo* const> CharacterClasses();
std::span<const ClassInfo* const> ActionClasses();
std::span<const ClassInfo* const> CombatClasses();
std::span<const ClassInfo* const> BuffClasses();
std::span<const ClassInfo* const> AIClasses();
std::span<const ClassInfo* const> SceneClasses();
std::span<const ClassInfo* const> EffectClasses();
std::span<const ClassInfo* const> NetClasses();
std::span<const ClassInfo* const> ChatClasses();
std::span<const ClassInfo* const> HudClasses();
std::span<const ClassInfo* const> UiClasses();

}  // namespace game
