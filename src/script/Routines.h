#pragma once

#include "engine/Object.h"
#include "script/Lua.h"

namespace game {

// Work of scripts that spans frames, with the waits and the lifetime of the game's own routines:
//     local burning = StartRoutine(imp.Object, function(damage)
//         while imp.Hp > 0 do Seconds(1) imp:Hurt(damage) end
//     end, 3)
//     burning:Stop()
// NextFrame() and EndOfFrame() wait too. Without an object it belongs to the given one.
void AddRoutines(Lua& lua, Object& owner);

}  // namespace game
