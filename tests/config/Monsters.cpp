#include "character/CharacterData.h"
#include "character/CreateCharacterData.h"
#include "config/LuaTables.h"
#include "config/TablesTest.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SmallTables.h"
#include "schema/BGGameBase.h"

namespace game {
namespace {

struct Monsters : TablesTest {
    DataConfigMonsterInformationInfoList& m_Monsters = *new DataConfigMonsterInformationInfoList;
    DataConfigMonsterLevelPropertyInfoList& m_Levels = *new DataConfigMonsterLevelPropertyInfoList;
    Shared<MonsterInformationInfo> m_Imp = new MonsterInformationInfo;
    Shared<CreateCharacterData> m_Data = new CreateCharacterData;

    Monsters() {
        const Shared<MonsterLevelPropertyInfo> level = new MonsterLevelPropertyInfo;
        level->HPMax = 500;
        level->WDef = 80;
        m_Levels.AddInfo(6, *level);
        m_Imp->CHARACTER_ID = 2001;
        m_Imp->HPMax = "2|100";
        m_Imp->Atk = "1.5";
        m_Imp->DamDecrease = "0.5|0.9";
        m_Monsters.AddInfo(7, *m_Imp);
        m_Data->nConfigId = 7;
        TakeLog();
    }
    template <class Table, class Fill>
    void SetRow(const Fill& fill) {
        typename Table::Row row;
        fill(row);
        Load<Table>({row}, &Table::Root::listInfo);
    }
    double Get(int type) const { return m_Data->GetAttribData(type); }
};

TEST_F(Monsters, StayAsTheyAreWhenSomethingIsMissing) {
    SetRow<DataConfigCharacterInfoInfoList>([](auto& row) { row.CHARACTER_ID = 1; });
    m_Levels.SetSingleMonsterAttr(*m_Data, true, nullptr);
    EXPECT_EQ(m_Data->nLevel, 0);
    EXPECT_EQ(Get(BGGameBase::HPMax), 0);
    EXPECT_NE(TakeLog().find("monster 7: there is no character 2001"), std::string::npos);
    m_Data->nConfigId = 8;
    m_Levels.SetSingleMonsterAttr(*m_Data, true, nullptr);
    EXPECT_EQ(TakeLog(), "") << "who is no monster has none of this";
    EXPECT_EQ(m_Levels.GetMonsterLevel(8), 0);
}

TEST_F(Monsters, AreWorkedOutFromTheirLevelOrFromAnother) {
    SetRow<DataConfigCharacterInfoInfoList>([](auto& row) {
        row.CHARACTER_ID = 2001, row.SKILL = "2001|2002", row.RUN_ATTACK = 5, row.BAG_WEAPON = "101";
    });
    SetRow<DataConfigSystemConstantInfoList>([](auto& row) { row.FIELD = "WEAPON_POWER", row.VALUE1 = "5"; });
    m_Levels.SetSingleMonsterAttr(*m_Data, true, nullptr);
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(m_Data->nLevel, 6);
    EXPECT_EQ(Get(BGGameBase::HPMax), 1100);
    EXPECT_EQ(Get(BGGameBase::HPCurValue), 1100);
    EXPECT_EQ(Get(BGGameBase::Atk), 4.5) << "without a second part nothing is added";
    EXPECT_EQ(Get(BGGameBase::WeaponDefense), 40) << "what is added is a whole number";
    EXPECT_EQ(m_Data->AmmuRecoverInternal, 5);
    EXPECT_EQ(m_Data->weaponInfos->MainWeaponInfos[1]->WeaponId, 101);
    ASSERT_EQ(m_Data->GetSkillDatas().size(), 5u);
    EXPECT_EQ(m_Data->GetSkillDatas()[1].nSkillID, 2002);
    EXPECT_EQ(m_Data->GetSkillDatas()[2].nSkillDataType, SkillDataType::RunAttackSkill);

    for (const int32_t number : {40, 30}) {
        const Shared<MonsterLevelPropertyInfo> level = new MonsterLevelPropertyInfo;
        level->LEVEL = number;
        m_Levels.AddInfo(number, *level);
    }
    m_Data->nLevel = 70;
    m_Levels.SetSingleMonsterAttr(*m_Data, false, nullptr);
    EXPECT_EQ(m_Data->nLevel, 40) << "beyond the table the highest level holds";

    const Shared<CharacterData> master = new CharacterData;
    master->m_CharacterProperty = new CharacterProperty;
    master->m_CharacterProperty->SetBatAttr(AttrType_t::HPMax, 3000);
    m_Levels.SetSingleMonsterAttr(*m_Data, false, master.Get());
    EXPECT_EQ(Get(BGGameBase::HPCurValue), 6100);

    m_Imp->Type = 2;
    m_Levels.SetSingleMonsterAttr(*m_Data, false, nullptr);
    EXPECT_NE(TakeLog().find("there is no player"), std::string::npos);
    EXPECT_EQ(Get(BGGameBase::HPCurValue), 6100);
}

}  // namespace
}  // namespace game
