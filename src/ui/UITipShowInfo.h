#pragma once

#include "core/Callback.h"
#include "widget/Widget.h"

namespace game {

// What a dialog says and asks. In C++ and in scripts:
//     tips->OpenDialogTips({title, text, {yes, no}, On(&Shop::OnAnswer, this)});   // void OnAnswer(int32_t)
//     UITipManager.Singleton():OpenDialogTips(UITipShowInfo(title, text, yes, no, OnAnswer))
struct UITipShowInfo {
    static const ClassOf<UITipShowInfo> s_Class;

    std::string m_Title, m_Message;  // "\n" may be written as two letters
    std::vector<std::string> m_ButtonsArray{};
    // Told the button that closed the dialog, and the parameter: 0 for the first or when the time is over, 1
    // for the second, 2 for the close button. Whoever taps beside the dialog has not answered.
    Callback<int32_t, Value> m_OnClickCallBack{};
    Value m_Param{};
    float m_Duration = -1;  // above 0: seconds until it closes by itself
    Side m_Pivot = Side::Centre;
    int32_t m_FontSize = 22;
    bool m_UseWhiteColor = false;  // false: the message is bold
    bool m_UseToggle = false;
    std::string m_ToggleLab{};

    int32_t m_Tag = -1, m_Depth = 42;  // the scripts' own
};

}  // namespace game
