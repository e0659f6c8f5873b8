#pragma once

#include <cstdint>

namespace game {

class World;
enum class Key : uint8_t;

// Keys do what the battle screen's buttons do: nothing in a pause, nor while a form keeps touches off them.
namespace FightKeys {
bool Reaches(World& world, Key key);
bool DoesStick(World& world);  // who has only the buttons covered can still run
}  // namespace FightKeys

}  // namespace game
