#pragma once

#include "engine/Object.h"

namespace game {

// Lets scripts put copies of a panel below this object.
class LuaPanelHelper final : public Component {
public:
    static const ClassOf<LuaPanelHelper, Component> s_Class;

    Ptr<Object> InstantiateLuaPanel();  // none without a panel
    void DestoryInstancePanel();

private:
    Ref<Object> m_LuaPanel;
    std::string m_PanelPath;  // for scripts
};

}  // namespace game
