#include "art/gltf/Glb.h"

#include <charconv>
#include <stdexcept>

namespace art {
namespace {

constexpr uint32_t Magic = 0x46546C67;      // "glTF"
constexpr uint32_t JsonChunk = 0x4E4F534A;  // "JSON"
constexpr uint32_t DataChunk = 0x004E4942;  // "BIN"

std::string Header(std::initializer_list<uint32_t> words) {
    return std::string(reinterpret_cast<const char*>(words.begin()), words.size() * 4);
}

uint32_t WordAt(std::string_view bytes, size_t at) {
    uint32_t word = 0;
    if (at + 4 > bytes.size()) throw std::runtime_error("not a whole .glb file");
    std::memcpy(&word, bytes.data() + at, 4);
    return word;
}

}  // namespace

Json Short(float value) {
    char text[32];
    const char* end = std::to_chars(text, text + sizeof text, value).ptr;
    double exact = 0;
    std::from_chars(text, end, exact);
    if (exact == double(int(exact))) return int(exact);
    return exact;
}

Json Short(std::span<const float> values) {
    Json list = Json::array();
    for (const float value : values) list.push_back(Short(value));
    return list;
}

Glb::Glb() {
    json["asset"] = {{"version", "2.0"}, {"generator", "figures"}};
    json["scene"] = 0;
}

Glb::Glb(std::string_view bytes) {
    const size_t jsonSize = WordAt(bytes, 12);
    if (WordAt(bytes, 0) != Magic || WordAt(bytes, 8) != bytes.size() || WordAt(bytes, 16) != JsonChunk ||
        WordAt(bytes, 24 + jsonSize) != DataChunk)
        throw std::runtime_error("not a whole .glb file");
    json = Json::parse(bytes.substr(20, jsonSize));
    m_Buffer = bytes.substr(28 + jsonSize, json["buffers"][0]["byteLength"]);
    json.erase("buffers");
}

std::string Glb::Bytes() const {
    Json whole = json;
    whole["buffers"][0]["byteLength"] = m_Buffer.size();
    std::string text = whole.dump();
    text.resize((text.size() + 3) / 4 * 4, ' ');
    std::string data = m_Buffer;
    data.resize((data.size() + 3) / 4 * 4, '\0');
    const uint32_t size = uint32_t(28 + text.size() + data.size());
    return Header({Magic, 2, size, uint32_t(text.size()), JsonChunk}) + text +
           Header({uint32_t(data.size()), DataChunk}) + data;
}

int Glb::Add(const char* list, Json entry) {
    json[list].push_back(std::move(entry));
    return int(json[list].size()) - 1;
}

int Glb::AddView(std::string_view bytes, int stride) {
    m_Buffer.resize((m_Buffer.size() + 3) / 4 * 4, '\0');
    Json view = {{"buffer", 0}, {"byteOffset", m_Buffer.size()}, {"byteLength", bytes.size()}};
    if (stride) view["byteStride"] = stride;
    m_Buffer += bytes;
    return Add("bufferViews", std::move(view));
}

int Glb::AddAccessor(int view, size_t offset, size_t count, Component component, const char* type,
                     bool normalized) {
    Json accessor = {
        {"bufferView", view}, {"componentType", int(component)}, {"count", count}, {"type", type}};
    if (offset) accessor["byteOffset"] = offset;
    if (normalized) accessor["normalized"] = true;
    return Add("accessors", std::move(accessor));
}

size_t Glb::Offset(int accessor, size_t index, size_t size) const {
    const Json& entry = json["accessors"].at(size_t(accessor));
    const Json& view = json["bufferViews"].at(size_t(entry["bufferView"]));
    const size_t stride = view.value("byteStride", size);
    const size_t offset = size_t(view["byteOffset"]) + entry.value("byteOffset", size_t(0)) + index * stride;
    if (offset + size > m_Buffer.size()) throw std::runtime_error("an accessor reaches beyond the buffer");
    return offset;
}

void Glb::DropAnimations() {
    if (!json.contains("animations")) return;
    size_t first = json["accessors"].size();
    for (const Json& animation : json["animations"])
        for (const Json& sampler : animation["samplers"])
            first = std::min({first, size_t(sampler["input"]), size_t(sampler["output"])});
    const size_t view = json["accessors"][first]["bufferView"];
    m_Buffer.resize(json["bufferViews"][view]["byteOffset"]);
    json["bufferViews"].erase(json["bufferViews"].begin() + long(view), json["bufferViews"].end());
    json["accessors"].erase(json["accessors"].begin() + long(first), json["accessors"].end());
    json.erase("animations");
}

}  // namespace art
