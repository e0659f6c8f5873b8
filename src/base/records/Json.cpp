#include "base/records/Json.h"

#include <nlohmann/json.hpp>

#include "base/Text.h"
#include "base/records/FieldTable.h"

namespace game {

namespace {

using Json = nlohmann::ordered_json;

// The double whose shortest text is that of the float: 0.1, not 0.10000000149011612.
double Widen(float number) { return TextToNumber(NumberToText(number)).value_or(number); }

Json ToJson(const Record& record);

Json ToJson(const RecordField& field, const void* value) {
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::Enum: return LoadAs<int32_t>(value);
        case FieldKind::Int64: return LoadAs<int64_t>(value);
        case FieldKind::UInt32: return LoadAs<uint32_t>(value);
        case FieldKind::UInt64: return LoadAs<uint64_t>(value);
        case FieldKind::Float: return Widen(LoadAs<float>(value));
        case FieldKind::Double: return LoadAs<double>(value);
        case FieldKind::Bool: return LoadAs<bool>(value);
        case FieldKind::LastingText: return std::string(*static_cast<const LastingText*>(value));
        case FieldKind::Text: return *static_cast<const std::string*>(value);
        case FieldKind::Bytes: {
            Json bytes = Json::array();
            for (const char byte : *static_cast<const std::string*>(value)) bytes.push_back(uint8_t(byte));
            return bytes;
        }
        case FieldKind::Record: return ToJson(*static_cast<const Record*>(value));
    }
    return {};
}

Json ToJson(const Record& record) {
    Json json = Json::object();
    for (const RecordField& field : record.GetType().m_Fields) {
        Json& member = json[std::string(field.m_Name)];
        if (!field.m_Container) {
            member = ToJson(field, field.In(record));
            continue;
        }
        const FieldElements elements = field.m_Container->m_View(field.In(record));
        if (field.m_Repeated) member = Json::array();
        else if (elements.m_Count > 0) member = ToJson(field, elements[0]);
        for (size_t i = 0; field.m_Repeated && i < elements.m_Count; ++i)
            member.push_back(ToJson(field, elements[i]));
    }
    return json;
}

bool FromJson(const Json& json, Record& record);

template <class T>
bool ReadWhole(const Json& json, void* to) {
    if (!json.is_number_integer()) return false;
    const bool fits = json.is_number_unsigned() ? std::in_range<T>(json.get<uint64_t>())
                                                : std::in_range<T>(json.get<int64_t>());
    const T number = json.get<T>();
    if (fits) StoreAs(to, number);
    return fits;
}

template <class T>
bool ReadReal(const Json& json, void* to) {
    if (json.is_number()) *static_cast<T*>(to) = json.get<T>();
    return json.is_number();
}

template <class T>
bool ReadText(const Json& json, void* to) {
    if (json.is_string()) *static_cast<T*>(to) = json.get_ref<const std::string&>();
    return json.is_string();
}

bool ReadBytes(const Json& json, std::string& bytes) {
    if (!json.is_array()) return false;
    for (const Json& item : json) {
        uint8_t byte = 0;
        if (!ReadWhole<uint8_t>(item, &byte)) return false;
        bytes += char(byte);
    }
    return true;
}

bool FromJson(const Json& json, const RecordField& field, void* to) {
    switch (field.m_Kind) {
        case FieldKind::Int32: return ReadWhole<int32_t>(json, to);
        case FieldKind::Enum:
            return ReadWhole<int32_t>(json, to) && field.m_Enumeration->Allows(LoadAs<int32_t>(to));
        case FieldKind::Int64: return ReadWhole<int64_t>(json, to);
        case FieldKind::UInt32: return ReadWhole<uint32_t>(json, to);
        case FieldKind::UInt64: return ReadWhole<uint64_t>(json, to);
        case FieldKind::Float: return ReadReal<float>(json, to);
        case FieldKind::Double: return ReadReal<double>(json, to);
        case FieldKind::Bool:
            if (json.is_boolean()) *static_cast<bool*>(to) = json.get<bool>();
            return json.is_boolean();
        case FieldKind::LastingText: return ReadText<LastingText>(json, to);
        case FieldKind::Text: return ReadText<std::string>(json, to);
        case FieldKind::Bytes: return ReadBytes(json, *static_cast<std::string*>(to));
        case FieldKind::Record: return FromJson(json, *static_cast<Record*>(to));
    }
    return false;
}

bool ReadList(const Json& json, const RecordField& field, void* member) {
    if (!json.is_array()) return false;
    for (size_t i = 0; i < json.size(); ++i) {
        char* const first = static_cast<char*>(field.m_Container->m_Resize(member, i + 1));
        if (!json[i].is_null() && !FromJson(json[i], field, first + i * field.m_Container->m_Stride))
            return false;
    }
    return true;
}

bool FromJson(const Json& json, Record& record) {
    if (!json.is_object()) return false;
    for (const auto& [name, value] : json.items()) {
        const RecordField* const field = record.GetType().FindName(name);
        if (!field || value.is_null()) continue;
        void* const member = field->In(record);
        const bool isRead = field->m_Repeated ? ReadList(value, *field, member)
                            : field->m_Container
                                ? FromJson(value, *field, field->m_Container->m_Resize(member, 1))
                                : FromJson(value, *field, member);
        if (!isRead) return false;
    }
    return true;
}

}  // namespace

std::string RecordToJson(const Record& record) {
    return ToJson(record).dump(-1, ' ', false, Json::error_handler_t::replace);
}

bool RecordFromJson(std::string_view json, Record& record) {
    const Json parsed = Json::parse(json, nullptr, false);
    if (!parsed.is_discarded() && FromJson(parsed, record)) return true;
    CopyRecord(*CreateRecord(record.GetType()), record);
    return false;
}

}  // namespace game
