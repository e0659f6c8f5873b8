#include "core/Value.h"

#include <cmath>
#include <stdexcept>

#include "base/Log.h"
#include "base/records/FieldTable.h"
#include "core/Event.h"
#include "core/NoNumber.h"

namespace game {

std::string Type::Name() const {
    if (m_Kind == Kind::Text) return "text";
    if (this == &kTypeOf<ScriptValue*>) return "table or function";
    if (m_Class) return m_Class->m_Name;
    if (m_Schema) return std::string(m_Schema->m_Name);
    if (m_Kind == Kind::List) return "list of " + m_List->m_Item->Name();
    if (m_Kind == Kind::Map) return "map of " + m_Map->m_Item->Name();
    return PlainName(*m_Info);
}

void Value::ThrowIsNot(const Type& wanted) const {
    const bool isObject = m_Type && m_Type->m_Kind == Kind::Object;
    const ClassInfo* itsClass =
        isObject && m_Object.m_Handle.IsAlive() ? m_Object.m_Target->GetClass() : nullptr;
    throw std::invalid_argument("expected " + wanted.Name() + ", got " +
                                (itsClass ? itsClass->m_Name
                                 : m_Type ? m_Type->Name()
                                          : "nothing"));
}

// Its own type, or any when that is asked for.
void Value::CheckSchema(const Type& wanted) const {
    if (!m_Type || m_Type->m_Kind != Kind::Schema || wanted.m_Kind != Kind::Schema) ThrowIsNot(wanted);
    const RecordType& own = static_cast<const Record*>(m_Data.m_Start)->GetType();
    if (wanted.m_Schema && wanted.m_Schema != &own) ThrowIsNot(wanted);
}

const void* Value::FindSchema(const Type& wanted) const {
    if (!m_Type || m_Type->m_Kind != Kind::Schema) return nullptr;
    return &static_cast<const Record*>(m_Data.m_Start)->GetType() == wanted.m_Schema ? m_Data.m_Start
                                                                                     : nullptr;
}

Value Value::CopyOf(const Type& type, const void* data) {
    Value borrowed;
    borrowed.m_Type = &type;
    borrowed.m_Data = {data, 0};
    return Value(static_cast<const Value&>(borrowed));
}

Value Value::OfEnum(const Type& type, int64_t number) {
    Value value;
    value.m_Type = &type;
    value.m_Int = number;
    return value;
}

Value Value::BorrowRow(const Record& row, const Type& type) {
    static detail::Counter lasting{1, nullptr, nullptr};
    if (!row.GetType().m_Lasting) return CopyOf(type, &row);
    Value value;
    value.m_Type = &type;
    value.m_Data = {&row, 0};
    value.m_Owner = &lasting;
    ++lasting.m_Uses;
    return value;
}

int64_t Value::ToOtherInt() const {
    if (!m_Type) throw NoNumber(*this);
    if (!IsNumber()) ThrowIsNot(kTypeOf<int>);
    return m_Type->m_Kind == Kind::Float || m_Type->m_Kind == Kind::Double ? Truncate<int64_t>(m_Double)
                                                                           : m_Int;
}

double Value::ToOtherDouble() const {
    if (!m_Type) throw NoNumber(*this);
    if (!IsNumber()) ThrowIsNot(kTypeOf<double>);
    if (m_Type->m_Kind == Kind::Float || m_Type->m_Kind == Kind::Double) return m_Double;
    return m_Type->m_Kind == Kind::Unsigned ? static_cast<double>(static_cast<uint64_t>(m_Int))
                                            : static_cast<double>(m_Int);
}

std::string_view Value::ToText() const {
    if (!m_Type || m_Type->m_Kind != Kind::Text) ThrowIsNot(kTypeOf<std::string>);
    return {static_cast<const char*>(m_Data.m_Start), m_Data.m_Size};
}

Live* Value::ToObject() const {
    if (!m_Type) return nullptr;
    if (m_Type->m_Kind != Kind::Object) ThrowIsNot(kTypeOf<Live*>);
    return m_Object.m_Handle.IsAlive() ? m_Object.m_Target : nullptr;
}

const float* Value::ToFloats(const Type& wanted) const {
    if (m_Type != &wanted) ThrowIsNot(wanted);
    return m_Floats;
}

void Value::CopyFrom(const Value& other) {
    m_Type = other.m_Type;
    std::memcpy(m_Floats, other.m_Floats, sizeof m_Floats);
    m_Owner = other.m_Owner;
    if (m_Owner) ++m_Owner->m_Uses;
    else if (IsBorrowed()) Keep();
}

void Value::Keep() {
    if (m_Type->m_Kind == Kind::Text) {
        const std::string text(ToText());
        m_Owner = m_Type->m_Share(&text);
        m_Data.m_Start = static_cast<const std::string*>(m_Owner->m_Start)->data();
    } else {
        m_Owner = m_Type->m_Share(m_Data.m_Start);
        m_Data.m_Start = m_Owner->m_Start;
    }
}

namespace detail {

Counter* ShareSchema(const void* start) {
    struct Copy : Counter {
        OwnedRecord m_Record;
    };
    const Record& record = *static_cast<const Record*>(start);
    Copy* copy = new Copy{{1, nullptr, [](Counter* self) { delete static_cast<Copy*>(self); }},
                          CreateRecord(record.GetType())};
    CopyRecord(record, *copy->m_Record);
    copy->m_Start = copy->m_Record.get();
    return copy;
}

}  // namespace detail
}  // namespace game
