#include "base/records/Dump.h"

#include <algorithm>
#include <charconv>

#include "base/records/FieldTable.h"

namespace game {

namespace {

constexpr std::string_view kSecrets[] = {"szPassword", "szToken", "token", "szLoginGuid"};

class Dumper {
public:
    void Write(const Record& record);
    void WriteMembers(const Record& record);
    std::string text;

private:
    void WriteMember(const RecordField& field, const Record& record);
    void WriteElements(const RecordField& field, const FieldElements& elements);
    void WriteValue(const RecordField& field, const void* value);
    void WriteEnumerator(const Enumeration& enumeration, int32_t value);
    template <class T>
    void WriteNumber(const void* value);

    std::string m_Indent;
};

void Dumper::Write(const Record& record) {
    text += record.GetType().m_Name;
    text += '\n';
    WriteMembers(record);
}

void Dumper::WriteMembers(const Record& record) {
    m_Indent += '\t';
    for (const RecordField& field : record.GetType().m_Fields) WriteMember(field, record);
    m_Indent.pop_back();
}

void Dumper::WriteMember(const RecordField& field, const Record& record) {
    text.append(m_Indent).append(field.m_Name).append(" = ");
    if (std::ranges::find(kSecrets, field.m_Name) != std::end(kSecrets)) {
        text += "***\n";
    } else if (!field.m_Container) {
        WriteValue(field, field.In(record));
    } else {
        WriteElements(field, field.m_Container->m_View(field.In(record)));
    }
}

void Dumper::WriteElements(const RecordField& field, const FieldElements& elements) {
    if (!field.m_Repeated && elements.m_Count > 0) return WriteValue(field, elements[0]);
    text += '\n';
    m_Indent += '\t';
    for (size_t i = 0; i < elements.m_Count; ++i) {
        const size_t line = text.size();
        text.append(m_Indent).append("[").append(std::to_string(i)).append("] = ");
        const size_t value = text.size();
        WriteValue(field, elements[i]);
        if (text.compare(value, text.npos, "0\n") == 0) text.resize(line);
    }
    m_Indent.pop_back();
}

void Dumper::WriteValue(const RecordField& field, const void* value) {
    switch (field.m_Kind) {
        case FieldKind::Int32: WriteNumber<int32_t>(value); break;
        case FieldKind::Int64: WriteNumber<int64_t>(value); break;
        case FieldKind::UInt32: WriteNumber<uint32_t>(value); break;
        case FieldKind::UInt64: WriteNumber<uint64_t>(value); break;
        case FieldKind::Float: WriteNumber<float>(value); break;
        case FieldKind::Double: WriteNumber<double>(value); break;
        case FieldKind::Bool: text += *static_cast<const bool*>(value) ? "true" : "false"; break;
        case FieldKind::Enum: WriteEnumerator(*field.m_Enumeration, LoadAs<int32_t>(value)); break;
        case FieldKind::LastingText: text += *static_cast<const LastingText*>(value); break;
        case FieldKind::Text: text += *static_cast<const std::string*>(value); break;
        case FieldKind::Bytes:
            text += std::to_string(static_cast<const std::string*>(value)->size()) + " bytes";
            break;
        case FieldKind::Record: return Write(*static_cast<const Record*>(value));
    }
    text += '\n';
}

void Dumper::WriteEnumerator(const Enumeration& enumeration, int32_t value) {
    const Enumeration::Entry* const entry = enumeration.Find(value);
    if (entry) text += entry->m_Name;
    else text += std::to_string(value);
}

template <class T>
void Dumper::WriteNumber(const void* value) {
    char digits[32];
    const auto end = std::to_chars(digits, std::end(digits), *static_cast<const T*>(value)).ptr;
    text.append(digits, end);
}

}  // namespace

std::string DumpRecord(const Record& record) {
    Dumper dumper;
    dumper.Write(record);
    return std::move(dumper.text);
}

std::string DumpMembers(const Record& record) {
    Dumper dumper;
    dumper.WriteMembers(record);
    return std::move(dumper.text);
}

}  // namespace game
