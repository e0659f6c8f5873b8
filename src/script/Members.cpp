#include <algorithm>
#include <stdexcept>

#include "core/NoNumber.h"
#include "core/PlainMembers.h"
#include "script/State.h"

// Classes and their members: `Character.Find(7)`, `AttackInfo{Damage = 3}`, and what makes methods callable.

namespace game {
namespace {

// The functions of an extension are methods, too, of what they take first:
//     GameEntry.Sound:PlayMusic(5)     -- SoundExtension.PlayMusic(GameEntry.Sound, 5)
bool Extends(const Member& function, const ClassInfo& itsClass) {
    const Callee& callee = function.m_Get;
    return callee.m_ArgCount > 0 && callee.m_Args[0]->m_Kind == Kind::Object &&
           callee.m_Args[0]->m_Class == &itsClass;
}

// Where a member's arguments begin: such a function also takes the object.
int FirstOf(const Member& member, const Live* self, int first) {
    return self && member.m_Sort == Member::Sort::Function ? first - 1 : first;
}

// Among methods of one name: the first whose number of arguments and their types fit. When none does, numbers
// pass for texts, and nil for whatever may be left open.
const Member& Choose(const Overloads& overloads, lua_State* L, const Live* self, int firstArgument) {
    for (const bool isGenerous : {false, true}) {
        for (const Member* member : overloads.m_Members) {
            const Callee& callee = member->m_Get;
            const int first = FirstOf(*member, self, firstArgument), count = lua_gettop(L) - first + 1;
            bool fits = callee.m_ArgCount == static_cast<size_t>(count);
            for (int i = 0; fits && i < count; ++i) fits = Suits(*callee.m_Args[i], L, first + i, isGenerous);
            if (fits) return *member;
        }
    }
    throw std::invalid_argument(std::string("no ") + overloads.m_Members[0]->m_Name +
                                " takes these arguments");
}

const Overloads& FindOverloads(lua_State* L, const ClassInfo& owner, std::string_view name) {
    Lua::State& state = Lua::State::Of(L);
    Overloads& overloads = state.m_Overloads.emplace_back(Overloads{&owner, {}});
    for (const Member& member : owner.m_Members)
        if (member.m_Name == name) overloads.m_Members.push_back(&member);
    if (overloads.m_Members.size() == 1) return overloads;  // alone, it may be called with fewer arguments
    for (const Member* function : state.m_Extensions)
        if (function->m_Name == name && Extends(*function, owner)) overloads.m_Members.push_back(function);
    return overloads;
}

template <int first>
int CallFunction(lua_State* L) {
    const auto& overloads = *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
    return CallMember(L, overloads, nullptr, first);
}

// A new record or shared object, with the fields of the table behind it, if there is one.
int Make(lua_State* L) {
    const auto& itsClass = *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(1)));
    lua_settop(L, 2);
    PushOwn(L, itsClass.m_Make());
    if (lua_isnil(L, 2)) return 1;
    luaL_checktype(L, 2, LUA_TTABLE);
    lua_pushnil(L);
    while (lua_next(L, 2)) {  // as a script would write them one by one
        lua_pushvalue(L, -2);
        lua_insert(L, -2);
        lua_settable(L, 3);
    }
    return 1;
}

// The same where the class has a maker of its own, too: that one takes everything but named fields.
int MakeOrCall(lua_State* L) {
    const bool isTable = lua_gettop(L) == 2 && lua_istable(L, 2) && lua_rawlen(L, 2) == 0;
    if (lua_gettop(L) < 2 || (isTable && !luaL_getmetafield(L, 2, "__name"))) return Make(L);
    lua_settop(L, isTable ? 2 : lua_gettop(L));
    return CallMember(L, *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(2))), nullptr, 2);
}

const Member* FindStatic(lua_State* L) {
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) == LUA_TLIGHTUSERDATA)
        return static_cast<const Member*>(lua_touserdata(L, -1));
    const auto& itsClass = *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(2)));
    throw std::invalid_argument(std::string(itsClass.m_Name) + " has no '" + luaL_tolstring(L, 2, nullptr) +
                                "'");
}

int IndexClass(lua_State* L) {
    Value result;
    FindStatic(L)->m_Get.Call(nullptr, nullptr, result);
    PushOwn(L, std::move(result));
    return 1;
}

int NewIndexClass(lua_State* L) {
    const Member* member = FindStatic(L);
    if (!member->m_Set.m_Call)
        throw std::invalid_argument(std::string(member->m_Name) + " cannot be written");
    const Value value = Read(L, 3, member->m_Type);
    Value none;
    member->m_Set.Call(nullptr, &value, none);
    return 0;
}

}  // namespace

int CallMember(lua_State* L, const Overloads& overloads, Live* self, int first) {
    struct Arguments {
        alignas(Value) std::byte m_Memory[kMostArguments * sizeof(Value)];
        int m_Count = 0;
        Value* Data() { return reinterpret_cast<Value*>(m_Memory); }
        ~Arguments() {
            while (m_Count > 0) Data()[--m_Count].~Value();
        }
    } arguments;
    const Member& member =
        overloads.m_Members.size() == 1 ? *overloads.m_Members[0] : Choose(overloads, L, self, first);
    first = FirstOf(member, self, first);
    const int wanted = static_cast<int>(member.m_Get.m_ArgCount);
    for (; arguments.m_Count < wanted; ++arguments.m_Count)
        new (arguments.Data() + arguments.m_Count)
            Value(Read(L, first + arguments.m_Count, member.m_Get.m_Args[arguments.m_Count]));
    Value result;
    // A number that is left out at the end reads 0, unless the method can do without. A nil that is handed in
    // stays an error: most often it is a slip.
    for (bool isCalled = false; !isCalled;) {
        try {
            member.m_Get.Call(self, arguments.Data(), result);
            isCalled = true;
        } catch (const NoNumber& missing) {
            int at = std::max(lua_gettop(L) - first + 1, 0);  // behind those that were given
            while (at < wanted && arguments.Data() + at != missing.m_Value) ++at;
            if (at >= wanted || member.m_Get.m_Args[at]->m_Kind > Kind::Enum) throw;
            arguments.Data()[at] = Value::Borrow(0);
        }
    }
    if (result && (result.GetType()->m_Kind == Kind::Signed || result.GetType()->m_Kind == Kind::Unsigned)) {
        lua_pushinteger(L, result.ToInt());  // numbers have a short way
        return 1;
    }
    if (!result || !HasParts(*result.GetType())) {
        Push(L, result);
        return 1;
    }
    if (result.GetType() != &kTypeOf<Results>) {
        PushOwn(L, std::move(result));
        return 1;
    }
    const Results& results = *static_cast<const Results*>(result.ToOwnData());
    luaL_checkstack(L, static_cast<int>(results.size()) + 8, nullptr);
    for (const Value& part : results) PushOwn(L, part);
    return static_cast<int>(results.size());
}

const Member* FindMember(lua_State* L) {
    lua_pushvalue(L, 2);
    const int type = lua_rawget(L, lua_upvalueindex(1));
    if (type == LUA_TNIL) {
        const auto& itsClass = *static_cast<const ClassInfo*>(lua_touserdata(L, lua_upvalueindex(2)));
        throw std::invalid_argument(std::string(itsClass.m_Name) + " has no member '" +
                                    luaL_tolstring(L, 2, nullptr) + "'");
    }
    return type == LUA_TLIGHTUSERDATA ? static_cast<const Member*>(lua_touserdata(L, -1)) : nullptr;
}

// Inherited members are copied in, so one look-up finds all.
void PushMembers(lua_State* L, const ClassInfo& itsClass) {
    if (itsClass.m_Parent) PushMembers(L, *itsClass.m_Parent);
    else lua_newtable(L);
    for (const Member& member : itsClass.m_Members) {
        if (member.m_Sort == Member::Sort::Function || member.m_Sort == Member::Sort::StaticProperty)
            continue;
        if (member.m_Sort == Member::Sort::Method) PushMethod(L, FindOverloads(L, itsClass, member.m_Name));
        else lua_pushlightuserdata(L, const_cast<Member*>(&member));
        lua_setfield(L, -2, member.m_Name);
    }
    for (const Member* function : Lua::State::Of(L).m_Extensions) {
        if (!Extends(*function, itsClass)) continue;
        PushMethod(L, FindOverloads(L, itsClass, function->m_Name));
        lua_setfield(L, -2, function->m_Name);
    }
}

// As the class's own table has it; made once.
void PushFunction(lua_State* L, const ClassInfo& itsClass, const Member& function) {
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, &function) != LUA_TNIL) return;
    lua_pop(L, 1);
    lua_pushlightuserdata(L, const_cast<Overloads*>(&FindOverloads(L, itsClass, function.m_Name)));
    lua_pushcclosure(L, &Guarded<CallFunction<1>>, 1);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &function);
}

void SetAccess(lua_State* L, const ClassInfo& itsClass, lua_CFunction read, lua_CFunction write) {
    for (const auto& [name, function] : {std::pair("__index", read), std::pair("__newindex", write)}) {
        lua_pushvalue(L, -1);
        lua_pushlightuserdata(L, const_cast<ClassInfo*>(&itsClass));
        lua_pushcclosure(L, function, 2);
        lua_setfield(L, -3, name);
    }
    lua_pop(L, 1);
}

void PushClass(lua_State* L, const ClassInfo& itsClass) {
    lua_newtable(L);  // the class
    lua_newtable(L);  // its metatable
    lua_newtable(L);  // its static properties
    std::vector<const ClassInfo*> line;
    for (const ClassInfo* c = &itsClass; c; c = c->m_Parent) line.insert(line.begin(), c);
    if (itsClass.m_Make) {
        lua_pushlightuserdata(L, const_cast<ClassInfo*>(&itsClass));
        lua_pushcclosure(L, &Guarded<Make>, 1);
        lua_setfield(L, -3, "__call");
    }
    for (const ClassInfo* c : line) {
        for (const Member& member : c->m_Members) {
            const bool isMaker = std::string_view(member.m_Name) == itsClass.m_Name;
            if (member.m_Sort == Member::Sort::StaticProperty) {
                lua_pushlightuserdata(L, const_cast<Member*>(&member));
                lua_setfield(L, -2, member.m_Name);
            } else if (member.m_Sort == Member::Sort::Function) {
                if (std::string_view(c->m_Name).ends_with("Extension"))
                    Lua::State::Of(L).m_Extensions.push_back(&member);
                const bool makesTwice = isMaker && itsClass.m_Make;
                if (makesTwice) lua_pushlightuserdata(L, const_cast<ClassInfo*>(&itsClass));
                lua_pushlightuserdata(L, const_cast<Overloads*>(&FindOverloads(L, *c, member.m_Name)));
                if (makesTwice) lua_pushcclosure(L, &Guarded<MakeOrCall>, 2);
                else lua_pushcclosure(L, isMaker ? &Guarded<CallFunction<2>> : &Guarded<CallFunction<1>>, 1);
                if (isMaker) lua_setfield(L, -3, "__call");
                else lua_setfield(L, -4, member.m_Name);
            }
        }
    }
    SetAccess(L, itsClass, &Guarded<IndexClass>, &Guarded<NewIndexClass>);
    lua_setmetatable(L, -2);
}

}  // namespace game
