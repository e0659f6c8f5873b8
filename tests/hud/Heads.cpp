/*
 * Checks what hangs over the characters of a fight: damage numbers, bars with names, and speech
 * bubbles. Numbers and bubbles are children of m_DamageRoot, while the bars lie under the first
 * child of its parent. A bar needs a HUDInfo record under the character's id and appears with the
 * next step after it was asked for, and SetHUDActive then shows it and reads its content anew.
 * Most tests therefore change the character, step or run the fight, and look at the objects
 * themselves.
 */
#include "buff/BuffManager.h"
#include "config/UILanguage.h"
#include "hud/CharacterHud.h"
#include "hud/HudFight.h"
#include "hud/TopUnits.h"
#include "widget/Panel.h"

namespace game {
namespace {

using Damage = DamageResultType;
using Prefab = DamagePrefabType;

TEST(DamageNumbers, LookLikeWhatHappened) {
    // A row names the prefabs for both values of ChooseDamagePrefab's flag, each with and without
    // a weapon. A heal of "-12" looks like damage over time, while one without a minus, such as
    // "much", looks like healing.
    const struct {
        Damage m_Damage;
        const char* m_Text;
        Prefab m_OwnWeapon, m_Own, m_OtherWeapon, m_Other;
    } cases[] = {
        {Damage::DT_COMMON_DAMAGE, "5", Prefab::DamageValueWeaponEnemyNormal, Prefab::DamageValueEnemyNormal,
         Prefab::DamageValueWeaponPlayerNormal, Prefab::DamageValuePlayerNormal},
        {Damage::DT_CRIT_DAMAGE, "5", Prefab::DamageValueWeaponEnemyCri, Prefab::DamageValueEnemyCri,
         Prefab::DamageValueWeaponPlayerCri, Prefab::DamageValuePlayerCri},
        {Damage::DT_BUFF_DAMAGE, "5", Prefab::DamageValueEnemyDot, Prefab::DamageValueEnemyDot,
         Prefab::DamageValuePlayerDot, Prefab::DamageValuePlayerDot},
        {Damage::DT_UNHIT_DAMAGE, "Miss", Prefab::DamageValueEnemyNormal, Prefab::DamageValueEnemyNormal,
         Prefab::DamageValuePlayerNormal, Prefab::DamageValuePlayerNormal},
        {Damage::DT_HEAL_DAMAGE, "-12", Prefab::DamageValueEnemyDot, Prefab::DamageValueEnemyDot,
         Prefab::DamageValuePlayerDot, Prefab::DamageValuePlayerDot},
        {Damage::DT_HEAL_DAMAGE, "much", Prefab::DamageValueEnemyHealth, Prefab::DamageValueEnemyHealth,
         Prefab::DamageValuePlayerHealth, Prefab::DamageValuePlayerHealth},
        {Damage::DT_Parry, "5", Prefab::DamageValueWeaponEnemyParry, Prefab::DamageValueEnemyParry,
         Prefab::DamageValueWeaponPlayerParry, Prefab::DamageValuePlayerParry},
        {Damage::DT_DIZZY, "Dizzy", Prefab::DamageValue, Prefab::DamageValue, Prefab::DamageValue,
         Prefab::DamageValue},
    };
    for (const auto& [damage, text, ownWeapon, own, otherWeapon, other] : cases) {
        // Made anew for each row, as the weapon and shield flags set below would otherwise reach
        // the next one.
        ShowHUDInfo info;
        info.DamageType = damage;
        info.Content = text;
        EXPECT_EQ(ChooseDamagePrefab(info, true), own) << text;
        EXPECT_EQ(ChooseDamagePrefab(info, false), other) << text;
        info.IsWeapon = true;
        EXPECT_EQ(ChooseDamagePrefab(info, true), ownWeapon) << text;
        EXPECT_EQ(ChooseDamagePrefab(info, false), otherWeapon) << text;
        // Set last, because a shield outweighs both the kind of damage and the weapon. Here true
        // gives the prefab with Player in its name, the other way round than in the table.
        info.BIsShieldAbsorb = true;
        EXPECT_EQ(ChooseDamagePrefab(info, true), Prefab::DamageValuePlayerShield);
        EXPECT_EQ(ChooseDamagePrefab(info, false), Prefab::DamageValueEnemyShield);
    }
}

TEST(DamageNumbers, StandBesideTheBodyAndNotOnEachOther) {
    HudFight fight;
    Character& imp = fight.Spawn(2001, CampType::Enemy, {0, 0, 0});
    ShowHUDInfo info;
    info.Owner = &imp;
    info.DamageType = Damage::DT_COMMON_DAMAGE;
    info.Content = "356";
    const Vec3 body = fight.m_Hud.WorldToUI(imp.GetHitPoint(HitPoint::Point_Body)->GetPosition());
    // The numbers' places are local to m_DamageRoot, so the body's place is brought there before
    // they are compared.
    const Vec3 from = fight.m_Hud.m_DamageRoot->ToLocal(body);
    // A reference to the living list, so it grows with each event and is empty once the numbers
    // are gone.
    const auto& numbers = fight.m_Hud.m_DamageRoot->GetChildren();
    for (int i = 0; i < 4; ++i) {
        BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, info);
        const Vec3 way = numbers.back()->GetLocalPosition() - from;
        // Each number starts 20 to 60 units to one side of the body and 50 to 90 above it, seen
        // before any step has moved it.
        EXPECT_TRUE(std::abs(way.x) >= 20 && std::abs(way.x) <= 60 && way.y >= 50 && way.y <= 90) << way.x;
    }
    fight.Step();
    ASSERT_EQ(numbers.size(), 4u);
    EXPECT_EQ(numbers[0]->GetBelow<Label>()->GetText(), "356");
    for (const Object* a : numbers)
        for (const Object* b : numbers) {
            const Vec3 way = a->GetLocalPosition() - b->GetLocalPosition();
            // Two numbers are apart if they differ by more than 50 across or more than 20 in
            // height. A number isn't compared with itself.
            EXPECT_TRUE(a == b || std::abs(way.x) > 50 || std::abs(way.y) > 20);
        }
    fight.Run(5);
    EXPECT_TRUE(numbers.empty());
}

TEST(DamageNumbers, OnlyAWordBeforeANumberStandsAboveIt) {
    HudFight fight;
    const Ptr<Object> critical = fight.m_Hud.GetDamageValue(Prefab::DamageValuePlayerCri);
    const Ptr<Object> praise = fight.m_Hud.GetDamageValue(Prefab::DamageValuePlayerCri);
    // The text is set whole and split in the next step: "Critical" goes to the word and "529" to
    // the number. "Well done" has no number at its end, so it stays in one piece.
    critical->GetBelow<Label>()->SetText("Critical 529");
    praise->GetBelow<Label>()->SetText("Well done");
    fight.Step();
    EXPECT_EQ(HudFight::TextOf(*critical, "Way/Word"), "Critical");
    EXPECT_EQ(HudFight::TextOf(*critical, "Way/Number"), "529");
    EXPECT_EQ(HudFight::TextOf(*praise, "Way/Number"), "Well done");
    // Values without a prefab of their own give an empty pointer, and nothing is thrown.
    for (const int none : {-1, 23, 1000}) EXPECT_FALSE(fight.m_Hud.GetDamageValue(static_cast<Prefab>(none)));
}

// The imp's record must exist as soon as he is spawned, because m_Info is taken from it while the
// fixture is built. It isn't looked up again, so it doesn't follow a record that a test puts in
// its place.
struct OverheadTest : testing::Test {
    HudFight m_Fight;
    Character& m_Imp = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    UIHUDManager& m_Hud = m_Fight.m_Hud;
    const int64_t m_Id = m_Imp.GetCharacterData()->CharacterID;
    HUDInfo& m_Info = *m_Hud.GetHudInfo(m_Id);

    // The bars are found by their place in the tree, the first child beside m_DamageRoot, so a
    // change of that order breaks these tests.
    const std::vector<Object*>& GetHuds() {
        return m_Hud.m_DamageRoot->GetParent()->GetChild(0)->GetChildren();
    }
    // Leaves one bar, made but hidden. The step is needed, as the bar isn't there right after
    // AddMonsterHud. A failed ASSERT ends only this method, and the test goes on.
    void Begin() {
        m_Hud.AddMonsterHud(m_Imp);
        m_Hud.SetHUDActive(m_Id, false);
        m_Fight.Step();
        ASSERT_EQ(GetHuds().size(), 1u);
    }
    // The part of the bar that still shows the life before a blow, from 0 to 1.
    float GetRest() { return HudFight::FillOf(*GetHuds()[0], "Point/ForHPBar/OverlayResidual"); }
};

TEST_F(OverheadTest, EachHasOneAndItGoesWithHim) {
    m_Hud.AddHUDInfo(m_Id, new HUDInfo);
    EXPECT_EQ(m_Hud.GetHudInfo(m_Id), &m_Info) << "the first record stays";
    m_Hud.AddMonsterHud(m_Imp);
    // Asked for twice before the first bar has come, and still only one may appear.
    m_Hud.AddMonsterHud(m_Imp);
    m_Fight.Step();
    EXPECT_EQ(GetHuds().size(), 1u);
    EXPECT_EQ(m_Info.Owner, &m_Imp);
    m_Hud.RemoveHUDInfo(m_Id);
    EXPECT_TRUE(GetHuds().empty());

    m_Hud.AddHUDInfo(m_Id, new HUDInfo);
    m_Hud.AddCharacterHUD(m_Imp, "Assets/Asset/UI/UIPrefab/UIHUD/UIPlayerHUDPanel.template");
    // Hides him between the order for the bar and the step that would bring it, so the late bar
    // must be dropped.
    GameEntry::Character->HideCharacter(m_Id);
    m_Fight.Step();
    EXPECT_TRUE(GetHuds().empty()) << "he was gone before it came";
}

TEST_F(OverheadTest, IsShownOnlyWhenItMayBe) {
    Begin();
    EXPECT_FALSE(GetHuds()[0]->IsActive());
    // A record that isn't enabled refuses SetHUDActive, and IsShow stays false. SetAllHUDActive
    // below shows the bar without the test setting enable again.
    m_Info.enable = false;
    m_Hud.SetHUDActive(m_Id, true);
    EXPECT_FALSE(m_Info.IsShow);
    m_Hud.SetAllHUDActive(true);
    EXPECT_TRUE(GetHuds()[0]->IsActive());
    m_Hud.SetHUDActive(m_Id, false);
    EXPECT_FALSE(GetHuds()[0]->IsActive());
}

TEST_F(OverheadTest, NothingHangsOverWhoIsDeadOrHidden) {
    Begin();
    m_Hud.SetHUDActive(m_Id, true);
    UITalkHud::Create(&m_Imp, "TalkPrefabs", 11, 1, 0);
    // Keeps hold of the bubble itself, whose Main part is switched off while its speaker is
    // hidden.
    const Ref<Object> bubble = m_Hud.m_DamageRoot->GetChild(0);
    m_Imp.HideSelf(true);
    m_Fight.Step();
    EXPECT_FALSE(bubble->FindChild("Main")->IsActive());
    m_Imp.HideSelf(false);
    m_Fight.Step();
    EXPECT_TRUE(GetHuds()[0]->IsActive() && bubble->FindChild("Main")->IsActive());

    // He dies with his bar in use. Showing him again afterwards must not bring it back, as it does
    // for the living a few lines above.
    m_Imp.GetAI().SendStateMessage(CHARACTER_STATE::CS_DIE);
    m_Imp.HideSelf(true);
    m_Imp.HideSelf(false);
    EXPECT_FALSE(GetHuds()[0]->IsActive()) << "he lies there";
    m_Imp.HideSelf(true);
    // Revived while hidden, so being alive alone isn't enough for the bar to show.
    m_Imp.ReLive(true);
    EXPECT_FALSE(GetHuds()[0]->IsActive()) << "nobody sees him get up";
}

TEST_F(OverheadTest, IsOverHimFromTheFirstPictureOn) {
    Begin();
    // Moves him while the bar is hidden. SetHUDActive has to put it in its new place at once, or
    // the bar would be seen at the old one for a frame.
    m_Imp.GetObject().SetPosition({3, 0, 0});
    m_Hud.SetHUDActive(m_Id, true);
    const Vec3 place = GetHuds()[0]->GetPosition(), scale = GetHuds()[0]->GetScale();
    m_Fight.Step();
    EXPECT_NEAR(GetHuds()[0]->GetPosition().x, place.x, 0.01f);
    EXPECT_EQ(GetHuds()[0]->GetScale().x, scale.x);
}

TEST_F(OverheadTest, AFoesWordIsThatOfTheLanguage) {
    // A reference into the monster's own data, so that the loop below can change the word under a
    // bar that exists already.
    std::string& word = dynamic_cast<CharacterMonster&>(m_Imp).GetMonsterData()->MonsterInfo->Head_Text;
    word = "1|MONSTER_IMP";
    Begin();
    for (const char* key : {"MONSTER_IMP", "MONSTER_LION"}) {
        word = std::string("1|") + key;  // as if it was translated
        // The text is looked up on each call and not just when the bar is made, so a new key shows
        // its own word.
        m_Hud.SetHUDActive(m_Id, true);
        EXPECT_EQ(HudFight::TextOf(*GetHuds()[0], "Point/HeadLabel"), UILanguage::GetText(key));
    }
}

TEST_F(OverheadTest, ThePlayersPlaceIsKnownWhoeverMakesHisNameAnew) {
    CharacterPlayer& player = m_Fight.SpawnPlayer({});
    const int64_t id = player.GetCharacterData()->CharacterID;
    for (int i = 0; i < 2; ++i) {
        m_Hud.RemoveHUDInfo(id);
        // A null record isn't stored. Otherwise the real one on the next line would be turned
        // away, since the first record stays.
        m_Hud.AddHUDInfo(id, nullptr);  // keeps nothing
        m_Hud.AddHUDInfo(id, new HUDInfo);
        m_Hud.AddPlayerHud(player);
        m_Fight.Step();
        // Checked in both rounds: the place has to be set again after the record was removed and
        // made anew.
        EXPECT_EQ(m_Hud.OwnerCacheTrans, &player.GetObject());
    }
}

TEST_F(OverheadTest, WhoChangesSidesKeepsTheColourOfHisName) {
    m_Fight.SpawnPlayer({});
    m_Hud.RemoveHUDInfo(m_Id);
    m_Hud.AddHUDInfo(m_Id, new HUDInfo);
    // Gives a foe the bar of a player, which has a name, so that the colours of name and bar can
    // be compared.
    m_Hud.AddPlayerHud(m_Imp);
    m_Fight.Step();
    const Object& hud = *GetHuds().back();
    const std::string name = HudFight::TextOf(hud, "Point/NameLabel");
    const auto getColour = [&] { return hud.FindChild("Point/ForHPBar")->Get<Sprite>()->GetName(); };
    EXPECT_TRUE(name.starts_with("[FF0000]"));
    EXPECT_EQ(getColour(), "part_xt_r03");
    // The data changes first and the event follows. The bar takes the new side's sprite, while the
    // name keeps the red it was made with.
    m_Imp.GetCharacterData()->CampType = CampType::Player;
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CHANGECAMPTYPE, m_Imp.GetCharacterData());
    EXPECT_EQ(getColour(), "part_xt_r06");
    EXPECT_EQ(HudFight::TextOf(hud, "Point/NameLabel"), name);
    m_Imp.GetProperty().CharacterName = "小鬼";  // another language
    // Reads the new name but leaves the old colour before it.
    m_Hud.SetHUDActive(m_Id, true);
    EXPECT_EQ(HudFight::TextOf(hud, "Point/NameLabel"), "[FF0000]小鬼");
}

TEST_F(OverheadTest, WhatABlowTookIsSeenForAMoment) {
    Begin();
    const double life = m_Imp.GetProperty().GetMaxHP();
    // Hit is given the life that remains and not the loss: with a share of 0.6 the bar stands at
    // 0.6.
    const auto hit = [&](double share) {
        m_Fight.Hit(m_Imp, life * share);
        m_Hud.SetHUDActive(m_Id, true);  // as blows do
    };
    hit(0.6);
    EXPECT_FLOAT_EQ(HudFight::FillOf(*GetHuds()[0], "Point/ForHPBar/Overlay"), 0.6f);
    m_Fight.Run(0.5);
    // Half a second after the first blow the rest hasn't moved yet and still shows the full life.
    EXPECT_FLOAT_EQ(GetRest(), 1);
    hit(0.2);
    m_Fight.Run(0.25);
    // The second blow ends the wait, and the rest runs from 1 towards 0.2. After 0.25 seconds it
    // is halfway, (1 + 0.2) / 2 = 0.6, and 0.3 seconds later it has arrived.
    EXPECT_NEAR(GetRest(), 0.6f, 0.05f) << "a further blow lets it run at once";
    m_Fight.Run(0.3);
    EXPECT_FLOAT_EQ(GetRest(), 0.2f);
    hit(0.1);
    m_Fight.Run(0.9);
    // Once the rest has arrived, the next blow begins a new wait, so it still stands at 0.2 after
    // 0.9 seconds.
    EXPECT_FLOAT_EQ(GetRest(), 0.2f);
}

TEST_F(OverheadTest, KnowsWhatHappenedWhileItWasHidden) {
    Begin();
    const Ptr<CharacterData> data = m_Imp.GetCharacterData();
    // Added while the bar is hidden. Its sign must be there once the bar is shown, without another
    // event.
    m_Imp.GetBuffs().AddBuff(2011, data, data);
    m_Fight.Run(0.1);
    m_Hud.SetHUDActive(m_Id, true);
    EXPECT_EQ(GetHuds()[0]->FindChild("Point/BuffGrid")->GetChildCount(), 1u);

    // Hides all bars at their root instead of this one alone. The blow in between has to be on the
    // bar when the root returns.
    m_Hud.SetHudRootActive(false);
    m_Fight.Hit(m_Imp, m_Imp.GetProperty().GetMaxHP() / 2);
    m_Hud.SetHudRootActive(true);
    EXPECT_FLOAT_EQ(HudFight::FillOf(*GetHuds()[0], "Point/ForHPBar/Overlay"), 0.5f);
}

TEST_F(OverheadTest, ABuffIsNamedOnlyAsItComes) {
    CharacterPlayer& player = m_Fight.SpawnPlayer({});
    m_Hud.AddPlayerHud(player);
    m_Fight.Step();
    const Ptr<CharacterData> data = player.GetCharacterData();
    player.GetBuffs().AddBuff(2021, data, data);
    m_Fight.Step();
    const Object& texts = *GetHuds().back()->FindChild("Point/BuffText");
    ASSERT_EQ(texts.GetChildCount(), 1u);
    // The text object stays in the tree after it has faded, so its alpha is asked and not the
    // number of children.
    const auto isSeen = [&] { return texts.GetBelow<Panel>(false)->GetAlpha() > 0; };
    EXPECT_TRUE(isSeen());
    // By now the name has faded. Showing the bar again, alone or with all others, must not play it
    // a second time.
    m_Fight.Run(1.5);
    m_Hud.SetHUDActive(data->CharacterID, true);
    EXPECT_FALSE(isSeen());
    m_Hud.SetAllHUDActive(true);
    EXPECT_FALSE(isSeen());
}

TEST_F(OverheadTest, BubblesSayAStoryAndGiveWayToEachOther) {
    const auto& units = m_Hud.m_DamageRoot->GetChildren();
    UITalkHud::Create(&m_Imp, "TalkPrefabs", 11, 1, 0);
    ASSERT_EQ(units.size(), 1u);
    EXPECT_EQ(HudFight::TextOf(*units[0], "Main/LabelLess"), "!");
    const Ref<Object> first = units[0];
    UITalkHud::Create(&m_Imp, "TalkPrefabs", 11, 1, 0);
    EXPECT_EQ(units.size(), 1u);
    // The reference turns empty when its object is destroyed, which proves that the old bubble was
    // replaced and not used again.
    EXPECT_FALSE(first);
    // A line that doesn't exist still removes the bubble before it and puts none in its place.
    UITalkHud::Create(&m_Imp, "TalkPrefabs", 11, 99, 0);
    EXPECT_TRUE(units.empty()) << "there is no such line";
    UITalkHud::Create(&m_Imp, "TalkPrefabs", 11, 1, 0);
    // The bubble goes by itself within 2.1 seconds.
    m_Fight.Run(2.1);
    EXPECT_TRUE(units.empty());

    CharacterUnitUI::Create(&m_Imp, "TalkPrefabs", 0);
    m_Fight.Run(1);
    EXPECT_EQ(units.size(), 1u);
    // Numbers and units are hidden, but the event to clear them must still arrive. It carries the
    // character's id as a float.
    m_Hud.SetDamageShow(false);
    BGEvent.SendValue(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT.m_Id, static_cast<float>(m_Imp.GetId()));
    EXPECT_TRUE(units.empty());
}

// Scripts may send anything, and who hears it after these panels gets it, too.
TEST(Payloads, OfAnotherKindAreIgnored) {
    // Counts the events that get through to it. It is registered after the panels, so a handler
    // before it that throws or stops the event would show in the count.
    struct Last final : Live {
        int m_Times = 0;
        void OnEvent() { ++m_Times; }
    } last;
    HudFight fight;
    fight.m_Hud.AddPlayerHud(fight.SpawnPlayer({}));
    fight.Open("UIMainBattlePanel");
    CharacterUnitUI::Create(&fight.Spawn(2001, CampType::Enemy, {1, 0, 0}), "TalkPrefabs", 0);
    // Each event here is one that normally carries a certain kind of payload or none at all.
    for (const uint32_t event :
         {EVENT_FIGHT_SHOW_DAMAGE_VALUE.m_Id, EVENT_UI_HUD_STATE_CHANGE.m_Id,
          EVENT_FIGHT_UIINPUT_SHOW_IN.m_Id, EVENT_FIGHT_CHARACTER_CHANGECAMPTYPE.m_Id,
          EVENT_FIGHT_BUFF_ADD.m_Id, EVENT_FIGHT_CHARACTER_HIDE.m_Id, EVENT_FIGHT_SHOW_SKILLCANCELBTN.m_Id,
          EVENT_GREENHAND_START_GREENHAND.m_Id, EVENT_FIGHT_START_SKILLCHARGE.m_Id,
          EVENT_FIGHT_STOP_SKILLCHARGE.m_Id, EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT.m_Id}) {
        last.m_Times = 0;
        BGEvent.Add(event, EventManager::Stage::Dispatch, On(&Last::OnEvent, &last));
        // A text, a vector, a foreign object and nothing at all: four payloads, hence the four
        // calls expected below.
        for (const Value& payload : {Value("yes"), Value(Vec3{1, 2, 3}), Value(last), Value()})
            EXPECT_NO_THROW(BGEvent.SendValue(event, payload)) << event;
        EXPECT_EQ(last.m_Times, 4) << event;
    }
}

TEST(Bubbles, DoNotCoverEachOther) {
    HudFight fight;
    for (int i = 0; i < 3; ++i)
        UITalkHud::Create(&fight.Spawn(2001, CampType::Enemy, {0, 0, 0}), "TalkPrefabs", 11, 1, 0);
    fight.Run(1);  // they push each other aside, and one stays between the others
    Object* root = fight.m_Hud.m_DamageRoot.Get();
    // Measures the bubble in the root's own coordinates, so that boxes of different units can be
    // compared.
    const auto boxOf = [&](size_t i) {
        return GetBounds(*root->GetChild(i)->FindChild("Main/Bubble"), root);
    };
    for (const size_t other : {0, 1}) {
        // The third bubble overlaps each of the others in width, so only height can keep them
        // apart: its lower edge must be above their upper edges.
        EXPECT_TRUE(boxOf(2).m_Low.x < boxOf(other).m_High.x && boxOf(other).m_Low.x < boxOf(2).m_High.x);
        EXPECT_GT(boxOf(2).m_Low.y, boxOf(other).m_High.y);
    }
}

TEST(Bubbles, LeanAwayFromTheComboCounter) {
    HudFight fight;
    Character& imp = fight.Spawn(2001, CampType::Enemy, {0, 0, 0});
    UITalkHud::Create(&imp, "TalkPrefabs", 11, 1, 0);
    fight.Step();
    const Object& unit = *fight.m_Hud.m_DamageRoot->GetChild(0);
    const Object& bubble = *unit.FindChild("Main/Bubble");
    EXPECT_EQ(bubble.GetLocalPosition().x, 0);
    // Walks him to the left in small steps until his unit is 480 from the middle. The bubble must
    // stay visible all the way, or its place at the end would mean nothing.
    while (unit.GetLocalPosition().x > -480) {
        imp.GetObject().Translate({-0.1f, 0, 0});
        fight.Step();
        ASSERT_TRUE(unit.FindChild("Main")->IsActive());
    }
    EXPECT_GT(bubble.GetLocalPosition().x, 0);
    // The text has to move along with its bubble, or it would stand outside it.
    EXPECT_EQ(unit.FindChild("Main/LabelLess")->GetLocalPosition().x, bubble.GetLocalPosition().x);
}

TEST(Bubbles, StandOverTheSpeakersName) {
    HudFight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.m_Hud.AddPlayerHud(player);
    // Each call replaces his bubble with a new one, so the first child is always the one just
    // made. The step puts it in its place.
    const auto getHeight = [&] {
        UITalkHud::Create(&player, "TalkPrefabs", 11, 1, 0);
        fight.Step();
        return fight.m_Hud.m_DamageRoot->GetChild(0)->GetLocalPosition().y;
    };
    const float over = getHeight();
    fight.m_Hud.SetHUDActive(player.GetCharacterData()->CharacterID, false);
    // With the name hidden the bubble comes down by 43 units, give or take one, as it no longer
    // has to clear the name.
    EXPECT_NEAR(over - getHeight(), 43, 1);
}

}  // namespace
}  // namespace game
