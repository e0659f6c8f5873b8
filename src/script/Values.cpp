#include <algorithm>
#include <stdexcept>

#include "script/State.h"

// Plain values, functions and tables on their way into and out of Lua.

namespace game {
namespace {

// Scripts reckon a lot with vectors, so each kind gets functions of its own: <...> is written once for each
// axis.
constexpr const char* kVectorCode = R"lua(
local function vector(name, ...)
    local axes = {...}
    local function each(pattern)
        local parts = {}
        for i, axis in ipairs(axes) do parts[i] = pattern:gsub("@", axis) end
        return table.concat(parts, ", ")
    end
    local code = [[
        local meta, setmetatable, type = ...
        function meta.__add(a, b) return setmetatable({<@ = a.@ + b.@>}, meta) end
        function meta.__sub(a, b) return setmetatable({<@ = a.@ - b.@>}, meta) end
        function meta.__unm(a) return setmetatable({<@ = -a.@>}, meta) end
        function meta.__mul(a, b)
            if type(b) == "number" then return setmetatable({<@ = a.@ * b>}, meta) end
            if type(a) == "number" then return setmetatable({<@ = a * b.@>}, meta) end
            return setmetatable({<@ = a.@ * b.@>}, meta)
        end
        function meta.__div(a, b)
            if type(b) == "number" then return setmetatable({<@ = a.@ / b>}, meta) end
            return setmetatable({<@ = a.@ / b.@>}, meta)
        end
        function meta.__eq(a, b)
            for _, same in ipairs{<a.@ == b.@>} do if not same then return false end end
            return true
        end
        return function(<@>) return setmetatable({<@ = @ or 0>}, meta) end
    ]]
    local meta = {__name = name}
    meta.__tostring = function(a)
        local parts = {}
        for i, axis in ipairs(axes) do parts[i] = tostring(a[axis]) end
        return name .. "(" .. table.concat(parts, ", ") .. ")"
    end
    _G[name] = load(code:gsub("<(.-)>", each), name)(meta, setmetatable, type)
    return meta
end
return vector("Vec2", "x", "y"), vector("Vec3", "x", "y", "z"), vector("Color", "r", "g", "b", "a")
)lua";

const char* const kAxes[3][4] = {{"x", "y"}, {"x", "y", "z"}, {"r", "g", "b", "a"}};
const Type* const kVectors[3] = {&kTypeOf<Vec2>, &kTypeOf<Vec3>, &kTypeOf<Color>};

// A constant of an enumeration that keeps its type.
struct EnumBox : Box {
    static constexpr char kMark = 0;
    const Type* m_Type;
    int64_t m_Value;
};

const char* NameOf(const EnumBox& box) {
    for (const EnumName& name : box.m_Type->m_Names())
        if (name.m_Value == box.m_Value) return name.m_Name;
    return "?";
}

int EnumToText(lua_State* L) {
    const auto* box = ToBox<EnumBox>(L, 1);
    lua_pushstring(L, box ? NameOf(*box) : "?");
    return 1;
}

int EnumToNumber(lua_State* L) {  // camp.Number
    if (const auto* box = ToBox<EnumBox>(L, 1)) lua_pushinteger(L, box->m_Value);
    else lua_pushnil(L);
    return 1;
}

void PushVector(lua_State* L, const Value& value) {
    const float* numbers = value.ToFloats(*value.GetType());
    int kind = 0;
    while (kVectors[kind] != value.GetType()) ++kind;
    lua_createtable(L, 0, 4);
    for (int i = 0; i < kind + 2; ++i) {
        lua_pushnumber(L, numbers[i]);
        lua_setfield(L, -2, kAxes[kind][i]);
    }
    lua_rawgeti(L, LUA_REGISTRYINDEX, Lua::State::Of(L).m_Vectors[kind]);
    lua_setmetatable(L, -2);
}

// The vector kind of a table, or -1.
int VectorKind(lua_State* L, int index) {
    if (!lua_istable(L, index) || !lua_getmetatable(L, index)) return -1;
    const void* metatable = lua_topointer(L, -1);
    lua_pop(L, 1);
    for (int kind = 0; kind < 3; ++kind) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, Lua::State::Of(L).m_Vectors[kind]);
        const bool same = lua_topointer(L, -1) == metatable;
        lua_pop(L, 1);
        if (same) return kind;
    }
    return -1;
}

Value ReadVector(lua_State* L, int index, int kind) {
    float numbers[4] = {};
    for (int i = 0; i < kind + 2; ++i) {
        lua_pushstring(L, kAxes[kind][i]);
        lua_rawget(L, index);
        numbers[i] = static_cast<float>(lua_tonumber(L, -1));
        lua_pop(L, 1);
    }
    if (kind == 0) return Vec2{numbers[0], numbers[1]};
    if (kind == 1) return Vec3{numbers[0], numbers[1], numbers[2]};
    return Color{numbers[0], numbers[1], numbers[2], numbers[3]};
}

// A function or table that C++ may keep; the same one gives an equal reference while it is held.
Value ReadScript(lua_State* L, int index) {
    Lua::State& state = Lua::State::Of(L);
    const void* address = lua_topointer(L, index);
    if (const auto held = state.m_Held.find(address); held != state.m_Held.end())
        return ScriptRef(held->second);
    lua_pushvalue(L, index);
    const int reference = luaL_ref(L, LUA_REGISTRYINDEX);
    const ScriptRef fresh = new LuaValue(state, address, reference);
    state.m_Held[address] = static_cast<LuaValue*>(fresh.Get());
    return fresh;
}

void PushScript(lua_State* L, const Value& value) {  // nil when it belongs to a state that is closed
    const auto* script = dynamic_cast<const LuaValue*>(value.ToObject());
    if (!script || !script->Push(L)) lua_pushnil(L);
}

// Where any value will do, numbers travel as double, as long as that is exact.
Value ReadNumber(lua_State* L, int index, const Type* wanted) {
    constexpr int64_t kExact = int64_t{1} << 53;
    if (!lua_isinteger(L, index)) return Value::Borrow(double{lua_tonumber(L, index)});
    const int64_t number = lua_tointeger(L, index);
    if (wanted == &kTypeOf<Value> && number >= -kExact && number <= kExact)
        return Value::Borrow(static_cast<double>(number));
    return Value::Borrow(number);
}

}  // namespace

Deeper::Deeper(lua_State* L) : m_Depth(Lua::State::Of(L).m_Depth) {
    if (m_Depth >= 50) throw std::invalid_argument("this table lies too deep");
    luaL_checkstack(L, 10, nullptr);
    ++m_Depth;
}

void PushEnum(lua_State* L, const Type& type, int64_t value) {
    lua_rawgetp(L, LUA_REGISTRYINDEX, &type);  // its constants so far: each is one Lua value
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_rawsetp(L, LUA_REGISTRYINDEX, &type);
    }
    if (lua_rawgeti(L, -1, value) == LUA_TNIL) {
        lua_pop(L, 1);
        NewBox(L, EnumBox{{}, &type, value});
        if (luaL_newmetatable(L, "Enum")) {
            lua_pushcfunction(L, EnumToText);
            lua_setfield(L, -2, "__tostring");
            lua_pushcfunction(L, EnumToNumber);
            lua_setfield(L, -2, "__index");
        }
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -1);
        lua_rawseti(L, -3, value);
    }
    lua_remove(L, -2);
}

// Scripts' whole numbers travel as double, and come back as they were: "level " .. 1001.
static void PushNumber(lua_State* L, double number) {
    lua_Integer whole = 0;
    if (lua_numbertointeger(number, &whole) && static_cast<double>(whole) == number)
        lua_pushinteger(L, whole);
    else lua_pushnumber(L, number);
}

void Push(lua_State* L, const Value& value) {
    if (!value) return lua_pushnil(L);
    const Type& type = *value.GetType();
    switch (type.m_Kind) {
        case Kind::Bool: return lua_pushboolean(L, value.ToBool());
        case Kind::Enum:
            for (const Type* typed : Lua::State::Of(L).m_Enums)
                if (typed == &type) return PushEnum(L, type, value.ToInt());
            return lua_pushinteger(L, value.ToInt());
        case Kind::Signed:
        case Kind::Unsigned: return lua_pushinteger(L, value.ToInt());
        case Kind::Float: return lua_pushnumber(L, value.ToDouble());
        case Kind::Double: return PushNumber(L, value.ToDouble());
        case Kind::Text: return void(lua_pushlstring(L, value.ToText().data(), value.ToText().size()));
        case Kind::Vector: return PushVector(L, value);
        case Kind::Object:
            if (&type == &kTypeOf<ScriptValue*>) return PushScript(L, value);
            if (Live* object = value.ToObject()) return PushObject(L, object);
            return lua_pushnil(L);
        case Kind::List:
        case Kind::Map:
        case Kind::Record:
        case Kind::Schema: return PushView(L, value, !value.IsLasting());  // rows are everybody's
    }
}

void PushOwn(lua_State* L, Value value) {
    if (!value || !HasParts(*value.GetType())) return Push(L, value);
    if (value.IsShared() && !value.IsLasting()) value = Value::CopyOf(*value.GetType(), value.ToOwnData());
    PushView(L, value, false);
}

Value ReadAny(lua_State* L, int index, const Type* wanted) {
    const int type = lua_type(L, index);
    const bool isText = type == LUA_TNUMBER && wanted && wanted->m_Kind == Kind::Text;  // as Lua's own do
    if (type == LUA_TNUMBER && !isText) return ReadNumber(L, index, wanted);
    index = lua_absindex(L, index);
    switch (isText ? LUA_TSTRING : type) {
        case LUA_TNIL:
        case LUA_TNONE: return {};
        case LUA_TBOOLEAN: return Value::Borrow(lua_toboolean(L, index) != 0);
        case LUA_TSTRING: {
            size_t size = 0;
            const char* text = lua_tolstring(L, index, &size);
            return Value::Borrow(std::string_view(text, size));
        }
        case LUA_TUSERDATA: {
            Value value;
            if (ReadObject(L, index, value) || ReadView(L, index, wanted, value)) return value;
            if (const auto* box = ToBox<EnumBox>(L, index)) return Value::OfEnum(*box->m_Type, box->m_Value);
            break;
        }
        case LUA_TTABLE:
            if (wanted && HasParts(*wanted)) return ReadParts(L, index, *wanted);
            if (const int kind = VectorKind(L, index); kind >= 0) return ReadVector(L, index, kind);
            break;
        case LUA_TFUNCTION: break;
        default: throw std::invalid_argument(std::string("the game takes no ") + luaL_typename(L, index));
    }
    return ReadScript(L, index);
}

bool Suits(const Type& wanted, lua_State* L, int index, bool isGenerous) {
    if (&wanted == &kTypeOf<Value>) return true;
    switch (lua_type(L, index)) {
        case LUA_TNIL:  // there may be no object or row; some methods can do without a text or record
            return wanted.m_Kind == Kind::Object || (wanted.m_Kind == Kind::Schema && !wanted.m_Share) ||
                   (isGenerous && wanted.m_Kind >= Kind::Text);
        case LUA_TBOOLEAN: return wanted.m_Kind == Kind::Bool;
        case LUA_TSTRING: return wanted.m_Kind == Kind::Text;
        case LUA_TNUMBER: {
            if (wanted.m_Kind == Kind::Text) return isGenerous;
            const std::vector<const Type*>& typed = Lua::State::Of(L).m_Enums;
            return wanted.m_Kind <= Kind::Enum && wanted.m_Kind != Kind::Bool &&
                   std::find(typed.begin(), typed.end(), &wanted) == typed.end();
        }
        case LUA_TFUNCTION: return &wanted == &kTypeOf<ScriptRef>;
        case LUA_TTABLE:
            if (const int kind = VectorKind(L, index); kind >= 0) return &wanted == kVectors[kind];
            return &wanted == &kTypeOf<ScriptRef> || HasParts(wanted);
        default: break;
    }
    if (const ClassInfo* itsClass = ClassOfObject(L, index))
        return wanted.m_Kind == Kind::Object && wanted.m_Class && itsClass->Is(*wanted.m_Class);
    if (const auto* box = ToBox<EnumBox>(L, index)) return &wanted == box->m_Type;
    const Type* type = TypeOfView(L, index);
    return type && (type == &wanted || (type->m_Kind == Kind::Schema && wanted.m_Kind == Kind::Schema));
}

void OpenValues(lua_State* L) {
    Lua::State& state = Lua::State::Of(L);
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    state.m_Objects = luaL_ref(L, LUA_REGISTRYINDEX);

    LoadText(L, kVectorCode, "vectors");
    lua_call(L, 0, 3);
    for (int kind = 2; kind >= 0; --kind) state.m_Vectors[kind] = luaL_ref(L, LUA_REGISTRYINDEX);
}

}  // namespace game
