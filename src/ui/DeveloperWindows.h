#pragma once

#include "config/tables/SmallTables.h"
#include "framework/DebuggerModule.h"

// What the game shows in the developer overlay. Stand-ins until these windows are built.

namespace game {

// The commands of the table "Table". So far they are only listed.
class NetWindow final : public ITarnNetWindowHelper {
public:
    void OnDrawScrollableWindow(DeveloperGui& gui) override {
        for (const auto* command : m_Commands)
            gui.Label("<b>" + std::string(command->Name) + "</b> " + std::string(command->Desc));
    }

private:
    std::vector<ConfigModel::GMConfigInfo*> m_Commands = DataConfigGMTableInfo::Singleton().GetGMConfigList();
};

class CustomSettingWindow final : public ITarnCustomSettingWindowHelper {
    void OnDrawScrollableWindow(DeveloperGui&) override {}
};

class ProtocolWindow final : public ITarnProtocolWindowHelper {
    void OnDrawScrollableWindow(DeveloperGui&) override {}
};

}  // namespace game
