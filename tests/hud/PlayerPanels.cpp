/*
 * Checks that the panels show how the player stands: health and power, ammunition around the
 * weapon and the charge of a held skill. Each test builds a HudFight, changes a property or sends
 * a fight event, and reads labels, fills or active marks. Most of these are read without a frame
 * in between; the trailing health bar and the charge need the fight to run.
 */
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "hud/HudFight.h"

namespace game {
namespace {

TEST(PlayerPanels, ShowHowThePlayerStands) {
    HudFight fight;
    Object& panel = *fight.Open("UIMainBattlePanel").FindChild("TopLeftAnchor/Player");
    BGEvent.SendEvent(EVENT_FIGHT_BUFF_ADD, nullptr);  // somebody else's, who is not on view yet either
    CharacterPlayer& player = fight.SpawnPlayer({});
    CharacterProperty& property = player.GetProperty();
    EXPECT_EQ(HudFight::TextOf(panel, "HealthLab"), "2900/2900") << "also when he comes after the panel";
    property.SetCurHP(1234.9);
    // The label cuts the fraction off, while the bar stands at 1234.9 / 2900, about 0.4258.
    EXPECT_EQ(HudFight::TextOf(panel, "HealthLab"), "1234/2900");
    EXPECT_NEAR(HudFight::FillOf(panel, "PlayerHealthProgress"), 0.4258f, 0.001f);
    fight.Run(0.2);
    // The bar of lost health waits: it is still full after 0.2 seconds and has come down to the
    // real one 1.5 seconds later.
    EXPECT_FLOAT_EQ(HudFight::FillOf(panel, "PlayerHealthLost"), 1);
    fight.Run(1.5);
    EXPECT_NEAR(HudFight::FillOf(panel, "PlayerHealthLost"), 0.4258f, 0.001f);
    property.SetCurMP(25);
    EXPECT_FLOAT_EQ(HudFight::FillOf(panel, "PlayerPowerProgress"), 0.25f);
    // A hidden panel has to catch up when it is shown again, with no further change to tell it.
    panel.SetActive(false);
    property.SetCurHP(2000);
    panel.SetActive(true);
    EXPECT_EQ(HudFight::TextOf(panel, "HealthLab"), "2000/2900");
}

TEST(PlayerPanels, EveryShotPutsMarksOut) {
    HudFight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    Object& weapons = *fight.Open("WeaponPanel").FindChild("WeaponFire");
    weapons.SetActive(true);  // though he has none
    fight.Step();
    Object& panel = *weapons.FindChild("Ammunition");
    panel.SetActive(true);
    const auto count = [&](const char* marks) {
        const std::vector<Object*>& all = panel.FindChild(marks)->GetChildren();
        return std::ranges::count_if(all, [](const Object* mark) { return mark->IsActiveSelf(); });
    };
    EXPECT_EQ(count("BulletGrid"), 30);
    // Thirty marks stand for 60 rounds, two each, rounded down: 59.9 leaves 29 and 0.1 leaves
    // none. No frame runs between the cases, so marks on their way out add up: 1, then 10, still
    // 10 after refilling, and 30 at the end.
    const struct {
        double m_Left;  // of 60
        int m_Marks, m_Lost;
    } cases[] = {{59.9, 29, 1}, {40, 20, 10}, {60, 30, 10}, {0.1, 0, 30}};
    for (const auto& [left, marks, lost] : cases) {
        player.GetProperty().SetCurAmmu(left);
        EXPECT_EQ(count("BulletGrid"), marks) << left;
        EXPECT_EQ(count("BulletEffectGrid"), lost) << left;
    }
}

TEST(PlayerPanels, AHeldSkillChargesInSteps) {
    HudFight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.m_Hud.AddPlayerHud(player);
    fight.Step();
    // Found by position: the player's HUD is the first one, since no other is added.
    const Object& gauge =
        *fight.m_Hud.m_DamageRoot->GetParent()->GetChild(0)->GetChild(0)->FindChild("Point/ChargeCountPart");
    Skill& skill = *player.GetSkills()->GetSkill(1002);
    // Made by hand instead of by a cast, so that the test sets the number and length of the steps.
    // The events carry its address, so it must outlive the charging.
    SkillDamageAction action(player, 1002, *skill.GetSkillStageData(1), *skill.GetSkillAppear(1));
    action.MaxChargeCount = 3;
    action.ChargeTime = 0.5f;
    BGEvent.SendEvent(EVENT_FIGHT_START_SKILLCHARGE, &action);
    EXPECT_TRUE(gauge.IsActive());
    const std::vector<Object*>& marks = gauge.FindChild("ChargeGrid")->GetChildren();
    ASSERT_EQ(marks.size(), 3u);
    EXPECT_FALSE(marks[0]->IsActive());
    // Three marks share a width of 100, which puts them 33.33 apart.
    EXPECT_NEAR(marks[2]->GetLocalPosition().x - marks[1]->GetLocalPosition().x, 100 / 3.0f, 0.01f);
    fight.Run(0.75);
    // Three steps of 0.5 seconds make 1.5, so after 0.75 the gauge is half full.
    EXPECT_NEAR(HudFight::FillOf(gauge, "ChargeCountSpr"), 0.5f, 0.03f);
    BGEvent.SendEvent(EVENT_FIGHT_STOP_SKILLCHARGE, &player);
    EXPECT_FALSE(gauge.IsActive());

    BGEvent.SendEvent(EVENT_FIGHT_START_SKILLCHARGE, &action);
    fight.m_Hud.SetHudRootActive(false);
    // The stop arrives while the HUD is hidden; showing it again must not bring back a charge that
    // is over.
    BGEvent.SendEvent(EVENT_FIGHT_STOP_SKILLCHARGE, &player);
    fight.m_Hud.SetHudRootActive(true);
    EXPECT_FALSE(gauge.IsActive()) << "a scene began meanwhile";
}

}  // namespace
}  // namespace game
