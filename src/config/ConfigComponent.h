#pragma once

#include "config/ConfigBase.h"
#include "core/Callback.h"
#include "engine/Routine.h"
#include "framework/Module.h"

namespace game {

class ConfigManager;

// Loads the config tables, one a frame, so that no frame takes long. Before that, its ConfigManager brings
// their files up to date.
class ConfigComponent final : public Module {
public:
    static const ClassOf<ConfigComponent, Module> s_Class;

    ConfigManager& GetManager() const;

    void OnCheckUpdateDisconnection();  // its manager's, for scripts
    int32_t GetUpdateRetryCount() const { return m_UpdateRetryCount; }
    void SetUpdateRetryCount(int32_t count);

    // Makes every table anew and reads it. `result` hears (true, "") after the last one, or (false, names)
    // when files could not be read; the other tables are there all the same.
    void LoadConfig(const Callback<bool, std::string>& result);
    void Clear() { m_LocalConfigs.clear(); }  // forgets the tables, for another load

    // The table of the last load; none before the first. Others ask T::Singleton().
    template <class T>
    T* GetConfig() const {
        for (IConfig* config : m_LocalConfigs)
            if (T* table = dynamic_cast<T*>(config)) return table;
        return nullptr;
    }

private:
    void OnCreated() override;
    Routine LoadConfigToLocal();

    Ref<ConfigManager> m_ConfigManager;
    int32_t m_UpdateRetryCount = 5;

    std::vector<IConfig*> m_LocalConfigs;
    Callback<bool, std::string> m_LoadConfigResult;
    RoutineRef m_Loading;
};

}  // namespace game
