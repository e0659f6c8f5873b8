#include "script/Bus.h"

#include <stdexcept>

namespace game {

struct Bus {
    static void Init() { BGEvent.Init(); }
    static Value Send(uint32_t id, const Value& argument) { return BGEvent.SendValue(id, argument); }
    template <EventManager::Stage stage>
    static void Add(uint32_t id, const ScriptRef& function) {
        if (!function) throw std::invalid_argument("an event takes a function");
        BGEvent.Add(id, stage, On(function));
    }
    template <EventManager::Stage stage>
    static void Remove(uint32_t id, const ScriptRef& function) {
        BGEvent.Remove(id, stage, On(function));
    }
};

const ClassOf<Bus> kBus{
    "BGEvent",
    Function("Init", &Bus::Init),
    Function("SendEvent", &Bus::Send),
    Function("RegistEvent", &Bus::Add<EventManager::Stage::Dispatch>),
    Function("RegistListen", &Bus::Add<EventManager::Stage::Listen>),
    Function("UnRegistEvent", &Bus::Remove<EventManager::Stage::Dispatch>),
    Function("UnRegistListen", &Bus::Remove<EventManager::Stage::Listen>),
};

}  // namespace game
