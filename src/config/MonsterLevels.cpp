/*
 * Works out what a newly created monster starts with. SetSingleMonsterAttr first gathers the rows
 * it needs and, when one is missing, leaves the data alone; only then does it write. Each
 * attribute starts from the level's row, or from a model character, and Change applies the
 * monster's own text to it. The level comes from GetMonsterLevel or from the data itself, and the
 * table's highest level serves for those above it.
 */
#include <algorithm>

#include "character/CharacterData.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "config/UILanguage.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SmallTables.h"
#include "schema/BGGameBase.h"

namespace game {

using Levels = DataConfigMonsterLevelPropertyInfoList;
using Monster = MonsterInformationInfo;
using Level = MonsterLevelPropertyInfo;

// Written out in full because the TABLE_MEMBERS macro lives in LuaTables.cpp; scripts call the
// methods by these names.
const ClassOf<Levels> Levels::s_Class{
    "DataConfigMonsterLevelPropertyInfoList",
    Function(
        "DataConfigMonsterLevelPropertyInfoList", +[]() -> Levels* { return new Levels; }),
    Function(
        "Singleton", +[]() -> Levels* { return &Levels::Singleton(); }),
    Method("AddInfo", &Levels::AddInfo),
    Levels::ListForScripts(),
    Method("GetInfoById", &Levels::GetInfoById),
    Method("Clear", &Levels::Clear),
    Method("GetMonsterLevel", &Levels::GetMonsterLevel),
    Method("SetSingleMonsterAttr", &Levels::SetSingleMonsterAttr),
};

namespace {

// An attribute is that of the level, changed by the monster's own text.
struct Attribute {
    int32_t m_Type;
    // Pointers to members, so that one loop can read a different column of the two rows for each
    // attribute.
    std::string Monster::*m_Change;
    float Level::*m_Base;
};
// HPCurValue uses the same two columns as HPMax, so that a monster starts with full health; change
// both together.
constexpr Attribute kAttributes[] = {
    {BGGameBase::Atk, &Monster::Atk, &Level::Atk},
    {BGGameBase::Defence, &Monster::Def, &Level::Def},
    {BGGameBase::HPMax, &Monster::HPMax, &Level::HPMax},
    {BGGameBase::HPCurValue, &Monster::HPMax, &Level::HPMax},
    {BGGameBase::CritRating, &Monster::CritRating, &Level::CritRating},
    {BGGameBase::CritResisRating, &Monster::CritResisRating, &Level::CritResisRating},
    {BGGameBase::HitRating, &Monster::HitRating, &Level::HitRating},
    {BGGameBase::DodgeRating, &Monster::DodgeRating, &Level::DodgeRating},
    {BGGameBase::CritDam, &Monster::CritDam, &Level::CritDam},
    {BGGameBase::CritBlockDam, &Monster::CritBlockDam, &Level::CritBlockDam},
    {BGGameBase::DamBouns, &Monster::DamBonus, &Level::DamBonus},
    {BGGameBase::DamDecrease, &Monster::DamDecrease, &Level::DamDecrease},
    {BGGameBase::WeaponDefense, &Monster::DamDecrease, &Level::WDef},
    {BGGameBase::SacredDefense, &Monster::SDef, &Level::SDef},
    {BGGameBase::WeaponAttack, &Monster::Watk, &Level::Watk},
    {BGGameBase::SBreakArmor, &Monster::SBreakArmor, &Level::SBreakArmor},
    {BGGameBase::WBreakArmor, &Monster::WBreakArmor, &Level::WBreakArmor},
    {BGGameBase::SkillIncrease, &Monster::SkillIncrease, &Level::SkillIncrease},
    {BGGameBase::WeaponDamageIncrease, &Monster::W_Increase, &Level::W_Increase},
    {BGGameBase::SkillRatioAdd, &Monster::SkillRatioAdd, &Level::SkillRatioAdd},
};

// "1.5|20": half as much again, and 20 more.
float Change(float base, std::string_view change) {
    // TakePiece cuts off what stands before the bar and leaves no rest when there is no bar, so
    // such a text adds 0. With a base of 100, "1.5|20" gives 100 * 1.5 + 20 = 170, and "2" gives
    // 200.
    std::optional<std::string_view> rest = change;
    const float ratio = StringUtil::ToFloat(StringUtil::TakePiece(rest, "|"));
    const int32_t more = rest ? StringUtil::ToInt(StringUtil::TakePiece(rest, "|")) : 0;
    return base * ratio + static_cast<float>(more);
}

// Can be null, for one when there is no character manager, so callers have to test the result.
Ptr<CharacterData> GetPlayer() {
    CharacterManager* characters = GameEntry::Character;
    return characters ? characters->GetMainPlayerData() : nullptr;
}

}  // namespace

int32_t Levels::GetMonsterLevel(int32_t monster) const {
    const Monster* row = DataConfigMonsterInformationInfoList::Singleton().GetInfoById(monster);
    if (!row) return 0;
    // Type 1 follows the player's level; without a player it falls back to its own MONSTER_LV,
    // like the other types.
    const CharacterData* player = row->Type == 1 ? GetPlayer() : nullptr;
    return player ? player->Level : row->MONSTER_LV;
}

void Levels::SetSingleMonsterAttr(CreateCharacterData& data, bool setLevel, Ptr<CharacterData> model) const {
    const Monster* monster = DataConfigMonsterInformationInfoList::Singleton().GetInfoById(data.nConfigId);
    if (!monster) return;
    int32_t level = setLevel ? GetMonsterLevel(data.nConfigId) : data.nLevel;
    const Level* base = GetInfoById(level);
    // Only levels above the table are brought down: with 60 as the highest row, 65 becomes 60. A
    // gap, or a level below the first row, still counts as missing. The result of max_element is
    // dereferenced at once, hence the test for an empty table.
    if (!base && !GetAllInfo().empty()) {
        const Level* highest = *std::ranges::max_element(GetAllInfo(), {}, &Level::LEVEL);
        if (level > highest->LEVEL) {  // who grows beyond the table
            base = highest;
            level = base->LEVEL;
        }
    }
    const auto* character =
        DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(monster->CHARACTER_ID);
    const auto* ammunition = DataConfigSystemConstantInfoList::Singleton().GetInfoById("WEAPON_POWER");
    // Type 2 takes after the player, but a model from the caller goes first.
    const bool isLikePlayer = monster->Type == 2 && !model;
    if (isLikePlayer) model = GetPlayer();
    // Names the first thing that is missing. Nothing has been written to data yet, so returning
    // here leaves it as it was. The level's row is required even when a model supplies the
    // numbers.
    const std::string missing = !base         ? "monsters of level " + std::to_string(level)
                                : !character  ? "character " + std::to_string(monster->CHARACTER_ID)
                                : !ammunition ? "constant WEAPON_POWER"
                                : isLikePlayer && !model ? "player to be like"
                                                         : "";
    if (!missing.empty())
        return LogError("monster " + std::to_string(data.nConfigId) + ": there is no " + missing);

    data.nLevel = level;
    data.strRoleName = UILanguage::GetText(monster->MONSTER_NAME);
    for (const Attribute& attribute : kAttributes) {
        // A model is asked for its maximum instead of its current health, so a wounded one does
        // not pass its wounds on.
        const int32_t source =
            attribute.m_Type == BGGameBase::HPCurValue ? BGGameBase::HPMax : attribute.m_Type;
        const float from = model ? static_cast<float>(model->m_CharacterProperty->GetBaseBatAttr(
                                       static_cast<AttrType_t>(source), true))
                                 : base->*attribute.m_Base;
        data.AddAttribData(attribute.m_Type, Change(from, monster->*attribute.m_Change));
    }

    data.SetSkillInfo(SkillDataType::BaseSkill, std::string(character->SKILL));
    data.SetSkillInfo(SkillDataType::PassvieSkill, std::string(character->PASSIVE_SKILL));
    data.SetSkillInfo(SkillDataType::WeaponSkill, std::string(character->WEAPON_SKILL));
    data.SetSkillInfo(SkillDataType::RunAttackSkill, character->RUN_ATTACK, 1);
    data.SetSkillInfo(SkillDataType::JumpAttackSkill, character->JUMP_ATTACK, 1);
    data.SetSkillInfo(SkillDataType::FalldownAttackSkill, character->JUMP_ATTACK2, 1);
    data.AmmuRecoverInternal = static_cast<float>(StringUtil::ToInt(ammunition->VALUE1));
    // Replaces whatever weapons the data had with a single one, under 1.
    const Shared<MainWeaponInfo> weapon = new MainWeaponInfo;
    weapon->WeaponId = StringUtil::ToInt(character->BAG_WEAPON);
    data.weaponInfos = new WeaponInfos;
    data.weaponInfos->MainWeaponInfos[1] = weapon;
}

}  // namespace game
