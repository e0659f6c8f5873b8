#include <gtest/gtest.h>

#include <map>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/Input.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"
#include "widget/Label.h"
#include "widget/Panel.h"
#include "widget/Screen.h"
#include "widget/Sprite.h"

namespace game {
namespace {

// The battle screen, as its player has it.
struct Battle : testing::Test {
    Battle() { Enter(1101); }
    void Enter(int level) {
        m_Game.reset();
        Options options;
        options.m_Level = level;
        m_Game.emplace(options);
        while (!GameEntry::SceneData->IsGameStart) Step(0.1f);
        Step(1);
        TakeLog();
    }
    void Step(float seconds) {
        for (int frame = 0; frame < static_cast<int>(seconds * 60 + 0.5f); ++frame)
            m_Game->Step(1 / 60.0f, {1280, 720});
    }
    static Character& GetPlayer() { return *GameEntry::Character->GetMainPlayer(); }
    Object& Find(const std::string& path) {
        return *m_Game->GetWorld().Find("UIMainBattlePanel")->FindChild(path);
    }

    std::optional<Game> m_Game;
};

TEST_F(Battle, WhoIsLeftOfTwoBossesHasHisBarAtOnce) {
    GameEntry::SceneData->ExecuteScript("74$201$B1$0$0$1$0&0|2.5|0");
    GameEntry::SceneData->ExecuteScript("74$202$B2$0$0$1$0&0|-2.5|0");
    Step(1);
    const Object &pair = *Find("TopAnchor/DoubleEnemyHPPanel").GetChild(0),
                 &one = Find("TopAnchor/EnemyHPPanel/EnemyBossStatusBar");
    EXPECT_TRUE(pair.IsActive());
    GameEntry::SceneData->ExecuteScript("99$201$$$$$");
    Step(1);
    EXPECT_TRUE(pair.IsActive()) << "one sees his life run out";
    Step(1);
    EXPECT_FALSE(pair.IsActive());
    ASSERT_TRUE(one.IsActive());
    EXPECT_EQ(one.FindChild("BossNameLab")->Get<Label>()->GetText(),
              GameEntry::Character->GetCharacterByLabel(202)->GetProperty().CharacterName);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Battle, WhoComesInAFallenBossesPlaceHasHisBar) {
    const auto send = [](int label) {
        GameEntry::SceneData->ExecuteScript("74$" + std::to_string(label) + "$B1$0$0$1$0&0|2.5|0");
    };
    const Object& pair = Find("TopAnchor/DoubleEnemyHPPanel");
    const auto isWhole = [&] {
        return pair.GetChild(0)->FindChild("Forward/ForwardSpr")->Get<Sprite>()->GetFill() == 1;
    };
    send(201), send(202);
    Step(1);
    GameEntry::Character->HideCharacter(
        GameEntry::Character->GetCharacterByLabel(201)->GetCharacterData()->CharacterID);
    send(201);
    Step(1);
    Character& next = *GameEntry::Character->GetCharacterByLabel(201);
    EXPECT_TRUE(isWhole());
    next.GetProperty().SetCurHP(next.GetProperty().GetMaxHP() * 0.45);
    Step(1);
    EXPECT_FALSE(isWhole());
    for (const float later : {0.5f, 2.0f}) {
        GameEntry::SceneData->ExecuteScript("99$201$$$$$");
        Step(later);
        send(201);
        Step(1);
        EXPECT_TRUE(isWhole()) << "the other one still lies there, " << later;
    }
    for (const int label : {201, 202})
        GameEntry::SceneData->ExecuteScript("99$" + std::to_string(label) + "$$$$$");
    Step(3);
    send(203);
    Step(1);
    Character& last = *GameEntry::Character->GetCharacterByLabel(203);
    last.GetProperty().SetCurHP(last.GetProperty().GetMaxHP() * 0.45);
    const Object& one = Find("TopAnchor/EnemyHPPanel/EnemyBossStatusBar");
    EXPECT_TRUE(one.IsActive());
    send(204);
    Step(1);
    for (const int label : {203, 204})
        GameEntry::SceneData->ExecuteScript("99$" + std::to_string(label) + "$$$$$");
    Step(2);
    EXPECT_FALSE(one.IsActive()) << "nobody is left";
}

// The key for pictures hides all; what the pause hides meanwhile stays so.
TEST_F(Battle, NoNamesStandOverThePause) {
    Input& input = m_Game->GetWorld().GetInput();
    const auto tap = [&](Key key) {
        input.Press(key);
        Step(0.1f);
        input.Release(key);
        Step(0.1f);
    };
    for (const Key key : {Key::KeypadEnter, Key::Escape, Key::KeypadEnter}) tap(key);
    EXPECT_TRUE(m_Game->GetWorld().Find("UIPausePanel"));
    EXPECT_FALSE(UIHUDManager::Singleton()->m_HUDCamera->IsRunning());
    tap(Key::Escape);
    EXPECT_TRUE(UIHUDManager::Singleton()->m_HUDCamera->IsRunning());

    UIHUDManager& names = *UIHUDManager::Singleton();
    const int depth = names.m_HUDCamera->GetDepth();
    names.SetHUDCameraDepth(depth + 2);
    tap(Key::KeypadEnter);
    names.ResetHUDCameraDepth();
    tap(Key::KeypadEnter);
    EXPECT_EQ(names.m_HUDCamera->GetDepth(), depth) << "a close-up that has ended meanwhile";
}

TEST_F(Battle, OnlyTheButtonsThatCountAreThere) {
    const Object& vehicles = Find("BottomRightAnchor/Skills/VehiclePart");
    EXPECT_FALSE(vehicles.IsActive()) << "they would shine through the fist where that is faint";
    BGEvent.SendEvent(EVENT_FIGHT_ENTERVEHICLE, "1");
    Step(0.1f);
    EXPECT_TRUE(vehicles.IsActive());
    BGEvent.SendEvent(EVENT_FIGHT_LEVELVEHICLE);
    Step(0.1f);
    EXPECT_FALSE(vehicles.IsActive());
}

TEST_F(Battle, ATapCountsInTheCloseUp) {
    Screen& screen = m_Game->GetWorld().Get<Screen>();
    GetPlayer().GetProperty().SetCurMP(1000);
    GetPlayer().GetSkills()->ResetPreCD();
    m_Game->GetWorld().GetInput().Press(Key::N);
    for (int frame = 0; frame < 120 && !GameEntry::Camera->IsInCloseUP(); ++frame) Step(1 / 60.0f);
    ASSERT_TRUE(GameEntry::Camera->IsInCloseUP());
    Step(0.1f);
    const Object& fist = Find("BottomRightAnchor/Skills/NormalPart/Fist");
    const Vec2 at = screen.PlaceOf(fist) * Vec2{};
    EXPECT_EQ(screen.HitTest(at), &fist);
}

TEST_F(Battle, WhoRunsHimselfPlaysHimself) {
    BGEvent.SendEvent(EVENT_FIGHT_IS_Show_AutoFightBtn, true);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    Input& input = m_Game->GetWorld().GetInput();
    for (const float seconds : {0.5f, 1.2f}) {
        input.Press(Key::D);
        Step(seconds);
        input.Release(Key::D);
        Step(0.2f);
        EXPECT_EQ(GameEntry::SceneData->AutoFight, seconds < 1);
    }
}

TEST_F(Battle, APressAtASignWaitsUntilHeStandsAndChoosesItOnce) {
    Input& input = m_Game->GetWorld().GetInput();
    const auto run = [&](Key key, float seconds) {
        input.Press(key);
        Step(seconds);
        input.Release(key);
    };
    run(Key::W, 0.8f);
    input.Press(Key::D);
    Step(0.1f);
    input.Press(Key::Space);
    run(Key::D, 0.1f);
    int times = 0;
    for (int frame = 0; frame < 120; ++frame) {
        const bool wasAtIt = GetPlayer().IsInState(CHARACTER_STATE::CS_INTERACTION);
        Step(1 / 60.0f);
        times += !wasAtIt && GetPlayer().IsInState(CHARACTER_STATE::CS_INTERACTION);
    }
    EXPECT_EQ(times, 1);
}

TEST_F(Battle, AThingsButtonShowsNoOthersSign) {
    const auto getSign = [&](const std::string& action) {
        GameEntry::UI->CallLuaShowUITip("UIInteractiveProgressPanel", action + "|1|0|0");
        Step(0.1f);
        return m_Game->GetWorld()
            .Find("UIInteractiveProgressPanel")
            ->FindChild("Icon")
            ->Get<Sprite>()
            ->GetName();
    };
    const std::string lever = getSign("1");
    EXPECT_NE(getSign("2"), lever);
    EXPECT_EQ(getSign("1"), lever) << "the chest's key stays";
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Battle, AFilmHasNoNumbersAndGivesNamesAndLessonsBack) {
    const Object& root = *UIHUDManager::Singleton()->m_DamageRoot;
    const size_t names = root.GetChildren().size();  // of the signs
    EXPECT_GT(names, 9u);
    GameEntry::UI->CallLuaShowUITip("UITargetIndicatorPanel", "fist|tap|30");
    Step(0.1f);
    const Object& finger = *m_Game->GetWorld().Find("UITargetIndicatorPanel")->FindChild("Finger");
    EXPECT_TRUE(finger.IsActive());
    for (const bool isFilm : {true, false}) {
        if (isFilm) GameEntry::UI->CallLuaShowUI("UICloseFightPanel", {});
        else GameEntry::UI->CallLuaHideUI("UICloseFightPanel");
        Step(0.2f);
        BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, {.Owner = &GetPlayer(), .Content = "5"});
        Step(0.1f);
        EXPECT_TRUE(root.IsActive());
        EXPECT_EQ(root.GetChildren().size(), names + !isFilm);
        EXPECT_NE(root.FindChild("DropHud")->IsActive(), isFilm);
        EXPECT_NE(finger.IsActive(), isFilm) << "it would point at nothing";
    }
}

TEST_F(Battle, OnlyALessonAboutButtonsHidesFoesBehindThem) {
    Enter(1006);  // whose first ones wait there
    const Panel& buttons = *Find("BottomRightAnchor").Get<Panel>();
    for (const std::string lesson : {"stick", "fist"}) {
        GameEntry::UI->CallLuaShowUITip("UITargetIndicatorPanel", lesson + "|tap|9");
        Step(2);
        EXPECT_EQ(buttons.GetAlpha() < 1, lesson == "stick");
    }
}

TEST_F(Battle, NumbersStandApart) {
    Enter(1003);
    GameRandom.Seed(3);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    const Object* const root = UIHUDManager::Singleton()->m_DamageRoot.Get();
    std::map<std::pair<const Object*, const Object*>, int> frames;
    size_t most = 0;
    for (int frame = 0; frame < 60 * 40; ++frame) {
        Step(1 / 60.0f);
        std::vector<std::pair<const Object*, Rect>> seen;
        for (const Object* number : root->GetChildren()) {
            const Ptr<Object> way = number->FindChild("Way");
            if (!way || !way->Get<Panel>() || way->Get<Panel>()->GetAlpha() < 0.5f) continue;
            for (const char* part : {"Number", "Word"}) {
                const Object& text = *way->FindChild(part);
                if (text.Get<Label>()->GetText().empty()) continue;
                Rect box = GetBounds(text, root);
                const float margin = (box.m_High.y - box.m_Low.y) * 0.25f;  // above and below letters
                box.m_Low.y += margin, box.m_High.y -= margin;
                for (const auto& [other, its] : seen)
                    if (other != number && !its.And(box).IsEmpty()) ++frames[{other, number}];
                seen.emplace_back(number, box);
            }
        }
        most = std::max(most, seen.size());
    }
    EXPECT_GT(most, 3u);
    for (const auto& [pair, count] : frames) EXPECT_LE(count, 6) << "frames";
}

}  // namespace
}  // namespace game
