#pragma once

#include "framework/DebuggerModule.h"

namespace game {

// Puts numbers and parameters of messages together and sends them as one developer command.
class ProtocolWindow final : public ITarnProtocolWindowHelper {
public:
    void OnDrawScrollableWindow(DeveloperGui& gui) override;

private:
    static std::string DrawSlot(DeveloperGui& gui, int32_t slot);  // as it is sent

    std::string m_CountText;
    int32_t m_Count = 1;
    Vec2 m_Scroll;
};

}  // namespace game
