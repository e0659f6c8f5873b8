/*
 * Draws three switches for global flags and, below them, a scrolled table of the traffic that the
 * link has counted by message id.
 */
#include "net/TrafficWindow.h"

#include <algorithm>

#include "common/GlobalConst.h"
#include "net/MessageTable.h"
#include "net/TcpComponent.h"

namespace game {
namespace {

void Switch(DeveloperGui& gui, const char* text, bool& isOn) {
    if (gui.Button(text, {0, DeveloperGui::kHeight, isOn})) isOn = !isOn;
}

// The first received message with this id gives the name, without what stands before its first
// dot. With no dot, npos + 1 is 0 and the whole name stays.
std::string NameOf(uint16_t id) {
    for (const Message& message : GameMessages())
        if (message.m_Id == id && message.m_Way == Message::Way::Received)
            return std::string(message.m_Type->m_Name.substr(message.m_Type->m_Name.find('.') + 1));
    return "";
}

}  // namespace

void TrafficWindow::OnDraw(DeveloperGui& gui) {
    gui.BeginRow();
    Switch(gui, "Log what comes", GlobalConst::EnableDebugReceive);
    Switch(gui, "Log what goes", GlobalConst::EnableDebugSend);
    Switch(gui, "Count what comes", GlobalConst::EnableTcpStat);
    gui.EndRow();
    // The switches need no link, so they still work when it is gone.
    if (!m_Link) return;
    m_Scroll = gui.BeginScroll(m_Scroll);
    for (const auto& [id, traffic] : m_Link->ListTraffic()) {
        gui.BeginRow();
        gui.Label(std::to_string(id), 80);
        gui.Label(std::to_string(traffic.m_Count), 100);
        gui.Label(std::to_string(traffic.m_Bytes) + " bytes", 180);
        gui.Label(NameOf(id));
        gui.EndRow();
    }
    gui.EndScroll();
}

}  // namespace game
