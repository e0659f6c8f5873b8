#include "config/LuaRows.h"

namespace game {

#define ROW_FIELD(kind, name, initial) , Field(#name, &Self::name)
#define ROW_CLASS(row, columns) const ClassOf<row> row::s_Class{#row columns(ROW_FIELD)};

ROW_CLASS(MonsterInformationInfo, MONSTER_INFORMATION_COLUMNS)
ROW_CLASS(MonsterLevelPropertyInfo, MONSTER_LEVEL_PROPERTY_COLUMNS)
ROW_CLASS(NpcInformationInfo, NPC_INFORMATION_COLUMNS)
ROW_CLASS(PetInformationInfo, PET_INFORMATION_COLUMNS)
ROW_CLASS(PetTalentInformationInfo, PET_TALENT_INFORMATION_COLUMNS)
ROW_CLASS(PropertyConfigInfo, PROPERTY_CONFIG_COLUMNS)
ROW_CLASS(PropertyTransformInfo, PROPERTY_TRANSFORM_COLUMNS)
ROW_CLASS(RoleLevelConfigInfo, ROLE_LEVEL_CONFIG_COLUMNS)
ROW_CLASS(RoleLevelPropertyInfo, ROLE_LEVEL_PROPERTY_COLUMNS)
ROW_CLASS(WeaponTechTacticsInfo, WEAPON_TECH_TACTICS_COLUMNS)

}  // namespace game
