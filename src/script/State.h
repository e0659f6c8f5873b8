#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <unordered_map>

#include "base/Temporarily.h"
#include "base/records/FieldTable.h"
#include "script/Lua.h"

extern "C" {
#include <lauxlib.h>
#include <lua.h>
#include <lualib.h>
}

// What the files of this folder share.

namespace game {

class LuaValue;

// Members of one name; more than one when it is overloaded.
struct Overloads {
    const ClassInfo* m_Class;
    std::vector<const Member*> m_Members;
};

struct Lua::State {
    State();

    lua_State* m_Lua = luaL_newstate();
    lua_State* m_Current = m_Lua;  // the coroutine that called the game last: Lua counts the depth of calls
    std::deque<Overloads> m_Overloads;
    std::vector<const Member*> m_Extensions;            // functions of all classes called "...Extension"
    std::unordered_map<const void*, LuaValue*> m_Held;  // functions and tables that C++ holds, by address
    std::vector<const Type*> m_Enums;                   // whose constants keep their type
    Reader m_Reader;
    std::vector<std::string> m_SearchPaths;
    int m_Objects = 0;      // registry: handle -> userdata, weak
    int m_Vectors[3] = {};  // registry: metatables of Vec2, Vec3, Color
    int m_Calls = 0;        // from C++ that have not returned
    int m_Depth = 0;        // of the table that is being read
    std::chrono::milliseconds m_LongestCall{10'000};
    std::chrono::steady_clock::time_point m_Deadline{};       // of the outermost call
    std::optional<std::map<std::string, int64_t>> m_Profile;  // steps by line, while the profiler runs
    bool m_CloseAsked = false;
    bool m_Closing = false;
    bool m_Left = false;  // by its owner, while a script ran; ends with the call

    static State& Of(lua_State* L) { return **static_cast<State**>(lua_getextraspace(L)); }

    // Runs what may raise errors of Lua, and turns them into exceptions.
    template <class F>
    void Protect(const F& work) {
        Protect([](lua_State* L, const void* data) { (*static_cast<const F*>(data))(L); }, &work);
    }
    void Protect(void (*work)(lua_State* L, const void* data), const void* data);

    void Close();
};

// Calls the function below its arguments on the stack; gives the first result.
Value CallOnStack(lua_State* L, int argumentCount, Results* all = nullptr);

// A function or table that C++ holds.
class LuaValue final : public ScriptValue {
public:
    LuaValue(Lua::State& state, const void* address, int reference)
        : m_State(&state), m_Address(address), m_Reference(reference) {}
    ~LuaValue() override;

    Value Call(std::span<const Value> args, Results* all) override;
    Value Get(std::string_view name) override;
    void FillList(std::span<const Value> items, Fill fill);
    bool Push(lua_State* L) const;  // false when it belongs to another state, or to one that is closed
    void Leave();

private:
    Lua::State* m_State;
    const void* m_Address;
    int m_Reference;
};

// Values.cpp
void Push(lua_State* L, const Value& value);  // a record, list or map is lent: it can only be read
void PushOwn(lua_State* L, Value value);      // it becomes the script's own
// The argument at an index, as close to the wanted type as a plain table allows. Texts are borrowed from Lua
// for the length of the call.
Value ReadAny(lua_State* L, int index, const Type* wanted);
// The same, with a short way for what most arguments are: numbers where one is wanted.
inline Value Read(lua_State* L, int index, const Type* wanted = nullptr) {
    if (!wanted || wanted->m_Kind > Kind::Enum || lua_type(L, index) != LUA_TNUMBER)
        return ReadAny(L, index, wanted);
    int isWhole = 0;
    if (wanted->m_Kind < Kind::Float || wanted->m_Kind == Kind::Enum)
        if (const int64_t number = lua_tointegerx(L, index, &isWhole); isWhole) return Value::Borrow(number);
    return Value::Borrow(double{lua_tonumber(L, index)});
}
void OpenValues(lua_State* L);
void PushEnum(lua_State* L, const Type& type, int64_t value);

// For choosing among overloads.
bool Suits(const Type& wanted, lua_State* L, int index, bool isGenerous);

// Objects.cpp
void PushObject(lua_State* L, Live* object);
bool ReadObject(lua_State* L, int index, Value& value);  // false when it is none
void PushMethod(lua_State* L, const Overloads& overloads);
const ClassInfo* ClassOfObject(lua_State* L, int index);  // none when it is no object

// Members.cpp
void PushClass(lua_State* L, const ClassInfo& itsClass);  // the table that stands for the class itself
void PushFunction(lua_State* L, const ClassInfo& itsClass, const Member& function);
void PushMembers(lua_State* L, const ClassInfo& itsClass);  // of its objects, by name
// Gives the metatable below such a table, which it takes off, what reads and writes by name.
void SetAccess(lua_State* L, const ClassInfo& itsClass, lua_CFunction read, lua_CFunction write);
const Member* FindMember(lua_State* L);  // by name, argument 2; a method is on the stack then
int CallMember(lua_State* L, const Overloads& overloads, Live* self, int first);

// Views.cpp: records, lists and maps.
void PushView(lua_State* L, const Value& value, bool fixed);               // fixed: it cannot be written
void PushField(lua_State* L, Live& owner, const Member& field);            // where it lies
bool ReadView(lua_State* L, int index, const Type* wanted, Value& value);  // false when it is none
Value ReadParts(lua_State* L, int index, const Type& wanted);              // of a table or another list
const Type* TypeOfView(lua_State* L, int index);                           // none when it is no view
constexpr bool HasParts(const Type& type) { return type.m_Kind >= Kind::List && &type != &kTypeOf<Value>; }
// Whether a field of that type holds the parts itself. Of a config row it holds only a pointer.
constexpr bool HoldsParts(const Type& type) { return HasParts(type) && type.m_Share; }

// Rows.cpp: records of schema/, and the module pb.
const RecordField& FindField(lua_State* L, const Record& row, int name);
void SetRowMember(lua_State* L, Record& row, const RecordField& field, int value);
void FillRow(lua_State* L, Record& row, int table);
int OpenPb(lua_State* L);

// Modules.cpp
void OpenModules(lua_State* L);
std::string ReadScript(lua_State* L, const std::string& name);
void LoadText(lua_State* L, std::string_view code, const std::string& name);

// Watch.cpp
void StartWatching(Lua::State& state);  // when the outermost call begins
int OpenProfiler(lua_State* L);

// A table may hold itself: reading one goes only so deep.
struct Deeper {
    int& m_Depth;
    explicit Deeper(lua_State* L);
    ~Deeper() { --m_Depth; }
};

// What a script holds of the game starts with this mark, which tells it from other userdata.
struct Box {
    const void* m_Mark = nullptr;
};

template <class B>
B* ToBox(lua_State* L, int index) {
    auto* box = static_cast<B*>(lua_touserdata(L, index));
    return box && lua_rawlen(L, index) == sizeof(B) && box->m_Mark == &B::kMark ? box : nullptr;
}

// Leaves a new one on the stack. When a state closes, nothing would end it any more.
template <class B>
B& NewBox(lua_State* L, B content, int userValues = 0) {
    if (Lua::State::Of(L).m_Closing) throw std::runtime_error("the scripts are closing");
    content.m_Mark = &B::kMark;
    return *new (lua_newuserdatauv(L, sizeof(B), userValues)) B(std::move(content));
}

template <class B>
int Collect(lua_State* L) {
    if (B* box = ToBox<B>(L, 1)) {
        box->m_Mark = nullptr;  // a script may have called this itself
        box->~B();
    }
    return 0;
}

void PushPlace(lua_State* L);  // "Shop.lua:12: ", of the innermost script

// Our functions throw; Lua wants errors. Lua's own errors pass through as exceptions of its own.
template <int (*function)(lua_State*)>
int Guarded(lua_State* L) {
    const Temporarily entering(Lua::State::Of(L).m_Current, L);
    try {
        return function(L);
    } catch (const std::exception& error) {
        PushPlace(L);
        lua_pushstring(L, error.what());
        lua_concat(L, 2);
    }
    return lua_error(L);
}

}  // namespace game
