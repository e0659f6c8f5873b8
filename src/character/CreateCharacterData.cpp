#include "character/CreateCharacterData.h"

#include "common/OtherTool.h"

namespace game {

const ClassOf<CreateCharacterData> CreateCharacterData::s_Class{
    "CreateCharacterData",
    Field("nConfigId", &CreateCharacterData::nConfigId),
    Field("nLevel", &CreateCharacterData::nLevel),
    Field("strRoleName", &CreateCharacterData::strRoleName),
    Field("AmmuRecoverInternal", &CreateCharacterData::AmmuRecoverInternal),
    Method("AddAttribData", &CreateCharacterData::AddAttribData),
    Method("GetAttribData", &CreateCharacterData::GetAttribData),
    Method("SetSkillInfo", Overload<SkillDataType, int32_t, int32_t>(&CreateCharacterData::SetSkillInfo)),
    Method("SetSkillInfo", Overload<SkillDataType, const std::string&>(&CreateCharacterData::SetSkillInfo)),
};

double CreateCharacterData::GetAttribData(int32_t type) const {
    const auto found = m_AttribData.find(type);
    return found == m_AttribData.end() ? 0 : found->second;
}

void CreateCharacterData::SetSkillInfo(SkillDataType type, const std::string& ids) {
    for (const int32_t id : OtherTool::SplitToIntList(ids, "|")) SetSkillInfo(type, id, 1);
}

}  // namespace game
