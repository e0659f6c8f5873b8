#include "common/Classes.h"

#include "config/ConfigComponent.h"
#include "config/DataComponent.h"
#include "config/LuaTables.h"
#include "config/UILanguage.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"

namespace game {

// Scripts make a character's row by CharacterInfoInfo().
static const ClassInfo kCharacterInfoInfo{
    "CharacterInfoInfo", nullptr, {}, nullptr, []() -> Value { return ConfigModel::CharacterInfoInfo(); }};

std::span<const ClassInfo* const> ConfigClasses() {
    static const ClassInfo* const classes[] = {
        &ConfigComponent::s_Class,
        &DataComponent::s_Class,
        &UILanguage::s_Class,
        // tables that scripts read, and a row of theirs
        &DataConfigActionInfoList::s_Class,
        &DataConfigBuffConfigInfoList::s_Class,
        &DataConfigCharacterInfoInfoList::s_Class,
        &DataConfigItemConfigInfoList::s_Class,
        &DataConfigLevelConfigInfoList::s_Class,
        &DataConfigMapConfigInfoList::s_Class,
        &DataConfigPassiveSkillInfoList::s_Class,
        &DataConfigSkillInfoInfoList::s_Class,
        &DataConfigSkillStageInfoInfoList::s_Class,
        &DataConfigSystemConstantInfoList::s_Class,
        &DataConfigUIStoryInfoList::s_Class,
        &PassiveSkillInfoToLua::s_Class,
        &SkillStageInfo::s_Class,
        &kCharacterInfoInfo,
        // tables that scripts fill, and their rows
        &DataConfigMonsterInformationInfoList::s_Class,
        &DataConfigMonsterLevelPropertyInfoList::s_Class,
        &DataConfigNpcInformationInfoList::s_Class,
        &DataConfigPetInformationInfoList::s_Class,
        &DataConfigPropertyConfigInfoList::s_Class,
        &DataConfigPropertyTransformInfoList::s_Class,
        &DataConfigRoleLevelConfigInfoList::s_Class,
        &MonsterInformationInfo::s_Class,
        &MonsterLevelPropertyInfo::s_Class,
        &NpcInformationInfo::s_Class,
        &PetInformationInfo::s_Class,
        &PropertyConfigInfo::s_Class,
        &PropertyTransformInfo::s_Class,
        &RoleLevelConfigInfo::s_Class,
    };
    return classes;
}

}  // namespace game
