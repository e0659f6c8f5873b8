#pragma once

#include "engine/picture/Renderer.h"

namespace game {

// Draws what stands still below an object as one mesh, in place of its parts:
//     StaticBatch::Combine(object);
//     StaticBatch::Separate(object);
// It hangs below the object, so it moves, hides and ends with it. The parts stay as they are: who hides,
// moves or repaints one of them sees that, at the price of a new mesh.
class StaticBatch final : public Renderer {
public:
    static const ClassOf<StaticBatch, Renderer> s_Class;

    static void Combine(Object& object);
    static void Separate(Object& object);

    Ptr<const Mesh> GetMesh() const override { return m_Mesh.Get(); }

private:
    struct Part {  // as it was when the mesh was made
        Ref<Renderer> m_Renderer;
        bool m_IsIn = false;
        Matrix m_Place{};
        Handle m_Mesh{};
        std::vector<Shared<Material>> m_Materials{};
    };

    void OnLateUpdate() override;
    bool Update(Part& part);
    void Build();
    Shared<Mesh> Join(bool isFar) const;

    std::vector<Part> m_Parts;
    Shared<Mesh> m_Mesh;
};

}  // namespace game
