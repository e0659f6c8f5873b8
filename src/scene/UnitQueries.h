#pragma once

#include <vector>

#include "combat/Attack.h"

namespace game {

class Object;
class SceneUnit_Crush;

// Which things that break lie in an area. Lengths in metres, angles in degrees.
//     for (const Ref<SceneUnit_Crush>& crate : UnitQuery{owner, &stage}.InRect(2, 5)) crate->BeAttack(owner);
struct UnitQuery {
    using Units = std::vector<Ref<SceneUnit_Crush>>;

    const Character& m_Owner;
    const SkillStageRow* m_Stage = nullptr;  // some kinds of damage break nothing
    Vec3 m_Offset{};                         // mirrored for who looks left
    float m_High = 4, m_OffsetAngle = 0;

    Units InSector(const Object& from, float radius, float angle) const;
    // Ahead of the owner, or of something else that strikes for him.
    Units InRect(float width, float length, const Object* from = nullptr) const;
    Units InCircle(Vec3 center, float radius) const;

private:
    template <class F>
    Units Collect(const F& isInside) const;
    bool Breaks() const;
};

}  // namespace game
