#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_CrushData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_CrushData, SceneUnitData> s_Class;
    SceneUnit_CrushData(const SceneUnitRow& row, int32_t label);

    // The body that blows meet: an upright cylinder; HighPostion is its bottom's height over the unit.
    float Radius, High, HighPostion;
};

// Breaks after some blows: a crate, a barrel, a rotten wall.
class SceneUnit_Crush final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Crush, SceneUnit> s_Class;

    // One blow by a fighter or a projectile. Only active units are hit.
    void BeAttack(EntityLogic& attacker);
    bool CanActivation() const;  // it has taken as many as it bears

private:
    int m_BeAttackCount = 0;
};

}  // namespace game
