#pragma once

#include "framework/Module.h"

namespace game {

// The framework's own events: loads, scenes, entities, sounds. The game's events go over BGEvent.
//     events.Subscribe(kSceneLoaded, On(&Loading::OnSceneLoaded, this));
class EventModule final : public Module {
public:
    static const ClassOf<EventModule, Module> s_Class;

    template <class T, class... A>
    void Subscribe(Event<T> event, const Handler<A...>& handler) {
        m_Bus.RegistEvent(event, handler);
    }
    template <class T>
    void Unsubscribe(Event<T> event, const AnyHandler& handler) {
        m_Bus.UnRegistEvent(event, handler);
    }

    // Delivered when the modules run next, or inside the call.
    template <class T>
    void Fire(Event<T> event, const std::type_identity_t<T>& argument) {
        m_Waiting.emplace_back(event.m_Id, argument);
    }
    template <class T>
    void FireNow(Event<T> event, const std::type_identity_t<T>& argument) {
        m_Bus.SendEvent(event, argument);
    }

private:
    friend class Framework;
    void Deliver();

    void SubscribeScript(uint32_t id, const ScriptRef& function);
    void UnsubscribeScript(uint32_t id, const ScriptRef& function);

    EventManager m_Bus{EventManager::Errors::AreLogged};
    std::vector<std::pair<uint32_t, Value>> m_Waiting;
};

}  // namespace game
