#include <stdexcept>
#include <unordered_map>

#include "base/records/Dump.h"
#include "base/records/Members.h"
#include "script/State.h"

// Records, lists and maps, changed where they lie.

namespace game {
namespace {

// What is in a ring with others leaves it when it ends.
struct Link {
    Link *m_Next = this, *m_Before = this;

    Link() = default;
    Link(const Link&) : Link() {}
    ~Link() { Leave(); }
    void Join(Link& ring) {
        m_Next = &ring;
        m_Before = std::exchange(ring.m_Before, this);
        m_Before->m_Next = this;
    }
    void Leave() {
        m_Next->m_Before = m_Before;
        m_Before->m_Next = m_Next;
        m_Next = m_Before = this;
    }
};

// What a script holds of a record, list or map: the way to it, never a pointer, since it may move or end.
struct View : Box, Link {
    static constexpr char kMark = 0;

    enum class Way : uint8_t {
        Own,        // m_Value holds it
        Field,      // a field of the object m_Owner
        Member,     // a member of the record above
        Item,       // number m_Index of the list above
        Entry,      // under the key m_Value in the map above
        RowMember,  // a member of the row above
        RowItem,    // number m_Index of the row's list above
    };
    Way m_Way;
    bool m_Fixed;                   // only lent: it cannot be written
    const Type* m_Type;             // of what lies there; none = the list m_RowField of a row
    const View* m_Above = nullptr;  // lives as long as this: its user value
    Ref<Live> m_Owner{};
    Value m_Value{};
    const Member* m_Member = nullptr;
    const RecordField* m_RowField = nullptr;
    size_t m_Index = 0;

    const View& Root() const { return m_Above ? m_Above->Root() : *this; }
};

// None when it is gone. For the list of a row it gives the row.
void* Find(const View& view) {
    if (!view.m_Mark) return nullptr;  // collected together with a script's object that still looks at it
    void* above = view.m_Above ? Find(*view.m_Above) : view.m_Owner.Get();
    if (view.m_Way == View::Way::Own) return view.m_Value.ToOwnData();
    if (!above) return nullptr;
    const Type* type = view.m_Above ? view.m_Above->m_Type : nullptr;
    switch (view.m_Way) {
        case View::Way::Own: break;
        case View::Way::Field:
        case View::Way::Member: return static_cast<char*>(above) + view.m_Member->m_Offset;
        case View::Way::Item:
            return view.m_Index < type->m_List->m_Size(above) ? type->m_List->m_At(above, view.m_Index)
                                                              : nullptr;
        case View::Way::Entry: return type->m_Map->m_At(above, view.m_Value);
        case View::Way::RowMember: {
            if (!view.m_Type) return above;
            const MemberValue member = GetMember(*static_cast<Record*>(above), *view.m_RowField);
            const auto* row = std::get_if<Record*>(&member);
            return row ? *row : nullptr;
        }
        case View::Way::RowItem: {
            const MemberList list(*static_cast<Record*>(above), *view.m_Above->m_RowField);
            const MemberValue item = list.Get(view.m_Index);
            const auto* row = std::get_if<Record*>(&item);
            return row ? *row : nullptr;
        }
    }
    return nullptr;
}

// What scripts hold of lists and maps: a ring for each number, or for several. Those of maps have one number.
constexpr size_t kEntry = SIZE_MAX;
Link& HeldItems(size_t index) {
    static Link rings[1024];
    return rings[index % std::size(rings)];
}

// That of a config row which was found by its key.
size_t NumberOf(const void* row) { return reinterpret_cast<uintptr_t>(row) / alignof(Record); }

// Before another one takes an item's place, or none: all who hold it keep a copy.
void LetGo(const void* item, size_t index) {
    if (!item) return;
    Value copy;
    for (const size_t number : {index, NumberOf(item)}) {
        Link& ring = HeldItems(number);
        for (Link* next = ring.m_Next; next != &ring;) {
            View& view = static_cast<View&>(*next);
            next = next->m_Next;
            if (view.m_Index != number || Find(view) != item) continue;
            if (!copy) copy = Value::CopyOf(*view.m_Type, item);
            view.m_Value = copy;
            view.m_Way = View::Way::Own;
            view.m_Above = nullptr;
            view.Leave();
        }
    }
}

View& NewView(lua_State* L, View::Way way, const Type* type);

// The part of argument 1, which has just been found to be there.
View& NewPart(lua_State* L, View::Way way, const Type* type) {
    const View* above = ToBox<View>(L, 1);
    View& view = NewView(L, way, type);
    lua_pushvalue(L, 1);
    lua_setiuservalue(L, -2, 1);
    view.m_Above = above;
    view.m_Fixed = above->m_Fixed;
    return view;
}

View& PushItem(lua_State* L, View::Way way, const Type* type, size_t index) {
    View& view = NewPart(L, way, type);
    view.m_Index = index;
    view.Join(HeldItems(index));
    return view;
}

void PushRowValue(lua_State* L, const MemberValue& value, View::Way way, const RecordField* field,
                  size_t index) {
    if (const auto* flag = std::get_if<bool>(&value)) return lua_pushboolean(L, *flag);
    if (const auto* whole = std::get_if<int64_t>(&value)) return lua_pushinteger(L, *whole);
    if (const auto* natural = std::get_if<uint64_t>(&value))
        return lua_pushinteger(L, static_cast<lua_Integer>(*natural));
    if (const auto* real = std::get_if<double>(&value)) return lua_pushnumber(L, *real);
    if (const auto* text = std::get_if<std::string_view>(&value))
        return void(lua_pushlstring(L, text->data(), text->size()));
    if (std::holds_alternative<std::monostate>(value)) return lua_pushnil(L);
    const Type* type = std::holds_alternative<Record*>(value) ? &kTypeOf<Record> : nullptr;
    if (way == View::Way::RowItem) PushItem(L, way, type, index);
    else NewPart(L, way, type).m_RowField = field;
}

std::string Name(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TSTRING ? lua_tostring(L, index) : "?";
}

const Member& FindMember(const ClassInfo* itsClass, lua_State* L) {
    const Member* member = itsClass ? itsClass->Find(Name(L, 2)) : nullptr;
    if (!member)
        throw std::invalid_argument((itsClass ? itsClass->m_Name : "a record without a table") +
                                    (" has no member '" + Name(L, 2)) + "'");
    return *member;
}

// Lists count from 1, as all in Lua.
size_t ListIndex(lua_State* L) {
    int isWhole = 0;
    const lua_Integer index = lua_tointegerx(L, 2, &isWhole);
    if (!isWhole) throw std::invalid_argument("a list has no '" + Name(L, 2) + "', only numbers");
    return index < 1 ? SIZE_MAX / 2 : static_cast<size_t>(index - 1);  // far behind every end
}

size_t SizeOf(const View& view, void* data) {
    if (!view.m_Type) return MemberList(*static_cast<Record*>(data), *view.m_RowField).Size();
    if (view.m_Type->m_Kind == Kind::List) return view.m_Type->m_List->m_Size(data);
    if (view.m_Type->m_Kind == Kind::Map) return view.m_Type->m_Map->m_Size(data);
    throw std::invalid_argument("a record has no length");
}

int Length(lua_State* L) {
    const auto* view = ToBox<View>(L, 1);
    void* data = view ? Find(*view) : nullptr;
    lua_pushinteger(L, data ? static_cast<lua_Integer>(SizeOf(*view, data)) : 0);
    return 1;
}

void IndexTyped(lua_State* L, const Type& type, void* data) {
    if (type.m_Kind == Kind::List) {
        const size_t index = ListIndex(L);
        if (index >= type.m_List->m_Size(data)) return lua_pushnil(L);
        if (type.m_List->m_At(data, index)) PushItem(L, View::Way::Item, type.m_List->m_Item, index);
        else Push(L, type.m_List->m_Get(data, index));
    } else if (type.m_Kind == Kind::Map) {
        const Value key = Read(L, 2);
        if (type.m_Map->m_At(data, key))
            PushItem(L, View::Way::Entry, type.m_Map->m_Item, kEntry).m_Value = key;
        else Push(L, type.m_Map->m_Get(data, key));
    } else {
        const Member& member = FindMember(type.m_Class, L);
        if (!member.m_Type) PushFunction(L, *type.m_Class, member);
        else if (HoldsParts(*member.m_Type)) NewPart(L, View::Way::Member, member.m_Type).m_Member = &member;
        else Push(L, member.Get(data));
    }
}

int Index(lua_State* L) {
    const auto* view = ToBox<View>(L, 1);
    void* data = view ? Find(*view) : nullptr;
    if (!data) return 0;
    if (view->m_Type && view->m_Type->m_Kind != Kind::Schema) {
        IndexTyped(L, *view->m_Type, data);
        return 1;
    }
    Record& row = *static_cast<Record*>(data);
    if (view->m_Type) {
        const RecordField& field = FindField(L, row, 2);
        PushRowValue(L, GetMember(row, field), View::Way::RowMember, &field, 0);
    } else {
        const size_t index = ListIndex(L);
        PushRowValue(L, MemberList(row, *view->m_RowField).Get(index), View::Way::RowItem, nullptr, index);
    }
    return 1;
}

// What is gone is nothing, too.
Value ReadItem(lua_State* L, int index, const ListType& list) {
    Value item = Read(L, index, list.m_Item);
    if (!item && !list.m_HasGaps) throw std::invalid_argument("a list has no gaps");
    return item;
}

// Writing behind the end appends, and writing nil to the last takes it away: so Lua's table.insert and
// table.remove work.
void SetItem(lua_State* L, const ListType& list, void* data) {
    const size_t index = ListIndex(L), size = list.m_Size(data);
    const bool isNil = lua_isnil(L, 3);
    if (isNil && index + 1 == size) {
        LetGo(list.m_At(data, index), index);
        return list.m_Erase(data, index);
    }
    if (isNil && index == size) return;
    if (index > size) throw std::invalid_argument("a list has no gaps");
    const Value value = ReadItem(L, 3, list);
    if (index == size) return list.m_Insert(data, index, value);
    LetGo(list.m_At(data, index), index);
    list.m_Set(data, index, value);
}

// The lists of loaded tables that scripts have changed, by their place.
struct KeptList {
    size_t m_Room = 0;                                   // how many fit
    std::chrono::steady_clock::time_point m_Deadline{};  // of the call that copied it last
};
std::unordered_map<const void*, KeptList> KeptLists;

// Whoever has found a row of a loaded table keeps it until the program ends. So before rows would change,
// move or go, the record gets a copy of their list, with room for so many, and the old ones stay where they
// are. One copy does for all changes of a call, since moving a row up or down the list takes many.
void KeepRows(lua_State* L, Record& row, const RecordField& field, size_t room) {
    KeptList& last = KeptLists[field.In(row)];
    const auto deadline = Lua::State::Of(L).m_Deadline;
    if (room > 0 && last.m_Room >= room && last.m_Deadline == deadline) return;
    static auto& kept = *new std::vector<OwnedRecord>;
    Record& aside = *kept.emplace_back(CreateRecord(row.GetType()));
    CopyMember(field, row, aside);
    field.m_Container->m_Swap(field.In(row), field.In(aside));
    field.m_Container->m_Reserve(field.In(row), room);
    last = {room, deadline};
}

void LetGo(Record& row, const RecordField& field, size_t index) {
    const MemberValue item = MemberList(row, field).Get(index);
    if (const auto* held = std::get_if<Record*>(&item)) LetGo(*held, index);
}

// Before another list takes the place of a column's own.
void KeepColumn(lua_State* L, Record& row, const RecordField& field, bool isLasting) {
    if (isLasting && field.m_Repeated) KeepRows(L, row, field, 0);
    for (size_t i = field.m_Repeated ? MemberList(row, field).Size() : 0; i-- > 0;) LetGo(row, field, i);
}

// A row that is written down anew, with the number of the one that lies there, is that one still: whoever has
// found it goes on with it. But once rows have moved in this call, it may be a further one.
bool Renew(lua_State* L, const MemberValue& present, const MemberValue& written, const KeptList& last) {
    if (!lua_istable(L, 3) || last.m_Deadline == Lua::State::Of(L).m_Deadline) return false;
    Record &row = *std::get<Record*>(present), &fresh = *std::get<Record*>(written);
    const std::span<const RecordField> columns = row.GetType().m_Fields;
    const MemberValue number = GetMember(row, columns[0]), other = GetMember(fresh, columns[0]);
    const auto *now = std::get_if<int64_t>(&number), *then = std::get_if<int64_t>(&other);
    if (!now || !then || *now != *then) return false;
    for (const RecordField& column : columns) {
        KeepColumn(L, row, column, true);
        CopyMember(column, fresh, row);
    }
    return true;
}

void SetRowItem(lua_State* L, Record& row, const RecordField& field, bool isLasting) {
    const size_t index = ListIndex(L), size = MemberList(row, field).Size();
    const bool isNil = lua_isnil(L, 3);
    if (isNil && index + 1 == size) {
        if (isLasting) KeepRows(L, row, field, size);
        LetGo(row, field, index);
        return void(field.m_Container->m_Resize(field.In(row), index));
    }
    if (isNil && index == size) return;
    if (index > size || isNil) throw std::invalid_argument("a list has no gaps");
    const OwnedRecord aside = CreateRecord(row.GetType());  // a list of one, to fit a table or another row in
    lua_createtable(L, 1, 0);
    lua_pushvalue(L, 3);
    lua_rawseti(L, -2, 1);
    SetRowMember(L, *aside, field, lua_gettop(L));
    const MemberValue value = MemberList(*aside, field).Get(0);
    MemberList list(row, field);
    if (index < size) {
        const bool areRows = isLasting && field.m_Kind == FieldKind::Record;
        if (areRows && Renew(L, list.Get(index), value, KeptLists[field.In(row)])) return;
        if (areRows) KeepRows(L, row, field, size);
        LetGo(row, field, index);
        return void(list.Set(index, value));
    }
    if (isLasting && size >= KeptLists[field.In(row)].m_Room) KeepRows(L, row, field, size * 2 + 1);
    list.Append(value);
}

int NewIndex(lua_State* L) {
    const auto* view = ToBox<View>(L, 1);
    if (!view) return 0;
    if (view->m_Fixed) throw std::invalid_argument("what an event brings cannot be written");
    void* data = Find(*view);
    if (!data) return 0;
    const Value& root = view->Root().m_Value;
    const bool isLasting = root.IsLasting();
    if (!view->m_Type) {
        SetRowItem(L, *static_cast<Record*>(data), *view->m_RowField, isLasting);
    } else if (view->m_Type->m_Kind == Kind::Schema) {
        Record& row = *static_cast<Record*>(data);
        const RecordField& field = FindField(L, row, 2);
        KeepColumn(L, row, field, isLasting);
        SetRowMember(L, row, field, 3);
    } else if (view->m_Type->m_Kind == Kind::List) {
        SetItem(L, *view->m_Type->m_List, data);
    } else if (view->m_Type->m_Kind == Kind::Map) {
        const MapType& map = *view->m_Type->m_Map;
        LetGo(map.m_At(data, Read(L, 2)), kEntry);
        if (lua_isnil(L, 3)) map.m_Erase(data, Read(L, 2));
        else map.m_Set(data, Read(L, 2), Read(L, 3, map.m_Item));
    } else {
        const Member& member = FindMember(view->m_Type->m_Class, L);
        if (!member.m_Type) throw std::invalid_argument("'" + Name(L, 2) + "' cannot be written");
        member.Set(data, Read(L, 3, member.m_Type));
    }
    if (isLasting && Lua::s_RowsWritten) Lua::s_RowsWritten(*root.As<const Record*>());
    return 0;
}

// The keys as they are now; what goes while a script walks over them is left out.
void PushKeys(lua_State* L, const View& view, void* data) {
    lua_newtable(L);
    lua_Integer count = 0;
    const auto add = [&] { lua_rawseti(L, -2, ++count); };
    if (data && !(view.m_Type && view.m_Type->m_Kind >= Kind::Map)) {
        for (size_t i = 0, size = SizeOf(view, data); i < size; ++i) {
            lua_pushinteger(L, static_cast<lua_Integer>(i + 1));
            add();
        }
    } else if (data && view.m_Type->m_Kind == Kind::Map) {
        for (const Value& key : view.m_Type->m_Map->m_Keys(data)) {
            Push(L, key);
            add();
        }
    } else if (data && view.m_Type->m_Kind == Kind::Schema) {
        for (const RecordField& field : static_cast<Record*>(data)->GetType().m_Fields) {
            lua_pushlstring(L, field.m_Name.data(), field.m_Name.size());
            add();
        }
    } else if (data && view.m_Type->m_Class) {
        for (const Member& member : view.m_Type->m_Class->m_Members) {
            if (!member.m_Type) continue;  // a function
            lua_pushstring(L, member.m_Name);
            add();
        }
    }
}

int NextKey(lua_State* L) {  // upvalues: the keys, how many were given
    for (;;) {
        const lua_Integer at = lua_tointeger(L, lua_upvalueindex(2)) + 1;
        lua_pushinteger(L, at);
        lua_replace(L, lua_upvalueindex(2));
        lua_settop(L, 1);
        if (lua_rawgeti(L, lua_upvalueindex(1), at) == LUA_TNIL) return 1;
        lua_pushvalue(L, -1);
        if (lua_gettable(L, 1) != LUA_TNIL) return 2;
    }
}

int Pairs(lua_State* L) {
    const auto* view = ToBox<View>(L, 1);
    if (!view) return 0;
    PushKeys(L, *view, Find(*view));
    lua_pushinteger(L, 0);
    lua_pushcclosure(L, &Guarded<NextKey>, 2);
    lua_pushvalue(L, 1);
    return 2;
}

// Records are equal as their class has it, or else only when they are one. A row may be told by its own type,
// or as any.
bool AreSame(const View& a, const View& b) {
    void *first = Find(a), *second = Find(b);
    if (!first || !second) return false;
    if (a.m_Type && b.m_Type && a.m_Type->m_Kind == Kind::Schema && b.m_Type->m_Kind == Kind::Schema)
        return first == second;
    if (a.m_Type != b.m_Type || a.m_RowField != b.m_RowField) return false;
    const bool hasClass = a.m_Type && a.m_Type->m_Kind == Kind::Record && a.m_Type->m_Class;
    const Member* equals = hasClass ? a.m_Type->m_Class->Find("Equals") : nullptr;
    if (first == second || !equals) return first == second;
    const Value both[] = {Value::CopyOf(*a.m_Type, first), Value::CopyOf(*b.m_Type, second)};
    Value result;
    equals->m_Get.Call(nullptr, both, result);
    return result.ToBool();
}

int IsSame(lua_State* L) {
    const auto *a = ToBox<View>(L, 1), *b = ToBox<View>(L, 2);
    lua_pushboolean(L, a && b && AreSame(*a, *b));
    return 1;
}

int ToText(lua_State* L) {
    const auto* view = ToBox<View>(L, 1);
    void* data = view ? Find(*view) : nullptr;
    const bool isRow = data && view->m_Type && view->m_Type->m_Kind == Kind::Schema;
    const std::string text = isRow                  ? DumpRecord(*static_cast<Record*>(data))
                             : view && view->m_Type ? view->m_Type->Name()
                                                    : "list";
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

View& NewView(lua_State* L, View::Way way, const Type* type) {
    View& view = NewBox(L, View{{}, {}, way, false, type}, 1);
    if (luaL_newmetatable(L, "part")) {
        constexpr luaL_Reg kMethods[] = {
            {"__index", &Guarded<Index>}, {"__newindex", &Guarded<NewIndex>},
            {"__len", &Guarded<Length>},  {"__pairs", &Guarded<Pairs>},
            {"__eq", &Guarded<IsSame>},   {"__tostring", &Guarded<ToText>},
            {"__gc", Collect<View>},      {nullptr, nullptr},
        };
        luaL_setfuncs(L, kMethods, 0);
        lua_pushliteral(L, "part of the game");
        lua_setfield(L, -2, "__metatable");
    }
    lua_setmetatable(L, -2);
    return view;
}

}  // namespace

void PushView(lua_State* L, const Value& value, bool fixed) {
    View& view = NewView(L, View::Way::Own, value.GetType());
    view.m_Value = value;
    view.m_Fixed = fixed;
    if (value.IsLasting()) view.Join(HeldItems(view.m_Index = NumberOf(value.ToOwnData())));
}

void PushField(lua_State* L, Live& owner, const Member& field) {
    View& view = NewView(L, View::Way::Field, field.m_Type);
    view.m_Owner = &owner;
    view.m_Member = &field;
}

const Type* TypeOfView(lua_State* L, int index) {
    const auto* view = ToBox<View>(L, index);
    return !view ? nullptr : view->m_Type ? view->m_Type : &kTypeOf<Results>;
}

// A copy for the game. Who wants a pointer to a config row may keep it, since rows live until the program
// ends: then the copy does, too.
static Value CopyRow(const Record& row, const Type* wanted) {
    const bool isKept = wanted && wanted->m_Kind == Kind::Schema && !wanted->m_Share;
    if (!isKept || !row.GetType().m_Lasting) return Value::CopyOf(kTypeOf<Record>, &row);
    static auto& kept = *new std::vector<OwnedRecord>;
    Record& copy = *kept.emplace_back(CreateRecord(row.GetType()));
    CopyRecord(row, copy);
    return static_cast<const Record*>(&copy);
}

bool ReadView(lua_State* L, int index, const Type* wanted, Value& value) {
    const auto* view = ToBox<View>(L, index);
    if (!view) return false;
    void* data = Find(*view);
    const Type* type = view->m_Type;
    if (!data) return true;
    if (!type && (!wanted || !HasParts(*wanted))) wanted = &kTypeOf<Results>;
    if (wanted && wanted != type && (wanted->m_Kind == Kind::List || wanted->m_Kind == Kind::Map)) {
        value = ReadParts(L, index, *wanted);
    } else if (type && type->m_Kind == Kind::Schema && view->Root().m_Value.IsLasting()) {
        value = static_cast<const Record*>(data);
    } else if (type && type->m_Kind == Kind::Schema) {
        value = CopyRow(*static_cast<const Record*>(data), wanted);
    } else if (type) {
        value = Value::CopyOf(*type, data);
    }
    return true;
}

Value ReadParts(lua_State* L, int index, const Type& wanted) {
    const Deeper deeper(L);
    if (wanted.m_Kind == Kind::Schema) {
        if (!wanted.m_Schema) throw std::invalid_argument("a table does not say which record it is");
        const OwnedRecord row = CreateRecord(*wanted.m_Schema);
        FillRow(L, *row, index);
        return CopyRow(*row, &wanted);
    }
    if (wanted.m_Kind == Kind::Record) {
        if (!wanted.m_Class || !wanted.m_Class->m_Make)
            throw std::invalid_argument("scripts cannot make a " + wanted.Name());
        Value record = wanted.m_Class->m_Make();
        for (const Member& member : wanted.m_Class->m_Members) {
            if (!member.m_Type) continue;
            if (lua_getfield(L, index, member.m_Name) != LUA_TNIL)
                member.Set(record.ToOwnData(), Read(L, -1, member.m_Type));
            lua_pop(L, 1);
        }
        return record;
    }
    if (wanted.m_Kind == Kind::List) {
        Value list = wanted.m_List->m_Make();
        const lua_Integer count = luaL_len(L, index);
        for (lua_Integer i = 1; i <= count; ++i) {
            lua_geti(L, index, i);
            wanted.m_List->m_Insert(list.ToOwnData(), SIZE_MAX, ReadItem(L, -1, *wanted.m_List));
            lua_pop(L, 1);
        }
        return list;
    }
    Value map = wanted.m_Map->m_Make();
    if (!lua_istable(L, index)) throw std::invalid_argument("expected a table");
    lua_pushnil(L);
    while (lua_next(L, index)) {
        wanted.m_Map->m_Set(map.ToOwnData(), Read(L, -2), Read(L, -1, wanted.m_Map->m_Item));
        lua_pop(L, 1);
    }
    return map;
}

}  // namespace game
