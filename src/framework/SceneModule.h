#pragma once

#include "framework/Module.h"

namespace game {

// Loads scenes beside those that stand already, by keys such as "Assets/Asset/Scenes/Court.scene". Loads and
// unloads end when the modules run next, in the order in which they were asked for, with the events of
// Events.h.
class SceneModule final : public Module {
public:
    static const ClassOf<SceneModule, Module> s_Class;

    // Does nothing for a scene that is loaded or loading. One that is unloading comes back after that.
    void Load(const std::string& key, int priority = 0, const Value& data = {});
    void Unload(const std::string& key, const Value& data = {});  // a load under way is cancelled
    void CancelLoads();                                           // they read "not loading" at once

    bool IsLoading(const std::string& key) const { return Is(key, State::Loading); }
    bool IsLoaded(const std::string& key) const { return Is(key, State::Loaded); }
    bool IsUnloading(const std::string& key) const { return Is(key, State::Unloading); }
    std::vector<std::string> GetLoaded() const;

    static std::string NameOf(const std::string& key);  // "Court"
    Ptr<Object> Find(std::string_view name) const;      // a loaded scene by name

    // The scene whose fog and light hold.
    void SetActive(Object& scene);
    Ptr<Object> GetActive() const { return m_Active.Get(); }

private:
    friend class Framework;

    enum class State : uint8_t { Loading, Loaded, Unloading };
    struct Scene {
        std::string m_Key;
        State m_State;
        uint64_t m_Serial;  // tells a scene from a later one of the same key
        Value m_Data;
        double m_StartTime;
        Ref<Object> m_Root{};
        bool m_ComesBack = false;
        Value m_NextData{};
        size_t m_LoadedNeeds = 0;
    };

    bool Is(const std::string& key, State state) const;
    Scene* Find(uint64_t serial);
    Scene* FindKey(const std::string& key);
    void Complete();
    bool LoadNeeds(uint64_t serial);
    void FinishLoad(uint64_t serial);
    void FinishUnload(uint64_t serial);

    std::vector<Scene> m_Scenes;
    std::vector<uint64_t> m_Work;  // the serials of what is to be loaded and unloaded
    uint64_t m_LastSerial = 0;
    Ref<Object> m_Active;
};

// Loads the main scene from the first one, where no module stands yet: poll IsReady once a frame, then call
// Activate when the time has come.
class FirstLoad {
public:
    FirstLoad(World& world, const std::string& key) : m_World(world), m_Key(key) {}

    bool IsReady();
    Ptr<Object> Activate();  // none, and a line in the log, when the scene cannot be read

private:
    World& m_World;
    std::string m_Key;
    Ref<Object> m_Scene;
    int m_Polls = 0;
};

}  // namespace game
