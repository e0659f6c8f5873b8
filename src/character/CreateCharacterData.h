#pragma once

#include "base/OrderedMap.h"
#include "buff/BuffAOIInfo.h"
#include "character/Enumerations.h"
#include "combat/SkillData.h"
#include "combat/weapons/WeaponInfos.h"
#include "schema/ConfigModel/SceneTransform.h"

namespace game {

class Character;

// The request for one character. Scripts, levels and skills fill it; CharacterManager makes the character.
//     const Shared<CreateCharacterData> request = new CreateCharacterData;
//     request->nConfigId = 2001;
//     GameEntry::Character->SpawnMonster(request);
class CreateCharacterData final : public Counted {
public:
    static const ClassOf<CreateCharacterData> s_Class;
    CreateCharacterData();
    ~CreateCharacterData() override;

    std::optional<uint64_t> dwNpcId;  // the character's id; players must have one, others get a new one
    int32_t nLevel = 0, nMapID = 0, nMapBranchID = 0;
    std::optional<float> fPos_X, fPos_Z;  // on the ground; `sceneTransform` goes before them
    int32_t nCharacterAIID = 0, nAIInitState = 0;
    std::optional<ConfigModel::SceneTransform> sceneTransform;
    Shared<WeaponInfos> weaponInfos;
    CampType campType = CampType::Unknown;
    Vec3 fFaceDir;
    int32_t nFightPower = 0;
    std::string strSkinAsset, strMainFightAsset, strSubFightAsset;
    int32_t nBadgeID = 0;
    std::string strOrganizationInfo;
    int32_t nLabel = 0;
    int32_t nConfigId = 0;  // a row of the monsters, pets or persons
    bool bAutoControl = false;
    bool bIsNetCharacter = false;
    float AmmuRecoverInternal = 0;
    int32_t nObjectWeaponId = 0;
    std::optional<int32_t> nLayer;
    DamageModulusType damageModulusType = DamageModulusType::NormalType;
    int32_t nProfressionId = 0;
    uint64_t nRoleGuid = 0;
    std::string strRoleName;
    bool bIsOwner = false;
    int32_t nPortraitId = 0;
    std::vector<BuffAOIInfo> BuffList;
    float destoryTime = 0;  // the life of a summoned one
    Ref<Character> owner;
    int32_t SummonedBind = 0, SummonedDeathBind = 0;
    std::string bornEffect, bornAnimation;
    int32_t nMasterID = 0;  // of a pet
    bool bIsHide = false;
    int32_t nTalentID = 0;

    // A point of the scene, as scripts hand it over.
    const ConfigModel::SceneTransform* GetSceneTransform() const {
        return sceneTransform ? &*sceneTransform : nullptr;
    }
    void SetSceneTransform(const ConfigModel::SceneTransform* place) {
        if (place) sceneTransform = *place;
        else sceneTransform.reset();
    }

    void SetCampType(int32_t camp) { campType = static_cast<CampType>(camp); }
    void AddAttribData(int32_t type, double value) { m_AttribData[type] = value; }
    double GetAttribData(int32_t type) const;  // 0 when it has none
    const OrderedMap<int32_t, double>& GetAttributes() const { return m_AttribData; }

    void SetSkillInfo(const SkillData& data) { m_SkillDatas.push_back(data); }
    void SetSkillInfo(SkillDataType type, int32_t id, int32_t level) {
        m_SkillDatas.push_back({id, level, type});
    }
    void SetSkillInfo(SkillDataType type, const std::string& ids);  // "1001|1002"
    void RemoveSkillInfo(int32_t id);                               // the first of that id
    void ClearSkilInfoBySkillType(SkillDataType type);
    const std::vector<SkillData>& GetSkillDatas() const { return m_SkillDatas; }
    const std::vector<std::vector<int32_t>>& GetVehicleSkills() const { return m_VehicleSkills; }
    void AddBuff(int32_t id, int32_t index, int32_t time, int32_t level, int32_t floor, float exValue) {
        BuffList.push_back({id, index, time, level, floor, exValue});
    }

private:
    OrderedMap<int32_t, double> m_AttribData;
    std::vector<SkillData> m_SkillDatas;
    std::vector<std::vector<int32_t>> m_VehicleSkills;
};

}  // namespace game
