#pragma once

#include "character/Entity.h"
#include "combat/weapons/WeaponInfos.h"

namespace game {

class Character;

// One of a character's main weapons: what its rows say, and where it hangs at present.
class ServerWeaponData final : public Counted {
public:
    static const ClassOf<ServerWeaponData> s_Class;
    explicit ServerWeaponData(Ptr<MainWeaponInfo> info = nullptr);

    int32_t MainWeaponIndex = 0, OwnerId = 0, OwnerJob = 0, EntityId = 0;
    Shared<MainWeaponInfo> WeaponInfo;
    int32_t nWeaponFitPos = 0;
    std::string FireEffect, Weapon_Model, Weapon_Icon;
    int32_t Weapon_Qua = 0;
    Vec3 Position, Rotation;               // at the point where it is carried
    int32_t m_FirePoint = 0, m_Point = 0;  // the hit points for firing and for carrying
    // Rows of clips while it is in the hand.
    int32_t Idle = 0, MoveBack = 0, Move = 0, Run = 0, RunStop = 0, MoveAttackWeapon = 0;

    int32_t GetCurrentWeaponPoint() const { return m_CurrentWeaponPoint; }
    void SetCurrentWeaponPoint(int32_t point);
    void CheckCanShow();  // looks again whether it is the weapon in use
    void PlayAnimation(const std::string& clip, float delay);
    int32_t GetSkillId();  // of its stars; sets that skill's level

private:
    int32_t m_CurrentWeaponPoint = 0;
};

// Shows it.
class ServerWeapon final : public Entity {
public:
    static const ClassOf<ServerWeapon, Entity> s_Class;

    Ptr<game::ServerWeaponData> GetServerWeaponData() const { return m_Data.Get(); }
    Ptr<Object> GetPoint() const { return m_Point.Get(); }
    Ptr<Object> GetWeaponLight() const { return IsVisible() ? m_WeaponLight.Get() : nullptr; }

private:
    Shared<game::ServerWeaponData> m_Data;
    Ref<Character> m_Owner;
    Ref<Object> m_Point, m_WeaponLight;
};

}  // namespace game
