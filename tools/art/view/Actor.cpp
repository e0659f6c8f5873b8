#include "art/view/Actor.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

namespace art {
namespace {

template <typename T>
float Component(const unsigned char* at, bool normalized) {
    T value;
    std::memcpy(&value, at, sizeof(T));
    return normalized ? std::max(float(value) / float(std::numeric_limits<T>::max()), -1.f) : float(value);
}

float ReadComponent(const tinygltf::Accessor& accessor, const unsigned char* at) {
    switch (accessor.componentType) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT: return Component<float>(at, false);
        case TINYGLTF_COMPONENT_TYPE_SHORT: return Component<int16_t>(at, accessor.normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return Component<uint16_t>(at, accessor.normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return Component<uint8_t>(at, accessor.normalized);
        default: throw std::runtime_error("unexpected component type");
    }
}

float KindOf(const tinygltf::Material& material) {
    const std::vector<std::string> kinds = {"cloth", "skin", "metal", "glow", "hair"};
    const std::string kind = material.extras.Get("kind").Get<std::string>();
    return float(std::find(kinds.begin(), kinds.end(), kind) - kinds.begin());
}

}  // namespace

Actor::Actor(const std::filesystem::path& path, bool far) {
    tinygltf::TinyGLTF loader;
    std::string error, warning;
    if (!loader.LoadBinaryFromFile(&m_File, &error, &warning, path.string()) || !warning.empty())
        throw std::runtime_error(path.string() + ": " + error + warning);
    const std::string mesh = path.stem().string() + (far ? ".far" : ".near");
    for (size_t i = 0; i < m_File.nodes.size(); i++) {
        const tinygltf::Node& node = m_File.nodes[i];
        if (node.name == mesh) ReadMesh(node);
        if (node.extras.IsObject() && node.extras.Has("holds"))
            m_Attachments.push_back({int(i), node.extras.Get("holds").Get<std::string>()});
    }
}

std::vector<vec4> Actor::Read(int index) const {
    const tinygltf::Accessor& accessor = m_File.accessors.at(size_t(index));
    const tinygltf::BufferView& view = m_File.bufferViews.at(size_t(accessor.bufferView));
    const std::vector<unsigned char>& data = m_File.buffers.at(size_t(view.buffer)).data;
    const size_t stride = size_t(accessor.ByteStride(view));
    const size_t size = size_t(tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType)));
    const size_t width = size_t(tinygltf::GetNumComponentsInType(uint32_t(accessor.type)));
    std::vector<vec4> values;
    for (size_t i = 0; i < accessor.count; i++) {
        for (size_t k = 0; k < width; k++) {
            const size_t at = view.byteOffset + accessor.byteOffset + i * stride + k * size;
            if (at + size > data.size()) throw std::runtime_error("an accessor reaches beyond its buffer");
            if (k % 4 == 0) values.emplace_back(0);
            values.back()[int(k % 4)] = ReadComponent(accessor, data.data() + at);
        }
    }
    return values;
}

void Actor::ReadMesh(const tinygltf::Node& node) {
    for (const tinygltf::Primitive& primitive : m_File.meshes.at(size_t(node.mesh)).primitives) {
        const auto read = [&](const char* name) { return Read(primitive.attributes.at(name)); };
        const std::vector<vec4> places = read("POSITION"), normals = read("NORMAL"),
                                colours = read("COLOR_0"), light = read("_LIGHT");
        std::vector<vec4> joints(places.size(), vec4(0)), weights(places.size(), vec4(1, 0, 0, 0));
        if (node.skin >= 0) {
            joints = read("JOINTS_0");
            weights = read("WEIGHTS_0");
        }
        const tinygltf::Material& material = m_File.materials.at(size_t(primitive.material));
        const vec2 look(KindOf(material), float(material.extras.Get("outline").GetNumberAsDouble()));
        for (const vec4 corner : Read(primitive.indices)) {
            const size_t i = size_t(corner.x);
            m_Vertices.push_back({vec3(places.at(i)), vec3(normals[i]), vec3(colours[i]), vec2(light[i]),
                                  look, glm::u8vec4(joints[i]), weights[i]});
        }
    }
    if (node.skin < 0) {
        m_JointNodes = {FindNode("Root")};
        m_ToJoint = {mat4(1)};
        return;
    }
    const tinygltf::Skin& skin = m_File.skins.at(size_t(node.skin));
    m_JointNodes = skin.joints;
    const std::vector<vec4> columns = Read(skin.inverseBindMatrices);
    for (size_t i = 0; i < columns.size(); i += 4)
        m_ToJoint.emplace_back(columns[i], columns[i + 1], columns[i + 2], columns[i + 3]);
}

int Actor::FindClip(const std::string& name) const {
    const auto found = std::find_if(m_File.animations.begin(), m_File.animations.end(),
                                    [&](const tinygltf::Animation& a) { return a.name == name; });
    return found == m_File.animations.end() ? -1 : int(found - m_File.animations.begin());
}

int Actor::FindNode(const std::string& name) const {
    const auto found = std::find_if(m_File.nodes.begin(), m_File.nodes.end(),
                                    [&](const tinygltf::Node& n) { return n.name == name; });
    return found == m_File.nodes.end() ? -1 : int(found - m_File.nodes.begin());
}

float Actor::Length(int clip) const {
    double length = 0;
    for (const tinygltf::AnimationSampler& sampler : m_File.animations.at(size_t(clip)).samplers)
        length = std::max(length, m_File.accessors.at(size_t(sampler.input)).maxValues.at(0));
    return float(length);
}

std::vector<mat4> Actor::Pose(int clip, float time) const {
    struct Local {
        vec3 move{0};
        quat turn{1, 0, 0, 0};
        vec3 scale{1};
    };
    std::vector<Local> locals(m_File.nodes.size());
    for (size_t i = 0; i < locals.size(); i++) {
        const tinygltf::Node& node = m_File.nodes[i];
        for (int k = 0; k < 3; k++) {
            locals[i].move[k] = node.translation.empty() ? 0.f : float(node.translation[size_t(k)]);
            locals[i].scale[k] = node.scale.empty() ? 1.f : float(node.scale[size_t(k)]);
        }
        if (!node.rotation.empty()) {
            const std::vector<double>& r = node.rotation;
            locals[i].turn = quat(float(r[3]), float(r[0]), float(r[1]), float(r[2]));
        }
    }
    if (clip >= 0) {
        const tinygltf::Animation& animation = m_File.animations.at(size_t(clip));
        for (const tinygltf::AnimationChannel& channel : animation.channels) {
            const tinygltf::AnimationSampler& sampler = animation.samplers.at(size_t(channel.sampler));
            const std::vector<vec4> times = Read(sampler.input), values = Read(sampler.output);
            size_t next = 0;
            while (next < times.size() && times[next].x <= time) next++;
            const size_t to = std::min(next, times.size() - 1), from = next == 0 ? 0 : next - 1;
            const float span = times[to].x - times[from].x;
            const float share = span > 0 ? (time - times[from].x) / span : 0;
            const vec4 a = values.at(from), b = values.at(to);
            Local& local = locals.at(size_t(channel.target_node));
            if (channel.target_path == "rotation") {
                local.turn = Slerp(glm::normalize(quat(a.w, a.x, a.y, a.z)),
                                   glm::normalize(quat(b.w, b.x, b.y, b.z)), share);
            } else {
                (channel.target_path == "scale" ? local.scale : local.move) = vec3(glm::mix(a, b, share));
            }
        }
    }
    std::vector<mat4> nodes(locals.size(), mat4(1));
    const std::function<void(int, const mat4&)> place = [&](int index, const mat4& parent) {
        const Local& local = locals[size_t(index)];
        const mat3 scale(local.scale.x, 0, 0, 0, local.scale.y, 0, 0, 0, local.scale.z);
        nodes[size_t(index)] = parent * Placed(glm::mat3_cast(local.turn) * scale, local.move);
        for (const int child : m_File.nodes[size_t(index)].children) place(child, nodes[size_t(index)]);
    };
    for (const int top : m_File.scenes.at(0).nodes) place(top, mat4(1));
    return nodes;
}

std::vector<mat4> Actor::Joints(const std::vector<mat4>& nodes) const {
    std::vector<mat4> joints;
    for (size_t i = 0; i < m_JointNodes.size(); i++)
        joints.push_back(nodes[size_t(m_JointNodes[i])] * m_ToJoint[i]);
    return joints;
}

}  // namespace art
