#pragma once

#include "core/Class.h"

namespace game {

// An event's id together with the type of its argument; void = none, Value = any. So a handler of another
// type and a send with another argument do not compile.
//     inline constexpr Event<bool> EVENT_FIGHT_GAME_STOPINPUT{0x100004};
// A text's type is std::string_view; a handler that takes a std::string gets a copy.
template <class T = void>
struct Event {
    static_assert(!std::is_same_v<T, std::string>, "a text travels as std::string_view");
    uint32_t m_Id;
    template <class K>
    constexpr Event operator+(K kind) const {
        return {m_Id + static_cast<uint32_t>(kind)};
    }
};

// A function or table of a script, held by C++. It outlives its script state, but does nothing then.
class ScriptValue : public Counted {
public:
    // Gives the first result, and all of them where they are asked for.
    virtual Value Call(std::span<const Value> args, Results* all = nullptr) = 0;
    virtual Value Get(std::string_view name) = 0;  // of a table; nothing when it has no such entry

    // As a script's `shop:Open(args)`; nothing happens when the table has no such function.
    Value CallOwn(std::string_view function, std::initializer_list<Value> args = {});
    Value OnEvent(const Value& argument) { return Call({&argument, 1}); }
};
using ScriptRef = Shared<ScriptValue>;

// One object and one of its methods; see On(). Equal when both are the same.
struct AnyHandler {
    Ref<Live> m_Target;
    Callee m_Callee;
    ScriptRef m_Script;  // keeps a script's function

    bool operator==(const AnyHandler& other) const {
        return m_Target.Is(other.m_Target) && m_Callee == other.m_Callee;
    }
};

template <class... A>
struct Handler : AnyHandler {};

// A handler is a method of a living object; it takes the event's argument or nothing:
//     BGEvent.RegistEvent(EVENT_HIT, On(&HudBar::OnHit, this));
//     BGEvent.UnRegistEvent(EVENT_HIT, On(&HudBar::OnHit, this));   // if at all: dead objects are skipped
template <class T, class R, class... A>
Handler<A...> On(R (T::*method)(A...), std::type_identity_t<T>* target) {
    return {{target, detail::Erase(method), {}}};
}
template <class T, class R, class... A>
Handler<A...> On(R (T::*method)(A...) const, std::type_identity_t<T>* target) {
    return {{target, detail::Erase(method), {}}};
}
inline Handler<const Value&> On(const ScriptRef& function) {
    return {{function.Get(), detail::Erase(&ScriptValue::OnEvent), function}};
}

namespace detail {

template <class T, class A>
constexpr bool Fits() {
    using Wanted = std::remove_cvref_t<A>;
    using Sent = PointeeOf<T>;
    if constexpr (std::is_same_v<Wanted, Value> || std::is_same_v<T, Value>) return true;
    else if constexpr (std::is_same_v<T, std::string_view>) return kIsText<Wanted>;
    else if constexpr (std::is_void_v<Sent>) return std::is_same_v<Wanted, T>;
    else return !std::is_void_v<PointeeOf<Wanted>> && std::is_convertible_v<Sent*, PointeeOf<Wanted>*>;
}

template <class T, class... A>
constexpr void CheckHandler() {
    static_assert(sizeof...(A) <= 1, "a handler takes the event's argument or nothing");
    static_assert((Fits<T, A>() && ...),
                  "this handler's parameter is not the event's argument (objects come as pointers)");
    static_assert((!std::is_pointer_v<std::remove_cvref_t<A>> && ...),
                  "an object may be gone when its event comes: the handler takes a Ptr<T>");
}

}  // namespace detail

// A bus: ids, each with an ordered chain of handlers for two stages. Sends run at once and allocate nothing.
// A stage runs the chain as it stood when the stage began. A handler that throws ends the send, unless its
// errors are only to be logged.
class EventManager {
public:
    enum class Errors : bool { EndTheSend, AreLogged };
    explicit EventManager(Errors errors = Errors::EndTheSend);
    ~EventManager();

    template <class T, class... A>
    void RegistEvent(Event<T> event, const Handler<A...>& handler) {
        detail::CheckHandler<T, A...>();
        Add(event.m_Id, Stage::Dispatch, handler);
    }
    template <class T, class... A>
    void RegistListen(Event<T> event, const Handler<A...>& handler) {
        detail::CheckHandler<T, A...>();
        Add(event.m_Id, Stage::Listen, handler);
    }
    template <class T>
    void UnRegistEvent(Event<T> event, const AnyHandler& handler) {
        Remove(event.m_Id, Stage::Dispatch, handler);
    }
    template <class T>
    void UnRegistListen(Event<T> event, const AnyHandler& handler) {
        Remove(event.m_Id, Stage::Listen, handler);
    }

    // Gives the last dispatch handler's result.
    template <class T>
    Value SendEvent(Event<T> event, const std::type_identity_t<T>& argument) {
        if constexpr (std::is_same_v<T, Value>) return SendValue(event.m_Id, argument);
        else return SendValue(event.m_Id, Value::Borrow(argument));
    }
    Value SendEvent(Event<> event) { return SendValue(event.m_Id, {}); }

    // Without the compiler's check: for scripts and for messages known by number.
    enum class Stage { Dispatch, Listen };
    void Add(uint32_t id, Stage stage, const AnyHandler& handler) { Change(id, stage, nullptr, &handler); }
    void Remove(uint32_t id, Stage stage, const AnyHandler& handler) { Change(id, stage, &handler, nullptr); }
    Value SendValue(uint32_t id, const Value& argument);

    void Init();  // drops all handlers; a send under way finishes

    using Chain = std::vector<AnyHandler>;

private:
    struct Chains;
    void Listen(uint32_t id, const Chain& chain, const Value& argument) const;
    void Change(uint32_t id, Stage stage, const AnyHandler* without, const AnyHandler* with);

    Chains* m_Chains;
    Errors m_Errors;
};

// The game's own bus.
extern EventManager BGEvent;

// What somebody hears on a bus while he wants to.
struct Ear {
    EventManager* m_Bus;
    uint32_t m_Event;
    AnyHandler m_Handler;
    EventManager::Stage m_Stage = EventManager::Stage::Dispatch;

    void Open() const { m_Bus->Add(m_Event, m_Stage, m_Handler); }
    void Close() const { m_Bus->Remove(m_Event, m_Stage, m_Handler); }
};

}  // namespace game
