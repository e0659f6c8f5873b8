#pragma once

#include <optional>

#include "character/CharacterProperty.h"
#include "character/SyncState.h"
#include "combat/SkillData.h"
#include "combat/weapons/WeaponInfos.h"
#include "config/LuaRows.h"

namespace game {

class BuffManager;
class HUDInfo;
class ServerWeaponData;

// What is known of a character from the moment it is asked for, whether it is on view or not.
// CharacterManager keeps it; attributes and buffs live here.
class CharacterData : public Counted {
public:
    static const ClassOf<CharacterData> s_Class;
    CharacterData() : CharacterData(&s_Class) {}
    ~CharacterData() override;

    int32_t EntityId = 0;
    Ref<Character> m_Character;  // while it is on view
    std::string CharacterName;
    int32_t Label = 0;  // by which level scripts find it
    std::vector<SkillData> Skills;
    bool IsOwner = false;  // it belongs to the player of this game
    int32_t Level = 0, PortraitId = 0, BadgeId = 0;
    std::string OrganizationInfo;
    int32_t ProfressionId = 0, FightPower = 0;
    bool CanShowEffect = true;
    float AmmuRecoverInternal = 0;
    bool IsNetCharacter = false;                  // the server leads it
    std::optional<BGGSFSMBaseData> m_NetPackage;  // the last that the server told of it
    bool StopAutoDirection = false, StopGravity = false;
    game::CampType CampType = game::CampType::Unknown;
    int32_t CharacterType = 0;  // its race, which tables compare
    int32_t CharacterAIID = 0, InitAIState = 0;
    float ConstantSpeed = 0;  // drift along x
    Vec3 Position, Rotation;
    CharacterDirection Direction = CharacterDirection::None;
    Shared<game::HUDInfo> HUDInfo;
    int64_t CharacterID = 0;
    int32_t Layer = 0;
    bool m_IsRobot = false;  // made from a profession
    game::DamageModulusType DamageModulusType = game::DamageModulusType::NormalType;
    const ConfigModel::CharacterInfoInfo* CharacterInfo = nullptr;  // never none once it is shown
    Shared<CharacterProperty> m_CharacterProperty;
    Shared<game::BuffManager> BuffManager;
    int32_t SummonedBind = 0;                                      // 1: it hangs on its summoner
    OrderedMap<int32_t, Shared<ServerWeaponData>> MainWeaponInfo;  // by slot
    int32_t ObjectWeaponId = 0;                                    // that it holds from the start
    std::string Skin;
    float VnlnerableRadio = 1;  // how much worse damage is

    // Make it ready: the row's values, then those of the request.
    virtual void InitCharacterProperty();
    virtual void InitBatAttr(const OrderedMap<int32_t, double>& attributes);

    const ConfigModel::CharacterInfoInfo* GetCharacterInfo() const { return CharacterInfo; }
    void SetCharacterInfo(const ConfigModel::CharacterInfoInfo* row);  // throws without one
    void SetLockHP(bool isLock, float share);                          // by the level
    void SetLockHPByBuffs(float share);  // 0: they hold nothing. Of both floors the higher one counts.
    Ptr<ServerWeaponData> GetHaveWeaponDataFitByPos(int32_t pos) const;
    Ptr<ServerWeaponData> GetUsedWeapon() const;  // the main weapon in use, if any
    bool GetAutoControl() const { return m_AutoControl; }
    void SetAutoControl(bool isAuto);
    int32_t GetCurrUseMainWeapon() const { return m_CurrUseMainWeapon; }
    void SetCurrUseMainWeapon(int32_t slot);
    Ptr<game::WeaponInfos> GetWeaponInfos() const { return m_WeaponInfos.Get(); }
    void SetWeaponInfos(Ptr<game::WeaponInfos> infos);

protected:
    explicit CharacterData(const ClassInfo* itsClass);

private:
    void OnCharacterPropertyChange(UnitModType change);
    void SetFloor();

    float m_LevelsFloor = 0, m_BuffsFloor = 0;  // shares of his life below which he does not fall
    bool m_AutoControl = false;
    int32_t m_CurrUseMainWeapon = 0;
    Shared<game::WeaponInfos> m_WeaponInfos;
};

class CharacterPlayerData final : public CharacterData {
public:
    static const ClassOf<CharacterPlayerData, CharacterData> s_Class;
    CharacterPlayerData() : CharacterData(&s_Class) {}

    uint64_t PlayerGuid = 0;
    const ConfigModel::CharacterProfressionInfoInfo* CharacterProfressionInfo = nullptr;
    std::vector<std::vector<int32_t>> PlayerVehicleSkills;

    void InitCharacterProperty() override;
    void InitBatAttr(const OrderedMap<int32_t, double>& attributes) override;
};

class CharacterMonsterData : public CharacterData {
public:
    static const ClassOf<CharacterMonsterData, CharacterData> s_Class;
    CharacterMonsterData() : CharacterMonsterData(&s_Class) {}

    Shared<MonsterInformationInfo> MonsterInfo;

    void InitCharacterProperty() override;
    void InitBatAttr(const OrderedMap<int32_t, double>& attributes) override;

protected:
    explicit CharacterMonsterData(const ClassInfo* itsClass) : CharacterData(itsClass) {}
};

class CharacterSummonerData final : public CharacterMonsterData {
public:
    static const ClassOf<CharacterSummonerData, CharacterMonsterData> s_Class;
    CharacterSummonerData() : CharacterMonsterData(&s_Class) {}

    float DestoryTime = 0;  // its life
    std::string BornEffect, BornAnim;
    Ref<Character> m_Owner;
    int32_t SummonedDeathBind = 0;
};

struct PetSkillData {
    static const ClassOf<PetSkillData> s_Class;
    int32_t skillId = 0, skillLevel = 0;
    bool bIsManual = false;  // the player triggers it
    std::string skillIcon;
    int32_t skillType = 0;
};

class CharacterPetData final : public CharacterData {
public:
    static const ClassOf<CharacterPetData, CharacterData> s_Class;
    CharacterPetData() : CharacterData(&s_Class) {}

    Shared<PetInformationInfo> PetInfo;
    Shared<PetTalentInformationInfo> PetTalentInfo;
    int32_t MasterID = 0;

    void InitCharacterProperty() override;
    int32_t GetTalentID() const { return m_TalentID; }
    void SetTalentID(int32_t id);
    bool IsHide() const { return m_IsHide || m_IsMasterHide; }
    void SetIsHide(bool isHide);
    bool IsMasterHide() const { return m_IsMasterHide; }
    void SetIsMasterHide(bool isHide);
    void SetPetSkill(const std::vector<PetSkillData>& skills);  // adds them
    void ClearPetSkill() { m_Skills.clear(); }
    std::optional<PetSkillData> GetManualSkill() const;

private:
    int32_t m_TalentID = 0;
    bool m_IsHide = false, m_IsMasterHide = false;
    std::vector<PetSkillData> m_Skills;
};

class CharacterNpcData final : public CharacterData {
public:
    static const ClassOf<CharacterNpcData, CharacterData> s_Class;
    CharacterNpcData() : CharacterData(&s_Class) {}

    Shared<NpcInformationInfo> NpcInfo;
    bool IsCanClick = false;
    float MinDistance = 0;      // for a talk
    bool IsNeedAction = false;  // it walks a route
    int32_t m_MinIdleTime = 0, m_MaxIdleTime = 0, m_MinChatCDTime = 0, m_MaxChatCDTime = 0;
    std::vector<int32_t> m_ChatID;
    int32_t m_AnimationID = 0, m_IdleAnimationID = 0, m_MoveAnimationID = 0, m_TalkAnimationID = 0;
    std::vector<int32_t> MoveAction;  // at each point of the route
    std::vector<Vec3> MovePoint;
    float RangePoint = 0;  // how far beside a point it may stand
    float StopDis = 0;
    std::vector<int32_t> NpcSound;

    void InitCharacterProperty() override;
};

}  // namespace game
