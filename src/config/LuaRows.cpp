#include "config/LuaRows.h"

namespace game {

// A text that scripts set to nil is empty.
template <class Row, class T>
static Member Column(const char* name, T Row::*column) {
    Member field = Field(name, column);
    if constexpr (std::is_same_v<T, std::string>)
        field.m_Store = [](void* text, const Value& value) {
            *static_cast<std::string*>(text) = value ? value.ToText() : "";
        };
    return field;
}

#define ROW_FIELD(kind, name, initial) , Column(#name, &Self::name)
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
