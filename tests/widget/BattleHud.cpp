#include "widget/Label.h"
#include "widget/ScriptedTest.h"
#include "widget/Sprite.h"

namespace game {
namespace {

// The game's own battle screen with its script, as a scene uses it.
struct BattleHud : ScriptedTest {
    BattleHud() { Run("hud = require('UI.BattleHud').Open() told = ''"); }

    void Play(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f) {
            Run("hud:Update(0.02)");
            Step();
        }
    }
    template <class T>
    T& Part(const std::string& path) {
        return *m_World.Find("UIBattlePanel")->FindChild(path)->Get<T>();
    }
};

TEST_F(BattleHud, ThumbsSteerAndStrike) {
    Run("function hud.OnAttack(down) told = told .. (down and 'attack ' or 'rest ') end "
        "function hud.OnSkill(number, down) if down then told = told .. number .. ' ' end end "
        "function hud.OnPause() told = told .. 'pause' end");
    m_Screen.Press(0, {152, 152});
    m_Screen.Move(0, {152, 252});
    m_Screen.Press(1, {1164, 118});
    Play(0.02f);
    EXPECT_EQ(Run("return hud.Move").As<Vec2>(), (Vec2{0, 1})) << "as far as the stick goes";
    m_Screen.Release(1, {1164, 118});
    m_Screen.Release(0, {152, 252});
    Tap({1100, 267});
    Tap({1224, 668});
    Play(0.02f);
    EXPECT_EQ(Run("return hud.Move").As<Vec2>(), Vec2{});
    EXPECT_EQ(Run("return told").ToText(), "attack rest 2 pause");
}

TEST_F(BattleHud, WhatIsLostTrailsBehind) {
    const Sprite &fill = Part<Sprite>("TopLeftAnchor/Player/Hp/Fill"),
                 &trail = Part<Sprite>("TopLeftAnchor/Player/Hp/Trail");
    Run("hud:ShowHp(2000, 2000)");
    Run("hud:ShowHp(1000, 2000)");
    EXPECT_EQ(Part<Label>("TopLeftAnchor/Player/Hp/Number").GetText(), "1,000 / 2,000");
    Play(0.3f);
    EXPECT_EQ(fill.GetFill(), 0.5f);
    EXPECT_EQ(trail.GetFill(), 1);
    Play(0.25f);
    EXPECT_NEAR(trail.GetFill(), 0.75f, 0.1f);
    Play(0.3f);
    EXPECT_EQ(trail.GetFill(), 0.5f);
}

TEST_F(BattleHud, ABossHasSeveralBars) {
    const Sprite& fill = Part<Sprite>("TopAnchor/Boss/Fill");
    const Label& bars = Part<Label>("TopAnchor/Boss/Bars");
    const struct {
        const char* m_Hp;
        float m_Fill;
        const char* m_Bars;
    } cases[] = {{"300", 1, "x3"}, {"250", 0.5f, "x3"}, {"200", 1, "x2"}, {"60", 0.6f, ""}, {"0", 0, ""}};
    for (const auto& [hp, part, left] : cases) {
        Run("hud:ShowBoss('Boss', " + std::string(hp) + ", 300, 3)");
        EXPECT_NEAR(fill.GetFill(), part, 1e-6f) << hp;
        EXPECT_EQ(bars.GetText(), left) << hp;
    }
    EXPECT_TRUE(fill.GetObject().IsActive());
    Run("hud:ShowBoss()");
    EXPECT_FALSE(fill.GetObject().IsActive());
}

TEST_F(BattleHud, NumbersAndNamesStandOverTheirPoints) {
    Camera& camera = m_World.GetRoot().AddChild("Camera").Add<Camera>();
    camera.GetObject().SetPosition({0, 1, -10});
    m_Lua.Set("camera", camera);
    Run("hud:Close() hud = require('UI.BattleHud').Open(camera) "
        "head = hud:AddHead('Imp') head:Place(Vec3(1, 1, 0)) hud:ShowDamage(Vec3(0, 2, 0), '48', "
        "'DamageValuePlayerNormal')");
    Step();
    const auto pixelOf = [&](const char* name) {
        return (m_World.Find(name)->GetPosition() * 360) + Vec3{640, 360, 0};
    };
    EXPECT_TRUE(Length(pixelOf("CourtMonster") - camera.WorldToScreen({1, 1, 0}) * Vec3{1, 1, 0}) < 0.1f);
    EXPECT_TRUE(Length(pixelOf("DamageValuePlayerNormal") - camera.WorldToScreen({0, 2, 0}) * Vec3{1, 1, 0}) <
                0.1f);
    Play(1.5f);
    EXPECT_FALSE(m_World.Find("DamageValuePlayerNormal")) << "it is gone when it has faded";
    Run("head:Place(Vec3(1, 1, -20))");
    EXPECT_FALSE(m_World.Find("CourtMonster")) << "behind the camera";
    Run("head:Place(Vec3(1, 1, 0)) head:Remove()");
    EXPECT_FALSE(m_World.Find("CourtMonster"));
}

}  // namespace
}  // namespace game
