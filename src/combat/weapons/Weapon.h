#pragma once

#include "character/Entity.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class Character;
struct GunCost;

// A weapon that somebody has picked up: what is left of it.
class WeaponData final : public Counted {
public:
    static const ClassOf<WeaponData> s_Class;
    WeaponData() : Counted(&s_Class) {}

    int32_t OwnerId = 0, OwnerJob = 0, EntityId = 0;
    int32_t Durability = 0;  // uses left
    bool HavePersistence = false;
    float Persistence = 0;  // damage that its bearer takes before he drops it
    const ConfigModel::SceneUnitInfo* SceneUnitInfo = nullptr;  // that it was; none from a server
    const ConfigModel::WeaponInfoInfo* WeaponInfoInfo = nullptr;

    int32_t GetWeaponSkillId() const;
};

// Shows it in the hand.
class Weapon final : public Entity {
public:
    static const ClassOf<Weapon, Entity> s_Class;

    Ptr<game::WeaponData> GetWeaponData() const { return m_WeaponData.Get(); }
    Ptr<Object> GetPoint() const { return m_Point.Get(); }  // the muzzle

private:
    void OnInit(const Value& userData) override;
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnAttachTo(EntityLogic& parent, Object& parentTransform, const Value& userData) override;
    void OnUseSkillCastWeapon(const GunCost& cost);  // each use wears it

    Shared<game::WeaponData> m_WeaponData;
    Ref<Character> m_Owner;
    Ref<Object> m_Point;
};

}  // namespace game
