#include "ui/devtools/UIGMToolsPanel.h"

#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "ui/UIPanelComponent.h"
#include "ui/devtools/NetWindow.h"
#include "widget/Arrange.h"
#include "widget/Label.h"

namespace game {

const ClassOf<UIGMToolsPanel, Component> UIGMToolsPanel::s_Class{
    "UIGMToolsPanel",
    Method("InitAllGMCMD", &UIGMToolsPanel::InitAllGMCMD),
    Method("ReqGmMessage", &UIGMToolsPanel::ReqGmMessage),
};

void UIGMToolsPanel::OnStart() {
    const auto find = [&](const char* path) -> Object& { return *GetObject().FindChild(path); };
    m_Input = find("GMInput").Get<TextInput>();
    m_Grid = &find("Scroll View/Grid");
    Button::Of(find("SendBtn")).m_Click.Set(On(&UIGMToolsPanel::ReqGmMessage, this));
    Button::Of(find("CloseBtn")).m_Click.Set(On(&UIGMToolsPanel::OnClose, this));
    InitAllGMCMD();
}

void UIGMToolsPanel::InitAllGMCMD() {
    while (const Ptr<Object> item = m_Grid->GetChild(1)) item->Destroy();
    Object& layout = *m_Grid->GetChild(0);
    for (const ConfigModel::GMConfigInfo* command : DataConfigGMTableInfo::Singleton().GetGMConfigList()) {
        Object& item = layout.Copy(*m_Grid);
        item.SetName(std::to_string(command->ID));
        item.SetActive(true);
        item.FindChild("NameLabel")->Get<Label>()->SetText(std::string(command->Name));
        item.FindChild("IntroLabel")->Get<Label>()->SetText(std::string(command->Desc));
        item.FindChild("CmdLabel")->Get<Label>()->SetText(GetCommandLabel(*command));
        Button::Of(item).m_Click.Set(On(&UIGMToolsPanel::OnClickGMItem, this));
    }
    m_Grid->Get<Grid>()->LayOut();
}

void UIGMToolsPanel::OnClickGMItem(Object& item) {
    const auto* command =
        DataConfigGMTableInfo::Singleton().GetGMConfigByID(StringUtil::ToInt(item.GetName()));
    if (!command) return;  // gone with a later load
    m_CurGMConfig = command;
    m_Input->SetText(GetCommandText(*command));
}

void UIGMToolsPanel::ReqGmMessage() {
    constexpr int32_t kClient = 1;
    const std::string command = m_Input->GetText();
    if (command.empty() || (m_CurGMConfig && m_CurGMConfig->Side == kClient)) return;
    GameEntry::UI->CallSendGMMsg(command);
}

}  // namespace game
