#pragma once

#include "core/Class.h"

// The rows that scripts fill, and not table files. A column is told once, with what a new row holds; the
// names are those that scripts write.

namespace game {

#define MONSTER_INFORMATION_COLUMNS(X)             \
    X(int32_t, MONSTER_ID, 1)                      \
    X(std::string, MONSTER_NAME, {})               \
    X(int32_t, CHARACTER_ID, 3)                    \
    X(int32_t, Monster_Type, 4)                    \
    X(int32_t, Can_BeNotAttacked, 5)               \
    X(int32_t, MONSTER_LV, 6)                      \
    X(std::string, HPMax, {})                      \
    X(std::string, Atk, {})                        \
    X(std::string, Def, {})                        \
    X(std::string, CritRating, {})                 \
    X(std::string, CritResisRating, {})            \
    X(std::string, HitRating, {})                  \
    X(std::string, DodgeRating, {})                \
    X(std::string, CritDam, {})                    \
    X(std::string, CritBlockDam, {})               \
    X(std::string, DamBonus, {})                   \
    X(std::string, DamDecrease, {})                \
    X(std::string, SDef, {})                       \
    X(int32_t, BloodLine_Amount, 0)                \
    X(std::string, BLOODLINEANDNAMEPLATE_SHOW, {}) \
    X(int32_t, Camp_Type, 20)                      \
    X(std::string, DROP_ITEM, {})                  \
    X(int32_t, BloodHead, 0)                       \
    X(int32_t, Type, 0)                            \
    X(std::string, Head_Text, {})                  \
    X(int32_t, Hit_GetMP, 0)                       \
    X(int32_t, Kill_GetMP, 0)                      \
    X(std::string, Watk, {})                       \
    X(std::string, SBreakArmor, {})                \
    X(std::string, WBreakArmor, {})                \
    X(std::string, SkillIncrease, {})              \
    X(std::string, W_Increase, {})                 \
    X(std::string, SkillRatioAdd, {})

#define MONSTER_LEVEL_PROPERTY_COLUMNS(X) \
    X(int32_t, LEVEL, 1)                  \
    X(float, HPMax, 2)                    \
    X(float, Atk, 3)                      \
    X(float, Def, 4)                      \
    X(float, WDef, 5)                     \
    X(float, CritRating, 6)               \
    X(float, CritResisRating, 7)          \
    X(float, HitRating, 8)                \
    X(float, DodgeRating, 9)              \
    X(float, CritDam, 10)                 \
    X(float, CritBlockDam, 11)            \
    X(float, DamBonus, 12)                \
    X(float, DamDecrease, 13)             \
    X(float, SDef, 14)                    \
    X(float, Watk, 0)                     \
    X(float, SBreakArmor, 0)              \
    X(float, WBreakArmor, 0)              \
    X(float, SkillIncrease, 0)            \
    X(float, W_Increase, 0)               \
    X(float, SkillRatioAdd, 0)

#define NPC_INFORMATION_COLUMNS(X)  \
    X(int32_t, NPC_ID, 0)           \
    X(std::string, NPC_NAME, {})    \
    X(int32_t, CHARACTER_ID, 0)     \
    X(int32_t, NPC_TYPE, 0)         \
    X(int32_t, DIALOG_TYPE, 0)      \
    X(float, NPC_DISTANCE, 0)       \
    X(std::string, CHAT_ID, {})     \
    X(std::string, CHAT_CD, {})     \
    X(std::string, NPC_SOUND, {})   \
    X(float, MOVE_SPEED, 0)         \
    X(std::string, MOVE_POINT, {})  \
    X(std::string, MOVE_ACTION, {}) \
    X(int32_t, ANIMATION_IDLE, 0)   \
    X(int32_t, ANIMATION_MOVE, 0)   \
    X(int32_t, ANIMATION_ACTION, 0) \
    X(std::string, IdleTime, {})    \
    X(float, RANGE_POINT, 0)        \
    X(float, MIN_DISTANCE, 0)       \
    X(int32_t, ANIMATION_ID, 0)

#define PET_INFORMATION_COLUMNS(X) \
    X(int32_t, CHARACTER_ID, 0)    \
    X(int32_t, Pet_ID, 0)          \
    X(std::string, Pet_Name, {})   \
    X(int32_t, Pet_Icon, 0)        \
    X(int32_t, Pet_Model, 0)

#define PET_TALENT_INFORMATION_COLUMNS(X) \
    X(int32_t, nTalentID, 0)              \
    X(std::string, strEffect, {})         \
    X(std::vector<std::string>, tbSkillList, {})

#define PROPERTY_CONFIG_COLUMNS(X)       \
    X(int32_t, PropertyID, 0)            \
    X(std::string, PropertyName, {})     \
    X(std::string, PropertyIcon, {})     \
    X(float, FightingCapacity1, 0)       \
    X(std::string, PropertyRelation, {}) \
    X(int32_t, IsMinus, 0)

#define PROPERTY_TRANSFORM_COLUMNS(X) \
    X(int32_t, FirstID, 0)            \
    X(int32_t, SecondID, 0)           \
    X(int32_t, ProfessionId1, 0)      \
    X(int32_t, ProfessionId2, 0)      \
    X(int32_t, ProfessionId3, 0)      \
    X(int32_t, ProfessionId4, 0)

#define ROLE_LEVEL_CONFIG_COLUMNS(X) \
    X(int32_t, ROLE_LEVEL, 0)        \
    X(int32_t, LEVEL_EXP, 0)         \
    X(float, ArmorRatio, 0)          \
    X(float, CritRatio, 0)

#define ROLE_LEVEL_PROPERTY_COLUMNS(X) \
    X(int32_t, ROLE_LEVEL, 1)          \
    X(float, Strength, 2)              \
    X(float, Agility, 3)               \
    X(float, Stamina, 4)               \
    X(float, HPMax, 5)                 \
    X(float, Mana, 6)                  \
    X(float, Atk, 7)                   \
    X(float, Def, 8)                   \
    X(float, CritRating, 9)            \
    X(float, CritResisRating, 10)      \
    X(float, HitRating, 11)            \
    X(float, DodgeRating, 12)          \
    X(float, CritDam, 13)              \
    X(float, CritBlockDam, 14)         \
    X(float, DamBonus, 15)             \
    X(float, DamDecrease, 16)          \
    X(float, Ammu_Max, 17)             \
    X(float, Ammu_Rec, 18)             \
    X(float, Endurance, 19)

#define WEAPON_TECH_TACTICS_COLUMNS(X)  \
    X(int32_t, ID, 0)                   \
    X(int32_t, SkillID, 0)              \
    X(std::string, Weapon_Icon, {})     \
    X(std::string, Effect, {})          \
    X(int32_t, Weapon_Point, 0)         \
    X(std::string, Weapon_Scale, {})    \
    X(int32_t, Weapon_Point2, 0)        \
    X(std::string, Weapon_Scale2, {})   \
    X(std::string, Weapon_Position, {}) \
    X(std::string, Weapon_Model, {})    \
    X(int32_t, Idle, 0)                 \
    X(int32_t, MoveBack, 0)             \
    X(int32_t, Move, 0)                 \
    X(int32_t, Run, 0)                  \
    X(int32_t, RunStop, 0)

// clang-format off
#define ROW_COLUMN(kind, name, initial) kind name = initial;
#define ROW_CLASS(row, columns, ...)               \
    class row final : public Counted {             \
    public:                                        \
        static const ClassOf<row> s_Class;         \
        static constexpr bool kIsNeverNone = true; \
        row() : Counted(&s_Class) {}               \
        __VA_ARGS__                                \
        columns(ROW_COLUMN)                        \
    private:                                       \
        using Self = row;                          \
    };
// clang-format on

// Attributes are written "ratio|addend" to those of the monster's level. Type 1: it has the player's level;
// Type 2: the player's attributes.
ROW_CLASS(MonsterInformationInfo, MONSTER_INFORMATION_COLUMNS)
ROW_CLASS(MonsterLevelPropertyInfo, MONSTER_LEVEL_PROPERTY_COLUMNS)
ROW_CLASS(NpcInformationInfo, NPC_INFORMATION_COLUMNS)
ROW_CLASS(PetInformationInfo, PET_INFORMATION_COLUMNS)
ROW_CLASS(
    PetTalentInformationInfo, PET_TALENT_INFORMATION_COLUMNS,
    PetTalentInformationInfo(int32_t talent, const std::string& effect)
    : PetTalentInformationInfo() {
        nTalentID = talent;
        strEffect = effect;
    })
// PropertyRelation is the id of the attribute that this one belongs to, as text; IsMinus: it may be below 0.
ROW_CLASS(PropertyConfigInfo, PROPERTY_CONFIG_COLUMNS)
ROW_CLASS(PropertyTransformInfo, PROPERTY_TRANSFORM_COLUMNS)
ROW_CLASS(RoleLevelConfigInfo, ROLE_LEVEL_CONFIG_COLUMNS)
ROW_CLASS(RoleLevelPropertyInfo, ROLE_LEVEL_PROPERTY_COLUMNS)
ROW_CLASS(WeaponTechTacticsInfo, WEAPON_TECH_TACTICS_COLUMNS)

#undef ROW_COLUMN
#undef ROW_CLASS

}  // namespace game
