#include "shell/lua/LuaPanelHelper.h"

namespace game {

const ClassOf<LuaPanelHelper, Component> LuaPanelHelper::s_Class{
    "LuaPanelHelper",
    Field("LuaPanel", &LuaPanelHelper::m_LuaPanel),
    Field("PanelPath", &LuaPanelHelper::m_PanelPath),
    Method("InstantiateLuaPanel", &LuaPanelHelper::InstantiateLuaPanel),
    Method("DestoryInstancePanel", &LuaPanelHelper::DestoryInstancePanel),
};

Ptr<Object> LuaPanelHelper::InstantiateLuaPanel() {
    Object* original = m_LuaPanel;
    if (!original) return nullptr;
    Object& panel = original->Copy(GetObject());
    panel.SetLocalPose({}, {}, {1, 1, 1});
    panel.SetTreeLayer(GetObject().GetLayer());
    return &panel;
}

void LuaPanelHelper::DestoryInstancePanel() {
    while (const Ptr<Object> panel = GetObject().GetChild(0)) panel->Destroy();
}

}  // namespace game
