#include "engine/TemplateFields.h"

#include <charconv>
#include <stdexcept>

#include "base/Text.h"
#include "engine/Layers.h"

namespace game {
namespace {

constexpr int kDeepest = 30;  // lists in lists; a file may refer to itself

[[noreturn]] void Refuse(const YAML::Node& node, const std::string& wanted) {
    throw std::invalid_argument("expected " + wanted +
                                (node.IsScalar() ? ", got '" + node.Scalar() + "'" : std::string()));
}

double ReadNumber(const YAML::Node& node) {
    const auto number = node.IsScalar() ? TextToNumber(node.Scalar()) : std::nullopt;
    if (!number) Refuse(node, "a number");
    return *number;
}

template <class T>
T ReadWhole(const YAML::Node& node) {
    T number = 0;
    const std::string& text = node.Scalar();
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, number);
    if (!node.IsScalar() || error != std::errc() || end != last) Refuse(node, "a whole number");
    return number;
}

template <class T>
Value ReadWhole(const YAML::Node& node, const Type& type) {
    const T number = ReadWhole<T>(node);
    const int spare = 64 - 8 * type.m_Size;
    if (static_cast<T>(static_cast<uint64_t>(number) << spare) >> spare != number)
        Refuse(node, "a smaller number");
    return number;
}

Value ReadUnsigned(const YAML::Node& node, const Type& type) {  // a list of layers is their mask
    if (!node.IsSequence()) return ReadWhole<uint64_t>(node, type);
    uint32_t mask = 0;
    for (const YAML::Node& layer : node) mask |= layers::Mask(ReadLayer(layer));
    return mask;
}

template <class T, size_t N>
T ReadVector(const YAML::Node& node) {
    if (!node.IsSequence() || node.size() != N) Refuse(node, std::to_string(N) + " numbers");
    float numbers[N];
    for (size_t i = 0; i < N; ++i) numbers[i] = static_cast<float>(ReadNumber(node[i]));
    T vector;
    std::memcpy(static_cast<void*>(&vector), numbers, sizeof vector);
    return vector;
}

Color ReadColor(const YAML::Node& node) {  // [r, g, b, a], or the text "#rrggbb" or "#rrggbbaa"
    if (!node.IsScalar()) return ReadVector<Color, 4>(node);
    const std::optional<Color> color = TextToColor(node.Scalar());
    if (!color) Refuse(node, "a colour such as \"#ffd257\"");
    return *color;
}

Value ReadVector(const YAML::Node& node, const Type& type) {
    if (type.m_Size == sizeof(Vec2)) return ReadVector<Vec2, 2>(node);
    if (type.m_Size == sizeof(Vec3)) return ReadVec3(node);
    return ReadColor(node);
}

Value ReadEnum(const YAML::Node& node, const Type& type) {
    if (!type.m_Names) return ReadWhole<int64_t>(node);
    for (const EnumName& name : type.m_Names())
        if (node.IsScalar() && node.Scalar() == name.m_Name) return name.m_Value;
    Refuse(node, "a " + type.Name());
}

}  // namespace

const std::string& ReadText(const YAML::Node& node) {
    if (!node.IsScalar() && !node.IsNull()) Refuse(node, "a text");
    return node.Scalar();
}

bool ReadBool(const YAML::Node& node) {
    if (!node.IsScalar() || (node.Scalar() != "true" && node.Scalar() != "false"))
        Refuse(node, "true or false");
    return node.Scalar() == "true";
}

Vec3 ReadVec3(const YAML::Node& node) { return ReadVector<Vec3, 3>(node); }

int ReadLayer(const YAML::Node& node) {
    int layer = layers::Find(ReadText(node));
    const std::string& text = node.Scalar();
    if (layer < 0) std::from_chars(text.data(), text.data() + text.size(), layer);
    if (layer < 0 || layer > 31) Refuse(node, "a layer");
    return layer;
}

Value FieldReader::Read(const YAML::Node& node, const Type& type) {
    struct Deeper {
        int& m_Depth;
        explicit Deeper(int& depth) : m_Depth(depth) { ++m_Depth; }
        ~Deeper() { --m_Depth; }
    } deeper(m_Depth);
    if (m_Depth > kDeepest) throw std::invalid_argument("this lies too deep");
    m_Line = node.Mark().line + 1;
    switch (type.m_Kind) {
        case Kind::Bool: return ReadBool(node);
        case Kind::Signed: return ReadWhole<int64_t>(node, type);
        case Kind::Unsigned: return ReadUnsigned(node, type);
        case Kind::Float:
        case Kind::Double: return ReadNumber(node);
        case Kind::Enum: return ReadEnum(node, type);
        case Kind::Vector: return ReadVector(node, type);
        case Kind::Text: return ReadText(node);
        case Kind::Object: return ReadObject(node, type);
        case Kind::List: return ReadList(node, type);
        case Kind::Map: return ReadMap(node, type);
        case Kind::Record: return ReadRecord(node, type);
        case Kind::Schema: break;
    }
    throw std::invalid_argument("templates cannot hold a " + type.Name());
}

Value FieldReader::ReadObject(const YAML::Node& node, const Type& type) {
    if (node.IsNull()) return {};
    const std::string& name = ReadText(node);
    if (!type.m_Class) throw std::invalid_argument("templates cannot name a " + type.Name());
    if (type.m_Class->Is(Asset::s_Class)) {
        const Shared<Asset> asset = m_Templates.m_Assets.Load(*type.m_Class, name);
        if (!asset) throw std::invalid_argument("there is no " + type.Name() + " '" + name + "'");
        return asset;
    }
    Ptr<Object> target = name.ends_with(".template") ? m_Templates.Load(name) : FindInside(name);
    if (!target) throw std::invalid_argument("there is no object '" + name + "' below");
    if (type.m_Class == &Object::s_Class) return target;
    Ptr<Component> component = target->Get(*type.m_Class);
    if (!component) throw std::invalid_argument("'" + name + "' has no " + type.Name());
    return component;
}

Ptr<Object> FieldReader::FindInside(std::string_view path) const {
    Ptr<Object> start = &m_From;
    for (; path.starts_with("../") && start; path.remove_prefix(3)) start = start->GetParent();
    if (path == ".." && start) return start->GetParent();
    return path == "." || !start ? start : start->FindChild(path);
}

Value FieldReader::ReadList(const YAML::Node& node, const Type& type) {
    if (!node.IsSequence()) Refuse(node, "a list");
    Value list = type.m_List->m_Make();
    for (const YAML::Node& item : node)
        type.m_List->m_Insert(list.ToOwnData(), SIZE_MAX, Read(item, *type.m_List->m_Item));
    return list;
}

Value FieldReader::ReadMap(const YAML::Node& node, const Type& type) {
    if (!node.IsMap()) Refuse(node, "entries such as {1: 5}");
    Value map = type.m_Map->m_Make();
    for (const auto& entry : node)
        type.m_Map->m_Set(map.ToOwnData(), Read(entry.first, *type.m_Map->m_Key),
                          Read(entry.second, *type.m_Map->m_Item));
    return map;
}

Value FieldReader::ReadRecord(const YAML::Node& node, const Type& type) {
    if (!type.m_Class || !type.m_Class->m_Make)
        throw std::invalid_argument("templates cannot hold a " + type.Name());
    if (!node.IsMap()) Refuse(node, "the members of a " + type.Name());
    Value record = type.m_Class->m_Make();
    for (const auto& entry : node) {
        const Member* member = type.m_Class->Find(entry.first.Scalar());
        if (!member || !member->IsWritable())
            throw std::invalid_argument(type.Name() + " has no member '" + entry.first.Scalar() + "'");
        member->Set(record.ToOwnData(), Read(entry.second, *member->m_Type));
    }
    return record;
}

}  // namespace game
