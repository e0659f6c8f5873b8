/*
 * Makes copies of a panel below its own object for scripts, and clears them away again.
 */
#include "shell/lua/LuaPanelHelper.h"

#include "common/ObjectTools.h"

namespace game {

const ClassOf<LuaPanelHelper, Component> LuaPanelHelper::s_Class{
    "LuaPanelHelper",
    Field("LuaPanel", &LuaPanelHelper::m_LuaPanel),
    Field("PanelPath", &LuaPanelHelper::m_PanelPath),
    Method("InstantiateLuaPanel", &LuaPanelHelper::InstantiateLuaPanel),
    Method("DestoryInstancePanel", &LuaPanelHelper::DestoryInstancePanel),
};

Ptr<Object> LuaPanelHelper::InstantiateLuaPanel() {
    return OtherTool::InstantSceneObject(m_LuaPanel.Get(), GetObject(), "");
}

void LuaPanelHelper::DestoryInstancePanel() {
    // Takes all children, including those that InstantiateLuaPanel did not make. The list is a
    // copy, so the loop doesn't depend on the object's own list while panels go.
    const std::vector<Object*> panels = GetObject().GetChildren();  // what they leave behind stays
    for (Object* panel : panels) panel->Destroy();
}

}  // namespace game
