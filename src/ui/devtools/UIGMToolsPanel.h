#pragma once

#include "engine/Object.h"
#include "widget/TextInput.h"

namespace ConfigModel {
struct GMConfigInfo;
}

namespace game {

// The same commands on the tips layer, for devices without a keyboard: a tap on one fills the field, "send"
// hands it to the scripts. EVENT_UI_SHOWT_GM_PANEL opens it.
class UIGMToolsPanel final : public Component {
public:
    static const ClassOf<UIGMToolsPanel, Component> s_Class;

    void InitAllGMCMD();
    void OnClickGMItem(Object& item);
    void ReqGmMessage();

private:
    void OnStart() override;
    void OnClose() { GetObject().SetActive(false); }

    Ref<TextInput> m_Input;
    Ref<Object> m_Grid;
    const ConfigModel::GMConfigInfo* m_CurGMConfig = nullptr;  // rows outlive the loads that replace them
};

}  // namespace game
