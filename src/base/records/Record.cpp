#include <cstring>

#include "base/records/FieldTable.h"

namespace game {

namespace {

template <class T>
bool SameValue(const void* a, const void* b) {
    return *static_cast<const T*>(a) == *static_cast<const T*>(b);
}

template <class T>
void CopyValue(const void* from, void* to) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

bool AreSame(FieldKind kind, const void* a, const void* b) {
    switch (kind) {
        case FieldKind::Int32:
        case FieldKind::UInt32:
        case FieldKind::Enum: return std::memcmp(a, b, sizeof(int32_t)) == 0;
        case FieldKind::Int64:
        case FieldKind::UInt64: return std::memcmp(a, b, sizeof(int64_t)) == 0;
        case FieldKind::Bool: return SameValue<bool>(a, b);
        case FieldKind::Float: return SameValue<float>(a, b);
        case FieldKind::Double: return SameValue<double>(a, b);
        case FieldKind::LastingText: return SameValue<LastingText>(a, b);
        case FieldKind::Text:
        case FieldKind::Bytes: return SameValue<std::string>(a, b);
        case FieldKind::Record: return SameValue<Record>(a, b);
    }
    return false;
}

void Copy(FieldKind kind, const void* from, void* to) {
    switch (kind) {
        case FieldKind::Int32:
        case FieldKind::UInt32:
        case FieldKind::Enum: std::memcpy(to, from, sizeof(int32_t)); break;
        case FieldKind::Int64:
        case FieldKind::UInt64: std::memcpy(to, from, sizeof(int64_t)); break;
        case FieldKind::Bool: CopyValue<bool>(from, to); break;
        case FieldKind::Float: CopyValue<float>(from, to); break;
        case FieldKind::Double: CopyValue<double>(from, to); break;
        case FieldKind::LastingText: CopyValue<LastingText>(from, to); break;
        case FieldKind::Text:
        case FieldKind::Bytes: CopyValue<std::string>(from, to); break;
        case FieldKind::Record:
            CopyRecord(*static_cast<const Record*>(from), *static_cast<Record*>(to));
            break;
    }
}

bool HasSameMember(const RecordField& field, const Record& a, const Record& b) {
    if (!field.m_Container) return AreSame(field.m_Kind, field.In(a), field.In(b));
    const FieldElements inA = field.m_Container->m_View(field.In(a));
    const FieldElements inB = field.m_Container->m_View(field.In(b));
    if (inA.m_Count != inB.m_Count) return false;
    for (size_t i = 0; i < inA.m_Count; ++i) {
        if (!AreSame(field.m_Kind, inA[i], inB[i])) return false;
    }
    return true;
}

}  // namespace

std::string& Record::Extension() {
    if (!m_Extension) m_Extension = std::make_unique<std::string>();
    return *m_Extension;
}

const std::string& Record::Extension() const {
    static const std::string none;
    return m_Extension ? *m_Extension : none;
}

Record& Record::operator=(const Record& other) {
    m_Type = other.m_Type;
    if (m_Extension || other.m_Extension) Extension() = other.Extension();
    return *this;
}

bool operator==(const Record& a, const Record& b) {
    if (&a.GetType() != &b.GetType() || a.Extension() != b.Extension()) return false;
    for (const RecordField& field : a.GetType().m_Fields) {
        if (!HasSameMember(field, a, b)) return false;
    }
    return true;
}

void CopyMember(const RecordField& field, const Record& from, Record& to) {
    if (!field.m_Container) return Copy(field.m_Kind, field.In(from), field.In(to));
    const FieldElements source = field.m_Container->m_View(field.In(from));
    auto* copy = static_cast<char*>(field.m_Container->m_Resize(field.In(to), source.m_Count));
    for (size_t i = 0; i < source.m_Count; ++i, copy += source.m_Stride) Copy(field.m_Kind, source[i], copy);
}

void CopyRecord(const Record& from, Record& to) {
    for (const RecordField& field : from.GetType().m_Fields) CopyMember(field, from, to);
    if (from.Extension() != std::as_const(to).Extension()) to.Extension() = from.Extension();
}

}  // namespace game
