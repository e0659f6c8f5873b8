#pragma once

#include "framework/DebuggerModule.h"

namespace game {

class TcpComponent;

// What the game link carries: how often each message came, and switches that log all of them.
class TrafficWindow final : public DebuggerWindow {
public:
    explicit TrafficWindow(TcpComponent& link) : m_Link(&link) {}
    void OnDraw(DeveloperGui& gui) override;

private:
    Ref<TcpComponent> m_Link;
    Vec2 m_Scroll;
};

}  // namespace game
