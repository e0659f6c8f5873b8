/*
 * Gives fighters orders as level scripts do and checks that each order reaches the right one,
 * leads him where it should and comes to an end whatever gets in between. A test spawns fighters
 * or things, hands a line of text or a small table to SceneDataManager, runs the fight in game
 * time and then looks at positions, states and the number of scripts still open. An order that
 * never ends would hold up its level, so most waits have a limit and fail when it passes. Orders
 * name fighters by label, with 0 for the hero, and places by the numbers of the scene's points.
 */
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "common/ObjectTools.h"
#include "engine/Layers.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Collider.h"
#include "fight/Fight.h"
#include "framework/EntityModule.h"
#include "framework/SceneModule.h"
#include "scene/units/Vehicle.h"
#include "schema/ConfigModel/SceneData.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;

// What scripts do with fighters, in the court. Its second point is the middle.
struct FighterTest : testing::Test {
    // Both calls come before any order: the points that orders name by number belong to this
    // level's scene.
    FighterTest() {
        Level().InitData(1004);
        Level().InitSceneData(1004);
        BGEvent.RegistEvent(EVENT_FIGHT_ScriptGroupFinish, On(&Heard::OnNext, &m_Heard));
    }
    // The level's data is cleared while m_Fight still exists, since members are destroyed after
    // this body.
    ~FighterTest() override { Level().ClearData(); }

    SceneDataManager& Level() const { return *GameEntry::SceneData; }
    // The text is the kind of the order and then its arguments, split by "$". "6$5$2$0.3$2$$" is
    // the same order as Begin(6, "5", "2", "0.3", "2"): the fighter with label 5 goes to point 2,
    // to within 0.3.
    void Do(const char* script) const { Level().ExecuteScript(script); }
    // Waits for every open script and not for one in particular, so a round still going on in the
    // background keeps this false. Tests with such a round use Begin and GoesOn.
    bool IsDone() const { return Level().GetScriptCount() == 0; }

    // An order in a table of its own: whether its next stage has come.
    void Begin(int32_t kind, const char* first, const char* second, const char* third,
               const char* fourth = "") {
        // Cleared before the order starts, since an order may be fulfilled at once and the level
        // go on within the call.
        m_Heard.m_HasGoneOn = false;
        ScriptRow& order = m_Rows.emplace_back();
        order.ScriptStage = 1, order.Type = kind, order.NextStage = "2";
        order.Num1 = first, order.Num2 = second, order.Num3 = third, order.Num4 = fourth;
        ScriptRow& next = m_Rows.emplace_back();
        // The second stage does nothing but report. It is reached when the first order is over,
        // and the event it brings sets m_HasGoneOn.
        next.ScriptStage = 2, next.Type = 303;
        Level().DoLevelScripts(new LevelScriptTable(m_Rows), 1);
    }
    bool GoesOn(double seconds) {
        return m_Fight.RunUntil([&] { return m_Heard.m_HasGoneOn; }, seconds);
    }
    Character& SpawnImp(Vec3 place) {
        Do("61$5$M1$1$1$1$");
        // The fighter is loaded in the meantime. Asked for at once, the label might have no
        // character yet. Half a second later he is there and can be put in his place.
        m_Fight.Run(0.5);
        Character& imp = *GameEntry::Character->GetCharacterByLabel(5);
        imp.GetObject().SetPosition(place);
        return imp;
    }

    EntityLogic& SpawnUnit(int32_t row, Vec3 place, int32_t label) {
        // The id is given at once but the thing itself appears some frames later, so it is waited
        // for before it is used.
        const int32_t id = Level().SpawnSceneUnit(row, PlaceAt(place), label, false, 0);
        EXPECT_TRUE(m_Fight.RunUntil([&] { return GameEntry::Entity->Find(id) != nullptr; }, 1));
        return *GameEntry::Entity->Find(id);
    }

    struct Heard : Live {
        void OnNext(int32_t) { m_HasGoneOn = true; }
        bool m_HasGoneOn = false;
    } m_Heard;
    // Like m_Heard, declared before m_Fight and so still there while the fight is destroyed.
    List<ScriptRow> m_Rows;
    Fight m_Fight;
};

TEST_F(FighterTest, AJumpEndsAtItsPointWhereverTheStickPointedBefore) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    // This first jump leaves the hero with a direction to the left. The ordered one has to go
    // right, from about -4 to point 2 at 0, and would miss it if the old direction still counted.
    hero.GetAI().SendStateMessage(CS::CS_JUMPUP, {CharacterDirection::Left, true, Vec3{-1, 0, 0}});
    m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_IDLE); });
    Do("75$0$2$11201$9$-1$");
    EXPECT_TRUE(hero.GetAI().IsStopAI_InJump);
    m_Fight.Run(0.3);
    EXPECT_GT(hero.GetPosition().y, 1);
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 3));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.3f);
    EXPECT_TRUE(hero.IsInState(CS::CS_PLAYANIMATION)) << "as he lands";
    // These flags belong to the jump. If one stayed set, he would be left without his own mind,
    // invulnerable or facing wrongly.
    EXPECT_FALSE(hero.GetAI().IsStopAI_InJump || hero.GetProperty().IsInvincible_AI || hero.UseFace);
    EXPECT_EQ(hero.GetObject().GetLayer(), layers::Player) << "walls for heroes still hold him";

    hero.GetObject().SetPosition({-4, 0, 0});
    // The second jump starts 0.1 s after the first, while he is in the air. He is then hidden for
    // half a second, during which his way must not go on.
    Do("75$0$2$$9$-1$");
    m_Fight.Run(0.1);
    Do("75$0$2$$9$-1$");
    m_Fight.Run(0.1);
    Do("98$0$1$$$$");
    m_Fight.Run(0.5);
    Do("98$0$0$$$$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 3));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.6f)
        << "the later jump alone leads him, and rests while he is hidden";
}

// A body lies there for a second, and has the label, too.
TEST_F(FighterTest, OrdersAreForTheLiving) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    for (const char* order : {"6$5$2$0.5$2$$", "77$5$0$2$0$0$2", "79$5$0$1$1$$"}) {
        Do("61$5$M1$1$1$1$");
        m_Fight.Run(0.5);
        Character& fallen = *GameEntry::Character->GetCharacterByLabel(5);
        Do("99$5$$$$$");
        // The new fighter gets the label of the one whose body still lies there. A search that
        // stopped at the first match would give the order to the dead, and it would never be
        // fulfilled.
        Do("61$5$M1$3$1$1$");
        m_Fight.Run(0.2);
        ASSERT_TRUE(fallen.IsInState(CS::CS_DIE));
        Do(order);
        EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 9)) << order;
        Do("99$5$$$$$");
        // Lets both bodies disappear, so that the next order finds just the two fighters of its
        // own round.
        m_Fight.Run(3);
    }
    Do("99$0$$$$$");
    m_Fight.Run(2);
    // His height as he lies, measured once he is at rest. An order to jump, as a skill or to a
    // point, must not lift him from it.
    const float lying = hero.GetPosition().y;
    Do("7$0$201$0$$$");
    Do("75$0$2$$9$-1$");
    m_Fight.Run(0.2);
    EXPECT_NEAR(hero.GetPosition().y, lying, 0.05f) << "the dead do not hop";
}

TEST_F(FighterTest, ANewErrandTakesThePlaceOfTheOneBefore) {
    m_Fight.SpawnPlayer({-4, 0, 0});
    Do("61$5$M1$1$1$1$");
    m_Fight.Run(0.5);
    Character& one = *GameEntry::Character->GetCharacterByLabel(5);
    // In each pair the second order comes 0.3 s after the first, while that one still runs. Both
    // have to end, and the stop that the first put on his mind has to be lifted as well.
    const char* const orders[][2] = {
        {"6$5$3$0.5$2$$", "6$5$2$0.5$2$$"},  // sent elsewhere
        {"79$5$0$0.5$1$$", "79$5$0$0$1$$"},  // he shall not follow any more
        {"98$5$1$$$$", "6$5$2$0.5$2$$"},     // he is hidden, and shown on his way
    };
    for (const auto& [first, second] : orders) {
        one.GetObject().SetPosition({3, 0, 0});
        Do(first);
        m_Fight.Run(0.3);
        Do(second);
        m_Fight.Run(0.3);
        // Needed for the last pair, where he was hidden. For the others he is visible already and
        // it changes nothing.
        Do("98$5$0$$$$");
        EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 9)) << first << " " << second;
        EXPECT_FALSE(one.GetAI().IsStopAI) << first << " " << second;
    }
}

TEST_F(FighterTest, ANewMindWaitsUntilHeHasArrived) {
    m_Fight.SpawnPlayer({-4, 0, 0});
    Character& imp = SpawnImp({3, 0, 0});
    Begin(6, "5", "2", "0.5");
    m_Fight.Run(0.3);
    // The order for a new mind comes while he walks and would set him free to fight. It has to
    // wait, so IsStopAI holds until he is there and is lifted afterwards.
    Do("22$5$2$$$$");
    m_Fight.Run(0.1);
    EXPECT_TRUE(imp.GetAI().IsStopAI);
    EXPECT_TRUE(GoesOn(6));
    EXPECT_LT(std::abs(imp.GetPosition().x), 0.5f);
    EXPECT_FALSE(imp.GetAI().IsStopAI);
    // The other way round: the mind order must not end a round that he is walking.
    Do("77$5$0$2|3$0$1$2");
    Do("22$5$1$$$$");
    m_Fight.Run(2);
    EXPECT_FALSE(IsDone()) << "a round goes on";
}

TEST_F(FighterTest, NoWalkKeepsTheLevelWaiting) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Character& imp = SpawnImp({3, 0, 0});
    // Puts him back at 3 and sends him to point 2 again, so each hindrance below meets the same
    // walk. The short run gets him under way first.
    const auto send = [&] {
        imp.GetObject().SetPosition({3, 0, 0});
        Begin(6, "5", "2", "0.3", "2");
        m_Fight.Run(0.2);
    };
    Do("77$5$0$3|2$0$1$2");  // he also goes his round
    send();
    // The animation takes him out of CS_MOVE without the walk's knowing, so the walk has to notice
    // and start again.
    imp.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {11001});
    EXPECT_TRUE(GoesOn(6)) << "something held him up";

    send();
    Do("98$5$1$$$$");
    m_Fight.Run(0.2);
    Do("98$5$0$$$$");
    m_Fight.Run(0.1);
    // Being shown again must not give him back his mind while the errand is still open.
    EXPECT_TRUE(imp.GetAI().IsStopAI) << "he does not fight instead";
    EXPECT_TRUE(GoesOn(6)) << "he was hidden for a while";

    // The hero stands 0.5 before the point, on the imp's way, and the order asks for 0.3. The walk
    // has to end although it may not get that near.
    hero.GetObject().SetPosition({0.5f, 0, 0});
    send();
    EXPECT_TRUE(GoesOn(6)) << "somebody stands before the point";
    hero.GetObject().SetPosition({-4, 0, 0});

    SpawnUnit(11, {0.5f, 0, 0}, 7);
    send();
    EXPECT_TRUE(GoesOn(6)) << "a crate does";
    // The crate is taken away so that the next walk is hindered by the buff alone.
    Do("62$7$$$0$$");

    send();
    imp.GetBuffs().AddBuff(5081, hero.GetCharacterData(), imp.GetCharacterData());
    m_Fight.Run(0.5);
    // Fear makes him run about, which is neither an arrival nor a reason to give up. The level
    // waits until it is over and he has walked there.
    EXPECT_FALSE(m_Heard.m_HasGoneOn);
    EXPECT_TRUE(GoesOn(9)) << "he was afraid";

    send();
    Do("99$5$$$$$");
    m_Fight.Run(0.2);
    // His label belongs to nobody alive now. An order for somebody who cannot come has to let the
    // level go on.
    Begin(6, "5", "2", "0.3", "2");
    EXPECT_TRUE(GoesOn(6)) << "he never comes";
}

TEST_F(FighterTest, NobodyRunsOnTheSpotForALevel) {
    constexpr int32_t kGuard = 2004;
    Character& imp = SpawnImp({3, 0, 0});
    Character& guard = m_Fight.Spawn(kGuard, CampType::Enemy, {-1, 0, 0});
    const auto ends = [&] { return m_Fight.RunUntil([&] { return IsDone(); }, 9); };
    // Point 1 lies beyond -4, so from 3 he has to pass the guard at -1. The same walk is given as
    // an errand and as two kinds of round.
    for (const char* order : {"6$5$1$0.3$2$$", "77$5$0$1$0$0$2", "77$5$1$1$0$0$2"}) {
        guard.GetObject().SetPosition({-1, 0, 0});
        imp.GetObject().SetPosition({3, 0, 0});
        Do(order);
        EXPECT_TRUE(ends()) << order << ": somebody stands in his way";
        // The order may not simply be given up at the obstacle: he has to have come round it and
        // reached the far end.
        EXPECT_LT(imp.GetPosition().x, -4);
        guard.GetObject().SetPosition({8, 0, 0});
        imp.GetObject().SetPosition({3, 0, 0});
        Do(order);
        m_Fight.Run(0.3);
        // The crate appears when he has already set out, so a way that was worked out at the start
        // no longer holds.
        SpawnUnit(11, {1, 0, 0}, 7);
        EXPECT_TRUE(ends()) << order << ": a crate comes into it";
        EXPECT_LT(imp.GetPosition().x, -4);
        Do("62$7$$$0$$");
    }
    const CharacterPlayer& hero = m_Fight.SpawnPlayer({0, 0, 0});
    // The order asks for 0.5, but two bodies keep each other farther apart. He has to count as
    // arrived when he can come no nearer, and stand still instead of running on the spot.
    Do("79$5$0$1$0.5$$");
    EXPECT_TRUE(ends()) << "nearer than two can come";
    EXPECT_TRUE(imp.IsInState(CS::CS_IDLE));
    EXPECT_LT(Length(imp.GetPosition() - hero.GetPosition()), 1);

    constexpr int32_t kBrute = 3001;
    m_Fight.Spawn(kBrute, CampType::Enemy, {-3, 0, -0.6f});
    hero.GetObject().SetPosition({-5, 0, -0.6f});
    Do("6$0$2$0.3$2$$");
    EXPECT_TRUE(ends()) << "a boss stands before the player";
}

TEST_F(FighterTest, ABossHoldsUpNoLevelWhereverHeStands) {
    constexpr int32_t kBrute = 2101;
    const CharacterPlayer& hero = m_Fight.SpawnPlayer({});
    Character& brute = m_Fight.Spawn(kBrute, CampType::Enemy, {});
    // Keeps the boss where the loop puts him, so that each pass tests exactly one place.
    brute.GetAI().IsStopAI = true;
    // 13 places by 9 make 117 around the point. Steps of 0.25 are exact in a float, so the last
    // ones, 2 and 1, are reached.
    for (float x = -1; x <= 2; x += 0.25f)
        for (float z = -1; z <= 1; z += 0.25f) {
            brute.GetObject().SetPosition({x, 0, z});
            hero.GetObject().SetPosition({4, 0, 0});
            Do("6$0$2$0.3$2$$");
            EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6)) << x << " " << z;
            // If a pass failed, its order would still be open and would spoil the passes after it.
            Level().ClearScripts();
        }
}

TEST_F(FighterTest, WhoPassesNearAPointDoesNotTakeIt) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-2.5f, 0, 0});
    Character& imp = SpawnImp({-1.3f, 0, 0});
    // The imp walks ahead of the hero and in the same direction, across the point. If his passing
    // counted as somebody standing there, the hero would stop short and be more than 0.4 away.
    imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
    Do("6$0$2$0.3$2$$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.4f);
}

TEST_F(FighterTest, WhoIsStoppedStandsAndStaysSo) {
    m_Fight.SpawnPlayer({-4, 0, 0});
    Character& imp = SpawnImp({3, 0, 0});
    // One order names the fighter by his label, the other uses -2, which takes him in as well.
    // Either has to end a walk that is under way, not just forbid the next one.
    for (const char* stop : {"21$1$5$$$$", "21$1$-2$$$$"}) {
        imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{-1, 0, 0}, 1.0f});
        m_Fight.Run(0.1);
        Do(stop);
        m_Fight.Run(0.1);
        EXPECT_TRUE(imp.IsInState(CS::CS_IDLE)) << stop;
        Do("21$0$-2$$$$");
    }
    Begin(6, "5", "2", "0.3", "2");
    m_Fight.Run(0.2);
    // The stop comes during the errand. He still arrives, but the errand's end must not lift a
    // stop that another order has set.
    Do("21$1$5$$$$");
    EXPECT_TRUE(GoesOn(6));
    EXPECT_TRUE(imp.GetAI().IsStopAI) << "on an errand, too";
}

TEST_F(FighterTest, TownspeopleWalkWhereTheyAreSent) {
    constexpr int32_t kSmith = 6001;
    m_Fight.SpawnPlayer({4, 0, 0});
    // SpawnPerson gives him no label that a script could use, so he gets the imp's 5 here.
    m_Fight.SpawnPerson(kSmith, {-2, 0, 0}).GetCharacterData()->Label = 5;
    Begin(6, "5", "2", "0.3", "1");
    EXPECT_TRUE(GoesOn(4));
}

TEST_F(FighterTest, TheWayOfATownsmanStaysTheSameHoweverOftenItIsRead) {
    constexpr int32_t kSmith = 6001;
    auto& data = dynamic_cast<CharacterNpcData&>(*m_Fight.SpawnPerson(kSmith, {}).GetCharacterData());
    data.NpcInfo->MOVE_POINT = "1|2";
    // Reading twice must give 2 points and not 4: the list has to be filled anew and not added to.
    for (int i = 0; i < 2; ++i) {
        data.InitCharacterProperty();
        EXPECT_EQ(data.MovePoint.size(), 2u);
    }
}

TEST_F(FighterTest, ATouchOfTheStickOnlyInterruptsAWalk) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Begin(6, "0", "2", "0.3", "2");
    m_Fight.Run(0.2);
    // What the stick does when a player pushes it: the flag, the direction and then the move. All
    // three point away from the goal.
    hero.m_IsRockerControl = true;
    hero.m_JoyStickDirection = {-1, 0, 0};
    hero.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{-1, 0, 0}, 1.0f});
    m_Fight.Run(0.3);
    // The stick is let go by the flag alone. From here on the order has to take over again and
    // bring him back from beyond -4 to 0.
    hero.m_IsRockerControl = false;
    EXPECT_LT(hero.GetPosition().x, -4) << "he has his way";
    EXPECT_TRUE(GoesOn(6));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.4f);
    EXPECT_FALSE(hero.GetAI().IsStopAI) << "who plays by himself goes on";
}

TEST_F(FighterTest, WhoJumpsOrIsThrownSetsOutOnceHeStands) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    // Two orders, two starting places and three ways to be in the air make twelve cases. From 0 he
    // is at his goal already, and the order must still end there.
    for (const char* order : {"6$0$2$0.5$2$$", "77$0$0$2$0$0$2"})
        for (const float from : {-4.0f, 0.0f})  // or from the point itself
            for (const std::string_view act : {"is thrown", "jumps", "strikes as he jumps"}) {
                hero.GetObject().SetPosition({from, 0, 0});
                // A stage of the hero's own skill serves as the blow, with himself as the one who
                // strikes.
                if (act == "is thrown")
                    hero.GetAI().SendStateMessage(
                        CS::CS_KNOCKFLY, {CharacterHitState::HIT_Fly, Vec3{},
                                          hero.GetSkills()->GetSkill(1001)->GetSkillStageData(4), &hero});
                else Do("7$0$201$0$$$");
                m_Fight.Run(0.1);
                // 201 is the jump and 102 the blow. The blow follows 0.1 s later, when he has left
                // the ground.
                if (act == "strikes as he jumps") Do("7$0$102$0$$$");
                Do(order);
                m_Fight.Run(0.2);
                // Shortly after the order he must still be in the air and not walking, or the
                // order would have cut the jump or the fall short.
                EXPECT_TRUE(hero.IsInAir() && !hero.IsInState(CS::CS_MOVE)) << order << from << act;
                EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6)) << order << from << act;
                EXPECT_NEAR(hero.GetPosition().x, 0, 0.5f) << order << from << act;
            }
}

TEST_F(FighterTest, WhoIsSentElsewhereGetsInAfterwards) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    SpawnUnit(16, {4, 0, 0}, 7);
    Do("26$0$7$1$11001$12221$11001");
    m_Fight.Run(0.2);
    // Point 1 is to the left and the boat to the right, so both cannot be done at once. The newer
    // order goes first, and the older one is kept and not dropped.
    Begin(6, "0", "1", "0.3", "2");
    EXPECT_TRUE(GoesOn(3));
    EXPECT_LT(hero.GetPosition().x, -4);
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_StayVehicle) && IsDone(); }, 8));
}

TEST_F(FighterTest, ASkillOfWhoHasJustFallenKeepsNobodyWaiting) {
    m_Fight.SpawnPlayer({-4, 0, 0});
    SpawnImp({3, 0, 0});
    Do("99$5$$$$$");
    m_Fight.Run(0.2);
    // The imp has died but his body is still there. The skill can never be used, so the order has
    // to end almost at once.
    Begin(7, "5", "0", "0");
    EXPECT_TRUE(GoesOn(0.2));
}

TEST_F(FighterTest, WhoDrivesGoesWhereHeIsSent) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    // Puts the hero straight into the cart. The walk ordered next has to drive it, and has to take
    // up the way again after the animation.
    Do("100$1$12221$18$1$$5");
    m_Fight.Run(0.2);
    Do("6$0$2$0.5$2$$");
    m_Fight.Run(0.2);
    hero.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {11001});  // something holds him up
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.6f);
}

TEST_F(FighterTest, WhoStandsAtAPointIsAsNearAsOneCanCome) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({0, 0, 0});
    Do("61$5$M1$1$1$1$");
    m_Fight.Run(0.5);
    // The hero stands on the very point, so 0.2 cannot be reached. The imp is done when he has
    // come as near as the hero lets him.
    Do("6$5$2$0.2$2$$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6));

    constexpr int32_t kSmith = 6001;
    GameEntry::Character->GetCharacterByLabel(5)->GetObject().SetPosition({4, 0, 0});
    Character& smith = m_Fight.SpawnPerson(kSmith, {0, 0, 0});
    // The second place is off the point but near enough to keep him from it, so a check for
    // somebody exactly at the point would not do.
    for (const Vec3 place : {Vec3{0, 0, 0}, Vec3{0.4f, 0, -0.2f}}) {  // at it, and behind it
        hero.GetObject().SetPosition({-4, 0, 0});
        smith.GetObject().SetPosition(place);
        Do("6$0$2$0.2$2$$");
        EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6)) << place.x;
        EXPECT_GT(Length(hero.GetPosition() - smith.GetPosition()), 0.7f) << "he does not go into people";
    }
}

TEST_F(FighterTest, ALeapFromAboveReachesItsPoint) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-3.5f, 0, 0});
    hero.GetObject().SetPosition({-3.5f, 4, 0});
    // From a height of 4 the fall takes longer than from the ground. The speed along the way has
    // to fit that longer time, or he would come down past the point.
    Do("75$0$2$11201$9$-1$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 3));
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.2f);
}

TEST_F(FighterTest, FollowsUntilHeHasArrived) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Do("61$5$M1$1$1$1$");
    m_Fight.Run(0.5);
    Character& follower = *GameEntry::Character->GetCharacterByLabel(5);
    for (const float height : {0.0f, 3.0f}) {  // above him there is no nearer place
        // Without this he would fall from 3 to the ground, and the follower could come nearer than
        // below him.
        hero.GetCharacterData()->StopGravity = height != 0;
        hero.GetObject().SetPosition({-4, height, 0});
        follower.GetObject().SetPosition({3, 0, 0});
        Do("79$5$0$1$1$$");
        m_Fight.Run(0.3);
        EXPECT_TRUE(follower.IsInState(CS::CS_MOVE));
        hero.GetObject().SetPosition({-9, height, 1});  // he goes on
        EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 8)) << height;
        // He ends near where the hero stood, between -5.6 and -2.4, and does not run on to -9.
        // Following is over with the first arrival.
        EXPECT_NEAR(follower.GetPosition().x, -4, 1.6f) << height << ": once he has arrived";
        EXPECT_FALSE(follower.GetAI().IsStopAI);
    }
}

TEST_F(FighterTest, WhoFollowsArrivesWhateverComesBetween) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Character& imp = SpawnImp({3, 0, 0});
    // The hero is the one who follows here and the imp is led after. Each call starts him at -4
    // again and returns when he is on his way.
    const auto follow = [&] {
        hero.GetObject().SetPosition({-4, 0, 0});
        Begin(79, "0", "5", "1", "1.5");
        ASSERT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_MOVE); }, 1));
    };
    follow();
    Do("6$0$1$0.3$2$$");
    // Beyond -4.5 he is on the newer errand, away from the imp. The order to follow is still open
    // then and has to be taken up once that errand is done.
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.GetPosition().x < -4.5f; }, 3));
    EXPECT_FALSE(m_Heard.m_HasGoneOn);
    EXPECT_TRUE(GoesOn(6)) << "he was sent elsewhere";

    for (const bool isStruck : {true, false}) {
        follow();
        if (isStruck)
            hero.GetAI().SendStateMessage(CS::CS_KNOCKFLY,
                                          {CharacterHitState::HIT_Fly, Vec3{-1, 0, 0},
                                           hero.GetSkills()->GetSkill(1001)->GetSkillStageData(4), &imp});
        else Do("7$0$201$0$$$");
        m_Fight.Run(0.1);
        EXPECT_TRUE(hero.IsInAir()) << isStruck;
        EXPECT_TRUE(GoesOn(6)) << isStruck;
    }
    EXPECT_FALSE(hero.GetAI().IsStopAI);

    hero.GetObject().SetPosition({2, 0, 0});
    Do("6$0$1$0.3$2$$");
    ASSERT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_MOVE); }, 1));
    // The script is gone but he is still walking away to point 1. He is already within 1.5 of the
    // imp, so the new order is fulfilled at once, yet it has to stop him, or a second later he
    // would be too far off.
    Do("302$$$$$$");  // which leaves him on his way
    Do("79$0$5$1$1.5$$");
    m_Fight.Run(1);
    EXPECT_LT(Length(hero.GetPosition() - imp.GetPosition()), 1.5f) << "he was there already";
}

TEST_F(FighterTest, ARoundGoesOnPastWhatStandsAtItsPoints) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({0, 0, 0});
    Character& imp = SpawnImp({3, 0, 0});
    const auto passes = [&] {
        // The round leads from -3 to point 2 and then to point 1. The first of them is taken, so
        // he has to count it as passed and go on to the second.
        imp.GetObject().SetPosition({-3, 0, 0});
        Do("77$5$0$2|1$0$0$2");
        return m_Fight.RunUntil([&] { return IsDone(); }, 8);
    };
    EXPECT_TRUE(passes()) << "somebody";
    hero.GetObject().SetPosition({9, 0, 0});
    // The crate stands 0.2 beside the point and covers it, so here it is a thing and not a fighter
    // that bars the way.
    SpawnUnit(11, {0.2f, 0, 0}, 7);
    EXPECT_TRUE(passes()) << "a crate";
}

TEST_F(FighterTest, WalksToAThingAndSitsDownInIt) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    EntityLogic& boat = SpawnUnit(16, {0, 0, 0}, 7);
    OtherTool::GetChildWithName("Point_Top", boat.GetObject())->SetPosition({0, 0.2f, 0});
    // Without colliders nothing keeps him from walking to the middle of the boat, where he is
    // expected to sit.
    for (Collider* box : boat.GetObject().GetAllBelow<Collider>()) box->SetEnabled(false);
    Do("26$0$7$1$11001$12221$11001");
    m_Fight.Run(0.3);
    ASSERT_TRUE(hero.IsInState(CS::CS_MOVE));
    // He is taken out of his walk before he has reached the boat, and the order has to set him
    // going again.
    hero.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {11001});  // something holds him up
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_StayVehicle); }));
    EXPECT_TRUE(IsDone());
    EXPECT_NEAR(hero.GetPosition().x, 0, 0.5f);
    Do("26$0$7$0$11001$12221$11001");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_IDLE); }));
    EXPECT_FALSE(hero.IsInVehicle);
}

TEST_F(FighterTest, GettingInEndsForWhoeverIsSent) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    SpawnUnit(16, {0, 0, 0}, 7);
    const auto seats = [&](const char* order) {
        Do(order);
        return m_Fight.RunUntil([&] { return IsDone() && hero.IsInState(CS::CS_StayVehicle); }, 6);
    };
    // The boat keeps its colliders here, so he has to get in although he cannot reach its middle.
    EXPECT_TRUE(seats("26$0$7$1$11001$12221$11001")) << "from its left end";
    // He is in his seat when the order comes. There is no way left to walk, and the order has to
    // end all the same.
    EXPECT_TRUE(seats("26$0$7$1$11001$12221$11001")) << "who sits there already";
    Do("26$0$7$0$11001$12221$11001");
    m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_IDLE); });

    Do("26$0$7$1$11001$12221$11001");
    Do("99$0$$$$$");
    m_Fight.Run(1);
    // The hero can rise again, so his order waits for him. The imp further down cannot, and his
    // order has to end.
    EXPECT_FALSE(IsDone());
    hero.ReLive(true);
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_StayVehicle); }, 6))
        << "once he has risen";

    Do("61$5$M1$1$1$1$");
    m_Fight.Run(0.5);
    Do("26$5$7$1$11001$12221$11001");
    Do("99$5$$$$$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6)) << "he never comes";
}

TEST_F(FighterTest, WhatGoesLeavesNobodySeated) {
    // Notes each getting in and getting out in order, so that a missing or doubled event shows in
    // the text.
    struct Buttons : Live {
        void OnIn(std::string_view) { m_Log += "in "; }
        void OnOut() { m_Log += "out "; }
        std::string m_Log;
    } buttons;
    BGEvent.RegistEvent(EVENT_FIGHT_ENTERVEHICLE, On(&Buttons::OnIn, &buttons));
    BGEvent.RegistEvent(EVENT_FIGHT_LEVELVEHICLE, On(&Buttons::OnOut, &buttons));
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    const auto stands = [&] {
        return m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_IDLE) && !hero.IsInVehicle; }, 2);
    };
    Do("100$1$12221$18$1$$5");
    m_Fight.Run(0.5);
    // A second cart for one who already drives. He has to leave the first, hence "in out in ", and
    // that one has to disappear, so one vehicle is left.
    Do("100$1$12221$18$1$$5");
    m_Fight.Run(0.5);
    EXPECT_TRUE(hero.IsInState(CS::CS_DriveVehicle));
    EXPECT_EQ(buttons.m_Log, "in out in ");
    ASSERT_EQ(Level().GetUnits().GetAll<SceneUnit_Vehicle>().size(), 1u);
    Level().HideSceneUnit(Level().GetUnits().GetAll<SceneUnit_Vehicle>()[0]->GetId());
    EXPECT_TRUE(stands()) << "the cart has gone";
    EXPECT_EQ(buttons.m_Log, "in out in out ");

    SpawnUnit(16, {0, 0, 0}, 7);
    SpawnUnit(16, {0, 0, 2}, 8);
    Do("26$0$7$1$11001$12221$11001");
    ASSERT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_StayVehicle); }, 6));
    // The wrong boat goes first: its end must not unseat somebody who sits in another.
    Do("62$8$$$0$$");
    m_Fight.Run(0.5);
    EXPECT_TRUE(hero.IsInState(CS::CS_StayVehicle)) << "another boat";
    Do("62$7$$$0$$");
    EXPECT_TRUE(stands()) << "his boat has gone";
}

TEST_F(FighterTest, WhoIsPutIntoTheCartWhileHeLiesDeadDrivesLater) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Do("99$0$$$$$");
    m_Fight.Run(1);
    // He cannot be seated while he lies dead, so the order has to be kept until he is alive again.
    // Afterwards the cart has to obey as usual.
    Do("100$1$12221$18$1$$5");
    hero.ReLive(true);
    ASSERT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_DriveVehicle); }, 6));
    Do("6$0$2$0.5$2$$");
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }, 6));
}

TEST_F(FighterTest, TheWheelsStandWithTheCart) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Do("100$1$12221$18$1$$5");
    m_Fight.Run(1);
    const Animation& cart =
        *Level().GetUnits().GetAll<SceneUnit_Vehicle>()[0]->GetObject().GetBelow<Animation>();
    // A long drive and a mere touch of the stick. After 0.1 s the cart has hardly set out, and its
    // clip has to stop in that case as well.
    for (const double way : {1.0, 0.1}) {
        hero.m_IsRockerControl = true;
        hero.m_JoyStickDirection = {1, 0, 0};
        hero.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, hero.m_JoyStickDirection, 1.0f});
        m_Fight.Run(way);
        EXPECT_TRUE(cart.IsPlaying("DriverForward"));
        hero.m_IsRockerControl = false;
        hero.m_JoyStickDirection = {};
        m_Fight.Run(0.35);
        EXPECT_FALSE(cart.IsPlaying("DriverForward")) << "after " << way << " s";
    }
}

TEST_F(FighterTest, WhoComesOverIsNoTargetAnyMore) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    Character& imp = SpawnImp({-2, 0, 0});
    hero.SetMyCurrentTarget(&imp);
    // The last number is the side he is put on. With 1 he remains a foe and the hero keeps his
    // target, with 0 he stops being one and the target has to be dropped.
    Do("63$5$1$$$$");
    EXPECT_EQ(hero.GetMyCurrentTarget(), &imp) << "a foe still";
    Do("63$5$0$$$$");
    EXPECT_FALSE(hero.GetMyCurrentTarget());
}

TEST_F(FighterTest, HangsOnAThingUntilItGoes) {
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-2, 0, 0});
    SpawnUnit(16, {0, 0, 0}, 7);
    // The boat has no place 3, so the order has to end at once and leave the hero where he is.
    // Place 2 exists, and getting there takes a moment.
    Do("70$0$7$1$3$$");
    EXPECT_TRUE(IsDone()) << "it has no such place";
    Do("70$0$7$1$2$$");
    EXPECT_FALSE(IsDone());
    m_Fight.Run(0.6);
    EXPECT_TRUE(IsDone());
    hero.Move({1, 0, 0}, 5);
    m_Fight.Run(0.1);
    // He hangs below the place as its child, so his local position has to stay zero even though he
    // is told to move.
    EXPECT_EQ(hero.GetObject().GetLocalPosition(), Vec3{}) << "whatever he does";
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    m_Fight.Run(0.1);
    EXPECT_TRUE(hero.IsInState(CS::CS_IDLE)) << "he keeps his pose";
    // A blow takes him out of his pose. The usual way back needs the ground, which he does not
    // have here, so he has to get back to CS_IDLE without it.
    hero.GetAI().SendStateMessage(CS::CS_KNOCKFLY,
                                  {CharacterHitState::HIT_Fly, Vec3{1, 0, 0},
                                   hero.GetSkills()->GetSkill(1001)->GetSkillStageData(4), &hero});
    EXPECT_TRUE(m_Fight.RunUntil([&] { return hero.IsInState(CS::CS_IDLE); }, 4))
        << "nobody lies there for ever";
    Character& imp = SpawnImp({2, 0, 0});
    // The hero is below the boat in the tree of objects now. A search for a place in the boat
    // could find one on him, and the imp would end up hanging from the hero.
    Do("70$0$7$1$0$$");
    Do("70$5$7$1$2$$");
    EXPECT_FALSE(imp.GetObject().IsBelow(hero.GetObject())) << "not on who hangs there already";
    // As a child of the boat he would go with it, so he has to be let go before it disappears and
    // be put on the ground.
    Do("62$7$$$0$$");
    m_Fight.Run(0.5);
    EXPECT_TRUE(hero.IsAvailable());
    EXPECT_TRUE(hero.GetCCManager().IsGround());
}

TEST_F(FighterTest, KillsWhoeverIsMeantEvenBeforeHeHasCome) {
    struct Deaths : Live {
        // Labels are noted in the order of the deaths. Two fighters share the 5, so "5 5 " means
        // that both have died.
        void OnDeath(Ptr<CharacterData> data) { m_Labels += std::to_string(data->Label) + " "; }
        std::string m_Labels;
    } deaths;
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_DIE, On(&Deaths::OnDeath, &deaths));
    CharacterPlayer& hero = m_Fight.SpawnPlayer({-4, 0, 0});
    const auto spawn = [&] {
        // The two that end in 1 have the labels 5 and 6, the two that end in 0 have 5 and 7. The
        // cases below tell these pairs apart.
        for (const char* one : {"61$5$M1$1$1$1$", "61$5$M1$1$1$0$", "61$6$M1$1$1$1$", "61$7$M1$1$1$0$"})
            Do(one);
    };
    // Each script runs twice: while the fighters are still loading and once they are shown.
    // "99$-2" reaches 5 and 6 while they load but all four when they are shown, whereas "93" takes
    // the same two either time.
    const struct {
        const char *m_Script, *m_Loading, *m_Shown;  // labels of the dead
    } cases[] = {
        {"99$5$$$$$", "5 5 ", "5 5 "},
        {"99$-2$$$$$", "5 6 ", "5 5 6 7 "},
        {"93$$$$$$", "5 6 ", "5 6 "},
        {"99$-3$$$$$", "", ""},
    };
    for (const auto& one : cases)
        for (const bool isShown : {false, true}) {
            spawn();
            if (isShown) m_Fight.Run(0.5);
            // Cleared after the spawn, so the text holds just what the script itself does.
            deaths.m_Labels.clear();
            Do(one.m_Script);
            EXPECT_EQ(deaths.m_Labels, isShown ? one.m_Shown : one.m_Loading) << one.m_Script << isShown;
            EXPECT_TRUE(hero.IsAvailable() && !hero.IsInState(CS::CS_DIE));
            // Whoever is left is removed, also the bodies, so that the next case starts with the
            // hero alone. With "99$-3" that is all four.
            for (const Shared<CharacterData>& data : GameEntry::Character->GetAllCharacterDatas())
                if (data != hero.GetCharacterData()) GameEntry::Character->HideCharacter(data->CharacterID);
            m_Fight.Run(0.2);
        }
}

TEST_F(FighterTest, LevelsGoOnFromMapToMap) {
    const auto path = [](const char* scene) { return AssetUtility::Scene::GetSceneAsset(scene); };
    SceneModule& scenes = *GameEntry::Scene;
    // The level of three maps takes the place of the one set up by the fixture. Order 36 loads a
    // map ahead by its number and 16 goes over to it.
    Level().InitData(1005);  // the street, the wharf, the kilns
    Do("36$0$$$$$");
    ASSERT_TRUE(m_Fight.RunUntil([&] { return scenes.IsLoaded(path("LanternStreet")); }));

    Do("36$1$$$$$");
    EXPECT_TRUE(IsDone()) << "it waits for nothing";
    EXPECT_TRUE(scenes.IsLoading(path("Wharf")));
    // The wharf is still loading, so this order has to wait for it. The level's data changes at
    // once all the same, while the street is left when the wharf is there.
    Do("16$1$0$$$$");
    EXPECT_FALSE(IsDone());
    EXPECT_EQ(Level().GetCurrentSceneData()->LevelID, 1015);
    EXPECT_TRUE(m_Fight.RunUntil([&] { return IsDone(); }));
    EXPECT_EQ(scenes.GetActive(), scenes.Find("Wharf"));
    EXPECT_FALSE(scenes.IsLoaded(path("LanternStreet")));

    Do("36$2$$$$$");
    ASSERT_TRUE(m_Fight.RunUntil([&] { return scenes.IsLoaded(path("Kilns")); }));
    // A map loaded ahead stays switched off until the level goes over to it. As it is complete by
    // then, the change needs no waiting.
    EXPECT_FALSE(scenes.Find("Kilns")->IsActive()) << "it would lie upon this one";
    Do("16$2$1$$$$");
    EXPECT_TRUE(IsDone()) << "it is there already";
    EXPECT_TRUE(scenes.Find("Kilns")->IsActive());
    EXPECT_EQ(scenes.GetActive(), scenes.Find("Kilns"));

    Level().InitData(1001);
    Do("36$1$$$$$");  // a level of one map
    EXPECT_TRUE(IsDone());
    // No map can ever arrive for this number, so the order stays open instead of passing for done.
    Do("16$3$0$$$$");
    m_Fight.Run(1);
    EXPECT_FALSE(IsDone()) << "there is no such map";
}

}  // namespace
}  // namespace game
