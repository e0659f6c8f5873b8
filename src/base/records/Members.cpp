#include "base/records/Members.h"

#include <cmath>
#include <cstring>
#include <limits>

namespace game {

namespace {

MemberValue Read(const RecordField& field, void* value) {
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::Enum: return int64_t(LoadAs<int32_t>(value));
        case FieldKind::Int64: return LoadAs<int64_t>(value);
        case FieldKind::UInt32: return int64_t(LoadAs<uint32_t>(value));
        case FieldKind::UInt64: return LoadAs<uint64_t>(value);
        case FieldKind::Float: return double(LoadAs<float>(value));
        case FieldKind::Double: return LoadAs<double>(value);
        case FieldKind::Bool: return LoadAs<bool>(value);
        case FieldKind::LastingText: return std::string_view(*static_cast<LastingText*>(value));
        case FieldKind::Text:
        case FieldKind::Bytes: return std::string_view(*static_cast<std::string*>(value));
        case FieldKind::Record: return static_cast<Record*>(value);
    }
    return {};
}

template <class To, class From>
To Clamp(From number) {
    if constexpr (std::is_floating_point_v<To>) {
        return To(number);
    } else if constexpr (sizeof(To) == sizeof(int64_t) && std::is_integral_v<From>) {
        return To(number);  // the same bits: to scripts, a uint64_t is an int64_t
    } else if constexpr (std::is_floating_point_v<From>) {
        if (std::isnan(number)) return 0;
        // The greatest whole number may round up when it becomes a double, so the limit itself is outside.
        if (number >= From(std::numeric_limits<To>::max())) return std::numeric_limits<To>::max();
        if (number <= From(std::numeric_limits<To>::min())) return std::numeric_limits<To>::min();
        return To(number);
    } else {
        if (std::cmp_greater(number, std::numeric_limits<To>::max())) return std::numeric_limits<To>::max();
        if (std::cmp_less(number, std::numeric_limits<To>::min())) return std::numeric_limits<To>::min();
        return To(number);
    }
}

template <class T>
bool WriteNumber(void* to, const MemberValue& value) {
    T number;
    if (const auto* whole = std::get_if<int64_t>(&value)) number = Clamp<T>(*whole);
    else if (const auto* natural = std::get_if<uint64_t>(&value)) number = Clamp<T>(*natural);
    else if (const auto* real = std::get_if<double>(&value)) number = Clamp<T>(*real);
    else return false;
    StoreAs(to, number);
    return true;
}

template <class T>
bool WriteText(void* to, const MemberValue& value) {
    const auto* text = std::get_if<std::string_view>(&value);
    if (text) *static_cast<T*>(to) = T(*text);
    return text;
}

bool Write(const RecordField& field, void* to, const MemberValue& value) {
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::Enum: return WriteNumber<int32_t>(to, value);
        case FieldKind::Int64: return WriteNumber<int64_t>(to, value);
        case FieldKind::UInt32: return WriteNumber<uint32_t>(to, value);
        case FieldKind::UInt64: return WriteNumber<uint64_t>(to, value);
        case FieldKind::Float: return WriteNumber<float>(to, value);
        case FieldKind::Double: return WriteNumber<double>(to, value);
        case FieldKind::Bool:
            if (!std::holds_alternative<bool>(value)) return false;
            *static_cast<bool*>(to) = std::get<bool>(value);
            return true;
        case FieldKind::LastingText: return WriteText<LastingText>(to, value);
        case FieldKind::Text:
        case FieldKind::Bytes: return WriteText<std::string>(to, value);
        case FieldKind::Record: {
            const auto* source = std::get_if<Record*>(&value);
            if (!source || !*source || &(*source)->GetType() != field.m_Record) return false;
            CopyRecord(**source, *static_cast<Record*>(to));
            return true;
        }
    }
    return false;
}

// A value that is built aside first leaves the member alone when it does not fit, and may be part of it.
bool WriteFresh(Record& record, const RecordField& field, const MemberValue& value) {
    const OwnedRecord fresh = CreateRecord(record.GetType());
    if (std::holds_alternative<std::monostate>(value)) {
        CopyMember(field, *fresh, record);
        return true;
    }
    if (!field.m_Repeated) {
        void* const to =
            field.m_Container ? field.m_Container->m_Resize(field.In(*fresh), 1) : field.In(*fresh);
        if (!Write(field, to, value)) return false;
    } else {
        const auto* source = std::get_if<MemberList>(&value);
        if (!source) return false;
        MemberList list(*fresh, field);
        for (size_t i = 0; i < source->Size(); ++i) {
            if (!list.Append(source->Get(i))) return false;
        }
    }
    CopyMember(field, *fresh, record);
    return true;
}

}  // namespace

size_t MemberList::Size() const { return m_Field->m_Container->m_View(m_Field->In(*m_Record)).m_Count; }

void* MemberList::At(size_t index) const {
    void* const first = m_Field->m_Container->m_Resize(m_Field->In(*m_Record), Size());
    return static_cast<char*>(first) + index * m_Field->m_Container->m_Stride;
}

MemberValue MemberList::Get(size_t index) const {
    return index < Size() ? Read(*m_Field, At(index)) : MemberValue();
}

bool MemberList::Set(size_t index, const MemberValue& value) {
    return index < Size() && Write(*m_Field, At(index), value);
}

bool MemberList::Append(const MemberValue& value) {
    // The value may lie in this very list, whose elements move when it grows.
    const OwnedRecord aside = CreateRecord(m_Record->GetType());
    void* const copy = m_Field->m_Container->m_Resize(m_Field->In(*aside), 1);
    if (!Write(*m_Field, copy, value)) return false;
    const size_t size = Size();
    m_Field->m_Container->m_Resize(m_Field->In(*m_Record), size + 1);
    return Write(*m_Field, At(size), Read(*m_Field, copy));
}

void MemberList::Clear() { m_Field->m_Container->m_Resize(m_Field->In(*m_Record), 0); }

MemberValue GetMember(Record& record, const RecordField& field) {
    if (field.m_Repeated) return MemberList(record, field);
    if (!field.m_Container) return Read(field, field.In(record));
    const bool isPresent = field.m_Container->m_View(field.In(record)).m_Count > 0;
    return isPresent ? Read(field, field.m_Container->m_Resize(field.In(record), 1)) : MemberValue();
}

MemberValue GetMember(Record& record, std::string_view name) {
    const RecordField* const field = record.GetType().FindName(name);
    return field ? GetMember(record, *field) : MemberValue();
}

bool SetMember(Record& record, const RecordField& field, const MemberValue& value) {
    const bool isPlain = !field.m_Container && !std::holds_alternative<std::monostate>(value);
    return isPlain ? Write(field, field.In(record), value) : WriteFresh(record, field, value);
}

bool SetMember(Record& record, std::string_view name, const MemberValue& value) {
    const RecordField* const field = record.GetType().FindName(name);
    return field && SetMember(record, *field, value);
}

}  // namespace game
