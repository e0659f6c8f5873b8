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

// Breaks after some blows: a crate, a barrel, a rotten wall. Its clips are "Break_L" and "Break_R".
class SceneUnit_Crush final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Crush, SceneUnit> s_Class;

    const SceneUnit_CrushData& GetCrushData() const {
        return static_cast<const SceneUnit_CrushData&>(*m_SceneUnitData);
    }
    // One blow by a fighter or a projectile. Only active units are hit.
    void BeAttack(Entity& attacker);
    bool CanActivation() const;  // it has taken as many as it bears

private:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void Break(Entity& attacker);

    int m_BeAttackCount = 0;
    bool m_IsBroken = false;
};

class SceneUnit_DropAndDestoryData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_DropAndDestoryData, SceneUnitData> s_Class;
    SceneUnit_DropAndDestoryData(const SceneUnitRow& row, int32_t label);
};

// Falls to the ground and vanishes: a weapon that is used up.
class SceneUnit_DropAndDestory final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_DropAndDestory, SceneUnit> s_Class;

private:
    void OnShow(const Value& userData) override;
};

}  // namespace game
