/*
 * Lists the kinds of table that are loaded from files, so that they can be gone through without
 * knowing their classes. For each one, Make turns the class into three plain values: its name, the
 * description of its root type and a function that creates it. No table is made here; that happens
 * when m_Make is called. A new table class joins the others only once it has a line in this list.
 */
#include "config/Tables.h"

#include "config/UILanguage.h"
#include "config/tables/AITables.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"

namespace game {
namespace {

// Table has to supply kName, Root::s_Type and a default constructor, and to derive from IConfig;
// otherwise its line does not compile.
template <class Table>
TableKind Make() {
    // The lambda captures nothing, so it converts to the plain pointer m_Make. Each call makes
    // another object, which the caller receives as a raw pointer.
    return {Table::kName, &Table::Root::s_Type, []() -> IConfig* { return new Table; }};
}

}  // namespace

std::span<const TableKind> AllTables() {
    // Static, because the returned span only points at the array; it is filled on the first call.
    static const TableKind kTables[] = {
        Make<DataConfigActionInfoList>(),
        Make<DataConfigAIStageAnimationInfoList>(),
        Make<DataConfigAIStageArenaAttackInfoList>(),
        Make<DataConfigAIStageArenaDodgeInfoList>(),
        Make<DataConfigAIStageArenaPathInfoList>(),
        Make<DataConfigAIStageAttackInfoList>(),
        Make<DataConfigAIStageAttackPlayerInfoList>(),
        Make<DataConfigAIStageAttackRandomInfoList>(),
        Make<DataConfigAIStageAttackSummInfoList>(),
        Make<DataConfigAIStageFollowInfoList>(),
        Make<DataConfigAIStageJumpInfoList>(),
        Make<DataConfigAIStagePatrolInfoList>(),
        Make<DataConfigAIStagePetInfoList>(),
        Make<DataConfigAIStageWeaponInfoList>(),
        Make<DataConfigAISwitchTargetInfo>(),
        Make<DataConfigBuffConfigInfoList>(),
        Make<DataConfigCameraConfigInfoList>(),
        Make<DataConfigCharacterAnimationInfoList>(),
        Make<DataConfigCharacterConditionAIInfoList>(),
        Make<DataConfigCharacterInfoInfoList>(),
        Make<DataConfigCharacterProfressionInfoInfoList>(),
        Make<DataConfigCharacterStageAIInfoList>(),
        Make<DataConfigForbiddenStrList>(),
        Make<DataConfigGMTableInfo>(),
        Make<DataConfigItemConfigInfoList>(),
        Make<DataConfigLevelConfigInfoList>(),
        Make<DataConfigLevelScriptInfoList>(),
        Make<DataConfigMapConfigInfoList>(),
        Make<DataConfigPassiveSkillconditionInfoList>(),
        Make<DataConfigPassiveSkillEffectInfoList>(),
        Make<DataConfigPassiveSkillInfoList>(),
        Make<DataConfigPassiveSkillTriggerInfoList>(),
        Make<DataConfigProjectileInfoInfoList>(),
        Make<DataConfigSceneDataList>(),
        Make<DataConfigSceneUnitInfoList>(),
        Make<DataConfigServerInfo>(),
        Make<DataConfigSkillInfoInfoList>(),
        Make<DataConfigSkillStageInfoInfoList>(),
        Make<DataConfigSoundInfoList>(),
        Make<DataConfigSystemConstantInfoList>(),
        Make<DataConfigUIStoryInfoList>(),
        Make<DataConfigWeaponFrameList>(),
        Make<DataConfigWeaponInfoInfoList>(),
        Make<DataConfigWeaponSkinInfoList>(),
        Make<UILanguage>(),
    };
    return kTables;
}

}  // namespace game
