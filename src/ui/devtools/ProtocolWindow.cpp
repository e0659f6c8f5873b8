#include "ui/devtools/ProtocolWindow.h"

#include "base/Text.h"
#include "common/GameEntry.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "ui/devtools/Fields.h"

namespace game {

void ProtocolWindow::OnDrawScrollableWindow(DeveloperGui& gui) {
    devtools::DrawPage(gui, "Protocol", m_Scroll, [&] {
        gui.BeginRow();
        gui.Label("协议个数");
        m_CountText = gui.TextField(m_CountText);
        const std::optional<double> count = gui.Button("确定") ? TextToNumber(m_CountText) : std::nullopt;
        if (count && *count == std::floor(*count))
            m_Count = static_cast<int32_t>(Clamp(static_cast<float>(*count), 0, 100));
        gui.EndRow();

        std::string slots;
        for (int32_t slot = 0; slot < m_Count; ++slot) slots += DrawSlot(gui, slot);
        if (m_Count > 0 && gui.Button("发送协议"))
            GameEntry::Event->FireNow(kDeveloperCommand, {CommandType::ProtocolTest, slots});
    });
}

std::string ProtocolWindow::DrawSlot(DeveloperGui& gui, int32_t slot) {
    constexpr int kParameters = 12, kInRow = 6;
    const std::string number = std::to_string(slot);
    gui.BeginRow();
    std::string text = devtools::KeptField(gui, "协议ID", "ProtocolWindow_ProtocolId_" + number) + "|";
    text += devtools::KeptField(gui, "发送次数", "ProtocolWindow_ProtocolTimes_" + number);
    gui.EndRow();
    for (int i = 1; i <= kParameters; ++i) {
        if (i % kInRow == 1) gui.BeginRow();
        const std::string place = std::to_string(i);
        text += "|" + devtools::KeptField(gui, ("参数" + place).c_str(),
                                          "ProtocolWindow_m_Param" + number + "_" + place);
        if (i % kInRow == 0) gui.EndRow();
    }
    return text + "&";
}

}  // namespace game
