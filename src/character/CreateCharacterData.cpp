#include "character/CreateCharacterData.h"

#include "character/Character.h"
#include "common/OtherTool.h"
#include "core/PlainMembers.h"

namespace game {

const ClassOf<SkillData> SkillData::s_Class{
    "SkillData",
    Field("nSkillID", &SkillData::nSkillID),
    Field("nSkillLevel", &SkillData::nSkillLevel),
    Field("nSkillDataType", &SkillData::nSkillDataType),
    Field("nPassiveSkillType", &SkillData::nPassiveSkillType),
};
const ClassOf<BuffAOIInfo> BuffAOIInfo::s_Class{
    "BuffAOIInfo",
    Field("nBuffID", &BuffAOIInfo::nBuffID),
    Field("nBuffIndex", &BuffAOIInfo::nBuffIndex),
    Field("nBuffTime", &BuffAOIInfo::nBuffTime),
    Field("nBuffLevel", &BuffAOIInfo::nBuffLevel),
    Field("nFloor", &BuffAOIInfo::nFloor),
    Field("fExValue", &BuffAOIInfo::fExValue),
};
const ClassOf<CreateCharacterData> CreateCharacterData::s_Class{
    "CreateCharacterData",
    Field("dwNpcId", &CreateCharacterData::dwNpcId),
    Field("nLevel", &CreateCharacterData::nLevel),
    Field("nMapID", &CreateCharacterData::nMapID),
    Field("nMapBranchID", &CreateCharacterData::nMapBranchID),
    Field("fPos_X", &CreateCharacterData::fPos_X),
    Field("fPos_Z", &CreateCharacterData::fPos_Z),
    Field("nCharacterAIID", &CreateCharacterData::nCharacterAIID),
    Field("nAIInitState", &CreateCharacterData::nAIInitState),
    Property("sceneTransform", &CreateCharacterData::GetSceneTransform,
             &CreateCharacterData::SetSceneTransform),
    Field("weaponInfos", &CreateCharacterData::weaponInfos),
    Field("campType", &CreateCharacterData::campType),
    Field("fFaceDir", &CreateCharacterData::fFaceDir),
    Field("nFightPower", &CreateCharacterData::nFightPower),
    Field("strSkinAsset", &CreateCharacterData::strSkinAsset),
    Field("strMainFightAsset", &CreateCharacterData::strMainFightAsset),
    Field("strSubFightAsset", &CreateCharacterData::strSubFightAsset),
    Field("nBadgeID", &CreateCharacterData::nBadgeID),
    Field("strOrganizationInfo", &CreateCharacterData::strOrganizationInfo),
    Field("nLabel", &CreateCharacterData::nLabel),
    Field("nConfigId", &CreateCharacterData::nConfigId),
    Field("bAutoControl", &CreateCharacterData::bAutoControl),
    Field("bIsNetCharacter", &CreateCharacterData::bIsNetCharacter),
    Field("AmmuRecoverInternal", &CreateCharacterData::AmmuRecoverInternal),
    Field("nObjectWeaponId", &CreateCharacterData::nObjectWeaponId),
    Field("nLayer", &CreateCharacterData::nLayer),
    Field("damageModulusType", &CreateCharacterData::damageModulusType),
    Field("nProfressionId", &CreateCharacterData::nProfressionId),
    Field("nRoleGuid", &CreateCharacterData::nRoleGuid),
    Field("strRoleName", &CreateCharacterData::strRoleName),
    Field("bIsOwner", &CreateCharacterData::bIsOwner),
    Field("nPortraitId", &CreateCharacterData::nPortraitId),
    Field("BuffList", &CreateCharacterData::BuffList),
    Field("destoryTime", &CreateCharacterData::destoryTime),
    Field("owner", &CreateCharacterData::owner),
    Field("SummonedBind", &CreateCharacterData::SummonedBind),
    Field("SummonedDeathBind", &CreateCharacterData::SummonedDeathBind),
    Field("bornEffect", &CreateCharacterData::bornEffect),
    Field("bornAnimation", &CreateCharacterData::bornAnimation),
    Field("nMasterID", &CreateCharacterData::nMasterID),
    Field("bIsHide", &CreateCharacterData::bIsHide),
    Field("nTalentID", &CreateCharacterData::nTalentID),
    Property("skillDatas", &CreateCharacterData::GetSkillDatas),
    Property("skillVehicleDatas", &CreateCharacterData::GetVehicleSkills),
    Property("AttribData", &CreateCharacterData::GetAttributes),
    Method("SetCampType", &CreateCharacterData::SetCampType),
    Method("AddAttribData", &CreateCharacterData::AddAttribData),
    Method("GetAttribData", &CreateCharacterData::GetAttribData),
    Method(
        "SetSkillInfo",
        +[](CreateCharacterData& self, std::optional<SkillData> data) {
            if (data) self.SetSkillInfo(*data);
        }),
    Method("SetSkillInfo", Overload<SkillDataType, int32_t, int32_t>(&CreateCharacterData::SetSkillInfo)),
    Method("SetSkillInfo", Overload<SkillDataType, const std::string&>(&CreateCharacterData::SetSkillInfo)),
    Method("RemoveSkillInfo", &CreateCharacterData::RemoveSkillInfo),
    Method("ClearSkilInfoBySkillType", &CreateCharacterData::ClearSkilInfoBySkillType),
    Method("AddBuff", &CreateCharacterData::AddBuff),
};

CreateCharacterData::CreateCharacterData() : Counted(&s_Class) {}
CreateCharacterData::~CreateCharacterData() = default;

double CreateCharacterData::GetAttribData(int32_t type) const {
    const auto found = m_AttribData.find(type);
    return found == m_AttribData.end() ? 0 : found->second;
}

void CreateCharacterData::SetSkillInfo(SkillDataType type, const std::string& ids) {
    if (ids.empty()) return;
    const std::vector<int32_t> all = OtherTool::SplitToIntList(ids, "|");
    for (const int32_t id : all) SetSkillInfo(type, id, 1);
    if (type == SkillDataType::DriverSkill) m_VehicleSkills.push_back(all);
}

void CreateCharacterData::RemoveSkillInfo(int32_t id) {
    const auto found = std::ranges::find(m_SkillDatas, id, &SkillData::nSkillID);
    if (found != m_SkillDatas.end()) m_SkillDatas.erase(found);
}

void CreateCharacterData::ClearSkilInfoBySkillType(SkillDataType type) {
    std::erase_if(m_SkillDatas, [&](const SkillData& data) { return data.nSkillDataType == type; });
}

}  // namespace game
