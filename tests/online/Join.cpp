// A whole game that joins a battle, as with --join.

#include <gtest/gtest.h>

#include <algorithm>

#include "ChatGuest.h"
#include "Joined.h"
#include "PlayedMicrophone.h"
#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "chat/IMManager.h"
#include "chat/IMMicrophoneTools.h"
#include "common/GameEvent.h"
#include "config/UILanguage.h"
#include "scene/SceneDataManager.h"
#include "scene/units/SceneUnit.h"
#include "script/Scripts.h"
#include "widget/Label.h"
#include "widget/Panel.h"
#include "widget/Screen.h"

namespace game {
namespace {

using namespace BChatServerProtocol;

// The server is cut off twice, once in the middle of play and once while the level is loading.
// Both must end at the title with the dialog, from which Enter joins again.
TEST(Join, OthersAreThereAndACutLineLeadsBackToTheTitle) {
    Joined joined;
    EXPECT_EQ(joined.GetBen()->GetCharacterData()->CharacterName, "ben");
    EXPECT_TRUE(joined.GetBen()->IsNetCharacter());

    const CharacterManager& fighters = *GameEntry::Character;
    // The id is kept as a number, since the bot that knows it is gone one line later.
    const auto ben = static_cast<int64_t>(joined.m_Bot->GetId());
    joined.m_Bot.reset();
    EXPECT_TRUE(joined.Reaches([&] { return !fighters.GetCharacterByCharacterID(ben); }));
    EXPECT_EQ(fighters.GetAllCharacters().size(), fighters.GetAllMonsters().size() + 2);  // he and his koi
    // Read while the server still stands: the next one must open on the same port, or the game
    // would not find it again.
    const int port = joined.m_Battle->GetPort();
    const auto isAsked = [&] { return joined.Sees("UITitlePanel") && joined.Sees("UITipsDialogPanel"); };
    const auto joinAgain = [&] {
        joined.m_Battle.emplace(port);
        for (int i = 0; i < 60; ++i) joined.Step();  // until the dialog stands
        Input& input = joined.m_Game->GetWorld().GetInput();
        input.Press(Key::Enter);
        input.Release(Key::Enter);
    };
    joined.m_Battle.reset();
    EXPECT_TRUE(joined.Reaches(isAsked));
    joinAgain();
    // Waiting just for the loading panel makes the second cut fall before there is a main player.
    EXPECT_TRUE(joined.Reaches([&] { return joined.Sees("UILoadingPanel"); }));
    joined.m_Battle.reset();
    EXPECT_TRUE(joined.Reaches(isAsked));
    joinAgain();
    EXPECT_TRUE(joined.Reaches([&] { return fighters.GetMainPlayer(); }));
    EXPECT_EQ(TakeLog(), "");
}

TEST(Join, WhoComesStraightToTheLevelIsAskedWhereTheOthersAre) {
    // Empties the log of what came before, so that the check at the end sees this test's lines
    // alone.
    TakeLog();
    Options options;
    options.m_Developer = true;
    options.m_Level = 1201;
    Game game(options);
    // Ten seconds at most, 600 frames of 1/60, and fewer if the panel comes earlier.
    for (int frame = 0; frame < 600 && !game.GetWorld().Find("UICreateRoleNamePanel"); ++frame)
        game.Step(1 / 60.0f, {1280, 720});
    EXPECT_TRUE(game.GetWorld().Find("UICreateRoleNamePanel"));
    EXPECT_EQ(TakeLog(), "");
}

// Who is silent for a while is waited for, but not for ever.
TEST(Join, ASilentServerIsGivenUp) {
    Joined joined;
    joined.m_Bot.reset();
    // The server that comes back has to be first: after the other round there is no main player
    // left to go on with.
    for (const bool comesBack : {true, false}) {
        joined.m_IsSilent = true;
        EXPECT_TRUE(joined.Reaches([&] { return joined.Sees("UITipsWaitingPanel"); }));
        joined.m_IsSilent = !comesBack;
        // The waiting panel goes in both rounds, either because the server speaks again or because
        // it is given up. Just the main player tells the two apart.
        EXPECT_TRUE(joined.Reaches([&] { return !joined.Sees("UITipsWaitingPanel"); }));
        EXPECT_EQ(GameEntry::Character->GetMainPlayer() != nullptr, comesBack);
    }
    EXPECT_EQ(TakeLog(), "");
}

// Leaving by the pause panel must work while the waiting panel stands, and must not take as long
// as giving up the server does.
TEST(Join, NobodyHasToWaitForASilentServer) {
    Joined joined;
    World& world = joined.m_Game->GetWorld();
    joined.m_IsSilent = true;
    ASSERT_TRUE(joined.Reaches([&] { return joined.Sees("UITipsWaitingPanel"); }));
    world.GetInput().Press(Key::Escape);
    world.GetInput().Release(Key::Escape);
    const auto isOpen = [&] { return joined.Sees("UIPausePanel"); };
    ASSERT_TRUE(joined.Reaches(isOpen));
    for (int i = 0; i < 30; ++i) joined.Step();  // until it has grown
    const Object& leave = *world.Find("UIPausePanel")->FindChild("Panel/Leave");
    // The button's own origin, carried through its place on the screen, gives the point to press.
    // A frame passes before the release, so that the press is seen by itself.
    world.Get<Screen>().Press(0, world.Get<Screen>().PlaceOf(leave) * Vec2{});
    joined.Step();
    world.Get<Screen>().Release(0, world.Get<Screen>().PlaceOf(leave) * Vec2{});
    const double before = joined.m_Now;
    EXPECT_TRUE(joined.Reaches([&] { return joined.Sees("UITitlePanel"); }));
    EXPECT_LT(joined.m_Now, before + 5);
    // He left of his own will, so the dialog that follows a cut line must stay away.
    EXPECT_FALSE(joined.Sees("UITipsDialogPanel"));
    EXPECT_EQ(TakeLog(), "");
}

TEST(Join, ThePlayerBeatsMonstersFallsAndComesBack) {
    Joined joined;
    joined.m_Bot.reset();
    Input& input = joined.m_Game->GetWorld().GetInput();
    const CharacterManager& fighters = *GameEntry::Character;
    int frame = 0;
    const auto isFallen = [](const Ref<Character>& foe) {
        return foe && foe->IsInState(CHARACTER_STATE::CS_DIE);
    };
    // The key goes down at frames 14, 28, 42 and up again four frames later, at 18, 32, 46, so
    // each blow is a new press and not one long hold.
    EXPECT_TRUE(joined.Reaches([&] {  // with the fist alone
        if (++frame % 14 == 0) input.Press(Key::J);
        if (frame % 14 == 4) input.Release(Key::J);
        return std::ranges::any_of(fighters.GetAllMonsters(), isFallen);
    }));
    // The wait may end between a press and its release, and a key still held would go on into the
    // next part.
    input.Release(Key::J);
    Character& me = *fighters.GetMainPlayer();
    const auto isLying = [&] { return me.IsInState(CHARACTER_STATE::CS_DIE); };
    // The second wait runs only if the first has run out without his fall.
    EXPECT_TRUE(joined.Reaches(isLying) || joined.Reaches(isLying));  // his koi heals him
    EXPECT_EQ(me.GetProperty().GetCurHP(), 0);
    // The same character has to rise again, for the reference taken before his fall is still the
    // one asked.
    EXPECT_TRUE(joined.Reaches([&] { return !isLying() && me.GetProperty().GetCurHP() > 0; }));
    EXPECT_EQ(TakeLog(), "");
}

TEST(Join, ButtonsLetAFoeShineThroughHereToo) {
    Joined joined;
    const Ptr<Panel> buttons =
        joined.m_Game->GetWorld().Find("UIMainBattlePanel")->FindChild("BottomRightAnchor")->Get<Panel>();
    ASSERT_TRUE(buttons);
    EXPECT_TRUE(joined.Reaches([&] { return buttons->GetAlpha() < 0.6f; }));
    EXPECT_EQ(TakeLog(), "");
}

// Another server may have some.
TEST(Join, AChestThatTheServerEndsOpensBeforeItGoes) {
    Joined joined;
    joined.m_Bot.reset();
    Lua& lua = *joined.m_Game->GetWorld().Get<Scripts>().GetLua();
    // Builds a packet as the line would bring it, a two-byte little-endian id and then the encoded
    // record, and hands it to the game's own receiver. The function is global in Lua, so the later
    // run can call it too.
    lua.Run(R"(
        function hear(id, record, values)
            local bytes = string.pack("<I2", id) .. pb.encode("BGNormalProto." .. record, values)
            GameEntry.TcpComp.OnTcpRecvPkgEvent(BGNetPacketBuffer(bytes))
        end
        hear(2259, "BGGSCreateObjectResp", {dwID = 77, nObjId = 12, fPosX = 1, fPosZ = 1}))",
            "test");
    const auto isThere = [] {
        return std::ranges::any_of(GameEntry::SceneData->GetAllSceneUnit(), [](const SceneUnit* thing) {
            return thing->GetData() && thing->GetData()->ServerId == 77;
        });
    };
    ASSERT_TRUE(joined.Reaches(isThere));
    // Counts in the game's time, not in frames, and steps until that much has gone by.
    const auto pass = [&](double seconds) {
        for (const double end = joined.m_Now + seconds; joined.m_Now < end;) joined.Step();
    };
    pass(0.5);
    lua.Run("hear(2127, 'BGGSRemoveAoiObjResp', {nIndexID = {77}})", "test");
    // Soon after the server's word the chest must still be there, as it has to open first; three
    // seconds later it must be gone.
    pass(0.2);
    EXPECT_TRUE(isThere());
    pass(3);
    EXPECT_FALSE(isThere());
    EXPECT_EQ(TakeLog(), "");
}

// Among foes and along the walls, whatever he does: nothing throws him out or back.
TEST(Join, WhoRunsRollsAndStrikesIsNeverElsewhere) {
    Joined joined;
    joined.m_Bot.reset();
    Input& input = joined.m_Game->GetWorld().GetInput();
    const Character& me = *GameEntry::Character->GetMainPlayer();
    // A fixed seed, so that a failure can be played again with the same choice of keys.
    Random random(3);
    const Key ways[] = {Key::A, Key::D, Key::W, Key::S};
    Vec3 last = me.GetPosition();
    float furthest = 0;
    int hits = 0;
    bool wasHit = false;
    for (int frame = 0; frame < 60 * 300; ++frame) {
        // Turns every 900 frames: he runs in frames 0 to 899, strikes in 900 to 1799, then runs
        // again.
        const bool stands = frame / 900 % 2 == 1;  // and strikes
        if (frame % 40 == 0) {
            for (const Key way : ways) input.Release(way);
            if (!stands) input.Press(ways[random.Int(0, 4)]);
            // The upper bound is left out, as the index into the four ways shows. So a runner gets
            // a second key one time in two, perhaps the same one or the opposite, and a striker
            // turns one time in eight.
            if (random.Int(0, stands ? 8 : 2) == 0) input.Press(ways[random.Int(0, 4)]);
        }
        if (stands && frame % 30 == 0) input.Press(Key::J);
        if (frame % 30 == 4) input.Release(Key::J);
        if (!stands && frame % 90 == 20) input.Press(Key::L);
        if (frame % 90 == 24) input.Release(Key::L);
        joined.Step();
        const Vec3 place = me.GetPosition();
        const bool isHit = me.IsInState(CHARACTER_STATE::CS_BE_HIT);
        // Counts the beginnings of hits, not their frames: hit states of no, yes, yes, no, yes add
        // up to 2. The exchange is skipped while he is not hit, so the line below must clear the
        // flag.
        hits += isHit && !std::exchange(wasHit, isHit);
        wasHit = isHit;
        const bool isBack = me.GetAI().IsInAnyState({CHARACTER_STATE::CS_DIE, CHARACTER_STATE::CS_BORN});
        // Being set back on his feet is no leap, so frames of falling and returning, without
        // health or within half a metre of the origin do not count.
        if (!isBack && me.GetProperty().GetCurHP() > 0 && Distance(place, Vec3{}) > 0.5f)
            furthest = std::max(furthest, Distance(place, last));
        // Kept up in the frames left out above as well, or the first one that counts would measure
        // the whole way since he fell.
        last = place;
        ASSERT_LT(std::abs(place.x), 9.5f);
        ASSERT_LT(std::abs(place.y), 3);
        ASSERT_LT(std::abs(place.z), 3.5f);
    }
    // Without a single hit the run would prove nothing about being thrown.
    EXPECT_GT(hits, 0);
    // In one frame, that is 21 metres a second at 60 frames.
    EXPECT_LT(furthest, 0.35f);
    EXPECT_LT(me.GetPet()->m_SyncMove.size(), 10u) << "its way is told as it goes";
    EXPECT_EQ(TakeLog(), "");
}

// He hears the others meanwhile, and they him.
TEST(Join, WhoTypesStandsStill) {
    Joined joined;
    World& world = joined.m_Game->GetWorld();
    Input& input = world.GetInput();
    const auto wait = [&](double seconds) {
        for (const double end = joined.m_Now + seconds; joined.m_Now < end;) joined.Step();
    };
    const auto tap = [&](Key key) {
        input.Press(key);
        input.Release(key);
        wait(0.1);
    };
    // Searches the chat panel and all below it for a label with exactly this text. A label on an
    // inactive object does not match, but its children are still looked through. The panel must
    // exist when this is called.
    const auto findText = [&](const std::string& text) {
        const auto look = [&](const auto& self, const Object& object) -> const Object* {
            const Ptr<Label> label = object.Get<Label>();
            if (label && object.IsActive() && label->GetText() == text) return &object;
            for (const Object* part : object.GetChildren())
                if (const Object* found = self(self, *part)) return found;
            return nullptr;
        };
        return look(look, *world.Find("UIChatPanel"));
    };
    const auto touch = [&](Vec2 at, double seconds) {
        input.Add({Touch::Change::Down, 0, at});
        wait(seconds);
        input.Add({Touch::Change::Up, 0, at});
        wait(0.1);
    };
    // Her waiting steps the whole game, so what he sends can reach her while she listens.
    ChatGuest eve([&] { joined.Step(); });
    eve.Enter("eve", joined.m_Chat->GetPort());
    eve.Join("Court");

    const Character& me = *GameEntry::Character->GetMainPlayer();
    const float before = me.GetPosition().x;
    // Held down until well after the chat is open: the key that makes him run here must not move
    // him once he types.
    input.Press(Key::A);
    wait(0.4);
    EXPECT_LT(me.GetPosition().x, before - 0.5f);
    tap(Key::Enter);
    // Gives him time to come to a stop before his place is noted.
    wait(0.5);
    const float there = me.GetPosition().x;
    input.Type("A word");
    tap(Key::Enter);
    // Each call uses up the next chat message, whether it fits or not, so the checks must follow
    // the order of sending.
    const auto hears = [&](const std::string& text) {
        const auto heard = eve.Hear<BGChatRecvMessageResp>(CHAT_PTC_S2C_RECV_MESSAGE);
        return heard.szMessageBody.find(text) != std::string::npos;
    };
    EXPECT_TRUE(hears(R"("Context":"A word")"));
    BGChatSendMessageReq answer;
    answer.szRecvId = "Court";
    answer.eChatType = BIM_CHAT_TYPE_ROOM;
    answer.szMessageBody = R"({"Context": ""})";
    eve.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    EXPECT_TRUE(hears(R"("Context": "")"));  // her own words come back, too
    wait(0.2);
    EXPECT_FALSE(findText("[ffcf7a]eve[-]")) << "she has said nothing";
    answer.szMessageBody = R"({"Context": "I hear"})";
    eve.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    EXPECT_TRUE(joined.Reaches([&] { return findText("I hear") != nullptr; }));
    EXPECT_TRUE(findText("A word") && findText("[ffcf7a]eve[-]") && findText("ben is here."));
    EXPECT_NEAR(me.GetPosition().x, there, 0.01f);

    input.Release(Key::A);

    PlayedMicrophone microphone;
    // Further down, 16,000 samples are shown as 2 seconds, so these fall just short of one and
    // bring the hint instead of a message.
    microphone.m_Samples.resize(7'900, 0.5f);
    world.Get<Microphone>().SetDevice(&microphone);
    const Vec2 speak{412, 86};
    touch(speak, 1.1);  // it begins to listen a little later
    EXPECT_TRUE(findText("Hold the button while you speak."));
    microphone.m_Samples.resize(16'000, 0.5f);
    touch(speak, 1.5);
    // Her own line from before is still waiting in the queue and has to be taken out before his
    // voice message can be heard.
    EXPECT_TRUE(hears("I hear"));
    EXPECT_TRUE(hears("voice 2"));
    EXPECT_TRUE(world.Get<Screen>().GetFocus()) << "what he types next is no fight";
    input.Add({Touch::Change::Down, 0, speak});
    wait(1.5);
    // Escape comes while the finger is still down, so the recording must be dropped before the
    // release could send it.
    tap(Key::Escape);
    EXPECT_FALSE(IMMicrophoneTools::clip) << "he has thought better of it";
    input.Add({Touch::Change::Up, 0, speak});
    tap(Key::Enter);
    // So that it comes from the server, as for all others, whose line breaks alone.
    IMManager::GetInstance()->Clear();
    world.Get<Scripts>().GetLua()->Run(
        "local voices = GameEntry.IMTcpComp voices:Disconnect() voices.OnTcpDisconnectedEvent(0, '')",
        "test");
    // Time for the voice line, cut above, to be made anew before the message is played.
    wait(6);
    const Object* length = findText("2″");
    ASSERT_TRUE(length);
    touch(world.Get<Screen>().PlaceOf(*length) * Vec2{}, 0.1);
    // The source may not exist until something is played, so its absence counts as not heard yet.
    const auto isHeard = [] {
        const Ptr<AudioSource> source = IMManager::GetInstance()->GetObject().Get<AudioSource>();
        return source && source->IsPlaying();
    };
    EXPECT_TRUE(joined.Reaches(isHeard));
    EXPECT_TRUE(world.Get<Screen>().GetFocus());
    touch({900, 500}, 0.1);
    EXPECT_FALSE(world.Get<Screen>().GetFocus()) << "he turns to the fight";
    tap(Key::Enter);
    // The device is a local of this test and goes before the game does, so the game must let go of
    // it first.
    world.Get<Microphone>().SetDevice(nullptr);

    const int port = joined.m_Chat->GetPort();
    joined.m_Chat.reset();
    EXPECT_TRUE(joined.Reaches([&] { return findText(UILanguage::GetText("CHAT_GONE")); }));
    // Typed while the server is gone: the words must still show in his own panel, next to the
    // notice that nobody hears them.
    input.Type("For later");
    tap(Key::Enter);
    EXPECT_TRUE(findText("Nobody can hear you: the chat is not connected.") && findText("For later"));
    joined.m_Chat.emplace(port);
    EXPECT_TRUE(joined.Reaches([&] { return findText("The chat is back."); }));

    // One Escape closes the chat and nothing more; it takes a second to open the pause panel.
    tap(Key::Escape);
    EXPECT_FALSE(world.Find("UIChatPanel") || world.Find("UIPausePanel"));
    tap(Key::Escape);
    EXPECT_TRUE(world.Find("UIPausePanel"));
    EXPECT_EQ(TakeLog(), "");
}

// News come late, and now and then not at all for a while: who runs does so all the same, without leaps.
TEST(Join, OthersRunSmoothlyOverABadLine) {
    Joined joined({0.1, 2, 0.2});
    Vec3 last = joined.GetBen()->GetPosition();
    float fastest = 0;
    int running = 0, longestRun = 0;  // frames
    for (int i = 0; i < 60 * 10; ++i) {
        joined.Step();
        const Vec3 place = joined.GetBen()->GetPosition();
        // The exchange gives back the place of the frame before while storing the new one; a step
        // of 0.1 metres makes 6 metres a second.
        const float speed = Distance(place, std::exchange(last, place)) * 60;
        // A blow may push him faster than he runs, so those frames do not count towards the top
        // speed.
        if (!joined.GetBen()->IsInState(CHARACTER_STATE::CS_BE_HIT)) fastest = std::max(fastest, speed);
        // One frame at 3 metres a second or less starts the count again, so a run with halts in it
        // stays short.
        running = speed > 3 ? running + 1 : 0;
        longestRun = std::max(longestRun, running);
    }
    EXPECT_LT(fastest, 8.5f);  // he runs 4 metres a second, and twice as fast where he has to catch up
    // More than three quarters of a second without a halt, at 60 frames a second.
    EXPECT_GT(longestRun, 45);
}

}  // namespace
}  // namespace game
