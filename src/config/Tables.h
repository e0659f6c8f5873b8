#pragma once

#include <span>

namespace game {

class IConfig;

// Makes each table, in the order in which they load.
std::span<IConfig* (*const)()> AllTables();

}  // namespace game
