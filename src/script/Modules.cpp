#include <filesystem>
#include <stdexcept>

#include "base/Files.h"
#include "base/Log.h"
#include "script/State.h"

// Where scripts come from, and the modules that every state brings along.

namespace game {
namespace {

constexpr const char* kModuleCode = R"lua(
struct = {pack = string.pack, unpack = string.unpack, size = string.packsize}
package.loaded.struct = struct

-- A damaged binary chunk could do anything; so could a script that changes what the game keeps in Lua.
local load, select = load, select
function _G.load(chunk, name, mode, ...)
    if select("#", ...) > 0 then return load(chunk, name, "t", (...)) end
    return load(chunk, name, "t")
end
loadfile = nil
os.exit = nil
debug = {traceback = debug.traceback, getinfo = debug.getinfo, sethook = debug.sethook}
package.loaded.debug = debug
)lua";

// The packaged modules are shared libraries for plain Lua; they bear this one, whose errors are exceptions.
void PushNative(lua_State* L, const char* file, const char* function) {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loadlib");
    lua_pushstring(L, (LUA_MODULES "/" + std::string(file)).c_str());
    lua_pushstring(L, function);
    lua_call(L, 2, 2);
    if (lua_isnil(L, -2)) LogError(std::string("scripts miss a module: ") + lua_tostring(L, -1));
    lua_pop(L, 1);
    lua_remove(L, -2);
}

void OpenNative(lua_State* L, const char* name, const char* file, const char* function) {
    PushNative(L, file, function);
    if (lua_isnil(L, -1)) return lua_pop(L, 1);
    lua_pushstring(L, name);
    lua_call(L, 1, 1);
    lua_setfield(L, lua_upvalueindex(1), name);
}

void Preload(lua_State* L, const char* name, const char* file, const char* function) {
    luaL_getsubtable(L, LUA_REGISTRYINDEX, LUA_PRELOAD_TABLE);
    PushNative(L, file, function);
    lua_setfield(L, -2, name);
    lua_pop(L, 1);
}

int LoadModule(lua_State* L) {  // a searcher of `require`
    std::string name = luaL_checkstring(L, 1);
    std::replace(name.begin(), name.end(), '.', '/');
    LoadText(L, ReadScript(L, name), name + ".lua");
    lua_pushstring(L, name.c_str());
    return 2;
}

int DoFile(lua_State* L) {
    const std::string name = luaL_checkstring(L, 1);
    lua_settop(L, 0);
    LoadText(L, ReadScript(L, name), name);
    lua_call(L, 0, LUA_MULTRET);
    return lua_gettop(L);
}

// Called with the table of loaded modules as its upvalue.
int Open(lua_State* L) {
    luaL_requiref(L, "pb", OpenPb, 1);
    LoadText(L, kModuleCode, "modules");
    lua_call(L, 0, 0);
    OpenNative(L, "lpeg", "lpeg.so", "luaopen_lpeg");
    OpenNative(L, "cjson", "cjson.so", "luaopen_cjson");
    OpenNative(L, "cjson.safe", "cjson.so", "luaopen_cjson_safe");
    Preload(L, "socket.core", "socket/core.so", "luaopen_socket_core");
    Preload(L, "mime.core", "mime/core.so", "luaopen_mime_core");
    luaL_getsubtable(L, LUA_REGISTRYINDEX, LUA_PRELOAD_TABLE);
    lua_pushcfunction(L, OpenProfiler);
    lua_setfield(L, -2, "profiler");

    // All scripts come through the reader: `require` asks it right after the preloaded ones.
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "searchers");
    for (lua_Integer i = luaL_len(L, -1); i > 2; --i) {
        lua_pushnil(L);
        lua_seti(L, -2, i);
    }
    lua_pushcfunction(L, &Guarded<LoadModule>);
    lua_seti(L, -2, 2);
    lua_pushcfunction(L, &Guarded<DoFile>);
    lua_setglobal(L, "dofile");
    return 0;
}

}  // namespace

void OpenModules(lua_State* L) {
    luaL_getsubtable(L, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    lua_pushcclosure(L, Open, 1);
    lua_call(L, 0, 0);
}

std::string ReadScript(lua_State* L, const std::string& name) {
    const Lua::State& state = Lua::State::Of(L);
    const std::string file = name.ends_with(".lua") ? name : name + ".lua";
    for (const std::string& folder : state.m_SearchPaths)
        if (const auto path = std::filesystem::path(folder) / file; std::filesystem::is_regular_file(path))
            return ReadFile(path);
    if (!state.m_Reader) throw std::runtime_error("there is no script " + file);
    return state.m_Reader(name);
}

void LoadText(lua_State* L, std::string_view code, const std::string& name) {
    const std::string chunk = "@" + name;
    if (luaL_loadbufferx(L, code.data(), code.size(), chunk.c_str(), "t")) lua_error(L);
}

}  // namespace game
