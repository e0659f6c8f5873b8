/*
 * Checks the life bars of bosses, first the sums that cut a life into stripes and then the panels
 * that show them. The fixture spawns a boss and an imp in a fight, strikes them and lets frames
 * pass, and the tests read texts, fills and active flags from the panel's objects. Several tests
 * hide a panel while something happens, because a bar must also catch up with what it has missed.
 */
#include "buff/BuffManager.h"
#include "hud/BossPanels.h"
#include "hud/HudFight.h"

namespace game {
namespace {

TEST(Stripes, LieUponEachOther) {
    // Stripes of 333 are filled from the lowest up. 1000 is three full ones and 1 more, so the
    // fourth is in front with 1/333; 999 is exactly three and shows the third one full, not an
    // empty fourth. 340 leaves 7/333 in the second, while its drain of 1300 still reaches into the
    // fourth.
    const struct {
        int32_t m_Life;
        double m_Drain;
        int32_t m_Front;
        float m_Fill;
        int32_t m_DrainNumber, m_Back;
        bool m_DrainCovers, m_BackCovers;
    } cases[] = {
        {1000, 1000, 4, 1 / 333.0f, 4, 3, false, false},
        {999, 999, 3, 1, 3, 2, false, false},
        {333, 333, 1, 1, 1, 0, false, false},
        {300, 500, 1, 300 / 333.0f, 2, 0, true, false},
        {400, 999, 2, 67 / 333.0f, 3, 2, true, false},
        {340, 1300, 2, 7 / 333.0f, 4, 3, true, true},
        {0, 100, 0, 0, 1, 0, true, false},
        {0, 0, 0, 0, 0, -1, false, false},
    };
    for (const auto& [life, drain, front, fill, drainNumber, back, drainCovers, backCovers] : cases) {
        const Stripes stripes(life, drain, 333);
        EXPECT_EQ(stripes.m_Front.m_Number, front) << life;
        EXPECT_NEAR(stripes.m_Front.m_Fill, fill, 1e-5f) << life;
        EXPECT_EQ(stripes.m_Drain.m_Number, drainNumber) << life;
        EXPECT_EQ(stripes.m_Back, back) << life;
        EXPECT_EQ(stripes.m_DrainCovers, drainCovers) << life;
        EXPECT_EQ(stripes.m_BackCovers, backCovers) << life;
    }
}

struct BossTest : testing::Test {
    // Must stay first: the members below are spawned from it, in the order in which they are
    // declared.
    HudFight m_Fight;
    Character& m_Boss = m_Fight.Spawn(3001, CampType::Enemy, {2, 0, 0});
    Character& m_Imp = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    const double m_Life = m_Boss.GetProperty().GetMaxHP();

    BossTest() {
        // Gives the boss three stripes, so that one stripe is a third of his life.
        dynamic_cast<CharacterMonster&>(m_Boss).GetMonsterData()->MonsterInfo->BloodLine_Amount = 3;
    }
};

TEST_F(BossTest, TheOneThatWasHitShowsHisStripes) {
    Object& bar = *m_Fight.Open("EnemyHPPanel").FindChild("EnemyBossStatusBar");
    m_Fight.Hit(m_Imp, 1);
    m_Fight.Step();
    EXPECT_FALSE(bar.IsActive()) << "an imp is no boss";

    const double stripe = m_Life / 3;
    const Object& pieces = *bar.FindChild("HPChangePoint");
    // The number is the life that is left after the blow, not the damage.
    m_Fight.Hit(m_Boss, m_Life - stripe * 0.1);
    m_Fight.Step();
    ASSERT_TRUE(bar.IsActive());
    EXPECT_EQ(HudFight::TextOf(bar, "HealthCountLab"), "X3");
    EXPECT_EQ(pieces.GetChildCount(), 0u) << "it did not know him before";
    // Two blows in one frame: only the last one counts for the bar, and together they break off a
    // single piece.
    m_Fight.Hit(m_Boss, m_Life - stripe * 0.3);
    m_Fight.Hit(m_Boss, m_Life - stripe * 0.4);
    m_Fight.Step();
    EXPECT_EQ(HudFight::TextOf(bar, "HealthCountLab"), "x3");
    // The life is 2.6 stripes, so the third is in front and filled to 0.6.
    EXPECT_NEAR(HudFight::FillOf(bar, "Forward/ForwardSpr"), 0.6f, 0.01f) << "the last of a frame's blows";
    ASSERT_EQ(pieces.GetChildCount(), 1u);
    EXPECT_NEAR(pieces.GetChild(0)->GetLocalPosition().x, 240, 1);

    m_Fight.Run(0.15);
    // The middle layer still stands near the 0.9 that the first blow had left. After 0.45 seconds
    // in all it has come down to the 0.6 of the front.
    EXPECT_GT(HudFight::FillOf(bar, "Midle/MidleSpr"), 0.85f) << "what was lost waits";
    m_Fight.Run(0.3);
    EXPECT_NEAR(HudFight::FillOf(bar, "Midle/MidleSpr"), 0.6f, 0.01f);

    // Less than no life shows as none: no number and an empty front.
    m_Fight.Hit(m_Boss, -50);
    m_Fight.Run(0.5);
    EXPECT_EQ(HudFight::TextOf(bar, "HealthCountLab"), "");
    EXPECT_FLOAT_EQ(HudFight::FillOf(bar, "Forward/ForwardSpr"), 0);
    m_Imp.HideSelf(true);
    EXPECT_TRUE(bar.IsActive()) << "it was another one";
    m_Boss.HideSelf(true);
    EXPECT_FALSE(bar.IsActive());
}

TEST_F(BossTest, WhoChangesSidesIsNoBossAnyMore) {
    m_Fight.SpawnPlayer({});
    Object& bar = *m_Fight.Open("EnemyHPPanel").FindChild("EnemyBossStatusBar");
    m_Fight.Hit(m_Boss, m_Life / 2);
    m_Fight.Step();
    ASSERT_TRUE(bar.IsActive());
    // Changed without a blow, so the bar has to notice it by itself in the next frame.
    m_Boss.GetCharacterData()->CampType = CampType::Player;
    m_Fight.Step();
    EXPECT_FALSE(bar.IsActive());
    m_Fight.Hit(m_Boss, m_Life / 4);
    m_Fight.Step();
    EXPECT_FALSE(bar.IsActive()) << "foes hit her now";
}

TEST_F(BossTest, ABarThatWasHiddenKnowsWhatCameMeanwhile) {
    Object* const panels[] = {&m_Fight.Open("EnemyHPPanel"), &m_Fight.Open("DoubleEnemyHPPanel")};
    // The number by which the double panel finds him; it has to be in the list that is sent below.
    m_Boss.GetCharacterData()->Label = 201;
    BGEvent.SendEvent(EVENT_SHOW_DOUBLE_HP, true);
    BGEvent.SendEvent(EVENT_DOUBLE_MONSTER_LAB, "201|202");
    m_Fight.Hit(m_Boss, m_Life / 2);
    m_Fight.Step();
    for (Object* panel : panels) panel->SetActive(false);
    // Comes while both panels are hidden, so the icon can appear only if they look again once they
    // are shown.
    m_Boss.GetBuffs().AddBuff(2011, m_Boss.GetCharacterData(), m_Boss.GetCharacterData());
    m_Fight.Run(0.1);
    for (Object* panel : panels) {
        panel->SetActive(true);
        m_Fight.Step();
        const Ptr<Object> icon = panel->GetChild(0)->FindChild("BuffGrid")->GetChild(0);
        EXPECT_TRUE(icon && icon->IsActive()) << panel->GetName();
    }
}

TEST_F(BossTest, WhoLeavesInASceneTakesHisBarAlong) {
    Object& panel = m_Fight.Open("EnemyHPPanel");
    m_Fight.Hit(m_Boss, m_Life / 2);
    m_Fight.Step();
    panel.SetActive(false);
    // He leaves while the panel is hidden; a bar that knew only what it sees happen would still
    // show him afterwards.
    m_Boss.HideSelf(true);
    panel.SetActive(true);
    m_Fight.Step();
    EXPECT_FALSE(panel.FindChild("EnemyBossStatusBar")->IsActive());
}

TEST_F(BossTest, TwoHaveTheirOwnStripes) {
    Object& panel = m_Fight.Open("TeamDoubleHPPanel");
    // The labels choose the bars: 201 stands first in the list and gets the first one, 202 the
    // second.
    m_Boss.GetCharacterData()->Label = 201;
    m_Imp.GetCharacterData()->Label = 202;
    BGEvent.SendEvent(EVENT_SHOW_TEAM_DOUBLE_HP, true);
    BGEvent.SendEvent(EVENT_DOUBLE_MONSTER_LAB, "201|202");
    m_Fight.Run(0.5);
    Object &first = *panel.GetChild(0), &second = *panel.GetChild(1);
    EXPECT_EQ(HudFight::TextOf(first, "HealthCountLab"), "x3");
    EXPECT_EQ(HudFight::TextOf(second, "HealthCountLab"), "x1");
    // Half of three stripes is 1.5, so the second is in front and half full.
    m_Fight.Hit(m_Boss, m_Life / 2);
    // No life left: the icon of the dead appears on this bar and not on the other.
    m_Fight.Hit(m_Imp, 0);
    m_Fight.Run(0.5);
    EXPECT_EQ(HudFight::TextOf(first, "HealthCountLab"), "x2");
    EXPECT_NEAR(HudFight::FillOf(first, "Forward/ForwardSpr"), 0.5f, 0.01f);
    const char* const dead = "BackGround/IConBG/EnemyIconObj/DieIcon";
    EXPECT_TRUE(second.FindChild(dead)->IsActive());
    EXPECT_FALSE(first.FindChild(dead)->IsActive());
    BGEvent.SendEvent(EVENT_SHOW_TEAM_DOUBLE_HP, false);
    EXPECT_FALSE(first.IsActive());
}

}  // namespace
}  // namespace game
