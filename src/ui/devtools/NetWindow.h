#pragma once

#include "config/tables/SmallTables.h"
#include "framework/DebuggerModule.h"

namespace game {

// A command of the table "Table" as it is typed, and as it is shown in lists.
std::string GetCommandText(const ConfigModel::GMConfigInfo& command);
std::string GetCommandLabel(const ConfigModel::GMConfigInfo& command);

// The commands of the table "Table": a click puts one into the field, and from there it goes to the scripts.
class NetWindow final : public ITarnNetWindowHelper {
public:
    void OnDrawScrollableWindow(DeveloperGui& gui) override;

private:
    void ShowCommand(DeveloperGui& gui, const ConfigModel::GMConfigInfo& command);
    void ReqGmMessage() const;

    // Rows outlive the loads that replace them.
    std::vector<ConfigModel::GMConfigInfo*> m_GMConfigs =
        DataConfigGMTableInfo::Singleton().GetGMConfigList();
    const ConfigModel::GMConfigInfo* m_CurrentConfig = nullptr;
    std::string m_SendCommand;
    Vec2 m_ListScroll;
};

}  // namespace game
