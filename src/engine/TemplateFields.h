#pragma once

#include <yaml-cpp/yaml.h>

#include "engine/Template.h"

namespace game {

// Reads the fields of components: plain values, and what they name in the same file and in others.
class FieldReader {
public:
    FieldReader(World::Templates& templates, Object& from) : m_Templates(templates), m_From(from) {}

    Value Read(const YAML::Node& node, const Type& type);  // throws when it is no such value
    int GetLine() const { return m_Line; }                 // of what was read last

private:
    Value ReadObject(const YAML::Node& node, const Type& type);
    Ptr<Object> FindInside(std::string_view path) const;
    Value ReadList(const YAML::Node& node, const Type& type);
    Value ReadMap(const YAML::Node& node, const Type& type);
    Value ReadRecord(const YAML::Node& node, const Type& type);

    World::Templates& m_Templates;
    Object& m_From;
    int m_Line = 0;
    int m_Depth = 0;
};

// These throw when the node holds something else.
const std::string& ReadText(const YAML::Node& node);
bool ReadBool(const YAML::Node& node);
Vec3 ReadVec3(const YAML::Node& node);
int ReadLayer(const YAML::Node& node);  // by name or number

}  // namespace game
