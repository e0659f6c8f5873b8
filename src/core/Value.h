#pragma once

#include <cstring>
#include <limits>

#include "core/Type.h"

namespace game {

// One value of any type that crosses an event, a template or the border to Lua. It remembers the exact type;
// reading takes any number for a number. Numbers, vectors and objects need no heap. It shares what is shared.
class Value {
public:
    Value() : m_Int(0) {}
    Value(const Value& other) { CopyFrom(other); }
    Value(Value&& other) noexcept { MoveFrom(other); }
    Value& operator=(Value other) noexcept {
        Release();
        MoveFrom(other);
        return *this;
    }
    ~Value() { Release(); }

    template <class T>
    Value(const T& value) : Value(Borrow(value)) {
        if (IsBorrowed()) Keep();
    }

    // A copy of what lies in memory; its type has to be a record, list or map.
    static Value CopyOf(const Type& type, const void* data);
    static Value OfEnum(const Type& type, int64_t value);

    // Refers to the sender's own text or record for the length of one call. A copy of it stands by itself.
    template <class T>
    static Value Borrow(const T& value);

    // The value as a T: throws when it is of another sort. Objects that are gone read as null.
    template <class T>
    T As() const;

    // The object or record of class T that this holds; null when it holds anything else.
    template <class T>
    T* Find() const;

    explicit operator bool() const { return m_Type != nullptr; }
    const Type* GetType() const { return m_Type; }
    bool IsNumber() const { return m_Type && m_Type->m_Kind <= Kind::Enum; }

    bool ToBool() const { return m_Type && m_Type->m_Kind == Kind::Bool ? m_Int != 0 : ToDouble() != 0; }
    int64_t ToInt() const {  // truncates; beyond the range the nearest; not a number gives 0
        return m_Type && m_Type->m_Kind == Kind::Signed ? m_Int : ToOtherInt();
    }
    double ToDouble() const { return m_Type && m_Type->m_Kind == Kind::Double ? m_Double : ToOtherDouble(); }
    std::string_view ToText() const;
    Live* ToObject() const;                         // null when gone
    const float* ToFloats(const Type& type) const;  // of a vector; these throw when it is another type
    const void* ToRecord(const Type& type) const {
        if (m_Type != &type) CheckSchema(type);
        return m_Data.m_Start;
    }
    // The record, list or map itself, to change it; none for other kinds, and for what is only borrowed.
    void* ToOwnData() const {
        return m_Owner && m_Type->m_Kind >= Kind::List ? const_cast<void*>(m_Data.m_Start) : nullptr;
    }
    bool IsShared() const { return m_Owner && m_Owner->m_Uses > 1; }
    bool IsLasting() const { return m_Owner && !m_Owner->m_Destroy; }  // a config row where it lies

private:
    // Config rows live until the program ends, so a pointer to one does for ever. Messages are copied.
    static Value BorrowRow(const Record& row, const Type& type);
    [[noreturn]] void ThrowIsNot(const Type& wanted) const;
    void CheckSchema(const Type& wanted) const;
    const void* FindSchema(const Type& wanted) const;  // also what was sent as any Record
    int64_t ToOtherInt() const;
    double ToOtherDouble() const;
    void CopyFrom(const Value& other);
    void MoveFrom(Value& other) noexcept {
        m_Type = other.m_Type;
        std::memcpy(m_Floats, other.m_Floats, sizeof m_Floats);
        m_Owner = other.m_Owner;
        other.m_Type = nullptr;
        other.m_Owner = nullptr;
        if (IsBorrowed()) Keep();
    }
    bool IsBorrowed() const { return !m_Owner && m_Type && m_Type->m_Share; }
    void Keep();  // makes a borrowed text or record its own
    void Release() {
        if (m_Owner) m_Owner->Drop();
    }

    struct Data {
        const void* m_Start;
        size_t m_Size;
    };
    struct Object {
        Live* m_Target;
        Handle m_Handle;
    };

    const Type* m_Type = nullptr;
    union {
        int64_t m_Int;
        double m_Double;
        float m_Floats[4];
        Data m_Data;
        Object m_Object;
    };
    detail::Counter* m_Owner = nullptr;  // of a text, list, record or shared object; none = borrowed
};

template <class A>
A Value::As() const {
    using namespace detail;
    using T = std::remove_cvref_t<A>;
    if constexpr (std::is_same_v<T, Value>) {
        return *this;
    } else if constexpr (kIsOptional<T>) {
        return m_Type ? T(As<typename ItemOfOptional<T>::type>()) : T();
    } else if constexpr (std::is_same_v<T, bool>) {
        return ToBool();
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(As<std::underlying_type_t<T>>());
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(ToDouble());
    } else if constexpr (std::is_integral_v<T>) {
        const int64_t whole = ToInt();
        if constexpr (sizeof(T) == 8) return static_cast<T>(whole);
        constexpr auto low = std::numeric_limits<T>::min(), high = std::numeric_limits<T>::max();
        return whole < int64_t{low} ? low : whole > static_cast<int64_t>(high) ? high : static_cast<T>(whole);
    } else if constexpr (kIsText<T>) {
        return T(ToText());
    } else if constexpr (kIsVector<T>) {
        T vector;
        std::memcpy(static_cast<void*>(&vector), ToFloats(kTypeOf<T>), sizeof vector);
        return vector;
    } else if constexpr (kIsLive<T>) {
        return *Ptr<T>(As<T*>());
    } else if constexpr (kIsSchema<PointeeOf<T>>) {
        return m_Type ? static_cast<T>(ToRecord(kTypeOf<PointeeOf<T>>)) : nullptr;
    } else if constexpr (!std::is_void_v<PointeeOf<T>>) {
        using Target = PointeeOf<T>;
        Live* object = ToObject();
        if (!object) return nullptr;
        if constexpr (HasTable<Target>)
            if (object->GetClass() == &Target::s_Class) return static_cast<Target*>(object);
        if (Target* target = dynamic_cast<Target*>(object)) return target;
        ThrowIsNot(kTypeOf<Target*>);
    } else {
        if constexpr (kIsSchema<T>) return *static_cast<const T*>(ToRecord(kTypeOf<T>));
        if (m_Type != &kTypeOf<T>) ThrowIsNot(kTypeOf<T>);
        return *static_cast<const T*>(m_Data.m_Start);
    }
}

// What a method gives that has several results; a std::tuple becomes one.
using Results = std::vector<Value>;

template <class T>
T* Value::Find() const {
    if constexpr (detail::kIsLive<T>) {
        return m_Type && m_Type->m_Kind == Kind::Object ? dynamic_cast<T*>(ToObject()) : nullptr;
    } else {
        static_assert(std::is_const_v<T>, "a record in a Value is not to be changed: write Find<const T>()");
        if constexpr (detail::kIsSchema<T>)
            return static_cast<T*>(FindSchema(kTypeOf<std::remove_const_t<T>>));
        return m_Type == &kTypeOf<std::remove_const_t<T>> ? static_cast<T*>(m_Data.m_Start) : nullptr;
    }
}

namespace detail {

Counter* ShareSchema(const void* record);

// Whether scripts may reach into such a thing where it lies.
template <class T>
constexpr bool kHasParts = kIsRecord<T> && !std::is_same_v<T, Value>;

// Whether a list may hold nothing in the place of such an item: what is referred to goes by itself, and some
// slots stay free. Shared things that fill their list say `kIsNeverNone = true` in their class.
template <class T>
concept NeverNone = T::kIsNeverNone;
template <class T>
constexpr bool kMayBeNone = kIsLive<PointeeOf<T>> || std::is_same_v<T, Value>;
template <NeverNone T>
constexpr bool kMayBeNone<game::Shared<T>> = false;

template <class T>
inline constexpr ListType kListOf{
    &kTypeOf<typename T::value_type>,
    kMayBeNone<typename T::value_type>,
    []() -> Value { return T(); },
    [](const void* list) { return static_cast<const T*>(list)->size(); },
    [](void* list, size_t index) -> void* {
        if constexpr (kHasParts<typename T::value_type>) return &static_cast<T*>(list)->at(index);
        else return nullptr;
    },
    [](const void* list, size_t index) -> Value { return static_cast<const T*>(list)->at(index); },
    [](void* list, size_t index, const Value& value) {
        static_cast<T*>(list)->at(index) = value.As<typename T::value_type>();
    },
    [](void* list, size_t index, const Value& value) {
        T& items = *static_cast<T*>(list);
        const auto place = static_cast<ptrdiff_t>(index < items.size() ? index : items.size());
        items.insert(items.begin() + place, value.As<typename T::value_type>());
    },
    [](void* list, size_t index) {
        T& items = *static_cast<T*>(list);
        if (index < items.size()) items.erase(items.begin() + static_cast<ptrdiff_t>(index));
    },
};

template <class T, class K = typename T::key_type, class V = typename T::mapped_type>
inline constexpr MapType kMapOf{
    &kTypeOf<K>,
    &kTypeOf<V>,
    []() -> Value { return T(); },
    [](const void* map) { return static_cast<const T*>(map)->size(); },
    [](const void* map) {
        std::vector<Value> keys;
        for (const auto& entry : *static_cast<const T*>(map)) keys.emplace_back(entry.first);
        return keys;
    },
    [](void* map, const Value& key) -> void* {
        if constexpr (kHasParts<V>) {
            const auto found = static_cast<T*>(map)->find(key.As<K>());
            return found == static_cast<T*>(map)->end() ? nullptr : &found->second;
        } else {
            return nullptr;
        }
    },
    [](const void* map, const Value& key) -> Value {
        const auto found = static_cast<const T*>(map)->find(key.As<K>());
        return found == static_cast<const T*>(map)->end() ? Value() : Value(found->second);
    },
    [](void* map, const Value& key, const Value& value) {
        V item = value.As<V>();  // first, since it may throw
        (*static_cast<T*>(map))[key.As<K>()] = std::move(item);
    },
    [](void* map, const Value& key) { static_cast<T*>(map)->erase(key.As<K>()); },
};

template <class T>
constexpr Type MakeType() {
    Type type{};
    type.m_Info = &typeid(T);
    using Target = PointeeOf<T>;
    if constexpr (std::is_same_v<T, bool>) type.m_Kind = Kind::Bool;
    else if constexpr (std::is_enum_v<T>) type.m_Kind = Kind::Enum;
    else if constexpr (std::is_same_v<T, float>) type.m_Kind = Kind::Float;
    else if constexpr (std::is_same_v<T, double>) type.m_Kind = Kind::Double;
    else if constexpr (std::is_integral_v<T>)
        type.m_Kind = std::is_signed_v<T> ? Kind::Signed : Kind::Unsigned;
    else if constexpr (kIsText<T>) type.m_Kind = Kind::Text;
    else if constexpr (kIsVector<T>) type.m_Kind = Kind::Vector;
    else if constexpr (kIsSchema<Target>) type.m_Kind = Kind::Schema;
    else if constexpr (!std::is_void_v<Target>) type.m_Kind = Kind::Object;
    else if constexpr (kIsList<T>) type.m_Kind = Kind::List;
    else if constexpr (kIsMap<T>) type.m_Kind = Kind::Map;
    else if constexpr (kIsSchema<T>) type.m_Kind = Kind::Schema;
    else type.m_Kind = Kind::Record;
    type.m_Size = sizeof(T) < 255 ? sizeof(T) : 255;

    if constexpr (HasTable<Target>) type.m_Class = &Target::s_Class;
    else if constexpr (HasTable<T>) type.m_Class = &T::s_Class;
    if constexpr (requires { NamesOf(T{}); }) type.m_Names = [] { return NamesOf(T{}); };
    if constexpr (kIsList<T>) type.m_List = &kListOf<T>;
    if constexpr (kIsMap<T>) type.m_Map = &kMapOf<T>;
    if constexpr (requires { &T::s_Type; }) type.m_Schema = &T::s_Type;
    if constexpr (requires { &Target::s_Type; }) type.m_Schema = &Target::s_Type;

    if constexpr (kIsSchema<T>) type.m_Share = ShareSchema;
    else if constexpr (kIsRecord<T> || std::is_same_v<T, std::string>)
        type.m_Share = [](const void* start) -> Counter* {
            return new CopyOf<T>(*static_cast<const T*>(start));
        };
    return type;
}

}  // namespace detail

// Behind the types, which it names.
template <class T>
Value Value::Borrow(const T& value) {
    using namespace detail;
    Value v;
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        v.m_Type = &kTypeOf<T>;
        if constexpr (std::is_floating_point_v<T>) v.m_Double = value;
        else v.m_Int = static_cast<int64_t>(value);
    } else if constexpr (kIsOptional<T>) {
        if (value) v = Borrow(*value);
    } else if constexpr (kIsText<T>) {
        const std::string_view text = value;
        v.m_Type = &kTypeOf<std::string>;
        v.m_Data = {text.data(), text.size()};
    } else if constexpr (kIsVector<T>) {
        v.m_Type = &kTypeOf<T>;
        std::memcpy(v.m_Floats, &value, sizeof value);
    } else if constexpr (kIsLive<T>) {
        v = Borrow(&value);
    } else if constexpr (kIsSchema<PointeeOf<T>>) {
        if (value) v = BorrowRow(*value, kTypeOf<PointeeOf<T>>);
    } else if constexpr (!std::is_void_v<PointeeOf<T>>) {
        using Target = PointeeOf<T>;
        static_assert(kIsLive<Target>, "a Value refers only to objects that derive from Live");
        if (Target* target = const_cast<Target*>(static_cast<const Target*>(value))) {
            v.m_Type = &kTypeOf<Target*>;
            v.m_Object = {target, target->GetHandle()};
            if constexpr (std::is_base_of_v<Counted, Target>) {
                v.m_Owner = target;
                ++v.m_Owner->m_Uses;
            }
        }
    } else {
        static_assert(kIsSchema<T> || std::is_copy_constructible_v<T>,
                      "a record that travels in a Value must be copyable");
        v.m_Type = &kTypeOf<T>;
        v.m_Data = {&value, 0};
    }
    return v;
}

}  // namespace game
