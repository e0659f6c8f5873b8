#pragma once

#include "engine/physics/Collider.h"

namespace game {

// The upright capsule of a character. It stands on its object's position and blocks no other character.
class CharacterController final : public Collider {
public:
    static const ClassOf<CharacterController, Collider> s_Class;

    // Moves the object and slides along what is in the way; steps and slopes of settings:: are climbed. While
    // the controller is disabled nothing is in the way. Writing the object's position teleports instead.
    void Move(Vec3 way);
    bool IsGrounded() const { return m_Grounded; }  // the last move ended on ground

    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    float GetHeight() const { return m_Height; }
    void SetHeight(float height);

    // Lets this character alone through a solid collider, until it is set again.
    void SetIgnored(Collider& other, bool ignored);
    bool IsIgnored(const Collider& other) const;

private:
    friend class Physics;

    Bounds Place(const Matrix& matrix) override;
    bool Hit(const Ray& ray, float& distance, Vec3& normal) const override;
    bool Touches(const Collider& other) const override { return other.Touches(m_Capsule); }
    bool Touches(const Capsule& capsule) const override { return Overlap(capsule, m_Capsule); }
    bool Touches(const Block& block) const override { return Overlap(m_Capsule, block); }
    bool Touches(const Triangle& triangle) const override { return Overlap(m_Capsule, triangle); }

    float m_Radius = 0.4f, m_Height = 1.8f;
    bool m_Grounded = false;
    Capsule m_Capsule;
    std::vector<Ref<Collider>> m_Ignored;
};

}  // namespace game
