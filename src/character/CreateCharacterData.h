#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Class.h"

namespace game {

enum class SkillDataType : int32_t {
    BaseSkill,
    WeaponSkill,
    RunAttackSkill,
    JumpAttackSkill,
    FalldownAttackSkill,
    PassvieSkill,
    DriverSkill,
    PetSkill
};

struct SkillData {
    int32_t nSkillID = 0;
    int32_t nSkillLevel = 1;
    SkillDataType nSkillDataType = SkillDataType::BaseSkill;
};

struct MainWeaponInfo {
    int32_t WeaponId = 0;
};
struct WeaponInfos {
    std::map<int32_t, MainWeaponInfo> MainWeaponInfos;  // by slot, from 1
};

// The request to create a character. A stand-in: it has what tables fill in so far.
class CreateCharacterData final : public Counted {
public:
    static const ClassOf<CreateCharacterData> s_Class;
    CreateCharacterData() : Counted(&s_Class) {}

    int32_t nConfigId = 0;
    int32_t nLevel = 0;
    std::string strRoleName;
    float AmmuRecoverInternal = 0;
    WeaponInfos weaponInfos;

    void AddAttribData(int32_t type, double value) { m_AttribData[type] = value; }
    double GetAttribData(int32_t type) const;  // 0 when it has none
    void SetSkillInfo(SkillDataType type, int32_t id, int32_t level) {
        m_SkillDatas.push_back({id, level, type});
    }
    void SetSkillInfo(SkillDataType type, const std::string& ids);  // "1001|1002"
    const std::vector<SkillData>& GetSkillDatas() const { return m_SkillDatas; }

private:
    std::map<int32_t, double> m_AttribData;
    std::vector<SkillData> m_SkillDatas;
};

}  // namespace game
