#pragma once

#include <map>

#include "core/Callback.h"
#include "framework/Module.h"
#include "script/Lua.h"

namespace game {

enum class LoadStatus : uint8_t;

// Read for each new state of the scripts.
struct LuaConst {
    static inline bool openLuaSocket = true;     // it has "socket.core" and "mime.core"
    static inline bool openLuaDebugger = false;  // a debugger on this machine is asked to lead the scripts
};

// Holds the game's scripts. They are read into a cache first, and all that runs comes from there:
//     lua.Init();            // a state with the game's classes; nothing has run
//     lua.LoadFile(...);     // each script
//     lua.StartLuaVM();      // from now on it hears the beats
//     lua.StartMain();       // "GameMain.lua", then GameMain.Start()
// In the developers' resource mode scripts come straight from the disk instead.
class LuaComponent final : public Module {
public:
    static const ClassOf<LuaComponent, Module> s_Class;

    static constexpr const char* LuaAssetPathPrefix = "Assets/Asset/Lua/";  // a start path
    static constexpr const char* LuaAssetExtInBundle = ".bytes";
    static const char* GetLuaAssetPathPrefix() { return LuaAssetPathPrefix; }

    void Init();  // keeps a state that is there already
    void StartLuaVM();
    void StartMain();      // throws when a script does
    void CallMainClose();  // GameMain.Close(), if there is one
    void Deinit();         // asked for inside a script, the state goes on until the frame ends
    void ClearLuaVM() { Deinit(); }

    using LoadSuccess = Callback<std::string>;                           // the file's name
    using LoadFailure = Callback<std::string, LoadStatus, std::string>;  // ... and what is wrong
    // Reads a script's asset into the cache under its file name, such as "UI/Bag.lua". One that is there is
    // told of inside the call.
    void LoadFile(const std::string& assetPath, const std::string& fileName, const LoadSuccess& onSuccess,
                  const LoadFailure& onFailure);
    void LoadFileForScript(const std::string& assetPath, const std::string& fileName,
                           const ScriptRef& onSuccess, const ScriptRef& onFailure);
    void UnloadFile(const std::string& fileName);  // only in the developers' resource mode
    std::optional<std::string> GetScriptContent(const std::string& fileName) const;

    Results DoString(const std::string& chunk, const std::string& chunkName);
    Results DoFile(const std::string& fileName);
    Results CallFunction(const std::string& function, const Results& args);  // "Shop.Open"
    ScriptRef GetTable(const std::string& name) const;  // a global one; a missing one is logged

    void LuaGC();
    void AddLuaComponent(Ptr<Object> object, const ScriptRef& table);  // see ScriptTable
    ScriptRef GetLuaState() const;   // all global names; none without a state
    ScriptRef GetLuaLooper() const;  // the beats by their names, once they run
    void AttachProfiler();
    void DetachProfiler();

private:
    struct LoadScript;  // what a load carries along

    void OnCreated() override;
    void OnApplicationQuit() override;
    void OnDestroyed() override { OnApplicationQuit(); }

    Lua* GetLua() const;
    Lua& NeedLua() const;
    void Prepare(Lua& lua);
    void StartDebugger(Lua& lua);
    void OnLoaded(const std::string& key, const Value& asset, float seconds, const LoadScript& load);
    void OnFailed(const std::string& key, LoadStatus status, const std::string& message,
                  const LoadScript& load);

    std::map<std::string, std::string> m_CachedLuaScripts;
    std::vector<std::string> m_EditorSearchPaths;  // below DataFolder()
    std::string m_LuaDebuggerPath = "C:/LuaDebugger/client";
    ScriptRef profiler;
};

extern const ClassInfo kLuaConst, kLuaExtension;  // for scripts

}  // namespace game
