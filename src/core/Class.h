#pragma once

#include <tuple>
#include <utility>
#include <vector>

#include "core/Value.h"

// One table for each class names what templates and scripts may touch. In the class:
//     static const ClassOf<Character, Component> s_Class;
// and in its .cpp:
//     const ClassOf<Character, Component> Character::s_Class{
//         "Character",
//         Field("Speed", &Character::m_Speed),                   // plain data
//         Property("Hp", &Character::GetHp, &Character::SetHp),  // where writing does something
//         Method("Hurt", &Character::Hurt),
//         Function("Find", &Character::Find),                    // static: Character.Find(id)
//         Property("Count", &Character::GetCount),               // of a static function: Character.Count
//         Function("Character", &Character::Make),               // under the class's name: Character(7)
//     };
// Scripts reach into records, lists and maps where they lie only through a Field; a Property gives a copy.
// A setter must bear to be called before OnCreated, by a template.

namespace game {

// A method or function with its types taken off. All methods of one signature share the code that calls them.
struct Callee {
    static constexpr size_t kMaxArgs = 11;

    alignas(8) unsigned char m_Method[16] = {};
    void (*m_Call)(Live* self, const void* method, const Value* args, Value& result) = nullptr;
    const Type* const* m_Args = nullptr;
    size_t m_ArgCount = 0;

    // `result` comes empty and stays so when the method gives none.
    void Call(Live* self, const Value* args, Value& result) const { m_Call(self, m_Method, args, result); }
    bool operator==(const Callee&) const = default;
};

struct Member {
    enum class Sort : uint8_t { Field, Property, Method, Function, StaticProperty };

    const char* m_Name;
    Sort m_Sort;
    const Type* m_Type = nullptr;  // of a field or property
    ptrdiff_t m_Offset = 0;        // of a field, from the Live part or the record's start
    Value (*m_Load)(const void* field) = nullptr;
    void (*m_Store)(void* field, const Value& value) = nullptr;
    Callee m_Get{}, m_Set{};  // of a property; methods and functions have only the first

    bool IsWritable() const {  // of an object or record
        return m_Sort == Sort::Field || (m_Sort == Sort::Property && m_Set.m_Call);
    }
    Value Get(const void* owner) const;               // owner: a Live* or a record
    void Set(void* owner, const Value& value) const;  // throws when it cannot be written
};

struct ClassInfo {
    const char* m_Name;
    const ClassInfo* m_Parent;
    std::vector<Member> m_Members;
    Live* (*m_Create)() = nullptr;  // of components and assets
    Value (*m_Make)() = nullptr;    // of records and shared things

    bool Is(const ClassInfo& other) const;
    const Member* Find(std::string_view name) const;  // its own and inherited ones
};

// The lists of several folders as one.
std::vector<const ClassInfo*> JoinClasses(std::initializer_list<std::span<const ClassInfo* const>> lists);

template <class T, class Parent = void>
struct ClassOf : ClassInfo {
    using For = T;

    template <class... M>
    explicit ClassOf(const char* name, const M&... members) : ClassInfo{name, nullptr, {members...}} {
        static_assert((std::is_same_v<M, Member> && ...),
                      "a table lists Field, Property, Method and Function");
        if constexpr (!std::is_void_v<Parent>) {
            static_assert(std::is_base_of_v<Parent, T>, "ClassOf<T, Parent>: T does not derive from Parent");
            m_Parent = &Parent::s_Class;
        }
        if constexpr (detail::kIsLive<T> && std::is_default_constructible_v<T>)
            m_Create = []() -> Live* { return new T; };
        if constexpr (std::is_base_of_v<Counted, T> && std::is_default_constructible_v<T>)
            m_Make = []() -> Value { return Shared<T>(new T); };
        else if constexpr (detail::kIsRecord<T> && std::is_default_constructible_v<T>)
            m_Make = []() -> Value { return T(); };
    }
};

namespace detail {

// How a parameter is handed over: records by reference to the value, all else by value.
template <class A>
using Passed = std::conditional_t<kIsRecord<std::remove_cvref_t<A>> || kIsLive<std::remove_cvref_t<A>>, A,
                                  std::remove_cvref_t<A>>;

// What a parameter or result is as a value: an object is known by pointer, several by references, since a
// script may keep the list.
template <class A>
struct PlainOf {
    using type = std::conditional_t<kIsLive<A>, A*, A>;
};
template <class T>
requires kIsLive<T>
struct PlainOf<std::vector<T*>> {
    using type = std::vector<Ref<T>>;
};
template <class T>
struct PlainOf<std::optional<T>> {  // nothing, or such a value
    using type = T;
};
template <class A>
using Plain = typename PlainOf<std::remove_cvref_t<A>>::type;

template <class A>
constexpr void CheckParameter() {
    static_assert(!std::is_lvalue_reference_v<A> || std::is_const_v<std::remove_reference_t<A>> ||
                      kIsLive<std::remove_cvref_t<A>>,
                  "events and scripts pass records and texts by const reference: write `const T&`");
}

template <class R>
constexpr bool kIsTuple = false;
template <class... R>
constexpr bool kIsTuple<std::tuple<R...>> = true;

template <class... A>
inline constexpr const Type* kArgs[] = {&kTypeOf<Plain<A>>..., nullptr};

template <class M, class R, class... A, size_t... I>
void CallWith(Live* self, const void* method, const Value* args, Value& result, std::index_sequence<I...>) {
    (CheckParameter<A>(), ...);
    M call;
    std::memcpy(&call, method, sizeof call);
    const auto run = [&]() -> decltype(auto) {
        if constexpr (std::is_member_function_pointer_v<M>)
            return (self->*call)(args[I].template As<Passed<A>>()...);
        else return call(args[I].template As<Passed<A>>()...);
    };
    if constexpr (std::is_void_v<R>) {
        run();
    } else if constexpr (kIsTuple<R>) {
        result = std::apply([](const auto&... parts) { return Results{Value(parts)...}; }, run());
    } else if constexpr (kIsList<std::remove_cvref_t<R>>) {
        const auto& list = run();
        result = Plain<R>(list.begin(), list.end());
    } else {
        result = run();
    }
}

template <class M, class R, class... A>
Callee MakeCallee(M method) {
    Callee callee;
    static_assert(sizeof method <= sizeof callee.m_Method);
    static_assert(sizeof...(A) <= Callee::kMaxArgs);
    std::memcpy(callee.m_Method, &method, sizeof method);
    callee.m_Call = [](Live* self, const void* erased, const Value* args, Value& result) {
        CallWith<M, R, A...>(self, erased, args, result, std::index_sequence_for<A...>());
    };
    callee.m_Args = kArgs<A...>;
    callee.m_ArgCount = sizeof...(A);
    return callee;
}

template <class T, class R, class... A>
Callee Erase(R (T::*method)(A...)) {
    static_assert(kIsLive<T>, "only classes that derive from Live have methods for events and scripts");
    return MakeCallee<R (Live::*)(A...), R, A...>(static_cast<R (Live::*)(A...)>(method));
}
template <class T, class R, class... A>
Callee Erase(R (T::*method)(A...) const) {
    static_assert(kIsLive<T>, "only classes that derive from Live have methods for events and scripts");
    return MakeCallee<R (Live::*)(A...) const, R, A...>(static_cast<R (Live::*)(A...) const>(method));
}
template <class R, class... A>
Callee Erase(R (*function)(A...)) {
    return MakeCallee<R (*)(A...), R, A...>(function);
}

template <class M>
Value Load(const void* field) {
    return *static_cast<const M*>(field);
}
template <class M>
void Store(void* field, const Value& value) {
    *static_cast<M*>(field) = value.As<M>();
}

template <class M>
struct ResultOf;
template <class T, class R>
struct ResultOf<R (T::*)() const> {
    using type = Plain<R>;
};

}  // namespace detail

template <class T, class M>
Member Field(const char* name, M T::*member) {
    static_assert(!std::is_function_v<M>, "for a method write Method(...) or Property(...)");
    static_assert(!std::is_pointer_v<M> || detail::kIsSchema<detail::PointeeOf<M>>,  // config rows stay
                  "an object that is kept is a Ref<T>, never a T*");
    static_assert(std::is_copy_assignable_v<M>, "a field must be assignable");
    static_assert(!detail::kIsOptional<M> || !detail::kIsRecord<detail::Plain<M>>,
                  "only numbers, texts and the like may be optional fields");
    Member field{name, Member::Sort::Field, &kTypeOf<M>};
    if constexpr (detail::kIsOptional<M>) field.m_Type = &kTypeOf<detail::Plain<M>>;
    field.m_Load = detail::Load<M>;
    field.m_Store = detail::Store<M>;
    if constexpr (detail::kIsLive<T>) {
        const auto fromLive = static_cast<M Live::*>(member);
        std::memcpy(&field.m_Offset, &fromLive, sizeof field.m_Offset);
    } else {
        std::memcpy(&field.m_Offset, &member, sizeof field.m_Offset);
    }
    return field;
}

template <class G>
Member Property(const char* name, G getter) {
    Member property{name, Member::Sort::Property, &kTypeOf<typename detail::ResultOf<G>::type>};
    property.m_Get = detail::Erase(getter);
    return property;
}
template <class G, class S>
Member Property(const char* name, G getter, S setter) {
    Member property = Property(name, getter);
    property.m_Set = detail::Erase(setter);
    return property;
}

template <class R>
Member Property(const char* name, R (*getter)()) {
    Member property{name, Member::Sort::StaticProperty, &kTypeOf<detail::Plain<R>>};
    property.m_Get = detail::Erase(getter);
    return property;
}
template <class R, class A>
Member Property(const char* name, R (*getter)(), void (*setter)(A)) {
    Member property = Property(name, getter);
    property.m_Set = detail::Erase(setter);
    return property;
}

template <class M>
Member Method(const char* name, M method) {
    static_assert(std::is_member_function_pointer_v<M>, "for a static function write Function(...)");
    Member callable{name, Member::Sort::Method};
    callable.m_Get = detail::Erase(method);
    return callable;
}

// Picks one of several methods of a name: Method("Spawn", Overload<const std::string&>(&World::Spawn))
template <class... A>
struct OverloadOf {
    template <class T, class R>
    auto operator()(R (T::*method)(A...)) const {
        return method;
    }
    template <class T, class R>
    auto operator()(R (T::*method)(A...) const) const {
        return method;
    }
    template <class R>
    auto operator()(R (*function)(A...)) const {
        return function;
    }
};
template <class... A>
inline constexpr OverloadOf<A...> Overload{};

template <class R, class... A>
Member Function(const char* name, R (*function)(A...)) {
    Member callable{name, Member::Sort::Function};
    callable.m_Get = detail::Erase(function);
    return callable;
}

}  // namespace game
