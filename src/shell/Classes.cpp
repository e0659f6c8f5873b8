#include "shell/Classes.h"

#include "script/Lua.h"
#include "shell/Constant.h"
#include "shell/GameEvent.h"

namespace game {

std::span<const ClassInfo* const> ShellClasses() {
    static const ClassInfo* const classes[] = {&kStringUtil, &kOtherTool, &kCommonFunction,
                                               &kGlobalCacheValueManager, &kGlobalValueManager};
    return classes;
}

void AddShellNames(Lua& lua) {
    for (const EventGroup& group : GameEventGroups())
        lua.AddNames(std::string("GameEvent.") + group.m_Name, group.m_Events);

    static const ClassInfo kLayer{
        "Constant.Leyer", nullptr, {Function("GetLayerBits", &Constant::GetLayerBits)}};
    lua.AddClass(kLayer);
    for (const Constant::NamedConstant& constant : Constant::ForScripts())
        lua.Set(constant.m_Name, constant.m_Value);
}

}  // namespace game
