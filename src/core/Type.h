#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "base/Maths.h"
#include "base/OrderedMap.h"
#include "core/Shared.h"

namespace game {

class Record;
class Value;
struct RecordType;
struct Type;

enum class Kind : uint8_t {
    Bool,
    Signed,
    Unsigned,
    Float,
    Double,
    Enum,
    Vector,
    Text,
    Object,
    List,
    Map,
    Record,  // a struct with a table of its own
    Schema,  // a config row or message of schema/
};

struct EnumName {
    const char* m_Name;
    int64_t m_Value;
};

// What can be done with a std::vector whose type is known at run time only.
struct ListType {
    const Type* m_Item;
    bool m_HasGaps;     // items may be none
    Value (*m_Make)();  // an empty one
    size_t (*m_Size)(const void* list);
    void* (*m_At)(void* list, size_t index);  // of items that are records, lists or maps; none for others
    Value (*m_Get)(const void* list, size_t index);
    void (*m_Set)(void* list, size_t index, const Value& value);
    void (*m_Insert)(void* list, size_t index, const Value& value);
    void (*m_Erase)(void* list, size_t index);
};

// The same for a std::map or OrderedMap.
struct MapType {
    const Type* m_Key;
    const Type* m_Item;
    Value (*m_Make)();
    size_t (*m_Size)(const void* map);
    std::vector<Value> (*m_Keys)(const void* map);      // in order
    void* (*m_At)(void* map, const Value& key);         // as above; none when there is no such key
    Value (*m_Get)(const void* map, const Value& key);  // nothing when there is no such key
    void (*m_Set)(void* map, const Value& key, const Value& value);
    void (*m_Erase)(void* map, const Value& key);
};

// What the core knows of a C++ type at run time. There is one for each type, never one for each member.
struct Type {
    Kind m_Kind;
    uint8_t m_Size;  // of numbers and vectors
    const std::type_info* m_Info;
    const ClassInfo* m_Class;                        // of records and objects; none = without a table
    std::span<const EnumName> (*m_Names)();          // of enumerations; none = without names
    const ListType* m_List;                          // of lists
    const MapType* m_Map;                            // of maps
    const RecordType* m_Schema;                      // of schema/'s records; none = any of them
    detail::Counter* (*m_Share)(const void* start);  // of texts, lists and records: makes a copy that lasts

    std::string Name() const;
};

namespace detail {
template <class T>
constexpr Type MakeType();
}

template <class T>
inline constexpr Type kTypeOf = detail::MakeType<T>();

namespace detail {

template <class T>
struct CopyOf : Counter {
    explicit CopyOf(const T& value) : m_Value(value) {
        m_Start = &m_Value;
        m_Destroy = [](Counter* self) { delete static_cast<CopyOf*>(self); };
    }
    T m_Value;
};

template <class T>
struct Pointee {
    using type = void;
};
template <class T>
struct Pointee<T*> {
    using type = T;
};
template <class T>
struct Pointee<Ref<T>> {
    using type = T;
};
template <class T>
struct Pointee<Ptr<T>> {
    using type = T;
};
template <class T>
struct Pointee<game::Shared<T>> {
    using type = T;
};

template <class T>
struct ItemOfList {
    using type = void;
};
template <class T>
struct ItemOfList<std::vector<T>> {
    using type = T;
};

template <class T>
struct ItemOfOptional {
    using type = void;
};
template <class T>
struct ItemOfOptional<std::optional<T>> {
    using type = T;
};
template <class T>
constexpr bool kIsOptional = !std::is_void_v<typename ItemOfOptional<T>::type>;

template <class T>
constexpr bool kIsMap = false;
template <class K, class V>
constexpr bool kIsMap<std::map<K, V>> = true;
template <class K, class V>
constexpr bool kIsMap<OrderedMap<K, V>> = true;

template <class T>
using PointeeOf = std::remove_const_t<typename Pointee<T>::type>;  // void when T refers to no object

template <class T>
constexpr bool kIsText = std::is_convertible_v<const T&, std::string_view>;
template <class T>
constexpr bool kIsVector = std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3> || std::is_same_v<T, Color>;
template <class T>
constexpr bool kIsLive = std::is_base_of_v<Live, T>;
template <class T>
constexpr bool kIsList = !std::is_void_v<typename ItemOfList<T>::type>;

// The class has a table of its own, not just an inherited one.
template <class T>
concept HasTable = requires {
    requires std::is_same_v<typename std::remove_cvref_t<decltype(T::s_Class)>::For, T>;
};

template <class T>
constexpr bool kIsSchema = std::is_base_of_v<Record, T>;

// Everything that a Value keeps as a copy of its own.
template <class T>
constexpr bool kIsRecord =
    std::is_class_v<T> && !kIsText<T> && !kIsVector<T> && !kIsLive<T> && std::is_void_v<PointeeOf<T>>;

}  // namespace detail
}  // namespace game
