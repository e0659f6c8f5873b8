#pragma once

#include <cstring>
#include <map>
#include <nlohmann/json.hpp>
#include <span>
#include <string>
#include <vector>

#include "art/base/Maths.h"

namespace art {

using Json = nlohmann::ordered_json;

// The shortest decimal that reads back as the same float.
Json Short(float value);
Json Short(std::span<const float> values);
inline Json Short(vec3 v) { return Short(std::span(&v.x, 3)); }
inline Json Short(quat q) { return Short(std::span<const float>({q.x, q.y, q.z, q.w})); }

enum class Component { Int16 = 5122, Uint8 = 5121, Uint16 = 5123, Float = 5126 };

// A .glb in memory: its JSON and its single buffer.
class Glb {
public:
    Glb();
    explicit Glb(std::string_view bytes);  // only for files of these tools
    std::string Bytes() const;

    Json json;

    // Each returns the index of what it added.
    int Add(const char* list, Json entry);
    int AddView(std::string_view bytes, int stride = 0);
    int AddAccessor(int view, size_t offset, size_t count, Component component, const char* type,
                    bool normalized);

    // Element `index` of an accessor, as stored.
    template <typename T>
    T Read(int accessor, size_t index) const {
        T value;
        std::memcpy(&value, m_Buffer.data() + Offset(accessor, index, sizeof(T)), sizeof(T));
        return value;
    }
    size_t Count(int accessor) const { return json["accessors"][size_t(accessor)]["count"]; }

    // Forgets all animations with their data, which stands last.
    void DropAnimations();

private:
    size_t Offset(int accessor, size_t index, size_t size) const;

    std::string m_Buffer;
};

}  // namespace art
