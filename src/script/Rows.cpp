#include <stdexcept>

#include "base/records/Codec.h"
#include "base/records/Members.h"
#include "script/State.h"

// Config rows and messages by the names of schema/, and the module pb, which turns them into bytes and back:
//     local table = pb.decode("ConfigModel.RobotProfessionInfoList", bytes)
//     for _, row in ipairs(table.listInfo) do print(row.ID, row.Name) end
//     local bytes = pb.encode("BGLogin.BGPingReq", {dwTime = 5})

namespace game {
namespace {

const RecordType& CheckType(lua_State* L, int index) {
    const char* name = luaL_checkstring(L, index);
    const RecordType* type = FindRecordType(name);
    if (!type) throw std::invalid_argument("the schema has no " + std::string(name));
    return *type;
}

// A plain table of a nested record's members, as a record.
OwnedRecord MakeRow(lua_State* L, const RecordType& type, int table) {
    OwnedRecord row = CreateRecord(type);
    FillRow(L, *row, table);
    return row;
}

// Whether it fitted.
bool WriteValue(lua_State* L, const RecordField& field, int index,
                const std::function<bool(const MemberValue&)>& write) {
    index = lua_absindex(L, index);
    if (field.m_Kind == FieldKind::Record && lua_istable(L, index))
        return write(MakeRow(L, *field.m_Record, index).get());
    const bool isText = field.m_Kind >= FieldKind::LastingText && field.m_Kind <= FieldKind::Bytes;
    const Value value = Read(L, index, isText ? &kTypeOf<std::string> : nullptr);
    if (!value) return write({});
    switch (value.GetType()->m_Kind) {
        case Kind::Bool: return write(value.ToBool());
        case Kind::Signed:
        case Kind::Enum: return write(value.ToInt());
        case Kind::Double: return write(value.ToDouble());
        case Kind::Text: return write(value.ToText());
        case Kind::Schema: return write(const_cast<Record*>(value.As<const Record*>()));
        default: return false;
    }
}

int Decode(lua_State* L) {  // type, bytes -> record
    const RecordType& type = CheckType(L, 1);
    size_t size = 0;
    const char* bytes = luaL_checklstring(L, 2, &size);
    const OwnedRecord row = CreateRecord(type);
    if (!DecodeRecord({bytes, size}, *row))
        throw std::invalid_argument("these bytes are no " + std::string(type.m_Name));
    PushOwn(L, Value::CopyOf(kTypeOf<Record>, row.get()));
    return 1;
}

// A copy of a record of this type, or a new one with a plain table's members.
Value CopyRow(lua_State* L, const RecordType& type, int index) {
    if (lua_istable(L, index)) return Value::CopyOf(kTypeOf<Record>, MakeRow(L, type, index).get());
    const Value given = Read(L, index);
    const Record* row = given.As<const Record*>();
    if (row && &row->GetType() == &type) return Value::CopyOf(kTypeOf<Record>, row);
    throw std::invalid_argument("expected " + std::string(type.m_Name) + ", got " +
                                (row ? std::string(row->GetType().m_Name) : "nothing"));
}

int Encode(lua_State* L) {  // type, table or record -> bytes; or a record alone
    std::string bytes;
    const Value given = lua_type(L, 1) == LUA_TSTRING ? CopyRow(L, CheckType(L, 1), 2) : Read(L, 1);
    const Record* row = given.As<const Record*>();
    if (!row) throw std::invalid_argument("there is no record to encode");
    if (!EncodeRecord(*row, bytes))
        throw std::invalid_argument(std::string(row->GetType().m_Name) + " holds an undeclared constant");
    lua_pushlstring(L, bytes.data(), bytes.size());
    return 1;
}

int New(lua_State* L) {  // type; table, record or nothing -> record
    const RecordType& type = CheckType(L, 1);
    PushOwn(L, lua_isnoneornil(L, 2) ? Value::CopyOf(kTypeOf<Record>, CreateRecord(type).get())
                                     : CopyRow(L, type, 2));
    return 1;
}

int Enum(lua_State* L) {  // enumeration -> its constants by name
    const char* name = luaL_checkstring(L, 1);
    const Enumeration* enumeration = FindEnumeration(name);
    if (!enumeration) throw std::invalid_argument("the schema has no " + std::string(name));
    lua_newtable(L);
    for (const Enumeration::Entry& entry : enumeration->m_Entries) {
        lua_pushlstring(L, entry.m_Name.data(), entry.m_Name.size());
        lua_pushinteger(L, entry.m_Value);
        lua_rawset(L, -3);
    }
    return 1;
}

}  // namespace

// Each type's members are looked up in a table that is made when the first of its records comes along.
const RecordField& FindField(lua_State* L, const Record& row, int name) {
    name = lua_absindex(L, name);
    const RecordType& type = row.GetType();
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, &type) == LUA_TNIL) {
        lua_pop(L, 1);
        lua_createtable(L, 0, static_cast<int>(type.m_Fields.size()));
        for (const RecordField& field : type.m_Fields) {
            lua_pushlstring(L, field.m_Name.data(), field.m_Name.size());
            lua_pushlightuserdata(L, const_cast<RecordField*>(&field));
            lua_rawset(L, -3);
        }
        lua_pushvalue(L, -1);
        lua_rawsetp(L, LUA_REGISTRYINDEX, &type);
    }
    lua_pushvalue(L, name);
    lua_rawget(L, -2);
    const auto* field = static_cast<const RecordField*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    if (!field) {
        const char* text = lua_type(L, name) == LUA_TSTRING ? lua_tostring(L, name) : "?";
        throw std::invalid_argument(std::string(type.m_Name) + " has no member '" + text + "'");
    }
    return *field;
}

void SetRowMember(lua_State* L, Record& row, const RecordField& field, int value) {
    const auto refuse = [&] {
        throw std::invalid_argument(std::string(field.m_Name) + " cannot be " + luaL_typename(L, value));
    };
    if (!field.m_Repeated || lua_isnil(L, value)) {
        if (!WriteValue(L, field, value, [&](const MemberValue& v) { return SetMember(row, field, v); }))
            refuse();
        return;
    }
    if (!lua_istable(L, value) && !lua_isuserdata(L, value)) refuse();
    const OwnedRecord aside = CreateRecord(row.GetType());  // all or nothing, and it may be part of the row
    MemberList list(*aside, field);
    const lua_Integer count = luaL_len(L, value);
    for (lua_Integer i = 1; i <= count; ++i) {
        lua_geti(L, value, i);
        if (!WriteValue(L, field, -1, [&](const MemberValue& v) { return list.Append(v); })) refuse();
        lua_pop(L, 1);
    }
    CopyMember(field, *aside, row);
}

void FillRow(lua_State* L, Record& row, int table) {
    const Deeper deeper(L);
    lua_pushnil(L);
    while (lua_next(L, table)) {
        SetRowMember(L, row, FindField(L, row, -2), lua_gettop(L));
        lua_pop(L, 1);
    }
}

int OpenPb(lua_State* L) {
    constexpr luaL_Reg kFunctions[] = {
        {"decode", &Guarded<Decode>}, {"encode", &Guarded<Encode>}, {"new", &Guarded<New>},
        {"enum", &Guarded<Enum>},     {nullptr, nullptr},
    };
    luaL_newlib(L, kFunctions);
    return 1;
}

}  // namespace game
