#include "engine/model/GltfFile.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace game {
namespace {

// Pictures are assets of their own, and a file holds all its data itself.
bool SkipImage(tinygltf::Image*, int, std::string*, std::string*, int, int, const unsigned char*, int,
               void*) {
    return true;
}
const tinygltf::FsCallbacks kNoFiles{
    [](const std::string&, void*) { return false; }, [](const std::string& path, void*) { return path; },
    [](std::vector<unsigned char>*, std::string* error, const std::string& path, void*) {
        *error = "the file refers to " + path;
        return false;
    },
    [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) { return false; },
    nullptr};

template <class T>
float ReadNumber(const unsigned char* at, bool normalized) {
    T number;
    std::memcpy(&number, at, sizeof number);
    if (!normalized) return static_cast<float>(number);
    return std::max(static_cast<float>(number) / static_cast<float>(std::numeric_limits<T>::max()), -1.0f);
}

float ReadNumber(const unsigned char* at, int component, bool normalized) {
    switch (component) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT: return ReadNumber<float>(at, false);
        case TINYGLTF_COMPONENT_TYPE_BYTE: return ReadNumber<int8_t>(at, normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return ReadNumber<uint8_t>(at, normalized);
        case TINYGLTF_COMPONENT_TYPE_SHORT: return ReadNumber<int16_t>(at, normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return ReadNumber<uint16_t>(at, normalized);
        default: throw std::runtime_error("numbers of an unknown kind");
    }
}

Vec3 VectorOf(const std::vector<double>& numbers, float otherwise) {
    if (numbers.size() != 3) return {otherwise, otherwise, otherwise};
    return {static_cast<float>(numbers[0]), static_cast<float>(numbers[1]), static_cast<float>(numbers[2])};
}

Quat QuatOf(const std::vector<double>& numbers) {
    if (numbers.size() != 4) return {};
    const Quat q{static_cast<float>(numbers[0]), static_cast<float>(numbers[1]),
                 static_cast<float>(numbers[2]), static_cast<float>(numbers[3])};
    return q.Unit();
}

}  // namespace

GltfFile::GltfFile(const std::string& bytes) {
    tinygltf::TinyGLTF loader;
    loader.SetImageLoader(SkipImage, nullptr);
    loader.SetFsCallbacks(kNoFiles);
    std::string error, warning;
    const auto* start = reinterpret_cast<const unsigned char*>(bytes.data());
    if (!loader.LoadBinaryFromMemory(&m_File, &error, &warning, start, static_cast<unsigned>(bytes.size()))) {
        const size_t line = error.find('\n');
        throw std::runtime_error(error.empty() ? "no glTF file" : error.substr(0, line));
    }
    ListNodes();
}

void GltfFile::ListNodes() {
    m_Places.assign(m_File.nodes.size(), -1);
    const std::vector<int>& roots = At(m_File.scenes, std::max(m_File.defaultScene, 0), "scene").nodes;
    if (roots.size() == 1 && IsPlainRoot(roots[0])) return AddNode(roots[0], -1, 0);
    m_Nodes.push_back({-1, -1, {}, {}, {}, {}, {1, 1, 1}});
    for (const int root : roots) AddNode(root, 0, 1);
}

// Only such a node can be one with the object that the model becomes, which the game moves as it likes.
bool GltfFile::IsPlainRoot(int index) const {
    const tinygltf::Node& node = At(m_File.nodes, index, "node");
    for (const tinygltf::Animation& clip : m_File.animations)
        for (const tinygltf::AnimationChannel& channel : clip.channels)
            if (channel.target_node == index) return false;
    return node.mesh < 0 && node.translation.empty() && node.rotation.empty() && node.scale.empty() &&
           node.matrix.empty();
}

void GltfFile::AddNode(int index, int parent, int depth) {
    if (depth > 100) throw std::runtime_error("its nodes hang too deep");
    const tinygltf::Node& node = At(m_File.nodes, index, "node");
    int& place = m_Places[static_cast<size_t>(index)];
    if (place >= 0) throw std::runtime_error("node " + std::to_string(index) + " hangs in two places");
    place = static_cast<int>(m_Nodes.size());
    std::string name = node.name.empty() ? "Node" + std::to_string(index) : node.name;
    for (char& letter : name)
        if (letter == '/') letter = '_';
    std::string path = parent < 0    ? ""
                       : parent == 0 ? name
                                     : m_Nodes[static_cast<size_t>(parent)].m_Path + "/" + name;
    if (!node.matrix.empty())
        throw std::runtime_error(name + " has a matrix instead of place, turn and size");
    m_Nodes.push_back({index, parent, std::move(name), std::move(path), ToGame(VectorOf(node.translation, 0)),
                       ToGame(QuatOf(node.rotation)), VectorOf(node.scale, 1)});
    const int self = place;
    for (const int child : node.children) AddNode(child, self, depth + 1);
}

int GltfFile::FindNode(int index) const {
    return index < 0 || static_cast<size_t>(index) >= m_Places.size() ? -1
                                                                      : m_Places[static_cast<size_t>(index)];
}

GltfFile::Data GltfFile::Find(int index, size_t width) const {
    const tinygltf::Accessor& accessor = At(m_File.accessors, index, "accessor");
    if (accessor.sparse.isSparse || accessor.bufferView < 0) throw std::runtime_error("it has sparse data");
    const tinygltf::BufferView& view = At(m_File.bufferViews, accessor.bufferView, "view");
    const std::vector<unsigned char>& buffer = At(m_File.buffers, view.buffer, "buffer").data;
    const int stride = accessor.ByteStride(view);
    const size_t size =
        width *
        static_cast<size_t>(tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType)));
    const auto fits = [&] {
        if (stride <= 0 || view.byteOffset > buffer.size()) return false;
        const size_t room = std::min(view.byteLength, buffer.size() - view.byteOffset);
        if (accessor.count == 0) return true;
        return accessor.byteOffset <= room && size <= room - accessor.byteOffset &&
               accessor.count - 1 <= (room - accessor.byteOffset - size) / static_cast<size_t>(stride);
    };
    if (tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type)) != static_cast<int>(width))
        throw std::runtime_error("accessor " + std::to_string(index) + " has another shape");
    if (!fits())
        throw std::runtime_error("accessor " + std::to_string(index) + " points outside of the file");
    return {buffer.data() + view.byteOffset + accessor.byteOffset, static_cast<size_t>(stride),
            accessor.count, accessor.componentType, accessor.normalized};
}

std::vector<float> GltfFile::ReadFloats(int accessor, size_t width) const {
    const Data data = Find(accessor, width);
    const size_t size =
        static_cast<size_t>(tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(data.m_Component)));
    std::vector<float> numbers;
    numbers.reserve(data.m_Count * width);
    for (size_t i = 0; i < data.m_Count; ++i)
        for (size_t k = 0; k < width; ++k) {
            const float number =
                ReadNumber(data.m_Start + i * data.m_Stride + k * size, data.m_Component, data.m_Normalized);
            if (!std::isfinite(number)) throw std::runtime_error("it has numbers that are none");
            numbers.push_back(number);
        }
    return numbers;
}

std::vector<uint32_t> GltfFile::ReadIndexes(int accessor, size_t limit) const {
    const Data data = Find(accessor, 1);
    std::vector<uint32_t> indexes(data.m_Count);
    for (size_t i = 0; i < data.m_Count; ++i) {
        const unsigned char* at = data.m_Start + i * data.m_Stride;
        if (data.m_Component == TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT) std::memcpy(&indexes[i], at, 4);
        else indexes[i] = static_cast<uint32_t>(std::max(ReadNumber(at, data.m_Component, false), 0.0f));
        if (indexes[i] >= limit) throw std::runtime_error("a triangle has a corner that is not there");
    }
    return indexes;
}

const tinygltf::Value& GltfFile::Extra(const tinygltf::Value& extras, const std::string& name) {
    static const tinygltf::Value nothing;
    return extras.Has(name) ? extras.Get(name) : nothing;
}

}  // namespace game
