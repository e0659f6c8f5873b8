#pragma once

#include "core/Class.h"

// Members of a class's table as plain functions that take the object first, for what only scripts ask and the
// class itself need not know:
//     Property("IsHurt", +[](const Character& self) { return self.GetProperty().GetHPRatio() < 1; }),
//     Method("Rest", &Rest),   // void Rest(Character& self, float seconds)
//     Note<float>("m_CurAIStageTime"),   // that scripts keep there and nobody else reads

namespace game {

inline constexpr size_t kMostArguments = 12;  // of these, which only scripts call

namespace detail {

template <class T, class R, class... A>
struct Bound {
    R (*m_Function)(T&, A...);
    Live* m_Self;
    R operator()(A... args) const { return m_Function(static_cast<T&>(*m_Self), std::forward<A>(args)...); }
};

template <class T, class R, class... A>
Callee ErasePlain(R (*function)(T&, A...)) {
    static_assert(kIsLive<T>, "only classes that derive from Live have methods for events and scripts");
    static_assert(sizeof...(A) <= kMostArguments);
    Callee callee;
    std::memcpy(callee.m_Method, &function, sizeof function);
    callee.m_Call = [](Live* self, const void* method, const Value* args, Value& result) {
        Bound<T, R, A...> bound{nullptr, self};
        std::memcpy(&bound.m_Function, method, sizeof bound.m_Function);
        CallWith<Bound<T, R, A...>, R, A...>(self, &bound, args, result, std::index_sequence_for<A...>());
    };
    callee.m_Args = kArgs<A...>;
    callee.m_ArgCount = sizeof...(A);
    return callee;
}

}  // namespace detail

Value& NoteOf(const Live& owner, const char* name);  // empty until it is written

namespace detail {

inline const char* NameIn(const void* method) {
    const char* name;
    std::memcpy(&name, method, sizeof name);
    return name;
}

}  // namespace detail

template <class T>
Member Note(const char* name) {
    Member note{name, Member::Sort::Property, &kTypeOf<detail::Plain<T>>};
    for (Callee* callee : {&note.m_Get, &note.m_Set}) std::memcpy(callee->m_Method, &name, sizeof name);
    note.m_Get.m_Call = [](Live* self, const void* method, const Value*, Value& result) {
        const Value& value = NoteOf(*self, detail::NameIn(method));
        result = value ? value : Value(T());
    };
    note.m_Set.m_Call = [](Live* self, const void* method, const Value* args, Value&) {
        NoteOf(*self, detail::NameIn(method)) = Value(args[0].template As<T>());
    };
    return note;
}

template <class T, class R>
Member Property(const char* name, R (*getter)(T&)) {
    Member property{name, Member::Sort::Property, &kTypeOf<detail::Plain<R>>};
    property.m_Get = detail::ErasePlain(getter);
    return property;
}
template <class T, class R, class A>
Member Property(const char* name, R (*getter)(T&), void (*setter)(std::remove_const_t<T>&, A)) {
    Member property = Property(name, getter);
    property.m_Set = detail::ErasePlain(setter);
    return property;
}

template <class T, class R, class... A>
Member Method(const char* name, R (*function)(T&, A...)) {
    Member method{name, Member::Sort::Method};
    method.m_Get = detail::ErasePlain(function);
    return method;
}

}  // namespace game
