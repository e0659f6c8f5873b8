#include "config/ConfigComponent.h"

#include <stdexcept>

#include "common/GameEntry.h"
#include "config/ConfigManager.h"
#include "config/Tables.h"
#include "config/tables/SceneTables.h"
#include "core/PlainMembers.h"
#include "scene/SceneDataManager.h"

namespace game {

const ClassOf<ConfigComponent, Module> ConfigComponent::s_Class{
    "ConfigComponent",
    Property("UpdateRetryCount", &ConfigComponent::GetUpdateRetryCount,
             &ConfigComponent::SetUpdateRetryCount),
    Property(
        "Folder", +[](const ConfigComponent&) { return IConfig::GetFolder().string(); }),
    Method("Clear", &ConfigComponent::Clear),
    Method("OnCheckUpdateDisconnection", &ConfigComponent::OnCheckUpdateDisconnection),
};

void ConfigComponent::OnCreated() {
    m_ConfigManager = &GetObject().Add<ConfigManager>();
    m_ConfigManager->UpdateRetryCount = m_UpdateRetryCount;
}

// A scene sets it before there is a manager.
void ConfigComponent::SetUpdateRetryCount(int32_t count) {
    m_UpdateRetryCount = count;
    if (m_ConfigManager) m_ConfigManager->UpdateRetryCount = count;
}

ConfigManager& ConfigComponent::GetManager() const { return *m_ConfigManager; }

void ConfigComponent::OnCheckUpdateDisconnection() { m_ConfigManager->OnCheckUpdateDisconnection(); }

void ConfigComponent::LoadConfig(const Callback<bool, std::string>& result) {
    if (!m_LocalConfigs.empty())
        throw std::logic_error("the tables of the last load are still there: call Clear()");
    for (const TableKind& kind : AllTables()) m_LocalConfigs.push_back(kind.m_Make());
    m_LoadConfigResult = result;
    m_Loading.Stop();  // what was cleared in the middle of its load tells nobody
    m_Loading = StartRoutine(LoadConfigToLocal());
}

Routine ConfigComponent::LoadConfigToLocal() {
    std::string failed;
    const std::vector<IConfig*> tables = m_LocalConfigs;
    for (IConfig* table : tables) {
        const bool isOfLevels = dynamic_cast<DataConfigLevelScriptInfoList*>(table);
        if (isOfLevels && GameEntry::SceneData && GameEntry::SceneData->IsUseLuaScript) co_await NextFrame();
        try {
            table->LoadConfig();
        } catch (const std::exception& error) {
            LogError("Config/" + table->GetName() + ": " + error.what());
            failed += (failed.empty() ? "" : ", ") + table->GetName();
        }
        co_await NextFrame();
    }
    m_LoadConfigResult(failed.empty(), failed);
}

}  // namespace game
