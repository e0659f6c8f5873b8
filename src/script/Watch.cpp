#include <algorithm>

#include "script/State.h"

// Looks at the running scripts from time to time: one that never ends would hold the whole game, and the
// profiler counts where they are. Coroutines take the hook over from whoever makes them.

namespace game {
namespace {

constexpr int kSteps = 100'000, kStepsOfProfiler = 1000;  // between two looks

void Watch(lua_State* L, lua_Debug* place);

void SetPace(lua_State* L) {
    const int steps = Lua::State::Of(L).m_Profile ? kStepsOfProfiler : kSteps;
    if (lua_gethookcount(L) != steps) lua_sethook(L, Watch, LUA_MASKCOUNT, steps);
}

void Watch(lua_State* L, lua_Debug* place) {
    Lua::State& state = Lua::State::Of(L);
    if (state.m_Profile) {
        lua_getinfo(L, "Sl", place);
        const std::string line = std::string(place->short_src) + ":" + std::to_string(place->currentline);
        (*state.m_Profile)[line] += lua_gethookcount(L);
    }
    if (std::chrono::steady_clock::now() < state.m_Deadline) return SetPace(L);
    lua_sethook(L, Watch, LUA_MASKCOUNT, 1);  // at each step, or a pcall around it would go on
    luaL_error(L, "this does not end");
}

int StartProfiler(lua_State* L) {
    Lua::State& state = Lua::State::Of(L);
    state.m_Profile.emplace();
    SetPace(state.m_Lua);
    SetPace(L);
    return 0;
}

// Prints and gives the busiest lines.
int StopProfiler(lua_State* L) {
    const auto profile = std::exchange(Lua::State::Of(L).m_Profile, {});
    std::vector<std::pair<int64_t, std::string>> lines;
    double total = 0;
    if (profile)
        for (const auto& [line, steps] : *profile) {
            lines.emplace_back(steps, line);
            total += static_cast<double>(steps);
        }
    std::ranges::sort(lines, std::greater());
    if (lines.size() > 30) lines.resize(30);
    std::string report;
    for (const auto& [steps, line] : lines) {
        char share[16];
        std::snprintf(share, sizeof share, "%5.1f %%  ", 100.0 * static_cast<double>(steps) / total);
        report += (report.empty() ? "" : "\n") + (share + line);
    }
    lua_getglobal(L, "print");
    lua_pushlstring(L, report.data(), report.size());
    lua_pushvalue(L, -1);
    lua_insert(L, -3);
    lua_call(L, 1, 0);
    return 1;
}

}  // namespace

void StartWatching(Lua::State& state) {
    state.m_Deadline = std::chrono::steady_clock::now() + state.m_LongestCall;
    const lua_Hook hook = lua_gethook(state.m_Lua);
    if (!hook || hook == Watch) SetPace(state.m_Lua);
}

int OpenProfiler(lua_State* L) {
    constexpr luaL_Reg kFunctions[] = {
        {"start", &Guarded<StartProfiler>}, {"stop", &Guarded<StopProfiler>}, {nullptr, nullptr}};
    luaL_newlib(L, kFunctions);
    return 1;
}

}  // namespace game
