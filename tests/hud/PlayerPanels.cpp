#include "hud/HudFight.h"

namespace game {
namespace {

TEST(PlayerPanels, ShowHowThePlayerStands) {
    HudFight fight;
    Object& panel = *fight.Open("UIMainBattlePanel").FindChild("TopLeftAnchor/Player");
    CharacterPlayer& player = fight.SpawnPlayer({});
    CharacterProperty& property = player.GetProperty();
    EXPECT_EQ(HudFight::TextOf(panel, "HealthLab"), "2900/2900") << "also when he comes after the panel";
    property.SetCurHP(1234.9);
    EXPECT_EQ(HudFight::TextOf(panel, "HealthLab"), "1234/2900");
    EXPECT_NEAR(HudFight::FillOf(panel, "PlayerHealthProgress"), 0.4258f, 0.001f);
    fight.Run(0.2);
    EXPECT_FLOAT_EQ(HudFight::FillOf(panel, "PlayerHealthLost"), 1);
    fight.Run(1.5);
    EXPECT_NEAR(HudFight::FillOf(panel, "PlayerHealthLost"), 0.4258f, 0.001f);
    property.SetCurMP(25);
    EXPECT_FLOAT_EQ(HudFight::FillOf(panel, "PlayerPowerProgress"), 0.25f);
}

TEST(PlayerPanels, EveryShotPutsMarksOut) {
    HudFight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    Object& weapons = *fight.Open("WeaponPanel").FindChild("WeaponFire");
    weapons.SetActive(true);  // though he has none
    fight.Step();
    const Object& panel = *weapons.FindChild("Ammunition");
    const auto count = [&](const char* marks) {
        const std::vector<Object*>& all = panel.FindChild(marks)->GetChildren();
        return std::ranges::count_if(all, [](const Object* mark) { return mark->IsActiveSelf(); });
    };
    EXPECT_EQ(count("BulletGrid"), 30);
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

}  // namespace
}  // namespace game
