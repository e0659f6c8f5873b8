#include "base/records/Dump.h"

#include <algorithm>

#include "base/Text.h"
#include "base/records/FieldTable.h"

namespace game {

namespace {

constexpr std::string_view kSecrets[] = {"szPassword",  "szToken",       "token",
                                         "szLoginGuid", "extensionJson", "szSDKSign"};

class Dumper {
public:
    void Write(const Record& record);
    void WriteMembers(const Record& record);
    std::string m_Text;

private:
    void WriteMember(const RecordField& field, const Record& record);
    void WriteElements(const RecordField& field, const FieldElements& elements);
    void WriteValue(const RecordField& field, const void* value);
    void WriteEnumerator(const Enumeration& enumeration, int32_t value);

    std::string m_Indent;
};

void Dumper::Write(const Record& record) {
    m_Text += record.GetType().m_Name;
    m_Text += '\n';
    WriteMembers(record);
}

void Dumper::WriteMembers(const Record& record) {
    m_Indent += '\t';
    for (const RecordField& field : record.GetType().m_Fields) WriteMember(field, record);
    m_Indent.pop_back();
}

void Dumper::WriteMember(const RecordField& field, const Record& record) {
    m_Text.append(m_Indent).append(field.m_Name).append(" = ");
    if (std::ranges::find(kSecrets, field.m_Name) != std::end(kSecrets)) {
        m_Text += "***\n";
    } else if (!field.m_Container) {
        WriteValue(field, field.In(record));
    } else {
        WriteElements(field, field.m_Container->m_View(field.In(record)));
    }
}

void Dumper::WriteElements(const RecordField& field, const FieldElements& elements) {
    if (!field.m_Repeated && elements.m_Count > 0) return WriteValue(field, elements[0]);
    m_Text += '\n';
    m_Indent += '\t';
    for (size_t i = 0; i < elements.m_Count; ++i) {
        const size_t line = m_Text.size();
        m_Text.append(m_Indent).append("[").append(std::to_string(i)).append("] = ");
        const size_t value = m_Text.size();
        WriteValue(field, elements[i]);
        if (m_Text.compare(value, m_Text.npos, "0\n") == 0) m_Text.resize(line);
    }
    m_Indent.pop_back();
}

void Dumper::WriteValue(const RecordField& field, const void* value) {
    switch (field.m_Kind) {
        case FieldKind::Int32: m_Text += std::to_string(LoadAs<int32_t>(value)); break;
        case FieldKind::Int64: m_Text += std::to_string(LoadAs<int64_t>(value)); break;
        case FieldKind::UInt32: m_Text += std::to_string(LoadAs<uint32_t>(value)); break;
        case FieldKind::UInt64: m_Text += std::to_string(LoadAs<uint64_t>(value)); break;
        case FieldKind::Float: m_Text += NumberToText(LoadAs<float>(value)); break;
        case FieldKind::Double: m_Text += NumberToText(LoadAs<double>(value)); break;
        case FieldKind::Bool: m_Text += *static_cast<const bool*>(value) ? "true" : "false"; break;
        case FieldKind::Enum: WriteEnumerator(*field.m_Enumeration, LoadAs<int32_t>(value)); break;
        case FieldKind::LastingText: m_Text += *static_cast<const LastingText*>(value); break;
        case FieldKind::Text: m_Text += *static_cast<const std::string*>(value); break;
        case FieldKind::Bytes:
            m_Text += std::to_string(static_cast<const std::string*>(value)->size()) + " bytes";
            break;
        case FieldKind::Record: return Write(*static_cast<const Record*>(value));
    }
    m_Text += '\n';
}

void Dumper::WriteEnumerator(const Enumeration& enumeration, int32_t value) {
    const Enumeration::Entry* const entry = enumeration.Find(value);
    if (entry) m_Text += entry->m_Name;
    else m_Text += std::to_string(value);
}

}  // namespace

std::string DumpRecord(const Record& record) {
    Dumper dumper;
    dumper.Write(record);
    return std::move(dumper.m_Text);
}

std::string DumpMembers(const Record& record) {
    Dumper dumper;
    dumper.WriteMembers(record);
    return std::move(dumper.m_Text);
}

}  // namespace game
