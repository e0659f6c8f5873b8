#include "engine/model/MeshReader.h"

#include <algorithm>

namespace game {
namespace {

// How the material throws light back: as the figure tool has written it, else as well as the standard tells.
Mesh::Surface SurfaceOf(const tinygltf::Material& material) {
    const tinygltf::Value& kind = GltfFile::Extra(material.extras, "kind");
    const std::string name = kind.IsString() ? kind.Get<std::string>() : "";
    constexpr const char* kNames[] = {"cloth", "skin", "metal", "glow", "hair"};
    for (uint8_t i = 0; i < std::size(kNames); ++i)
        if (name == kNames[i]) return static_cast<Mesh::Surface>(i);
    const std::vector<double>& light = material.emissiveFactor;
    if (std::any_of(light.begin(), light.end(), [](double part) { return part > 0.1; })) return Mesh::Glow;
    return material.pbrMetallicRoughness.metallicFactor > 0.5 ? Mesh::Metal : Mesh::Cloth;
}

// Bytes that make 255 together; the strongest takes what rounding leaves.
void SetWeights(const float* weights, Mesh::Vertex& vertex) {
    const float sum = weights[0] + weights[1] + weights[2] + weights[3];
    if (!(sum > 0)) return;
    int rest = 255;
    for (int k = 0; k < 4; ++k) rest -= vertex.m_Weights[k] = ToByte(weights[k] / sum);
    uint8_t& strongest = *std::max_element(vertex.m_Weights, vertex.m_Weights + 4);
    strongest = static_cast<uint8_t>(strongest + rest);
}

}  // namespace

Shared<Mesh> MeshReader::Read(const tinygltf::Node& node) {
    m_Weapons.clear();
    const Shared<Mesh> mesh = ReadMesh(node);
    const auto detail = node.extensions.find("MSFT_lod");
    if (detail == node.extensions.end()) return mesh;
    const tinygltf::Value& coarser = GltfFile::Extra(detail->second, "ids");
    if (coarser.ArrayLen() > 0)
        mesh->m_Far = ReadMesh(GltfFile::At(m_File->nodes, coarser.Get(0).GetNumberAsInt(), "node"));
    return mesh;
}

Shared<Mesh> MeshReader::ReadMesh(const tinygltf::Node& node) {
    const Shared<Mesh> mesh = new Mesh;
    if (node.skin >= 0) ReadBones(GltfFile::At(m_File->skins, node.skin, "skin"), *mesh);
    const tinygltf::Mesh& source = GltfFile::At(m_File->meshes, node.mesh, "mesh");
    std::vector<uint32_t> parts[2];  // the body's and the weapons'
    for (const tinygltf::Primitive& primitive : source.primitives) {
        const bool isWeapon = MaterialOf(primitive).name.find("Weapon") != std::string::npos;
        ReadPrimitive(primitive, *mesh, parts[isWeapon]);
    }
    if (m_Weapons.empty())
        for (const bool isWeapon : {false, true})
            if (!parts[isWeapon].empty()) m_Weapons.push_back(isWeapon);
    for (const bool isWeapon : m_Weapons) {
        const std::vector<uint32_t>& part = parts[isWeapon];
        mesh->m_Parts.push_back(
            {static_cast<uint32_t>(mesh->m_Indices.size()), static_cast<uint32_t>(part.size())});
        mesh->m_Indices.insert(mesh->m_Indices.end(), part.begin(), part.end());
    }
    mesh->Measure();
    return mesh;
}

const tinygltf::Material& MeshReader::MaterialOf(const tinygltf::Primitive& primitive) const {
    static const tinygltf::Material standard = [] {
        tinygltf::Material plain;
        plain.pbrMetallicRoughness.metallicFactor = 0;
        return plain;
    }();
    return primitive.material < 0 ? standard
                                  : GltfFile::At(m_File->materials, primitive.material, "material");
}

void MeshReader::ReadBones(const tinygltf::Skin& skin, Mesh& mesh) const {
    if (skin.joints.size() > 255) throw std::runtime_error("a skin has more than 255 bones");
    const std::vector<float> matrices = m_File.ReadFloats(skin.inverseBindMatrices, 16);
    if (matrices.size() < skin.joints.size() * 16) throw std::runtime_error("a skin lacks matrices");
    for (size_t i = 0; i < skin.joints.size(); ++i) {
        const int node = m_File.FindNode(skin.joints[i]);
        if (node < 0) throw std::runtime_error("a bone is not in the scene");
        const float* m = &matrices[i * 16];
        // Mirrored on both sides: what is told about x, and where x comes from.
        mesh.m_Bones.push_back(
            {m_File.GetNodes()[static_cast<size_t>(node)].m_Name,
             {{m[0], -m[1], -m[2]}, {-m[4], m[5], m[6]}, {-m[8], m[9], m[10]}, {-m[12], m[13], m[14]}}});
    }
}

void MeshReader::ReadPrimitive(const tinygltf::Primitive& primitive, Mesh& mesh,
                               std::vector<uint32_t>& indexes) const {
    if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1)
        throw std::runtime_error("a mesh is not made of triangles");
    const auto read = [&](const char* name, size_t width) {
        const auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? std::vector<float>()
                                                   : m_File.ReadFloats(found->second, width);
    };
    const auto colors = primitive.attributes.find("COLOR_0");
    const bool hasAlpha =
        colors != primitive.attributes.end() &&
        GltfFile::At(m_File->accessors, colors->second, "accessor").type == TINYGLTF_TYPE_VEC4;
    const size_t colorWidth = hasAlpha ? 4 : 3;
    const std::vector<float> positions = read("POSITION", 3), normals = read("NORMAL", 3),
                             uvs = read("TEXCOORD_0", 2), color = read("COLOR_0", colorWidth),
                             light = read("_LIGHT", 2), bones = read("JOINTS_0", 4),
                             weights = read("WEIGHTS_0", 4);
    const size_t count = positions.size() / 3, first = mesh.m_Vertices.size();
    if (normals.size() != positions.size()) throw std::runtime_error("a mesh has no normals");
    for (const auto& [numbers, width] :
         {std::pair(&uvs, size_t{2}), {&color, colorWidth}, {&light, 2}, {&bones, 4}, {&weights, 4}})
        if (!numbers->empty() && numbers->size() != count * width)
            throw std::runtime_error("a mesh has points without all they need");
    if (!mesh.m_Bones.empty() && (bones.empty() || weights.empty()))
        throw std::runtime_error("a mesh with a skin does not say which bones it follows");

    const tinygltf::Material& material = MaterialOf(primitive);
    const std::vector<double>& tint = material.pbrMetallicRoughness.baseColorFactor;
    const tinygltf::Value& outline = GltfFile::Extra(material.extras, "outline");
    Mesh::Vertex vertex;
    vertex.m_Look[0] = SurfaceOf(material);
    vertex.m_Look[1] = static_cast<uint8_t>(
        Clamp(outline.IsNumber() ? static_cast<float>(outline.GetNumberAsDouble()) * 100 : 100, 0, 255));
    for (size_t i = 0; i < count; ++i) {
        vertex.m_Position = ToGame(Vec3{positions[i * 3], positions[i * 3 + 1], positions[i * 3 + 2]});
        vertex.m_Normal = Normalized(ToGame(Vec3{normals[i * 3], normals[i * 3 + 1], normals[i * 3 + 2]}));
        if (!uvs.empty()) vertex.m_Uv = {uvs[i * 2], uvs[i * 2 + 1]};
        for (size_t k = 0; k < 3; ++k) {  // files tell the amount of light, the game what a screen shows
            const float amount = (color.empty() ? 1 : color[i * colorWidth + k]) *
                                 (tint.size() == 4 ? static_cast<float>(tint[k]) : 1);
            vertex.m_Color[k] = ToByte(std::sqrt(std::max(amount, 0.0f)));
        }
        if (!light.empty()) {
            vertex.m_Color[3] = ToByte(light[i * 2]);
            vertex.m_Look[2] = ToByte(light[i * 2 + 1]);
        }
        if (!mesh.m_Bones.empty()) {
            for (size_t k = 0; k < 4; ++k) {
                if (!(bones[i * 4 + k] < static_cast<float>(mesh.m_Bones.size())))
                    throw std::runtime_error("a mesh follows a bone that is not there");
                vertex.m_Bones[k] = static_cast<uint8_t>(bones[i * 4 + k]);
            }
            SetWeights(&weights[i * 4], vertex);
        }
        mesh.m_Vertices.push_back(vertex);
    }

    std::vector<uint32_t> corners(count);
    for (size_t i = 0; i < count; ++i) corners[i] = static_cast<uint32_t>(i);
    if (primitive.indices >= 0) corners = m_File.ReadIndexes(primitive.indices, count);
    for (size_t i = 0; i + 2 < corners.size(); i += 3)  // the mirror has turned them round
        for (const size_t corner : {i, i + 2, i + 1})
            indexes.push_back(static_cast<uint32_t>(first) + corners[corner]);
}

}  // namespace game
