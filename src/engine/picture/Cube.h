#pragma once

#include "engine/picture/Renderer.h"

namespace game {

// A cube of one unit, to mark places while developing: world.Spawn("Figures/Cube.template").
class Cube final : public Renderer {
public:
    static const ClassOf<Cube, Renderer> s_Class;
    Ptr<const Mesh> GetMesh() const override;

private:
    mutable Shared<Mesh> m_Mesh;  // made when first seen
};

}  // namespace game
