#include "framework/EventModule.h"

#include "framework/Events.h"

namespace game {

std::span<const EnumName> NamesOf(CommandType) {
    static constexpr EnumName names[] = {{"UnKnow", 0},     {"QuickLevel", 1},    {"KillAllMonster", 2},
                                         {"FullBullet", 3}, {"ExecuteScript", 4}, {"ProtocolTest", 5}};
    return names;
}

const ClassOf<TarnDebuggerSettingChangeEventArgs> TarnDebuggerSettingChangeEventArgs::s_Class{
    "TarnDebuggerSettingChangeEventArgs",
    Property(
        "EventId", +[] { return kDeveloperCommand.m_Id; }),
    Function(
        "Create",
        +[](CommandType command, const std::string& param) {
            return TarnDebuggerSettingChangeEventArgs{command, param};
        }),
    Field("Command", &TarnDebuggerSettingChangeEventArgs::m_Command),
    Field("Param", &TarnDebuggerSettingChangeEventArgs::m_Param),
};

const ClassOf<EventModule, Module> EventModule::s_Class{
    "EventModule",
    Method("Subscribe", &EventModule::SubscribeScript),
    Method("Unsubscribe", &EventModule::UnsubscribeScript),
};

// What the handlers fire waits for the next frame.
void EventModule::Deliver() {
    for (const auto& [id, argument] : std::exchange(m_Waiting, {})) m_Bus.SendValue(id, argument);
}

void EventModule::SubscribeScript(uint32_t id, const ScriptRef& function) {
    m_Bus.Add(id, EventManager::Stage::Dispatch, On(function));
}

void EventModule::UnsubscribeScript(uint32_t id, const ScriptRef& function) {
    m_Bus.Remove(id, EventManager::Stage::Dispatch, On(function));
}

}  // namespace game
