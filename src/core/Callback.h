#pragma once

#include <tuple>

#include "core/Event.h"

namespace game {

// A handler that one caller keeps and calls with several arguments. It may leave out the last of them, and
// nothing happens once its object is gone. As an argument's type, Value fits every parameter.
//     void Icon::OnLoaded(const std::string& key, Texture& texture);
//     resource.Load(key, {On(&Icon::OnLoaded, this)});
template <class... A>
class Callback {
public:
    Callback() = default;
    template <class... B>
    Callback(const Handler<B...>& handler) : m_Handler(handler) {
        static_assert(sizeof...(B) <= sizeof...(A), "this handler takes more than it is given");
        static_assert(Fits<B...>(std::index_sequence_for<B...>()),
                      "this handler's parameters are not those it is called with");
    }

    explicit operator bool() const { return m_Handler.m_Target; }
    bool operator==(const Callback& other) const { return m_Handler == other.m_Handler; }

    void operator()(const A&... arguments) const {
        const AnyHandler handler = m_Handler;  // the call may replace this one
        Live* target = handler.m_Target;
        if (!target) return;
        const Value values[sizeof...(A) + 1] = {Pass(arguments)...};
        Value result;
        if (handler.m_Script) handler.m_Script->Call({values, sizeof...(A)});
        else handler.m_Callee.Call(target, values, result);
    }

private:
    friend struct CallbackAccess;

    template <class T>
    static Value Pass(const T& argument) {
        if constexpr (std::is_same_v<T, Value>) return argument;
        else return Value::Borrow(argument);
    }
    template <class... B, size_t... I>
    static constexpr bool Fits(std::index_sequence<I...>) {
        using Given = std::tuple<A...>;
        return ((std::is_same_v<std::tuple_element_t<I, Given>, Value> ||
                 detail::Fits<std::tuple_element_t<I, Given>, B>()) &&
                ...);
    }

    AnyHandler m_Handler;
};

struct CallbackAccess {
    template <class C>
    static Value Load(const void* callback) {
        return static_cast<const C*>(callback)->m_Handler.m_Script;
    }
    template <class C>
    static void Store(void* callback, const Value& value) {
        static_cast<C*>(callback)->m_Handler = On(value.As<ScriptRef>());
    }
};

// Opens a callback to scripts, which write a function or nil: CallbackField("OnDone", &Load::m_OnDone)
template <class T, class C>
Member CallbackField(const char* name, C T::*callback) {
    Member field = Field(name, callback);
    field.m_Type = &kTypeOf<ScriptRef>;
    field.m_Load = CallbackAccess::Load<C>;
    field.m_Store = CallbackAccess::Store<C>;
    return field;
}

}  // namespace game
