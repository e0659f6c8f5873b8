#pragma once

#include "engine/picture/Renderer.h"

namespace game {

// Shows a mesh that moves as one with its object.
class MeshRenderer : public Renderer {
public:
    static const ClassOf<MeshRenderer, Renderer> s_Class;

    Ptr<const Mesh> GetMesh() const override { return m_Mesh.Get(); }
    void SetMesh(const Shared<Mesh>& mesh) { m_Mesh = mesh; }

protected:
    template <class T, class Parent>
    friend struct ClassOf;

    Shared<Mesh> m_Mesh;
};

// Shows a mesh whose parts follow bones, ordinary objects that may stand anywhere: the first one leads the
// mesh's first bone, and so on.
class SkinnedRenderer final : public MeshRenderer {
public:
    static const ClassOf<SkinnedRenderer, MeshRenderer> s_Class;

    const std::vector<Ref<Object>>& GetBoneObjects() const { return m_Bones; }
    void SetBoneObjects(const std::vector<Ref<Object>>& bones) { m_Bones = bones; }
    void GetBones(std::vector<Matrix>& bones) const override;

private:
    template <class T, class Parent>
    friend struct ClassOf;

    std::vector<Ref<Object>> m_Bones;
    bool m_UpdatesOffScreen = true;  // clips always do; scripts may set it as they like
};

}  // namespace game
