#include "engine/model/Model.h"

#include "engine/model/GltfFile.h"
#include "engine/model/MeshReader.h"
#include "engine/model/MeshRenderer.h"
#include "engine/motion/Animation.h"
#include "engine/motion/ClipReader.h"

namespace game {

const ClassOf<Model, Asset> Model::s_Class{"Model"};

void Model::Decode(const std::string& bytes) { m_File = std::make_shared<GltfFile>(bytes); }

void Model::Read(const std::string&, Assets& assets) {
    const std::shared_ptr<const GltfFile> held = std::exchange(m_File, nullptr);
    const GltfFile& file = *held;
    const std::string folder = GetName().substr(0, GetName().rfind('/') + 1);
    MeshReader meshes(file);
    for (const GltfFile::Node& node : file.GetNodes()) {
        Node& made = m_Nodes.emplace_back(Node{
            node.m_Name, node.m_Parent, node.m_Position, node.m_Rotation, node.m_Scale, nullptr, {}, {}, {}});
        if (node.m_Index < 0) continue;
        const tinygltf::Node& source = file->nodes[static_cast<size_t>(node.m_Index)];
        const tinygltf::Value& holds = GltfFile::Extra(source.extras, "holds");
        if (holds.IsString()) made.m_Holds = folder + holds.Get<std::string>() + ".glb";
        if (source.mesh < 0) continue;
        made.m_Mesh = meshes.Read(source);
        for (const bool isWeapon : meshes.GetWeapons())
            made.m_Materials.push_back(
                assets.Load<Material>(isWeapon ? "Figures/Weapon.mat" : "Figures/Body.mat"));
        if (source.skin >= 0)
            for (const int joint : file->skins[static_cast<size_t>(source.skin)].joints)
                made.m_Bones.push_back(file.FindNode(joint));
    }
    if (file->animations.empty()) return;
    m_Clips = new ClipSet;
    ClipReader(file).Read(*m_Clips);
}

void Model::Build(Object& object, const std::function<Ptr<Object>(const std::string& file)>& load) const {
    std::vector<Object*> objects;
    for (const Node& node : m_Nodes) {
        Object& made =
            node.m_Parent < 0 ? object : objects[static_cast<size_t>(node.m_Parent)]->AddChild(node.m_Name);
        objects.push_back(&made);
        if (node.m_Parent >= 0) made.SetLocalPose(node.m_Position, node.m_Rotation, node.m_Scale);
    }
    for (size_t i = 0; i < m_Nodes.size(); ++i) {
        const Node& node = m_Nodes[i];
        if (!node.m_Holds.empty())
            if (const Ptr<Object> held = load(node.m_Holds)) held->Copy(*objects[i]);
        if (!node.m_Mesh) continue;
        MeshRenderer& renderer =
            node.m_Bones.empty() ? objects[i]->Add<MeshRenderer>() : objects[i]->Add<SkinnedRenderer>();
        renderer.SetMesh(node.m_Mesh);
        renderer.SetMaterials(node.m_Materials);
        if (node.m_Bones.empty()) continue;
        std::vector<Ref<Object>> bones;
        for (const int bone : node.m_Bones) bones.push_back(objects[static_cast<size_t>(bone)]);
        static_cast<SkinnedRenderer&>(renderer).SetBoneObjects(bones);
    }
    if (m_Clips) object.Add<Animation>().SetClipSet(m_Clips.Get());
}

}  // namespace game
