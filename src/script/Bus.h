#pragma once

#include "core/Event.h"

namespace game {

// The game's bus as scripts see it: BGEvent.SendEvent(id, value).
struct Bus;
extern const ClassOf<Bus> kBus;

}  // namespace game
