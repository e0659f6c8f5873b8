/*
 * Runs one Lua loop in two interpreters, where the method it calls is bound once by the engine's
 * class description and once by hand through the C API, and compares the times.
 */
#include "Rows.h"
#include "core/Event.h"
#include "engine/World.h"
#include "script/Lua.h"

extern "C" {
#include <lauxlib.h>
#include <lualib.h>
}

using namespace game;

namespace {

class Unit : public Component {
public:
    static const ClassOf<Unit, Component> s_Class;
    // The cast cuts the fraction off: a speed of 2.5 adds twice the step.
    uint32_t Move(uint32_t step, float speed) { return m_Sum += step * static_cast<uint32_t>(speed); }
    uint32_t GetSum() const { return m_Sum; }

private:
    uint32_t m_Sum = 0;
};
const ClassOf<Unit, Component> Unit::s_Class{"Unit", Method("Move", &Unit::Move),
                                             Property("Sum", &Unit::GetSum)};

// The same call bound by hand: a checked userdata that holds a reference, its methods in a table.
int MoveByHand(lua_State* L) {
    // Raises a Lua error unless the value carries the "Unit" metatable.
    auto* box = static_cast<Ref<Unit>*>(luaL_checkudata(L, 1, "Unit"));
    const auto step = static_cast<uint32_t>(luaL_checkinteger(L, 2));
    const float speed = static_cast<float>(luaL_checknumber(L, 3));
    // The reference can be empty; the call then returns nothing to Lua.
    Unit* unit = box->Get();
    if (!unit) return 0;
    lua_pushinteger(L, unit->Move(step, speed));
    return 1;
}

// Running this text yields the function to measure. It holds the unit in a local, so no lookup of
// the global is timed.
constexpr const char* kLoop = "local u = unit; return function(n) for i = 1, n do u:Move(i, 2.5) end end";

}  // namespace

void BenchScripts(Rows& rows) {
    constexpr int kCount = 200000;
    World world;
    Unit& unit = world.GetRoot().AddChild("unit").Add<Unit>();
    Lua lua;
    lua.Set("unit", unit);
    const ScriptRef loop = lua.Run(kLoop, "loop").As<ScriptRef>();

    lua_State* L = luaL_newstate();
    luaL_openlibs(L);
    luaL_newmetatable(L, "Unit");
    lua_newtable(L);
    lua_pushcfunction(L, MoveByHand);
    lua_setfield(L, -2, "Move");
    // Makes the table with Move the metatable's __index, through which u:Move is found.
    lua_setfield(L, -2, "__index");
    new (lua_newuserdatauv(L, sizeof(Ref<Unit>), 0)) Ref<Unit>(&unit);
    luaL_setmetatable(L, "Unit");
    lua_setglobal(L, "unit");
    luaL_dostring(L, kLoop);
    const auto ours = [&] { loop->OnEvent(kCount); };
    const auto byHand = [&] {
        // lua_call pops the function, so a copy is called and the original stays for the next
        // round.
        lua_pushvalue(L, -1);
        lua_pushinteger(L, kCount);
        lua_call(L, 1, 0);
    };
    rows.push_back({"bound method called from Lua, against a hand-written binding", Ratio(31, ours, byHand),
                    "of its time", 1.5, Row::Bound::AtMost});
    lua_close(L);
}
