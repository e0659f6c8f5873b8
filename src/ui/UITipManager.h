#pragma once

#include "base/Log.h"
#include "core/Callback.h"
#include "engine/Component.h"

namespace game {

// A dialog with one button, which stays until that is pressed.
struct UITipShowInfo {
    std::string m_Title;
    std::string m_Text;
    std::string m_Button;
    Callback<> m_Click;
};

// Toasts and dialogs. A stand-in until they are built: nothing waits to be shown.
class UITipManager final : public Component {
public:
    static const ClassOf<UITipManager, Component> s_Class;
    static Ptr<UITipManager> Singleton() { return s_Singleton.Get(); }

    void Clear() {}
    void OpenDialogTips(const UITipShowInfo& info) {
        if (!ForceQuit) LogWarning(info.m_Title + ": " + info.m_Text);
    }

    bool ForceQuit = false;  // further dialogs are ignored

private:
    void OnCreated() override { s_Singleton = this; }
    static Ref<UITipManager> s_Singleton;
};

}  // namespace game
