/*
 * Checks what the units of a level do in a small fight: crates, traps, chests, rings, gates,
 * vehicles and pickups. UnitTest spawns a unit by its row, waits until its object exists and then
 * lets time pass or sends blows and events. Results come back as short texts: labels of broken
 * units from Heard, tips from a piece of Lua, and the rows of the units that have data. A unit has
 * its data before its object has loaded, so the two are looked at separately. Distances and times
 * in the tests are chosen to fall just before or just after a change.
 */
#include <set>

#include "action/InteractionInfo.h"
#include "buff/TriggerPassiveSkill.h"
#include "common/GameEvent.h"
#include "config/tables/SceneTables.h"
#include "effect/CommonEffect.h"
#include "engine/Layers.h"
#include "engine/path/Paths.h"
#include "fight/Fight.h"
#include "scene/UnitQueries.h"
#include "scene/units/Occupy.h"
#include "scene/units/Trap.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"
#include "ui/UIPanelComponent.h"

namespace game {
namespace {

struct UnitTest : testing::Test {
    UnitTest() {
        BGEvent.RegistEvent(EVENT_FIGHT_BROKENSCENEUNIT, On(&Heard::OnBroken, &m_Heard));
        // The panel component is made by hand and hung into GameEntry, while the Lua below
        // replaces the functions that show and hide tips. A shown tip is noted as "+" with its
        // text, a hidden one as "- ".
        GameEntry::UI = &m_Fight.GetWorld().GetRoot().AddChild("UI").Add<UIPanelComponent>();
        Run(R"(tips = ""
            LuaUtil = {
                CallLuaShowUITip = function(panel, text) tips = tips .. "+" .. text .. " " end,
                CallLuaHideUITip = function(panel) tips = tips .. "- " end,
            })");
    }
    // Clears the level while m_Fight, a member, still exists.
    ~UnitTest() override { GameEntry::SceneData->ClearData(); }

    std::string Run(const std::string& code) {
        // Code that returns nothing gives an empty text, so the same method serves for plain
        // commands.
        const Value result = m_Fight.GetWorld().Get<Scripts>().GetLua()->Run(code, "test");
        return result ? result.As<std::string>() : "";
    }
    // Empties the text as it reads it, so a test sees just the tips since the last call.
    std::string TakeTips() { return Run("local all = tips tips = '' return all"); }

    SceneDataManager& Level() const { return *GameEntry::SceneData; }
    template <class T>
    T& Spawn(int32_t row, Vec3 place, int32_t label = 0) {
        const int32_t id = Level().SpawnSceneUnit(row, PlaceAt(place), label, false, 0);
        // The id is known at once but the object comes later, so the fight runs for up to a second
        // until the entity is found. The cast to a reference then throws if the row makes another
        // kind of unit than T.
        EXPECT_TRUE(m_Fight.RunUntil([&] { return GameEntry::Entity->Find(id) != nullptr; }, 1));
        return dynamic_cast<T&>(*GameEntry::Entity->Find(id));
    }
    // The rows of all units that there are.
    std::string GetRows() const {
        std::string rows;
        // Rows come in the order of the level's data, and include broken units that still lie
        // there and units that are still loading.
        for (const Shared<SceneUnitData>& data : Level().GetAllSceneUnitData())
            rows += std::to_string(data->SceneUnitInfo.ID) + " ";
        return rows;
    }

    struct Heard : Live {
        void OnBroken(int32_t label) { m_Broken += std::to_string(label) + " "; }
        std::string m_Broken;
    } m_Heard;
    // Declared after m_Heard and so destroyed before it: the listener outlasts the fight.
    Fight m_Fight;
};

TEST_F(UnitTest, ACrateBreaksAndLeavesWhatItHolds) {
    // He stands 6 m away so that the fruit stays where it falls until he is moved next to it.
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    auto& crate = Spawn<SceneUnit_Crush>(11, {0, 0, 0}, 7);
    // This crate takes two blows. The first leaves it active; the second breaks it, reports label
    // 7 and adds the fruit, row 2, behind the crate's own row.
    crate.BeAttack(hero);
    EXPECT_TRUE(crate.GetData()->IsActive);
    crate.BeAttack(hero);
    EXPECT_FALSE(crate.GetData()->IsActive);
    EXPECT_EQ(m_Heard.m_Broken, "7 ");
    EXPECT_EQ(GetRows(), "11 2 ");
    const Ref<SceneUnit_Crush> broken = &crate;
    // Both limits lie close to the two seconds: after 1.8 s the crate must be there, after 2.2 s
    // it must be gone.
    m_Fight.Run(1.8);
    EXPECT_TRUE(broken) << "it lies for a second and blinks for another";
    m_Fight.Run(0.4);
    EXPECT_FALSE(broken);
    EXPECT_EQ(GetRows(), "2 ");
    m_Fight.Run(1);
    EXPECT_EQ(GetRows(), "2 ") << "he is too far away";
    hero.GetObject().SetPosition({0.8f, 0, 0});
    m_Fight.Run(1);
    EXPECT_EQ(GetRows(), "") << "the fruit has flown to him";
}

TEST_F(UnitTest, ACrateMayHoldWhateverItsRowNames) {
    constexpr int32_t kCrate = 1, kFruit = 2, kCoins = 9, kBow = 71, kPipe = 72, kRocket = 73;
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    std::set<int32_t> missing{kFruit, kCoins, kBow, kPipe, kRocket};
    // What falls out is drawn anew for each crate, so crates are broken until every expected row
    // has turned up, or 400 have been tried.
    for (int i = 0; i < 400 && !missing.empty(); ++i) {
        auto& crate = Spawn<SceneUnit_Crush>(kCrate, {});
        while (crate.GetData()->IsActive) crate.BeAttack(hero);
        for (const Shared<SceneUnitData>& data : Level().GetAllSceneUnitData())
            missing.erase(data->SceneUnitInfo.ID);
        // Empties the level between rounds, so that the next look at the data finds what the next
        // crate has dropped.
        Level().GetUnits().Clear();
        Level().GetUnits().EndClearing();
    }
    // The message is put together just when the check fails, and then the set has a first element
    // to read.
    EXPECT_TRUE(missing.empty()) << *missing.begin();
}

TEST_F(UnitTest, OneThatIsTooSmallToBeSeenIsTold) {
    ConfigModel::SceneTransform place;  // whoever writes one may forget its scale, or a part of it
    place.ID = "12";
    // A scale in one direction is not enough: the message below still calls it 0.
    place.Scale_X = 1;
    TakeLog();
    Level().SpawnSceneUnit(11, place, 0, false, 0);
    // Compares the whole log, so a second message would fail the test, too.
    EXPECT_EQ(TakeLog(), "thing 11 at the place 12 has the scale 0: nobody sees it\n");
}

TEST_F(UnitTest, SplintersThatAScriptHasMadeActiveTakeOneMoreBlow) {
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    auto& crate = Spawn<SceneUnit_Crush>(11, {0, 0, 0}, 7);
    while (crate.GetData()->IsActive) crate.BeAttack(hero);
    // Makes the broken crate active again. It must then accept a blow and turn inactive, or a
    // blast that strikes as long as a unit is active would not end, yet it may not report its
    // label a second time.
    Level().ExecuteScript("24$1$11$$$$");
    ASSERT_TRUE(crate.GetData()->IsActive);
    crate.BeAttack(hero);
    EXPECT_FALSE(crate.GetData()->IsActive) << "a blast strikes until it is not";
    EXPECT_EQ(m_Heard.m_Broken, "7 ") << "once";
}

TEST_F(UnitTest, ACrateGivesWhatItHoldsThoughItsPlaceIsCleared) {
    struct Cleaner : Live {
        void OnBroken(int32_t) {
            // Runs in the middle of the second BeAttack() and removes the data of the very crate
            // that is breaking. The fruit must come out nevertheless, and row 11 must be gone.
            GameEntry::SceneData->ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Crush);
        }
    } cleaner;
    BGEvent.RegistEvent(EVENT_FIGHT_BROKENSCENEUNIT, On(&Cleaner::OnBroken, &cleaner));
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    auto& crate = Spawn<SceneUnit_Crush>(11, {0, 0, 0}, 7);
    crate.BeAttack(hero);
    crate.BeAttack(hero);
    // The crate has been cleared by the listener, so the test looks at the rows and no longer at
    // the unit.
    EXPECT_EQ(GetRows(), "2 ");
}

TEST_F(UnitTest, AScriptChangesTheRowOfOneUnit) {
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    auto& weak = Spawn<SceneUnit_Crush>(11, {0, 0, 0}, 7);
    auto& strong = Spawn<SceneUnit_Crush>(11, {3, 0, 0}, 8);
    // Lua counts from 1, so this is the weak crate. One blow is enough for it now, while the
    // strong one, spawned from the same row, still needs two: a change through the data touches
    // one unit.
    Run(R"(
        local data = GameEntry.SceneData:GetAllSceneUnitData()[1]
        data.SceneUnitInfo.Param1 = 1  -- blows that it takes
        data.SceneUnitType = 1)");
    weak.BeAttack(hero);
    strong.BeAttack(hero);
    EXPECT_EQ(m_Heard.m_Broken, "7 ");
    // Clearing goes by the type in the data. The weak crate was given type 1 and stays, the strong
    // one goes, and row 2 is the fruit of the weak one.
    Level().ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Crush);
    EXPECT_EQ(GetRows(), "11 2 ") << "the first is no crate any more";

    // A whole row, too, and what is spawned keeps it when the script has let go.
    Run(R"(
        local first, second = table.unpack(GameEntry.SceneData:GetAllSceneUnitData())
        local row = first.SceneUnitInfo
        row.ID = 99
        GameEntry.SceneData:SpawnSceneUnit_Crush(GameEntry.SceneData:GetBronPosition(), row, 9, 0)
        first.SceneUnitInfo = second.SceneUnitInfo
        first, second, row = nil, nil, nil
        collectgarbage())");
    // The crate's row was renamed to 99 and used for a new crate, then the old one took over the
    // row of the fruit. That makes 2 for the old crate, 2 for the fruit and 99 for the new one,
    // whose row must hold although Lua has collected its own references.
    EXPECT_EQ(GetRows(), "2 2 99 ");
}

TEST_F(UnitTest, NothingComesOfClearingALevel) {
    m_Fight.SpawnPlayer({6, 0, 0});
    Spawn<SceneUnit>(15, {0, 0, 0});  // powder
    Spawn<SceneUnit>(13, {2, 0, 0});
    Level().SpawnSceneUnit(11, PlaceAt({}), 0, false, 0);  // still loads
    Level().ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Trap);
    // The trap goes, while the unit that has not loaded yet already counts and stays.
    EXPECT_EQ(GetRows(), "15 11 ");
    Level().ClearData();
    // After ClearData() a spawn is refused and gives 0, the id of no unit. Letting time pass then
    // shows that what was still loading does not arrive late.
    EXPECT_EQ(Level().SpawnSceneUnit(11, PlaceAt({}), 0, false, 0), 0);
    m_Fight.Run(0.1);
    EXPECT_EQ(GetRows(), "");
    EXPECT_TRUE(Level().GetAllSceneUnit().empty());
    // A row that is in no table gives 0 as well.
    EXPECT_EQ(Level().SpawnSceneUnit(77777, PlaceAt({}), 0, false, 0), 0);
}

TEST_F(UnitTest, SpikesHurtWhoRollsButNobodyWhomNothingHurts) {
    Character& hero = m_Fight.SpawnPlayer({0, 0, 0});
    Character& person = m_Fight.SpawnPerson(6003, {0, 0, 0.4f});
    // The invincibility of a dodge must not help against spikes: his health has to drop below the
    // full ratio of 1. The person 0.4 m away must survive the same half second.
    hero.GetProperty().IsDodgeInvincible = true;
    Spawn<SceneUnit_Trap>(13, {0, 0, 0});
    m_Fight.Run(0.5);
    EXPECT_LT(hero.GetProperty().GetHPRatio(), 1);
    EXPECT_FALSE(person.IsInState(CHARACTER_STATE::CS_DIE));
}

TEST_F(UnitTest, AChestOpensForWhoHasItsKey) {
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    auto& chest = Spawn<SceneUnit_Interactive>(12, {0, 0, 0}, 4);
    // Plays one turn of work at the chest: a start, then a stop that carries who worked, the label
    // and for how many seconds.
    const auto work = [&](float seconds) {
        BGEvent.SendEvent(EVENT_FIGHT_START_INTERACTION, 4);
        BGEvent.SendEvent(EVENT_FIGHT_STOP_INTERACTION, {&hero, 4, seconds});
    };
    hero.GetObject().SetPosition({0, 0, 0});
    m_Fight.Run(0.3);
    EXPECT_EQ(TakeTips(), "") << "without the key";
    hero.AddHavePickup(6001, 1);
    m_Fight.Run(0.3);
    // The second part of the tip is the label and the third the seconds already worked, so after
    // half a second of work it reads 0.5.
    EXPECT_EQ(TakeTips(), "+2|4|0|0 ");
    work(0.5f);
    EXPECT_EQ(TakeTips(), "- ");
    m_Fight.Run(0.3);
    EXPECT_EQ(TakeTips(), "+2|4|0.5|0 ") << "what was done counts";
    const Ref<SceneUnit_Interactive> its = &chest;
    // Half a second was too little; these 1.3 s complete the work. The chest takes the key,
    // reports its label and can no longer be used, though it stays for a moment before it
    // vanishes.
    work(1.3f);
    EXPECT_EQ(hero.GetHavePickupCount(6001), 0);
    EXPECT_EQ(m_Heard.m_Broken, "4 ");
    EXPECT_FALSE(chest.IsCanInteraction(&hero));
    m_Fight.Run(3);
    EXPECT_FALSE(its);
    EXPECT_EQ(TakeTips(), "- ");
}

TEST_F(UnitTest, OneKeyOpensOneChest) {  // all that falls out of something has the same label
    Character& hero = m_Fight.SpawnPlayer({0, 0, 0});
    hero.AddHavePickup(6001, 2);
    // Both chests have label 0, so the events fit either of them. The hero at 0 is 0.8 m from one
    // and 0.3 m from the other, and the nearer one at -0.3 must open.
    Spawn<SceneUnit_Interactive>(12, {0.8f, 0, 0});
    Spawn<SceneUnit_Interactive>(12, {-0.3f, 0, 0});
    m_Fight.Run(0.5);
    BGEvent.SendEvent(EVENT_FIGHT_START_INTERACTION, 0);
    BGEvent.SendEvent(EVENT_FIGHT_STOP_INTERACTION, {&hero, 0, 1.3f});
    // One of the two keys is left, and one label was reported: the other chest has not reacted to
    // the same event.
    EXPECT_EQ(hero.GetHavePickupCount(6001), 1);
    EXPECT_EQ(m_Heard.m_Broken, "0 ");
    m_Fight.Run(3);
    ASSERT_EQ(Level().GetUnits().GetAll<SceneUnit_Interactive>().size(), 1u);
    // The chest that is left must be the one at 0.8, so its x is above 0.
    EXPECT_GT(Level().GetUnits().GetAll<SceneUnit_Interactive>()[0]->GetObject().GetPosition().x, 0)
        << "the nearer one was meant";
}

TEST_F(UnitTest, AThingHearsOfTheWorkAtItWhereverTheHeroStands) {
    Character& hero = m_Fight.SpawnPlayer({0, 0, 0});
    hero.AddHavePickup(6001, 2);
    Spawn<SceneUnit_Interactive>(12, {0, 0, 0}, 4);
    Spawn<SceneUnit_Interactive>(12, {6, 0, 0}, 5);
    m_Fight.Run(0.5);
    EXPECT_EQ(TakeTips(), "+2|4|0|0 ");
    // The hero stands at thing 4, and the work is at thing 5, 6 m away. The stop must reach 5 by
    // its label, although 4 was started after it and is closer.
    BGEvent.SendEvent(EVENT_FIGHT_START_INTERACTION, 5);
    BGEvent.SendEvent(EVENT_FIGHT_START_INTERACTION, 4);  // the one before was cut short without a word
    BGEvent.SendEvent(EVENT_FIGHT_STOP_INTERACTION, {&hero, 5, 1.3f});
    EXPECT_EQ(m_Heard.m_Broken, "5 ");
}

TEST_F(UnitTest, NoButtonStandsInAFilm) {
    Character& hero = m_Fight.SpawnPlayer({0, 0, 0});
    hero.AddHavePickup(6001, 1);
    Spawn<SceneUnit_Interactive>(12, {0, 0, 0}, 4);
    m_Fight.Run(0.5);
    EXPECT_EQ(TakeTips(), "+2|4|0|0 ");
    // Stopping the input takes the tip away, and allowing it again brings the same tip back.
    Level().IsStopInput = true;
    m_Fight.Run(0.5);
    EXPECT_EQ(TakeTips(), "- ");
    Level().IsStopInput = false;
    m_Fight.Run(0.5);
    EXPECT_EQ(TakeTips(), "+2|4|0|0 ");
    // The hero now works at the thing with label 4. Stopping the input must not hide anything this
    // time, so no "- " is noted.
    hero.GetAI().SendStateMessage(CHARACTER_STATE::CS_INTERACTION, {"4", "0", "9", "0", "", "", "0"});
    Level().IsStopInput = true;
    m_Fight.Run(0.5);
    EXPECT_EQ(TakeTips(), "") << "work that has begun goes on";
}

TEST_F(UnitTest, AThingTakesItsOwnData) {
    const SceneUnitRow& row = *DataConfigSceneUnitInfoList::Singleton().GetInfoById(11);
    // Data for a chest, built on the row of a crate: the class of the data is what has to fit the
    // unit, and not the row.
    const Shared<SceneUnitData> chest = new SceneUnit_InteractiveData(row, 0);
    EXPECT_THROW(Level().GetUnits().Spawn<SceneUnit_Occupy>(PlaceAt({}), chest), std::exception);
    EXPECT_THROW(Level().GetUnits().Spawn<SceneUnit_Crush>(PlaceAt({}), chest), std::exception);
    // Both spawns must fail before the data is entered into the level.
    EXPECT_TRUE(Level().GetAllSceneUnitData().empty());
}

TEST_F(UnitTest, WaysLeadRoundALargeCrate) {
    ConfigModel::SceneTransform place = PlaceAt({});
    place.Scale_X = place.Scale_Y = place.Scale_Z = 3;
    Level().SpawnSceneUnit(11, place, 0, false, 0);
    m_Fight.Run(0.5);
    const Object& crate = Level().GetAllSceneUnit()[0]->GetObject();
    // The collider's size is its own, before scaling, so three times that is its real width. The
    // part cut out of the paths has to be wider still.
    EXPECT_GT(crate.Get<PathCut>()->GetSize().x, crate.Get<BoxCollider>()->GetSize().x * 3);
}

TEST_F(UnitTest, WhatIsBrokenBarsNoWayAndTheCartBreaksIt) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({0, 0, 0});
    auto& crate = Spawn<SceneUnit_Crush>(11, {1, 0, 0});
    // The wall is the collider that bars the way; it runs while the crate is whole and has to stop
    // when the crate breaks.
    const Collider& wall = *crate.GetObject().GetBelow<Collider>();
    EXPECT_TRUE(wall.IsRunning());
    Spawn<SceneUnit>(18, {});  // the cart
    EXPECT_TRUE(m_Fight.RunUntil([&] { return !crate.GetData()->IsActive; }, 1));
    EXPECT_FALSE(wall.IsRunning());
    // Makes the crate active by hand, so that the blow is taken again, and checks that the break
    // is still reported just once.
    crate.GetData()->IsActive = true;
    crate.BeAttack(hero);
    EXPECT_EQ(m_Heard.m_Broken, "0 ") << "only once";
}

TEST_F(UnitTest, ARingIsTakenByStandingInIt) {
    Character& hero = m_Fight.SpawnPlayer({6, 0, 0});
    m_Fight.Spawn(2001, CampType::Enemy, {0, 0, 0});  // monsters do not count
    auto& ring = Spawn<SceneUnit_Occupy>(19, {0, 0, 0}, 9);
    // Refers to the ring's own data, so the checks below see the flag as it changes.
    const auto& data = static_cast<const SceneUnit_OccupyData&>(*ring.GetData());
    m_Fight.Run(1);
    EXPECT_FALSE(data.IsOccupied);
    hero.GetObject().SetPosition({0.5f, 0, 0});
    // The flag is set while the hero stands inside, but the event takes its time: nothing after
    // 4.8 s, label 9 after 5.2 s. The ring is then gone and has left a thing of row 2.
    m_Fight.Run(4.8);
    EXPECT_TRUE(data.IsOccupied);
    EXPECT_EQ(m_Heard.m_Broken, "");
    m_Fight.Run(0.4);
    EXPECT_EQ(m_Heard.m_Broken, "9 ");
    EXPECT_EQ(GetRows(), "2 ");
}

// A box 2 m wide at x = 0: whoever has passed it cannot come back.
TEST_F(UnitTest, AGateOpensInOneDirection) {
    Character& hero = m_Fight.SpawnPlayer({-3, 0, 0});
    Object& gate = m_Fight.GetWorld().GetRoot().AddChild("Gate");
    gate.SetScale({4, 2, 2});
    auto& box = gate.Add<BoxCollider>();
    // Size 0.5 at scale 4 makes 2 m, so the box reaches from -1 to 1.
    box.SetSize({0.5f, 1, 1});
    gate.Add<LockPlayerCheck>().Init(3, 1);
    const auto isOpenAt = [&](float x) {
        hero.GetObject().SetPosition({x, 0, 0});
        m_Fight.Run(0.05);
        // A trigger lets bodies through, a plain collider stops them: true means open.
        return box.IsTrigger();
    };
    // The right edge at 1 plus his radius is where his whole body has just left the box. Staying
    // 0.2 m to either side of it keeps the checks clear of rounding.
    const float clear = 1 + hero.GetProperty().Radius;
    EXPECT_TRUE(isOpenAt(-3));
    EXPECT_TRUE(isOpenAt(clear - 0.2f));
    EXPECT_FALSE(isOpenAt(clear + 0.2f));
    EXPECT_FALSE(isOpenAt(clear - 0.2f)) << "between the two it stays as it is";
}

TEST_F(UnitTest, ALockGoesWithItsFighter) {
    Character& hero = m_Fight.SpawnPlayer({-3, 0, 0});
    // The box is a child of the hero, so the place given counts from him and the box moves along.
    Level().ProgressNodeLock(hero, 3, {0, 1, 0}, {1, 2, 3});
    Level().ProgressNodeLock(hero, 1, {0, 1, 0}, {1, 2, 3});
    const Ref<Object> box = hero.GetObject().FindChild("Lock - 1 NodeLockMonster");
    ASSERT_TRUE(box);
    EXPECT_EQ(box->GetLocalPosition(), (Vec3{0, 1, 0})) << "below him";
    // Kind 0 removes the box, and the reference turns empty with it.
    Level().ProgressNodeLock(hero, 0, {}, {});
    EXPECT_FALSE(box);
}

TEST_F(UnitTest, AWeaponAppearsWithAShowWhereverItComesFrom) {
    const SceneUnitRow& bow = *DataConfigSceneUnitInfoList::Singleton().GetInfoById(71);
    for (const int32_t usesLeft : {0, 3}) {  // what comes from a hand has a number of its own
        Level().SpawnSceneUnit_Pickup(PlaceAt({}), bow, false, usesLeft, 0, 0);
        m_Fight.Run(0.5);
        const auto effects = m_Fight.GetWorld().GetRoot().GetAllBelow<CommonFollowEffect>();
        EXPECT_FALSE(effects.empty()) << usesLeft;
        // Clears the weapon and steps once, so that the next round does not find the effect of
        // this one.
        Level().ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Pickup);
        m_Fight.Step();
    }
}

TEST_F(UnitTest, WhoRidesOnAThingOutlivesIt) {
    Character& hero = m_Fight.SpawnPlayer({-3, 0, 0});
    auto& boat = Spawn<SceneUnit>(16, {});
    // Hiding the boat must let go of what is attached to it, or the hero would go with it.
    GameEntry::Entity->Attach(hero.GetId(), boat.GetId());
    Level().HideSceneUnit(boat.GetId());
    EXPECT_TRUE(hero.IsAvailable());
}

TEST_F(UnitTest, AVehicleHangsOnThePlayer) {
    Character& hero = m_Fight.SpawnPlayer({-3, 0, 0});
    auto& cart = Spawn<SceneUnit>(18, {5, 0, 0});
    // The place given to Spawn() does not matter for a vehicle: it becomes a child of the hero at
    // his own position and takes the layer of the player.
    EXPECT_EQ(cart.GetObject().GetParent(), &hero.GetObject());
    EXPECT_EQ(cart.GetObject().GetLocalPosition(), Vec3{});
    EXPECT_EQ(cart.GetObject().GetLayer(), layers::Player);
    EXPECT_TRUE(hero.GetObject().GetBelow<TriggerPassiveSkill>());
    // With the vehicle gone the hero must be as before: alive, his model back at its place and
    // without the vehicle's trigger.
    Level().ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Vehicle);
    EXPECT_TRUE(hero.IsAvailable());
    EXPECT_EQ(hero.GetModel()->GetLocalPosition(), Vec3{});
    EXPECT_FALSE(hero.GetObject().GetBelow<TriggerPassiveSkill>());
}

TEST_F(UnitTest, BlowsFindWhatBreaks) {
    Character& hero = m_Fight.SpawnPlayer({0, 0, 0});
    hero.SetCharacterDirection(CharacterDirection::Right);
    // Turned by 90 degrees he looks along x, so the crates at 2 and 4 lie before him and the one
    // at -2 behind him.
    hero.GetObject().SetEuler({0, 90, 0});
    auto& near = Spawn<SceneUnit_Crush>(11, {2, 0, 0.3f});
    Spawn<SceneUnit_Crush>(11, {4, 0, 0});
    Spawn<SceneUnit_Crush>(11, {-2, 0, 0});
    Spawn<SceneUnit>(3, {2, 0, 0});  // a sword breaks of nothing
    SkillStageRow stage;
    stage.DAMAGE_TYPE = 1;
    // The query keeps a pointer to the stage, so the damage type set further down counts for the
    // later calls.
    UnitQuery query{hero, &stage};
    EXPECT_EQ(query.InRect(1, 3).size(), 1u);
    // The middle of the second crate is at 4, beyond the reach of 3.7, but its near side is not.
    EXPECT_EQ(query.InRect(1, 3.7f).size(), 2u) << "their bodies count";
    EXPECT_EQ(query.InRect(1, 1, &near.GetObject()).size(), 1u) << "around something else";
    // The sector opens to the front, so the crate at -2 is left out; the circle below has no
    // direction and finds it as well.
    EXPECT_EQ(query.InSector(hero.GetObject(), 2, 90).size(), 1u);
    EXPECT_EQ(query.InCircle({}, 2).size(), 2u);
    query.m_High = 0.2f;
    EXPECT_EQ(query.InCircle({0, 3, 0}, 9).size(), 0u) << "above them";
    query.m_High = 4;
    near.GetData()->IsActive = false;
    // An inactive crate is no target any more, which leaves the one at -2.
    EXPECT_EQ(query.InCircle({}, 2).size(), 1u);
    stage.DAMAGE_TYPE = 3;
    EXPECT_EQ(query.InCircle({}, 9).size(), 0u) << "healing breaks nothing";
}

}  // namespace
}  // namespace game
