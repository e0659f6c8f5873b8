#pragma once

#include <functional>

#include "engine/motion/Clip.h"
#include "engine/picture/Mesh.h"

namespace game {

class GltfFile;
class Object;

// A figure or thing from a glTF file (".glb"). In a template it is a tree to start from:
//     - {name: Model, from: Figures/hero.glb}
// Its nodes become objects, its meshes renderers, and a player for its clips stands at the top.
class Model final : public Asset {
public:
    static const ClassOf<Model, Asset> s_Class;

    struct Node {
        std::string m_Name;
        int m_Parent;  // -1: the object that the whole model becomes
        Vec3 m_Position;
        Quat m_Rotation;
        Vec3 m_Scale;
        Shared<Mesh> m_Mesh;
        std::vector<Shared<Material>> m_Materials;
        std::vector<int> m_Bones;  // the nodes that lead the mesh's bones
        std::string m_Holds;       // the file of another model that hangs here: a weapon in a hand
    };

    const std::vector<Node>& GetNodes() const { return m_Nodes; }  // parents before what hangs below them
    Ptr<ClipSet> GetClips() const { return m_Clips.Get(); }

    // Builds the tree below an object. `load` gives the objects of models that are held, to copy from.
    void Build(Object& object, const std::function<Ptr<Object>(const std::string& file)>& load) const;

private:
    void Decode(const std::string& bytes) override;
    void Read(const std::string& bytes, Assets& assets) override;

    std::shared_ptr<const GltfFile> m_File;  // between the halves of reading it
    std::vector<Node> m_Nodes;
    Shared<ClipSet> m_Clips;
};

}  // namespace game
