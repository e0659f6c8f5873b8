#include <stdexcept>

#include "script/State.h"

// Objects of the game: each is one Lua value, which reads nil when the object is gone.

namespace game {
namespace {

struct ObjectBox : Box {
    static constexpr char kMark = 0;
    Ref<Live> m_Object;
    const ClassInfo* m_Class;
    Shared<Counted> m_Share;  // in what lives as long as somebody holds it
};

const ClassInfo kNoTable{"an object without a table", nullptr, {}};

// Some methods hand out what lies there: a field, or the one list of a table's record.
int PushPart(lua_State* L, Live& owner, const Member& member) {
    if (!member.m_Get.m_Call) {
        PushField(L, owner, member);
        return 1;
    }
    const Value table = member.Get(&owner);
    Push(L, table);
    if (!table) return 1;
    const std::string_view list = table.As<const Record*>()->GetType().m_Fields[0].m_Name;
    lua_pushlstring(L, list.data(), list.size());
    lua_gettable(L, -2);
    return 1;
}

// A method is called as often as anything crosses the border: this path allocates nothing.
template <bool givesPart>
int CallMethod(lua_State* L) {
    const auto& overloads = *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
    const auto* box = ToBox<ObjectBox>(L, 1);
    if (!box || !(box->m_Class == overloads.m_Class || box->m_Class->Is(*overloads.m_Class)))
        throw std::invalid_argument(std::string("call ") + overloads.m_Members[0]->m_Name +
                                    " with ':' on a " + overloads.m_Class->m_Name);
    Live* self = box->m_Object.Get();
    if (!self) return 0;
    if constexpr (givesPart) return PushPart(L, *self, *overloads.m_Members[0]);
    else return CallMember(L, overloads, self, 2);
}

int ReadField(lua_State* L) {
    const auto* member = static_cast<const Member*>(lua_touserdata(L, -1));
    if (!member) member = FindMember(L);  // throws: there is none
    const auto* box = ToBox<ObjectBox>(L, 1);
    Live* owner = box ? box->m_Object.Get() : nullptr;
    if (!owner) return 0;
    if (member->m_Sort == Member::Sort::Field && HoldsParts(*member->m_Type)) PushField(L, *owner, *member);
    else Push(L, member->Get(owner));
    return 1;
}

// Each call of a method comes through here first, so that takes no more than it must.
int Index(lua_State* L) {
    lua_pushvalue(L, 2);
    return lua_rawget(L, lua_upvalueindex(1)) == LUA_TFUNCTION ? 1 : Guarded<ReadField>(L);
}

int NewIndex(lua_State* L) {
    const Member* member = FindMember(L);
    if (!member) throw std::invalid_argument("a method cannot be written");
    const Value value = Read(L, 3, member->m_Type);
    const auto* box = ToBox<ObjectBox>(L, 1);
    if (Live* owner = box ? box->m_Object.Get() : nullptr) member->Set(owner, value);
    return 0;
}

// Made when the first object of the class comes along.
void PushMetatable(lua_State* L, const ClassInfo& itsClass) {
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, &itsClass) != LUA_TNIL) return;
    lua_pop(L, 1);
    lua_newtable(L);
    PushMembers(L, itsClass);
    SetAccess(L, itsClass, &Index, &Guarded<NewIndex>);
    lua_pushcfunction(L, Collect<ObjectBox>);
    lua_setfield(L, -2, "__gc");
    for (const char* key : {"__name", "__metatable"}) {  // the second hides the table from scripts
        lua_pushstring(L, itsClass.m_Name);
        lua_setfield(L, -2, key);
    }
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &itsClass);
}

}  // namespace

void PushObject(lua_State* L, Live* object) {
    const Handle handle = object->GetHandle();
    const auto key = static_cast<lua_Integer>(uint64_t{handle.m_Id} << 32 | handle.m_Generation);
    lua_rawgeti(L, LUA_REGISTRYINDEX, Lua::State::Of(L).m_Objects);
    if (lua_rawgeti(L, -1, key) == LUA_TNIL) {
        lua_pop(L, 1);
        const ClassInfo* itsClass = object->GetClass() ? object->GetClass() : &kNoTable;
        PushMetatable(L, *itsClass);
        NewBox(L, ObjectBox{{}, object, itsClass, dynamic_cast<Counted*>(object)});
        lua_insert(L, -2);
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -1);
        lua_rawseti(L, -3, key);
    }
    lua_remove(L, -2);
}

bool ReadObject(lua_State* L, int index, Value& value) {
    const auto* box = ToBox<ObjectBox>(L, index);
    if (!box) return false;
    value = box->m_Share ? Value(box->m_Share) : Value(box->m_Object);
    return true;
}

const ClassInfo* ClassOfObject(lua_State* L, int index) {
    const auto* box = ToBox<ObjectBox>(L, index);
    return box ? box->m_Class : nullptr;
}

void PushMethod(lua_State* L, const Overloads& overloads) {
    lua_pushlightuserdata(L, const_cast<Overloads*>(&overloads));
    const bool givesPart = overloads.m_Members[0]->m_Type;
    lua_pushcclosure(L, givesPart ? &Guarded<CallMethod<true>> : &Guarded<CallMethod<false>>, 1);
}

}  // namespace game
