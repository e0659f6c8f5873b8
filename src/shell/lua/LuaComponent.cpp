/*
 * Runs the game's scripts in a state that Scripts holds. OnCreated leaves a callback there,
 * through which a new state comes to Prepare; that gives it the game's names and settles whether
 * files come from the disk or from the cache. LoadFile fills the cache by way of ResourceModule,
 * so a script must be loaded before StartMain or DoFile asks for it. Running a chunk or a file
 * without a state throws, while looking up or calling a function by name then gives nothing.
 */
#include "shell/lua/LuaComponent.h"

#include <stdexcept>

#include "base/Files.h"
#include "common/GameEntry.h"
#include "config/LuaConfigBase.h"
#include "core/PlainMembers.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "script/ScriptTable.h"
#include "script/Scripts.h"
#include "shell/Classes.h"

namespace game {

const ClassOf<LuaComponent, Module> LuaComponent::s_Class{
    "LuaComponent",
    Field("EditorSearchPaths", &LuaComponent::m_EditorSearchPaths),
    Property(
        "LuaAssetPathPrefix", +[] { return LuaAssetPathPrefix; }),
    Property(
        "LuaAssetExtInBundle", +[] { return LuaAssetExtInBundle; }),
    Method(
        "GetLuaAssetPathPrefix", +[](LuaComponent&) { return LuaAssetPathPrefix; }),
    Method("Init", &LuaComponent::Init),
    Method("StartLuaVM", &LuaComponent::StartLuaVM),
    Method("StartMain", &LuaComponent::StartMain),
    Method("CallMainClose", &LuaComponent::CallMainClose),
    Method("Deinit", &LuaComponent::Deinit),
    Method("ClearLuaVM", &LuaComponent::ClearLuaVM),
    Method("LoadFile", &LuaComponent::LoadFileForScript),
    Method("UnloadFile", &LuaComponent::UnloadFile),
    Method(
        "GetScriptContent",
        +[](const LuaComponent& self, const std::string& fileName) {
            // Scripts get two results, whether the file is cached and then its text, so an empty
            // file can be told from a missing one.
            const std::optional<std::string> content = self.GetScriptContent(fileName);
            return std::tuple(content.has_value(), content);
        }),
    Method(
        "DoString", +[](LuaComponent& self, const std::string& chunk,
                        std::optional<std::string> name) { return self.DoString(chunk, name.value_or("")); }),
    Method("DoFile", &LuaComponent::DoFile),
    Method(
        "CallFunction",
        +[](LuaComponent& self, const std::string& function, std::optional<Results> args) {
            return self.CallFunction(function, args.value_or(Results()));
        }),
    Method("LuaGC", &LuaComponent::LuaGC),
    Method("AddLuaComponent", &LuaComponent::AddLuaComponent),
    Property("LuaState", &LuaComponent::GetLuaState),
    Property("LuaLooper", &LuaComponent::GetLuaLooper),
    Method("AttachProfiler", &LuaComponent::AttachProfiler),
    Method("DetachProfiler", &LuaComponent::DetachProfiler),
};

// The setters write flags that Prepare reads, so a change counts for the next state and not for
// the present one.
const ClassInfo kLuaConst{"LuaConst",
                          nullptr,
                          {
                              Property(
                                  "openLuaSocket", +[] { return LuaConst::openLuaSocket; },
                                  +[](bool isOpen) { LuaConst::openLuaSocket = isOpen; }),
                              Property(
                                  "openLuaDebugger", +[] { return LuaConst::openLuaDebugger; },
                                  +[](bool isOpen) { LuaConst::openLuaDebugger = isOpen; }),
                          }};

// For scripts that call it by this name.
const ClassInfo kLuaExtension{
    "LuaExtension",
    nullptr,
    {Function(
        "AddLuaComponent", +[](const Value& /*host*/, Ptr<Object> object, const ScriptRef& table) {
            GameEntry::Lua->AddLuaComponent(object, table);
        })}};

// Goes along with the request to ResourceModule and comes back in OnLoaded or OnFailed, so several
// loads can be under way without a list of them here.
struct LuaComponent::LoadScript {
    std::string FileName;
    LoadSuccess OnSuccess;
    LoadFailure OnFailure;
};

void LuaComponent::OnCreated() {
    // The reference is tested when a state is made, which may be long after this call.
    GetWorld().Get<Scripts>().Prepare([self = Ref<LuaComponent>(this)](Lua& lua) {
        if (self) self->Prepare(lua);
    });
}

// The order matters: GameMain.Close needs the state that Deinit closes. OnDestroyed calls this
// again; by then the profiler and the cache are already empty, and without a state CallMainClose
// does nothing.
void LuaComponent::OnApplicationQuit() {
    CallMainClose();
    Deinit();
}

Lua* LuaComponent::GetLua() const { return GetWorld().Get<Scripts>().GetLua(); }

// For calls that can't go on without a state; the others take GetLua and test the pointer.
Lua& LuaComponent::NeedLua() const {
    Lua* lua = GetLua();
    return lua ? *lua : throw std::logic_error("there is no Lua state: call Init() first");
}

void LuaComponent::Init() { GetWorld().Get<Scripts>().Open(); }

void LuaComponent::Prepare(Lua& lua) {
    LuaTable::ClearAll();
    AddShellNames(lua);
    // With its preload entry gone, require no longer finds either module there.
    if (!LuaConst::openLuaSocket)
        lua.Run("package.preload['socket.core'], package.preload['mime.core'] = nil, nil", "sockets");
    // This branch returns before the reader is set, so the state finds its files by the search
    // paths and not in the cache.
    if (GetModule<BaseModule>()->IsDeveloperResourceMode()) {
        for (const std::string& folder : m_EditorSearchPaths)
            lua.AddSearchPath((DataFolder() / folder).string());
        if (LuaConst::openLuaDebugger) StartDebugger(lua);
        return;
    }
    lua.SetReader([self = Ref<LuaComponent>(this)](const std::string& name) {
        // Cache keys carry the ending: "UI/Bag" is looked up as "UI/Bag.lua", so LoadFile must
        // have been given the name with ".lua".
        const std::string file = name.ends_with(".lua") ? name : name + ".lua";
        const std::optional<std::string> script = self->GetScriptContent(file);
        return script ? *script : throw std::runtime_error("File '" + file + "' not loaded.");
    });
}

void LuaComponent::StartDebugger(Lua& lua) {
    // On a machine without this folder the state goes on with no debugger.
    if (!std::filesystem::exists(m_LuaDebuggerPath)) return;
    lua.AddSearchPath(m_LuaDebuggerPath);
    lua.Run("DebugServerIp = 'localhost'", "debugger");
}

void LuaComponent::StartLuaVM() { GetWorld().Get<Scripts>().Start(); }

void LuaComponent::StartMain() {
    Lua& lua = NeedLua();
    lua.RunFile("GameMain.lua");
    // Tested by itself, so a file that runs but defines no such function fails with a plain
    // message.
    if (!lua.Find("GameMain.Start")) throw std::runtime_error("GameMain.lua has no GameMain.Start");
    lua.Call("GameMain.Start");
}

void LuaComponent::CallMainClose() {
    Lua* lua = GetLua();
    // A script's error is logged here and goes no further, so OnApplicationQuit still gets to
    // Deinit.
    if (lua && lua->Find("GameMain.Close")) LogErrors("GameMain.Close", [&] { lua->Call("GameMain.Close"); });
}

void LuaComponent::Deinit() {
    // Comes first because the profiler's stop is a script call and needs the state that is closed
    // below.
    DetachProfiler();
    // After this each script has to be loaded again before a new state can read it from the cache.
    m_CachedLuaScripts.clear();
    GetWorld().Get<Scripts>().Close();
}

void LuaComponent::LoadFile(const std::string& assetPath, const std::string& fileName,
                            const LoadSuccess& onSuccess, const LoadFailure& onFailure) {
    // In the developers' mode success is told without a look at the disk; a missing file shows
    // only when it is run.
    if (m_CachedLuaScripts.count(fileName) || GetModule<BaseModule>()->IsDeveloperResourceMode())
        return onSuccess(fileName);
    GetModule<ResourceModule>()->Load(assetPath, 0,
                                      {On(&LuaComponent::OnLoaded, this), On(&LuaComponent::OnFailed, this)},
                                      LoadScript{fileName, onSuccess, onFailure});
}

void LuaComponent::LoadFileForScript(const std::string& assetPath, const std::string& fileName,
                                     const ScriptRef& onSuccess, const ScriptRef& onFailure) {
    LoadFile(assetPath, fileName, On(onSuccess), On(onFailure));
}

void LuaComponent::OnLoaded(const std::string& key, const Value& asset, float, const LoadScript& load) {
    if (const auto* text = asset.Find<TextAsset>()) {
        // Two loads of one file may overlap, as the cache is filled only here. The first text then
        // stays, and both callers are told of success.
        m_CachedLuaScripts.try_emplace(load.FileName, text->GetText());
        load.OnSuccess(load.FileName);
    } else {
        OnFailed(key, LoadStatus::WrongKind, "The loaded asset should be a text asset.", load);
    }
    // Both branches come here: the cache holds its own copy of the text, and an asset of the wrong
    // kind is of no use.
    GetModule<ResourceModule>()->Unload(asset.ToObject());
}

void LuaComponent::OnFailed(const std::string&, LoadStatus status, const std::string& message,
                            const LoadScript& load) {
    // The caller hears the file name it asked for, not the asset's key.
    load.OnFailure(load.FileName, status, message);
}

void LuaComponent::UnloadFile(const std::string& fileName) {
    // In the normal mode this does nothing, so a cached script stays until Deinit.
    if (GetModule<BaseModule>()->IsDeveloperResourceMode()) m_CachedLuaScripts.erase(fileName);
}

std::optional<std::string> LuaComponent::GetScriptContent(const std::string& fileName) const {
    const auto found = m_CachedLuaScripts.find(fileName);
    return found == m_CachedLuaScripts.end() ? std::nullopt : std::optional(found->second);
}

Results LuaComponent::DoString(const std::string& chunk, const std::string& chunkName) {
    Results results;
    // The chunk name is what tells chunks apart in messages; one without a name goes as
    // "LuaState".
    NeedLua().Run(chunk, chunkName.empty() ? "LuaState" : chunkName, &results);
    return results;
}

Results LuaComponent::DoFile(const std::string& fileName) {
    Results results;
    NeedLua().RunFile(fileName, &results);
    return results;
}

Results LuaComponent::CallFunction(const std::string& function, const Results& args) {
    Results results;
    // A missing function is no exception: GetTable has logged it, and the results stay empty.
    if (const ScriptRef found = GetTable(function)) found->Call(args, &results);
    return results;
}

// Finds any global by its dotted path, functions too, which is how CallFunction uses it. Without a
// state it returns none and logs nothing.
ScriptRef LuaComponent::GetTable(const std::string& name) const {
    Lua* lua = GetLua();
    if (!lua) return {};
    ScriptRef found = lua->Find(name);
    if (!found) LogError("scripts have no " + name);
    return found;
}

void LuaComponent::LuaGC() {
    if (Lua* lua = GetLua()) lua->Collect();
}

void LuaComponent::AddLuaComponent(Ptr<Object> object, const ScriptRef& table) {
    if (object && table) object->Add<ScriptTable>().SetTable(table);
}

ScriptRef LuaComponent::GetLuaState() const {
    Lua* lua = GetLua();
    // Lua keeps its globals in the table "_G".
    return lua ? lua->Find("_G") : nullptr;
}

ScriptRef LuaComponent::GetLuaLooper() const {
    // The test also covers the pointer used below, which relies on a started state being there.
    if (!GetWorld().Get<Scripts>().IsStarted()) return nullptr;
    constexpr const char* kBeats =
        "return {UpdateBeat = UpdateBeat, LateUpdateBeat = LateUpdateBeat, FixedUpdateBeat = "
        "FixedUpdateBeat}";
    // Each call builds a new table, so a change to it leaves the globals as they are.
    return GetLua()->Run(kBeats, "looper").As<ScriptRef>();
}

void LuaComponent::AttachProfiler() {
    // A second call must not start the profiler twice.
    if (profiler) return;
    profiler = NeedLua().Run("return require 'profiler'", "profiler").As<ScriptRef>();
    profiler->CallOwn("start");
}

void LuaComponent::DetachProfiler() {
    // The field is emptied before the call, so a second detach finds nothing to stop.
    if (const ScriptRef attached = std::exchange(profiler, {})) attached->CallOwn("stop");
}

}  // namespace game
