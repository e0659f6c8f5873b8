#include "ui/devtools/NetWindow.h"

#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "ui/UIPanelComponent.h"
#include "ui/devtools/Fields.h"

namespace game {

std::string GetCommandText(const ConfigModel::GMConfigInfo& command) {
    return StringUtil::Replace(GetCommandLabel(command), "#", "\"");
}

std::string GetCommandLabel(const ConfigModel::GMConfigInfo& command) {
    return StringUtil::Replace(std::string(command.Code), "|", ",");
}

void NetWindow::OnDrawScrollableWindow(DeveloperGui& gui) {
    constexpr float kListHeight = 220;  // so that the field below it is in view
    const auto drawList = [&] {
        for (size_t i = 0; i < m_GMConfigs.size(); i += 2) {
            gui.BeginRow();
            ShowCommand(gui, *m_GMConfigs[i]);
            if (i + 1 < m_GMConfigs.size()) ShowCommand(gui, *m_GMConfigs[i + 1]);
            gui.EndRow();
        }
    };
    devtools::DrawPage(gui, "GMNetTools", m_ListScroll, drawList, kListHeight);
    gui.BeginBox();
    gui.BeginScroll({}, 40);
    gui.BeginRow();
    if (gui.Button("发送指令")) ReqGmMessage();
    m_SendCommand = gui.TextField(m_SendCommand);
    gui.EndRow();
    gui.EndScroll();
    gui.EndBox();
}

void NetWindow::ShowCommand(DeveloperGui& gui, const ConfigModel::GMConfigInfo& command) {
    const std::string caption = std::string(command.Name) + "  \r\n" + std::string(command.Desc);
    if (!gui.Button(caption, {300, 50})) return;
    m_SendCommand = GetCommandText(command);
    m_CurrentConfig = &command;
}

void NetWindow::ReqGmMessage() const {
    constexpr int32_t kClient = 1;
    if (m_SendCommand.empty()) return;
    if (!m_CurrentConfig || m_CurrentConfig->Side != kClient)
        return GameEntry::UI->CallSendGMMsg(m_SendCommand);
    if (std::string_view(m_CurrentConfig->Code).starts_with("Trigger.Instruction"))
        BGEvent.SendEvent(EVENT_SYS_GM_TRIGGER, m_SendCommand);
}

}  // namespace game
