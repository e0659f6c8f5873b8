#pragma once

#include "character/Entity.h"
#include "combat/SkillData.h"
#include "combat/weapons/WeaponInfos.h"
#include "engine/Routine.h"

namespace game {

class Animation;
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
    std::vector<std::string> Skill_ID;                      // "skill|first star|unlocked at"
    std::vector<SkillData> UpgradeSkillIDs;                 // passive skills that it gives
    float LastBulletRecoveTime = 0, LastUseBulletTime = 0;  // the scripts' own

    int32_t GetCurrentWeaponPoint() const { return m_CurrentWeaponPoint; }
    void SetCurrentWeaponPoint(int32_t point);
    float GetScale() const;  // there; professions differ in size
    void CheckCanShow();     // looks again whether it is the weapon in use
    void PlayAnimation(const std::string& clip, float delay);
    int32_t GetSkillId();                                 // of its stars; sets that skill's level
    std::string GetWeaponLvByCurLv(int32_t stars) const;  // of Skill_ID; empty below all
    void OnChange();                                      // the carrier takes it into his hand
    void LendPassiveSkills(bool isLent) const;            // he has them while it is there
    void ShowChangeEffect(Character& character) const;

private:
    Ptr<Character> FindOwner() const;
    void ReadUpgradeSkills(const ConfigModel::WeaponInfoInfo& row);

    int32_t m_CurrentWeaponPoint = 0;
    std::vector<float> m_ScaleFirePoint, m_ScalePoint;  // by profession
};

// Shows it.
class ServerWeapon final : public Entity {
public:
    static const ClassOf<ServerWeapon, Entity> s_Class;

    Ptr<game::ServerWeaponData> GetServerWeaponData() const { return m_Data.Get(); }
    Ptr<Object> GetPoint() const { return m_Point.Get(); }  // the muzzle
    Ptr<Object> GetWeaponLight() const { return IsVisible() ? m_WeaponLight.Get() : nullptr; }
    void CheckCanShow();
    void StopAnimation();
    void PlayAnimationDelay(const std::string& clip, float delay);

private:
    void OnInit(const Value& userData) override;
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnAttachTo(EntityLogic& parent, Object& parentTransform, const Value& userData) override;
    Routine PlayLater(std::string clip, float delay);

    Shared<game::ServerWeaponData> m_Data;
    Ref<Character> m_Owner;
    Ref<Object> m_Point, m_WeaponLight;
    Ref<Animation> m_Animation;
    RoutineRef m_Playing;
    std::string m_Clip;  // the last one
};

}  // namespace game
