#include "framework/EventModule.h"

namespace game {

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
