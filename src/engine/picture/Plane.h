#pragma once

#include "engine/picture/Renderer.h"

namespace game {

// A flat rectangle that lies on the ground around its object, for floors and water. Its texture repeats.
class Plane final : public Renderer {
public:
    static const ClassOf<Plane, Renderer> s_Class;

    Vec2 GetSize() const { return m_Size; }  // to the right, and into the screen
    void SetSize(Vec2 size);
    float GetTile() const { return m_Tile; }  // length of one repetition; 0 = the texture covers it once
    void SetTile(float length);

    Ptr<const Mesh> GetMesh() const override;

private:
    Vec2 m_Size{10, 10};
    float m_Tile = 8;
    mutable Shared<Mesh> m_Mesh;  // made when first seen
};

}  // namespace game
