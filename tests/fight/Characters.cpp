/*
 * Runs small simulated fights and checks how characters move, collide, strike, die and answer
 * scripts. A test builds a Fight, spawns characters, drives them by state messages, input events,
 * stick fields or Lua, lets simulated time pass with Run, RunUntil or Step, and then compares
 * positions, states or log text. The log, the GameEntry services and the config tables are reached
 * from outside the fight, so tests that compare the log empty it first, and tests that swap a
 * table cell put the old value back.
 */
#include "action/AnimationEventCallBack.h"
#include "action/Appear.h"
#include "ai/AIFSM.h"
#include "base/Temporarily.h"
#include "buff/BuffBase.h"
#include "character/look/Companions.h"
#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "config/tables/AITables.h"
#include "config/tables/CharacterTables.h"
#include "engine/motion/Animation.h"
#include "engine/physics/CharacterController.h"
#include "engine/picture/Cube.h"
#include "fight/Attacks.h"
#include "scene/CameraComponent.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;

TEST(Characters, StandOnTheGroundAndWalkTheWayTheyAreSent) {
    // Throws away what was logged before, so that the comparison at the end covers this fight
    // alone.
    TakeLog();
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({-2, 0, 0});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    fight.Run(0.5);
    EXPECT_EQ(GameEntry::Character->GetMainPlayer(), &player);
    EXPECT_EQ(GameEntry::Character->GetCharactersByLabel(-2).size(), 1u);
    for (const Character* each : {static_cast<Character*>(&player), &imp}) {
        EXPECT_NEAR(each->GetPosition().y, 0, 0.05f);
        EXPECT_TRUE(each->IsInState(CS::CS_IDLE));
    }
    // The arguments of a move are its kind, then a direction or goal, then a speed factor. From x
    // = 3, one second to the left at 1.5 metres a second ends at 3 - 1.5 = 1.5.
    imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{-1, 0, 0}, 1.0f});
    fight.Run(1);
    EXPECT_TRUE(imp.IsInState(CS::CS_MOVE));
    EXPECT_NEAR(imp.GetPosition().x, 1.5f, 0.1f) << "an imp walks 1.5 metres a second";
    EXPECT_LT(imp.GetModel()->GetScale().x, 0) << "who looks left is mirrored";
    EXPECT_EQ(TakeLog(), "");
}

TEST(Characters, JumpAndLand) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.2);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    // RunUntil returns whether the condition came true, and its last argument limits the time, so
    // a jump that never rises fails here instead of hanging.
    EXPECT_TRUE(fight.RunUntil([&] { return player.GetPosition().y > 1.5f; }, 1));
    EXPECT_TRUE(fight.RunUntil([&] { return player.IsInState(CS::CS_IDLE); }, 2));
    EXPECT_NEAR(player.GetPosition().y, 0, 0.05f);
}

TEST(Characters, JumpAndRollWhenAskedALittleEarly) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    // Waits for the last part of a fall, below 0.8 metres but still in the air. A button pressed
    // then comes too early to be obeyed at once and has to be remembered until he lands.
    const auto fall = [&] {
        return fight.RunUntil(
            [&] { return player.IsInState(CS::CS_FALLDOWN) && player.GetPosition().y < 0.8f; });
    };
    // The quarter of a second after the event is long enough to land from below 0.8 metres and to
    // begin what was asked for.
    const auto tell = [&](const auto& event) {
        BGEvent.SendEvent(event);
        fight.Run(0.25);
    };
    fight.Run(0.2);
    tell(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    ASSERT_TRUE(fall());
    // The counterpart to the early press: the same moment and the same wait, but the value false.
    // He must stay on the ground, which shows that a rise in the later step comes from the press
    // and not from the landing.
    BGEvent.SendValue(EVENT_FIGHT_UIINPUT_PLAYERJUMP.m_Id, false);
    fight.Run(0.25);
    EXPECT_LT(player.GetPosition().y, 0.1f) << "he only let go of the button";
    fight.Run(0.5);
    tell(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    ASSERT_TRUE(fall());
    tell(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    // Without a remembered press he would be below 0.1 by now, as seen above, so this height can
    // only belong to a second jump.
    EXPECT_GT(player.GetPosition().y, 0.5f);
    ASSERT_TRUE(fall());
    tell(EVENT_FIGHT_UIINPUT_PLAYERDODGE);
    EXPECT_TRUE(player.IsInState(CS::CS_Dodge));
}

// The server tells others where he looks as the roll begins, and they see him roll there.
TEST(Characters, LookWhereTheyRoll) {
    // Notes the direction at the very moment the state change is announced. Reading it after Dodge
    // returns would also pass if he turned too late for those who listen to the event.
    struct Watcher : Live {
        void OnState(Ptr<Character> one) {
            if (one->IsInState(CS::CS_Dodge)) m_Look = one->GetObject().GetForward().x;
        }
        // Starts at 0, which fails the check for less than -0.9 if no event with the roll ever
        // arrives.
        float m_Look = 0;
    } watcher;
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, On(&Watcher::OnState, &watcher));
    fight.Run(0.2);
    player.Dodge({-1, 0, 0});
    EXPECT_LT(watcher.m_Look, -0.9f);
}

// Two moves follow each other: first towards the imp at x = 1.5, then to a place at x = 5. The
// second must fully replace the first, or he would still be held up by the old target.
TEST(Characters, DriveToAPlaceWhoeverStoodOnTheWayBefore) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {1.5f, 0, 0});
    fight.Run(0.2);
    player.GetAI().SendStateMessage(CS::CS_GoIntoVehicle, {"2", "0", "10101", "6"});
    fight.Run(0.1);
    ASSERT_TRUE(player.IsInState(CS::CS_DriveVehicle));
    player.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToTarget, &imp, 1.0f, 1.0f});
    // The path is laid by hand before the move that uses it, straight from the origin to x = 5.
    player.AStartPath = Path{.m_Points = {{}, {5, 0, 0}}, .m_End = {5, 0, 0}};
    player.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToPos, Vec3{5, 0, 0}, 1.0f, 0.5f});
    fight.Run(0.3);
    player.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {11001});  // afterwards he drives on
    fight.Run(2);
    // The last argument of the move, 0.5, is how far from the goal he may stop: 5 - 0.5 = 4.5. The
    // animation in between only interrupts the drive and must not end it.
    EXPECT_NEAR(player.GetPosition().x, 4.5f, 0.2f);
}

TEST(Characters, DriveAcrossTheStreetToo) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.2);
    player.GetAI().SendStateMessage(CS::CS_GoIntoVehicle, {"2", "0", "12221", "5"});
    fight.Run(0.1);
    player.m_IsRockerControl = true;
    // Mostly along the street and a little across it. At this ratio 4 metres in x bring 4 * 0.3 /
    // 0.95, about 1.26 metres in z, so the limits of 4 and 1 below fit together.
    player.m_JoyStickDirection = {0.95f, 0, 0.3f};
    for (int frame = 0; frame < 60; ++frame) {  // a stick speaks in each
        player.GetAI().SendStateMessage(CS::CS_MOVE,
                                        {MoveType::MT_MoveToDir, player.m_JoyStickDirection, 1.0f});
        fight.Step();
    }
    EXPECT_GT(player.GetPosition().x, 4);
    EXPECT_GT(player.GetPosition().z, 1);
}

TEST(Characters, DoWhatScriptsSay) {
    Fight fight;
    const CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.2);
    // Each message is pasted into a Lua call as its argument list, so the first number is the
    // state as scripts write it. The rest covers the forms the second argument may take: left out,
    // a bare number, a table and nil.
    const struct {
        const char* m_Message;
        CS m_State;
    } cases[] = {{"9", CS::CS_WIN},
                 {"4, 10801", CS::CS_PLAYANIMATION},
                 {"30, {true}", CS::CS_LAND},
                 {"6, nil", CS::CS_PICKUP}};
    // All cases share one player and no time passes between them, so each state is entered
    // straight from the one before.
    for (const auto& one : cases) {
        fight.GetWorld().Get<Scripts>().GetLua()->Run(
            "GameEntry.Character:GetMainPlayer().m_CharacterAI:SendStateMessage(" +
                std::string(one.m_Message) + ")",
            "test");
        EXPECT_TRUE(player.IsInState(one.m_State)) << one.m_Message;
    }
}

TEST(Characters, GoOnWhenScriptsTakeWhatTheySayAndWhereTheyGo) {
    Fight fight;
    Character& smith = fight.SpawnPerson(6001, {});
    CharacterNpcData& data = dynamic_cast<CharacterNpcData&>(*smith.GetCharacterData());
    // Clearing the list later proves something only if it held entries to begin with.
    ASSERT_FALSE(data.m_ChatID.empty());
    data.IsNeedAction = true;
    data.MoveAction = {1};
    data.MovePoint = {{2, 0, 0}, {-2, 0, 0}, {-5, 0, 0}};
    smith.GetProperty().SetMoveSpeed(3);
    // Only the third point lies beyond x = -2, so at -2.5 he must be on his way to it.
    ASSERT_TRUE(fight.RunUntil([&] { return smith.GetPosition().x < -2.5f; }, 30));
    data.m_ChatID.clear();
    // The list shrinks from three points to one while he heads for the third. A position kept from
    // the old list would now lie past its end, so he has to start again with the point at x = 2.
    data.MovePoint = std::vector<Vec3>{{2, 0, 0}};
    smith.GetAI().SendStateMessage(CS::CS_IDLE);
    EXPECT_TRUE(fight.RunUntil([&] { return smith.GetPosition().x > 1; }, 30));
    // Nothing is checked afterwards. The time lets him go on with an empty chat list and a single
    // point, which must not bring the fight down.
    fight.Run(45);
}

// Where a distant fighter's blow leads him the server tells, but not how high, nor at whom he aims.
TEST(Characters, RiseToWhomTheyStrikeForAllToSee) {
    // Four fights: a foe within reach at 3 metres and one out of reach at 7, each struck by a
    // fighter of this machine and by a distant one.
    for (const float away : {3.0f, 7.0f})
        for (const bool isDistant : {false, true}) {
            Fight fight;
            CharacterPlayer& player = fight.SpawnPlayer({});
            fight.Spawn(2001, CampType::Enemy, {away, 0, 0});
            fight.Run(0.2);
            player.GetCharacterData()->IsNetCharacter = isDistant;
            Skill& strike = *player.GetSkills()->GetSkill(1008);
            // For the distant fighter the skill, its stage and the cast are set one by one, in
            // this order, instead of going through ReleaseSkill. The stage has to be chosen before
            // CastSkill plays it.
            if (isDistant) {
                player.IsCanCombo = false;
                player.GetSkills()->SetCurrentSkill(&strike);
                strike.SetSkillStage(1);
                strike.CastSkill();
            } else {
                player.GetSkills()->ReleaseSkill(&strike);
            }
            // Rising is expected exactly when the foe is near, whoever strikes. The third argument
            // of the macro is the comparison value, so at 7 metres the wait must run out without a
            // rise.
            EXPECT_EQ(fight.RunUntil([&] { return player.GetPosition().y > 0.5f; }, 1), away == 3)
                << away << ' ' << isDistant;
        }
}

// Whoever hears of his first buff asks for more of them, and then hides him.
TEST(Characters, ComeOnlyWhenNobodyHasHiddenThemMeanwhile) {
    Fight fight;
    // Changes the request from inside the event, while SpawnMonster, which got that same object,
    // is still busy with it. Both the growing list and the hiding hit the spawn halfway through.
    struct Listener final : Live {
        Listener() { BGEvent.RegistEvent(EVENT_FIGHT_BUFF_ADD, On(&Listener::OnBuff, this)); }
        void OnBuff(Ptr<Character>) {
            ++m_Count;
            m_Request->BuffList.resize(100);
            // 7 is the dwNpcId of the request below, so this hides the very character that is just
            // getting his buffs.
            if (m_IsHiding) GameEntry::Character->HideCharacter(7);
        }
        Shared<CreateCharacterData> m_Request;
        int m_Count = 0;
        bool m_IsHiding = false;
    } listener;
    for (const bool isHiding : {false, true}) {
        // A new request for each round, because the listener has stretched the old list to 100
        // entries.
        listener.m_Request = new CreateCharacterData;
        listener.m_Request->dwNpcId = 7;
        listener.m_Request->nConfigId = 2001;
        for (const int32_t index : {1, 2, 3}) listener.m_Request->AddBuff(1012, index, 60, 1, 1, 0);
        listener.m_Count = 0;
        listener.m_IsHiding = isHiding;
        GameEntry::Character->SpawnMonster(*listener.m_Request);
        fight.Run(0.5);
        // Undisturbed, the three buffs give three events and one monster, and the 97 empty entries
        // added meanwhile count for nothing. Hidden at the first event, he gets no second buff and
        // no monster is left, not even the one that the first round made under the same id.
        EXPECT_EQ(listener.m_Count, isHiding ? 1 : 3);
        EXPECT_EQ(fight.GetWorld().All<CharacterMonster>().size(), isHiding ? 0u : 1u);
    }
}

TEST(Characters, GoWhenTheyDie) {
    Fight fight;
    Character& imp = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    // A Ref becomes empty when its object is destroyed, so it can be asked after the death. The
    // plain reference imp must not be used any more by then.
    const Ref<Character> kept = &imp;
    imp.GetAI().SendStateMessage(CS::CS_DIE);
    EXPECT_TRUE(imp.IsInState(CS::CS_DIE));
    // Death is final: a later message may not bring him back to idle.
    imp.GetAI().SendStateMessage(CS::CS_IDLE);
    EXPECT_TRUE(imp.IsInState(CS::CS_DIE));
    EXPECT_TRUE(fight.RunUntil([&] { return !kept; }));
}

TEST(Characters, WhoCannotBeShownIsForgotten) {
    Fight fight;
    LastingText& model = DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(2001)->MODEL_ID;
    // The row belongs to a table that outlives this fight, so its own model name is kept and put
    // back. EXPECT_ANY_THROW does not leave the test when it fails, so the restoring line is
    // reached either way.
    const LastingText own = std::exchange(model, LastingText("Nobody"));
    EXPECT_ANY_THROW(fight.Spawn(2001, CampType::Enemy, {3, 0, 0}));
    model = own;
    // A spawn that fails halfway must take its entry back, or others would go on counting a
    // character who does not exist.
    EXPECT_TRUE(GameEntry::Character->GetAllCharacterDatas().empty());
}

TEST(Characters, WhoIsDestroyedIsForgotten) {
    Fight fight;
    fight.SpawnPlayer({});
    TakeLog();
    // The object is destroyed directly, without the dying state, so the entry has to vanish with
    // the object itself. Only the player's is left.
    fight.Spawn(2001, CampType::Enemy, {3, 0, 0}).GetObject().Destroy();
    EXPECT_EQ(GameEntry::Character->GetAllCharacterDatas().size(), 1u);
    EXPECT_EQ(TakeLog(), "");
}

// Else their level would wait for them.
TEST(Characters, ComeAndFallAlsoWithoutClipsOrModel) {
    for (const bool hasModel : {false, true}) {
        Fight fight;
        fight.SpawnPlayer({});
        // Alters the template before the spawn, so the imp is made without the part. The template
        // is loaded anew for each fight: the first round destroys the whole model, yet the second
        // finds it again and removes only its Animation.
        Object& model =
            *fight.GetWorld().LoadTemplate("Prefabs/CharacterPrefab/Imp.template")->FindChild("Model");
        if (hasModel) model.GetBelow<Animation>()->Destroy();
        else model.Destroy();
        TakeLog();
        const Ref<Character> imp = &fight.Spawn(2001, CampType::Enemy, {4, 0, 0});
        EXPECT_EQ(TakeLog(), hasModel ? "Imp has no clips: character 2001 is stiff\n"
                                      : "Imp has no child \"Model\": character 2001 is stiff, or not seen "
                                        "at all\n");
        // With the stop lifted the imp has to walk from x = 4 to below 3 by himself, although no
        // clip can play.
        GameEntry::SceneData->IsStopAllAI = false;
        EXPECT_TRUE(fight.RunUntil([&] { return imp->GetPosition().x < 3; })) << hasModel;
        // His own moves are stopped again, and he is set one metre from the player with a single
        // point of health, so that one blow is enough.
        GameEntry::SceneData->IsStopAllAI = true;
        imp->GetObject().SetPosition({1, 0, 0});
        imp->GetProperty().SetCurHP(1);
        Press(-1);
        // With no clip to wait for, dying still has to come to an end and remove him.
        EXPECT_TRUE(fight.RunUntil([&] { return !imp; }, 5)) << hasModel;
    }
}

TEST(Characters, MendNoArmourWhenTheyAreDead) {
    Fight fight;
    Character& brute = fight.Spawn(2101, CampType::Enemy, {3, 0, 0});
    CharacterProperty& armour = brute.GetProperty();
    // A blow far larger than his armour, to break it for certain.
    brute.BeHitSetArmor(1e6f);
    ASSERT_TRUE(armour.IsArmorBreaking);
    // Stops half a second before the armour would be mended. He dies there, and the further second
    // goes half a second past the due time: with a rest of 5 that would be 4.5 + 1 = 5.5.
    fight.Run(armour.ArmorRestNeedTime - 0.5);
    brute.GetAI().SendStateMessage(CS::CS_DIE);
    fight.Run(1);
    EXPECT_TRUE(armour.IsArmorBreaking);
}

TEST(Characters, WarnTheirFriendsOfFoesAlone) {
    Fight fight;
    GameEntry::SceneData->InitData(1001);  // pets only come along where the level allows them
    CharacterPlayer& player = fight.SpawnPlayer({});
    CharacterPet& koi = fight.SpawnPet(4101, player);
    koi.GetProperty().WarningDis = 4;
    // The pet aims at the player himself, as when helping him. Passing that on would make the
    // player his own target.
    koi.SetMyCurrentTarget(&player);  // who is wounded
    fight.Run(0.1);
    EXPECT_FALSE(player.GetMyCurrentTarget());
    Character& imp = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    // A foe at 3 metres, within the warning distance of 4, is passed on to the player.
    koi.SetMyCurrentTarget(&imp);
    fight.Run(0.1);
    EXPECT_EQ(player.GetMyCurrentTarget(), &imp);
}

TEST(Characters, StandApartAsFarAsTheyAreLarge) {
    // Starts the two only 0.2 apart, which is closer than either size allows, and returns the
    // distance to which they have been pushed after a second. The fight lives inside the call, so
    // the two measurements do not touch each other.
    const auto getGap = [](bool isGiant) {
        Fight fight;
        const Character& player = fight.SpawnPlayer({});
        Character& imp = fight.Spawn(2001, CampType::Enemy, {0.2f, 0, 0});
        const Ptr<CharacterData> data = imp.GetCharacterData();
        if (isGiant) imp.GetBuffs().AddBuff(9031, data, data);
        fight.Run(1);
        return Distance(player.GetPosition(), imp.GetPosition());
    };
    // The buff enlarges the imp, and the gap has to grow with him rather than stay at a fixed
    // width.
    EXPECT_GT(getGap(true), getGap(false) + 0.3f);
}

TEST(Characters, WalkPastABossBeforeHim) {
    // In the middle of the street there is room before the boss, at smaller z. At -2.2 the front
    // wall takes that room away, and the imp has to pass behind him.
    for (const float depth : {0.0f, -2.2f}) {
        const bool isAtFrontWall = depth < 0;
        Fight fight;
        Character& imp = fight.Spawn(2001, CampType::Enemy, {0, 0, depth});
        // The boss stands a hair nearer to the front than the imp. The imp must still choose the
        // front where there is room, so this small offset may not decide the side.
        const Character& boss = fight.Spawn(3001, CampType::Enemy, {2, 0, depth - 0.01f});
        fight.Run(0.5);
        imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
        fight.Run(5);
        EXPECT_GT(imp.GetPosition().x, boss.GetPosition().x + 1) << depth;
        // A larger z than the boss means that he went behind, which is right only at the front
        // wall.
        EXPECT_EQ(imp.GetPosition().z > boss.GetPosition().z, isAtFrontWall);
    }
}

TEST(Characters, WalkThroughABossWhoSleepsButNotThroughOneWhoRoars) {
    for (const auto& [boss, stage, isThrough] : {std::tuple{3101, 9, true}, {3001, 1, false}}) {
        Fight fight;
        Character& lion = fight.Spawn(boss, CampType::Enemy, {2, 0, 0});
        Character& imp = fight.Spawn(2001, CampType::Enemy, {-0.5f, 0, 0});
        fight.Run(0.5);
        lion.GetAIFSM()->ChangeState(stage);
        imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
        // Larger than any distance that occurs here, so the first step replaces it.
        float least = 9;
        // The condition is never true, so the whole 2 seconds run and the lambda merely measures
        // after each step. At 1.5 metres a second the imp gets from -0.5 to about 2.5 if nothing
        // stops him, right through the lion at 2.
        fight.RunUntil(
            [&] {
                least = std::min(least, Distance(imp.GetPosition(), lion.GetPosition()));
                return false;
            },
            2);
        EXPECT_EQ(least < 0.3f, isThrough) << boss;
    }
}

TEST(Characters, RunRoundABossInTheirWay) {
    for (const Vec3 way : {Vec3{0, 0, 1}, Vec3{1, 0, 1}, Vec3{-0.4f, 0, 1}}) {
        Fight fight;
        fight.Spawn(3001, CampType::Enemy, {});
        // Normalized, so that the factor -2 puts him exactly 2 metres before the boss, whichever
        // way he runs.
        const Vec3 ahead = Normalized(way);
        CharacterPlayer& player = fight.SpawnPlayer(ahead * -2);
        fight.Run(0.2);
        player.m_IsRockerControl = true;
        player.m_JoyStickDirection = ahead;
        player.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, ahead, 1.0f});
        // The dot product is his progress along the way. From -2 to 1.5 in 1.5 seconds leaves no
        // time to stop before the boss or to run a wide circle.
        EXPECT_TRUE(fight.RunUntil([&] { return Dot(player.GetPosition(), ahead) > 1.5f; }, 1.5)) << way.x;
    }
}

// They neither push an imp along before them nor run on the spot before a door guard. A foe stops before him.
TEST(Characters, RunPastWhoStandsInTheirWay) {
    for (const int32_t foe : {2001, 2004}) {
        Fight fight;
        const Character& stander = fight.Spawn(foe, CampType::Enemy, {});
        CharacterPlayer& player = fight.SpawnPlayer({-2, 0, 0});
        fight.Run(0.2);
        player.m_IsRockerControl = true;
        player.m_JoyStickDirection = {1, 0, 0};
        player.GetAI().SendStateMessage(CS::CS_MOVE,
                                        {MoveType::MT_MoveToDir, player.m_JoyStickDirection, 1.0f});
        EXPECT_TRUE(fight.RunUntil([&] { return player.GetPosition().x > 1.5f; }, 1.5)) << foe;
        // The one who is passed may be nudged, but not carried along for the 3.5 metres that the
        // player covers.
        EXPECT_LT(Length(stander.GetPosition()), 0.9f) << foe;
    }
    // The other way round: an unhindered foe would get from -2 to 2.5 in 3 seconds, but has to
    // halt at least 0.7 metres before the player.
    Fight fight;
    const CharacterPlayer& player = fight.SpawnPlayer({});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {-2, 0, 0});
    imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
    fight.Run(3);
    EXPECT_LT(imp.GetPosition().x, player.GetPosition().x - 0.7f);
}

// He steps ahead with each blow, and whom he strikes has nowhere to go.
TEST(Characters, StrikeNobodyAtAWallFromWithinHim) {
    Fight fight;
    // Puts the wall right behind the imp, who stands at 7.8, so he cannot give way when struck.
    GameEntry::Camera->SetMaxRight(8);
    const CharacterPlayer& player = fight.SpawnPlayer({6.5f, 0, 0});
    const Character& imp = fight.Spawn(2001, CampType::Enemy, {7.8f, 0, 0});
    float least = 9;
    for (int frame = 0; frame < 600; ++frame) {
        // A press every 18 frames and its release 4 frames later: down at 0, 18, 36 and up at 4,
        // 22, 40. Without the release the next press would not be a new one.
        if (frame % 18 == 0) Press(-1);
        if (frame % 18 == 4) Press(-1, false);
        fight.Step();
        // Healed in each frame, so that he outlives the ten rounds of blows and more that follow.
        imp.GetProperty().SetCurHP(imp.GetProperty().GetMaxHP());
        // Only the distance while he is being hit counts, since that is when the player has
        // stepped ahead with a blow.
        if (imp.IsInState(CS::CS_BE_HIT))
            least = std::min(least, Distance(player.GetPosition(), imp.GetPosition()));
    }
    EXPECT_GT(least, 0.6f);
}

TEST(Characters, TwoBossesPart) {
    Fight fight;
    const Character& one = fight.Spawn(2612, CampType::Enemy, {0, 0, 0});
    const Character& other = fight.Spawn(2612, CampType::Enemy, {0.1f, 0, 0});
    fight.Run(1);
    // They start 0.1 apart and the test gives them no order, so the rest of the distance comes
    // from their being pushed apart.
    EXPECT_GT(Distance(one.GetPosition(), other.GetPosition()), 1.2f);
}

TEST(Characters, ABossWalksPastHisFallenTwin) {
    Fight fight;
    Character& fallen = fight.Spawn(2612, CampType::Enemy, {});
    Character& twin = fight.Spawn(2612, CampType::Enemy, {-1.8f, 0, 0});
    fight.Run(0.2);
    fallen.GetAI().SendStateMessage(CS::CS_DIE);
    twin.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
    // The fallen one lies at x = 0. Getting past that point within the time limit shows that the
    // dead no longer block the way.
    EXPECT_TRUE(fight.RunUntil([&] { return twin.GetPosition().x > 0; }, 3)) << "before that one is gone";
}

TEST(Characters, PassPeopleWithoutPushingThem) {
    for (const float slope : {0.0f, 1.0f}) {
        Fight fight;
        // With slope 1 he starts at z = -1.5 and walks diagonally, which leads through (1.5, 0,
        // 0), the very place of the smith. With slope 0 he comes straight along x.
        Character& imp = fight.Spawn(2001, CampType::Enemy, {0, 0, -1.5f * slope});
        const Character& smith = fight.SpawnPerson(6001, {1.5f, 0, 0});
        fight.Run(0.2);
        // Taken after the first moments, so that settling on the ground is not mistaken for a
        // push.
        const Vec3 place = smith.GetPosition();
        const Vec3 way = Normalized(Vec3{1, 0, slope});
        imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, way, 1.0f});
        float least = 9;
        fight.RunUntil(
            [&] {
                least = std::min(least, Distance(imp.GetPosition(), smith.GetPosition()));
                return false;
            },
            3);
        EXPECT_GT(least, 0.6f) << slope;
        EXPECT_GT(imp.GetPosition().x, smith.GetPosition().x + 0.5f) << slope;
        EXPECT_LT(Distance(smith.GetPosition(), place), 0.01f);
    }
}

TEST(Characters, SlipPastAPersonOnTheSideOnWhichTheyCome) {
    for (const float up : {1.0f, -1.0f})
        for (const float aside : {-0.5f, -0.2f, 0.0f, 0.2f, 0.5f}) {
            Fight fight;
            const Character& smith = fight.SpawnPerson(6001, {1.5f, 0, 0});
            // He starts 1.5 metres away on the side opposite to where he runs: at z = -1.5 for up
            // = 1 and at 1.5 for up = -1.
            CharacterPlayer& player = fight.SpawnPlayer({1.5f + aside, 0, -1.5f * up});
            fight.Run(0.2);
            player.m_IsRockerControl = true;
            player.m_JoyStickDirection = {0, 0, up};
            player.GetAI().SendStateMessage(CS::CS_MOVE,
                                            {MoveType::MT_MoveToDir, player.m_JoyStickDirection, 1.0f});
            float least = 9;
            for (int frame = 0; frame < 120; ++frame) {
                fight.Step();
                least = std::min(least, Distance(player.GetPosition(), smith.GetPosition()));
            }
            EXPECT_GT(player.GetPosition().z * up, 1) << up << " " << aside;
            EXPECT_GT(least, 0.5f) << up << " " << aside;
            // The product is not negative when he ends on the side where he began. Coming from
            // -0.2 and ending at x = 0.8 gives -0.7 * -0.2 = 0.14. With aside 0 it is always 0, so
            // either side will do.
            EXPECT_GE((player.GetPosition().x - 1.5f) * aside, 0) << up << " " << aside;
        }
}

// Who runs along it, pressed against it, has no room behind him.
TEST(Characters, SlipPastAPersonWhoStandsAtAWall) {
    Fight fight;
    const Character& smith = fight.SpawnPerson(6001, {1.5f, 0, 2});
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 2});
    fight.Run(0.2);
    player.m_IsRockerControl = true;
    // The stick presses towards larger z, into the wall, while the smith stands straight ahead at
    // the same depth. The way round leads to smaller z, against the stick.
    player.m_JoyStickDirection = Normalized(Vec3{1, 0, 1});
    player.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, player.m_JoyStickDirection, 1.0f});
    fight.Run(2);
    EXPECT_GT(player.GetPosition().x, smith.GetPosition().x + 1);
}

TEST(Characters, StepAsLoudInOtherClothes) {
    constexpr int32_t kJump = 10401;
    // Has to happen before the player is spawned, so that his jump clip is given its events.
    DataConfigCharacterInfoInfoList::Singleton().AddAnimationIdToDic(1001, kJump);
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    const ClipState& jump = *player.GetAnimation()->GetClip("jump");
    const size_t events = jump.GetEvents().size();
    EXPECT_GT(events, 0u);
    player.ChangeMesh();
    // The same clip is asked before and after the change. Events registered a second time would
    // fire twice in each jump, and lost ones not at all.
    EXPECT_EQ(jump.GetEvents().size(), events);
}

TEST(Characters, WalkWhileTheyFireInOtherClothes) {
    constexpr int32_t kSteam = 5006;
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    player.GetAnimation()->GetObject().Get<AnimationEventCallBack>()->RegistASkillAnimationEvent(kSteam);
    const ClipState& steam = *player.GetAnimation()->GetClip("charge");
    Object& spine = *steam.GetMixingRoot();
    // Imitates a change of body: a copy takes the place of the bone under the same parent, and the
    // old bone goes. A clip that kept the old root would mix from an object that no longer exists.
    Object& other = spine.Copy(*spine.GetParent());
    spine.Destroy();
    player.ChangeMesh();
    EXPECT_EQ(steam.GetMixingRoot(), &other);
}

// The clip goes as fast as he does, and backwards when he goes back.
TEST(Characters, WalkAsFastAsTheirFeetWhileTheyFire) {
    for (const float way : {1.0f, -1.0f}) {
        Fight fight;
        CharacterPlayer& dou = fight.SpawnPlayer({}, 2, "5001|5006");
        fight.Run(0.2);
        Press(5006);
        fight.Run(0.2);
        dou.m_IsRockerControl = true;
        dou.m_JoyStickDirection = {way, 0, 0};
        fight.Run(0.1);
        // Measured only once he is walking, so that the start does not shorten the distance.
        const float before = dou.GetPosition().x;
        fight.Run(0.5);
        ASSERT_TRUE(dou.IsInState(CS::CS_SKILL));
        // The clip's speed is a factor of the row's SPEED, and half a second passes. With a SPEED
        // of 4 and a factor of -0.5 that is -0.5 * 4 * 0.5 = -1, one metre backwards, so the sign
        // is compared as well.
        EXPECT_NEAR(dou.GetAnimation()->GetClip("walk")->GetSpeed() * dou.GetRow().SPEED * 0.5f,
                    dou.GetPosition().x - before, 0.02f);
    }
}

// Without its clip a stage is over at once.
TEST(Characters, HaveAClipForEachStageOfTheirSkills) {
    Fight fight;
    const auto check = [](const Character& one) {
        // Stages count from 1, and the first missing row ends the inner loop. A stage without a
        // clip name is allowed, but a name that the character has no clip for is not.
        for (const auto& [id, skill] : one.GetSkills()->GetAllSkills())
            for (int32_t stage = 1; const SkillStageRow* row = skill->GetSkillStageData(stage); ++stage)
                EXPECT_TRUE(row->ANIMATION.empty() || one.GetAnimation()->GetClip(row->ANIMATION))
                    << one.GetRow().CHARACTER_ID << ": " << row->ANIMATION;
    };
    check(fight.SpawnPlayer({}));
    check(fight.SpawnPlayer({}, 2, "5001|5003|5004|5005|5006|5007|1010"));
    for (const auto& row : *DataConfigCharacterInfoInfoList::Singleton().GetAllCharacterInfoInfo())
        if (row.CHARACTER_ID > 2000 && row.CHARACTER_ID < 4000)
            check(fight.Spawn(row.CHARACTER_ID, CampType::Enemy, {}));
}

// Who makes foes finds in the log why one does not fight.
TEST(Characters, TellOnceWhatTheyLack) {
    Fight fight;
    fight.SpawnPlayer({});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
    Skill& bite = *imp.GetSkills()->GetSkill(2001);
    // Writes to the shared table through a const_cast, so the change must not outlast the test.
    // Temporarily puts the old name back at the end of each round.
    auto& stage = const_cast<SkillStageRow&>(*bite.GetSkillStageData(1));
    for (const std::string clip : {"", "null", "punch1"}) {
        const Temporarily other(stage.ANIMATION, LastingText(clip));
        TakeLog();
        // Released twice, because the message about a missing clip may appear only the first time.
        // An empty name and "null" both mean that no clip is wanted, and log nothing.
        for (int times = 0; times < 2; ++times) {
            imp.GetSkills()->ReleaseSkill(&bite);
            fight.Run(0.2);
        }
        EXPECT_EQ(TakeLog(),
                  clip == "punch1" ? "character 2001 has no clip 'punch1' for the stage 200101\n" : "");
    }

    auto& mind = *DataConfigAIStageAttackRandomInfoList::Singleton().GetInfoById(4);
    // Gives the mind a skill 7, which the imp does not have. Over the 8 seconds he may try it
    // repeatedly, but one line in the log is enough.
    const Temporarily other(const_cast<LastingText&>(mind.SKILL), LastingText("7&1"));
    fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    fight.LetThemAct();
    GameEntry::SceneData->AutoFight = false;
    fight.Run(8);
    EXPECT_EQ(TakeLog(), "CharacterStageAI 200102 strikes with skill 7, which character 2001 lacks\n");

    // Taken from the template, so both characters spawned below lack it and the single line again
    // shows that repeats are silent.
    fight.GetWorld()
        .LoadTemplate("Prefabs/CharacterPrefab/Pot.template")
        ->Get<CharacterController>()
        ->Destroy();
    for (int times = 0; times < 2; ++times) fight.Spawn(2007, CampType::Enemy, {3, 0, 0});
    EXPECT_EQ(TakeLog(), "Pot has no CharacterController: character 2007 cannot move\n");
}

TEST(Characters, ShowDevelopersTheirWay) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({-2, 0, 0});
    const auto countMarks = [&] { return fight.GetWorld().All<Cube>().size(); };
    player.MoveToPoint({3, 0, 0}, {}, true);
    fight.Run(0.2);
    EXPECT_EQ(countMarks(), 0u);
    GlobalCacheValueManager::IsAStarCheck = true;
    player.MoveToPoint({3, 0, 0}, {}, true);
    fight.Run(0.2);
    // Switched off again before the ASSERT below, which leaves the test on failure and would
    // otherwise keep the flag set for the tests that follow. The marks already made stay until he
    // arrives.
    GlobalCacheValueManager::IsAStarCheck = false;
    ASSERT_TRUE(player.AStartPath);
    // One cube for each point of the path.
    EXPECT_EQ(countMarks(), player.AStartPath->m_Points.size());
    fight.Run(10);
    EXPECT_EQ(countMarks(), 0u);
}

TEST(Characters, AnswerScripts) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    const Value answer = lua.Run(
        "player = GameEntry.Character:GetMainPlayer()\n"
        "player.ComboCount = 3\n"
        "player.ComboCount = 2\n"
        "player.IsFightState = true\n"
        "player:ChangeAppear(player.m_WinAppear, false)\n"
        "player:SetFaceDir(CharacterDirection.Left)\n"
        "player:MoveToPoint(Vec3(3, 0, 0), function(found) way = found end, true)\n"
        "assert(player.m_IsOwner and player.IsFightState and player.CCManager.IsGround)\n"
        "assert(player.CharacterProperty:GetMaxHP() == 2900)\n"
        "return player.MaxComboCount",
        "test");
    // The script sets ComboCount to 3 and then to 2, and MaxComboCount is 5: it adds up what is
    // assigned and does not keep the larger value.
    EXPECT_EQ(answer.As<int32_t>(), 5);
    EXPECT_EQ(player.GetCurAppear(), player.m_WinAppear.get());
    EXPECT_LT(player.GetObject().GetForward().x, -0.9f);
    fight.Run(0.2);
    // The callback stores its result in the global way, which is still there in the next Run. Had
    // it not been called, the expression would give nil or false and not the 2 points of a
    // straight path.
    EXPECT_EQ(lua.Run("return way and #player.AStartPath.Points", "test").As<int32_t>(), 2);
}

TEST(Characters, TakeWhatScriptsLeaveOut) {
    Fight fight;
    fight.SpawnPet(4101, fight.SpawnPlayer({}));
    // Calls with nil or missing arguments have to go through without an error. The script also
    // checks that IsRobot refuses to be written, and that an entry inserted into the pet's skills
    // is there when the list is fetched again, so scripts get the list itself and not a copy.
    fight.GetWorld().Get<Scripts>().Open().Run(
        "local all = GameEntry.Character\n"
        "local player = all:GetMainPlayer()\n"
        "player:PushDamageStateNet(true, nil)\n"
        "player:UpdateDirection(0.1)\n"
        "all:RefreshHandModel(nil, 'glove', nil)\n"
        "all:RefreshHandModel(nil, nil, nil)\n"
        "all:RevertHand(7, nil, nil)\n"
        "local data = player.CharacterData\n"
        "data:SetLockHP(false, 0.4)\n"
        "local values = data.m_CharacterProperty\n"
        "assert(not values.IsLockHP and math.abs(values.LockHPValue - 0.4) < 0.01)\n"
        "assert(not pcall(function() data.IsRobot = true end))\n"
        "local skills = all:GetPetDataByMasterID(1).petSkillDatas\n"
        "local count = #skills\n"
        "table.insert(skills, PetSkillData())\n"
        "assert(#all:GetPetDataByMasterID(1).petSkillDatas == count + 1)\n",
        "test");
}

// From a fighter on, through all that his fields lead to: one object of each class.
TEST(Characters, ShowScriptsAllThatTheyHave) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    imp.GetBuffs().AddBuff(5031, player.GetCharacterData(), imp.GetCharacterData());
    player.SetMyCurrentTarget(&imp);
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    // Look goes through whatever a value contains, down to a depth of 3, and turns each part into
    // text. The pcall lets it pass over userdata that cannot be iterated.
    lua.Run(
        "function Look(part, depth)"
        "    if type(part) ~= 'userdata' or depth > 3 then return end"
        "    tostring(part)"
        "    pcall(function() for _, inner in pairs(part) do Look(inner, depth + 1) end end)"
        "end",
        "test");
    const Ptr<Skill> skill = player.GetSkills()->GetSkill(1001);
    std::vector<Value> found{&player, &imp, imp.GetBuffs().GetAllBuffs()[0], skill};
    std::set<const ClassInfo*> known;
    // A worklist: each object of a new class has its fields and properties read through Lua, and
    // the values found are added to the list. Since a class is entered only once, the loop ends
    // even where objects refer back to each other.
    while (!found.empty()) {
        const Value one = found.back();
        found.pop_back();
        const bool isObject = one && one.GetType()->m_Kind == Kind::Object && one.ToObject();
        const ClassInfo* itsClass = isObject ? one.ToObject()->GetClass() : nullptr;
        if (!itsClass || !known.insert(itsClass).second) continue;
        lua.Set("it", one);
        // Inherited members count too, so the walk goes up through the parents.
        for (const ClassInfo* of = itsClass; of; of = of->m_Parent)
            for (const Member& member : of->m_Members)
                if (member.m_Sort == Member::Sort::Field || member.m_Sort == Member::Sort::Property)
                    found.push_back(
                        lua.Run("Look(it." + std::string(member.m_Name) + ", 0) return it." + member.m_Name,
                                itsClass->m_Name));
    }
    // Guards against a walk that finds nothing and therefore passes without having tested much.
    EXPECT_GT(known.size(), 10u);
    lua.Set("skill", skill);
    EXPECT_EQ(lua.Run("return skill.m_SkillConfigInfo.SKILL_ID", "test").ToInt(), 1001);
}

TEST(Characters, NobodyLosesHisRow) {
    Fight fight;
    CharacterData& imp = *fight.Spawn(2001, CampType::Enemy, {}).GetCharacterData();
    // The refusal has to come before the old row is given up, as the next check shows.
    EXPECT_ANY_THROW(imp.SetCharacterInfo(nullptr));
    EXPECT_TRUE(imp.GetCharacterInfo());
}

TEST(Characters, AnAfterImageFadesAndGoes) {
    Fight fight;
    Object& image = fight.GetWorld().GetRoot().AddChild("image");
    ShadowItem& item = image.Add<ShadowItem>();
    item.duration = 1;
    // Due half a second from now: after 0.4 seconds the image must still be there, and after 0.6
    // it must be gone, although its duration of 1 has not passed.
    item.deleteTime = static_cast<float>(fight.Now()) + 0.5f;
    const Ref<Object> kept = &image;
    fight.Run(0.4);
    EXPECT_TRUE(kept);
    fight.Run(0.2);
    EXPECT_FALSE(kept);
}

}  // namespace
}  // namespace game
