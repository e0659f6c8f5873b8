#include "config/ConfigComponent.h"

#include <stdexcept>

#include "config/ConfigManager.h"
#include "config/Tables.h"
#include "core/PlainMembers.h"

namespace game {

const ClassOf<ConfigComponent, Module> ConfigComponent::s_Class{
    "ConfigComponent",
    Property(
        "UpdateRetryCount",
        +[](const ConfigComponent& self) {
            return self.m_ConfigManager ? self.m_ConfigManager->UpdateRetryCount : 0;
        },
        +[](ConfigComponent& self, int32_t count) {
            if (self.m_ConfigManager) self.m_ConfigManager->UpdateRetryCount = count;
        }),
    Method("Clear", &ConfigComponent::Clear),
    Method("OnCheckUpdateDisconnection", &ConfigComponent::OnCheckUpdateDisconnection),
};

void ConfigComponent::OnCreated() { m_ConfigManager = &GetObject().Add<ConfigManager>(); }

ConfigManager& ConfigComponent::GetManager() const { return *m_ConfigManager; }

void ConfigComponent::OnCheckUpdateDisconnection() { m_ConfigManager->OnCheckUpdateDisconnection(); }

void ConfigComponent::LoadConfig(const Callback<bool, std::string>& result) {
    if (!m_LocalConfigs.empty())
        throw std::logic_error("the tables of the last load are still there: call Clear()");
    for (const TableKind& kind : AllTables()) m_LocalConfigs.push_back(kind.m_Make());
    m_LoadConfigResult = result;
    StartRoutine(LoadConfigToLocal());
}

Routine ConfigComponent::LoadConfigToLocal() {
    std::string failed;
    const std::vector<IConfig*> tables = m_LocalConfigs;
    for (IConfig* table : tables) {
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
