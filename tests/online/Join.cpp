// A whole game that joins a battle, as with --join.

#include <gtest/gtest.h>

#include <algorithm>

#include "BattleServer.h"
#include "Bot.h"
#include "ChatGuest.h"
#include "ChatServer.h"
#include "PlayedMicrophone.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "chat/IMManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "widget/Label.h"
#include "widget/Screen.h"

namespace game {
namespace {

using namespace BChatServerProtocol;

// A game that has joined a battle in this program.
struct Joined {
    std::optional<server::BattleServer> m_Battle;
    std::optional<server::ChatServer> m_Chat;
    std::optional<server::Bot> m_Bot;
    std::optional<Game> m_Game;
    double m_Now = 0;
    bool m_IsSilent = false;  // the battle

    explicit Joined(const server::Line& line = {}) {
        server::LoadTables(MADE_CONTENT);
        while (!m_Chat) {  // behind the next port, unless somebody has it
            m_Battle.emplace(0, line);
            LogErrors("the chat", [this] { m_Chat.emplace(m_Battle->GetPort() + 1); });
        }
        TakeLog();
        Options options;
        options.m_Developer = true;
        options.m_Join = "127.0.0.1:" + std::to_string(m_Battle->GetPort());
        m_Game.emplace(options);
        EXPECT_TRUE(Reaches([] { return GameEntry::Character && GameEntry::Character->GetMainPlayer(); }));
        m_Bot.emplace("ben", m_Battle->GetPort());
        EXPECT_TRUE(Reaches([&] { return GetBen() && !GameEntry::Character->GetAllMonsters().empty(); }));
    }
    Ptr<Character> GetBen() const {
        return GameEntry::Character->GetCharacterByCharacterID(static_cast<int64_t>(m_Bot->GetId()));
    }
    bool Sees(const std::string& panel) {
        const Ptr<Object> found = m_Game->GetWorld().Find(panel);
        return found && found->IsActive();
    }
    void Step() {
        m_Now += 1 / 60.0;
        if (m_Battle && !m_IsSilent) m_Battle->Update(m_Now);
        if (m_Chat) m_Chat->Update(m_Now);
        if (m_Bot) m_Bot->Update(m_Now);
        m_Game->Step(1 / 60.0f, {1280, 720});
    }
    template <class F>
    bool Reaches(const F& happened) {
        for (const double end = m_Now + 60; m_Now < end && !happened();) Step();
        return happened();
    }
};

TEST(Join, OthersAreThereAndACutLineLeadsBackToTheTitle) {
    Joined joined;
    EXPECT_EQ(joined.GetBen()->GetCharacterData()->CharacterName, "ben");
    EXPECT_TRUE(joined.GetBen()->IsNetCharacter());

    const CharacterManager& fighters = *GameEntry::Character;
    const auto ben = static_cast<int64_t>(joined.m_Bot->GetId());
    joined.m_Bot.reset();
    EXPECT_TRUE(joined.Reaches([&] { return !fighters.GetCharacterByCharacterID(ben); }));
    EXPECT_EQ(fighters.GetAllCharacters().size(), fighters.GetAllMonsters().size() + 2);  // he and his koi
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
    EXPECT_TRUE(joined.Reaches([&] { return joined.Sees("UILoadingPanel"); }));
    joined.m_Battle.reset();
    EXPECT_TRUE(joined.Reaches(isAsked));
    joinAgain();
    EXPECT_TRUE(joined.Reaches([&] { return fighters.GetMainPlayer(); }));
    EXPECT_EQ(TakeLog(), "");
}

TEST(Join, WhoComesStraightToTheLevelIsAskedWhereTheOthersAre) {
    TakeLog();
    Options options;
    options.m_Developer = true;
    options.m_Level = 1201;
    Game game(options);
    for (int frame = 0; frame < 600 && !game.GetWorld().Find("UICreateRoleNamePanel"); ++frame)
        game.Step(1 / 60.0f, {1280, 720});
    EXPECT_TRUE(game.GetWorld().Find("UICreateRoleNamePanel"));
    EXPECT_EQ(TakeLog(), "");
}

// Who is silent for a while is waited for, but not for ever.
TEST(Join, ASilentServerIsGivenUp) {
    Joined joined;
    joined.m_Bot.reset();
    for (const bool comesBack : {true, false}) {
        joined.m_IsSilent = true;
        EXPECT_TRUE(joined.Reaches([&] { return joined.Sees("UITipsWaitingPanel"); }));
        joined.m_IsSilent = !comesBack;
        EXPECT_TRUE(joined.Reaches([&] { return !joined.Sees("UITipsWaitingPanel"); }));
        EXPECT_EQ(GameEntry::Character->GetMainPlayer() != nullptr, comesBack);
    }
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
    EXPECT_TRUE(joined.Reaches([&] {  // with the fist alone
        if (++frame % 14 == 0) input.Press(Key::J);
        if (frame % 14 == 4) input.Release(Key::J);
        return std::ranges::any_of(fighters.GetAllMonsters(), isFallen);
    }));
    input.Release(Key::J);
    Character& me = *fighters.GetMainPlayer();
    const auto isLying = [&] { return me.IsInState(CHARACTER_STATE::CS_DIE); };
    EXPECT_TRUE(joined.Reaches(isLying) || joined.Reaches(isLying));  // his koi heals him
    EXPECT_EQ(me.GetProperty().GetCurHP(), 0);
    EXPECT_TRUE(joined.Reaches([&] { return !isLying() && me.GetProperty().GetCurHP() > 0; }));
    EXPECT_EQ(TakeLog(), "");
}

// Among foes and along the walls, whatever he does: nothing throws him out or back.
TEST(Join, WhoRunsAndRollsIsNeverElsewhere) {
    Joined joined;
    joined.m_Bot.reset();
    Input& input = joined.m_Game->GetWorld().GetInput();
    const Character& me = *GameEntry::Character->GetMainPlayer();
    Random random(3);
    const Key ways[] = {Key::A, Key::D, Key::W, Key::S};
    Vec3 last = me.GetPosition();
    float furthest = 0;
    int hits = 0;
    bool wasHit = false;
    for (int frame = 0; frame < 60 * 90; ++frame) {
        if (frame % 40 == 0) {
            for (const Key way : ways) input.Release(way);
            input.Press(ways[random.Int(0, 4)]);
            if (random.Int(0, 2) == 0) input.Press(ways[random.Int(0, 4)]);
        }
        if (frame % 90 == 20) input.Press(Key::L);
        if (frame % 90 == 24) input.Release(Key::L);
        joined.Step();
        const Vec3 place = me.GetPosition();
        const bool isHit = me.IsInState(CHARACTER_STATE::CS_BE_HIT);
        hits += isHit && !std::exchange(wasHit, isHit);
        wasHit = isHit;
        const bool isBack = me.GetAI().IsInAnyState({CHARACTER_STATE::CS_DIE, CHARACTER_STATE::CS_BORN});
        if (!isBack && me.GetProperty().GetCurHP() > 0 && Distance(place, Vec3{}) > 0.5f)
            furthest = std::max(furthest, Distance(place, last));
        last = place;
        ASSERT_LT(std::abs(place.x), 9.5f);
        ASSERT_LT(std::abs(place.y), 3);
        ASSERT_LT(std::abs(place.z), 3.5f);
    }
    EXPECT_GT(hits, 0);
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
    ChatGuest eve([&] { joined.Step(); });
    eve.Enter("eve", joined.m_Chat->GetPort());
    eve.Join("Court");

    const Character& me = *GameEntry::Character->GetMainPlayer();
    const float before = me.GetPosition().x;
    input.Press(Key::A);
    wait(0.4);
    EXPECT_LT(me.GetPosition().x, before - 0.5f);
    tap(Key::Enter);
    wait(0.5);
    const float there = me.GetPosition().x;
    input.Type("A word");
    tap(Key::Enter);
    const auto hears = [&](const std::string& text) {
        const auto heard = eve.Hear<BGChatRecvMessageResp>(CHAT_PTC_S2C_RECV_MESSAGE);
        return heard.szMessageBody.find(text) != std::string::npos;
    };
    EXPECT_TRUE(hears(R"("Context":"A word")"));
    BGChatSendMessageReq answer;
    answer.szRecvId = "Court";
    answer.eChatType = BIM_CHAT_TYPE_ROOM;
    answer.szMessageBody = R"({"Context": "I hear"})";
    eve.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    EXPECT_TRUE(joined.Reaches([&] { return findText("I hear") != nullptr; }));
    EXPECT_TRUE(findText("A word") && findText("ben is here."));
    EXPECT_NEAR(me.GetPosition().x, there, 0.01f);

    input.Release(Key::A);

    PlayedMicrophone microphone;
    microphone.m_Samples.resize(16'000, 0.5f);
    world.Get<Microphone>().SetDevice(&microphone);
    const Vec2 speak{412, 86};
    touch(speak, 0.3);
    EXPECT_TRUE(findText("Hold the button while you speak."));
    touch(speak, 1.5);
    EXPECT_TRUE(hears("I hear"));  // his own words come back, too
    EXPECT_TRUE(hears("voice 2"));
    IMManager::GetInstance()->Clear();  // so that it comes from the server, as for all others
    wait(0.5);
    const Object* length = findText("2″");
    ASSERT_TRUE(length);
    touch(world.Get<Screen>().PlaceOf(*length) * Vec2{}, 0.1);
    const auto isHeard = [] {
        const Ptr<AudioSource> source = IMManager::GetInstance()->GetObject().Get<AudioSource>();
        return source && source->IsPlaying();
    };
    EXPECT_TRUE(joined.Reaches(isHeard));
    world.Get<Microphone>().SetDevice(nullptr);

    const int port = joined.m_Chat->GetPort();
    joined.m_Chat.reset();
    EXPECT_TRUE(joined.Reaches([&] { return findText("The chat's line is cut."); }));
    input.Type("For later");
    tap(Key::Enter);
    EXPECT_TRUE(findText("Nobody can hear you: the chat is not connected.") && findText("For later"));
    joined.m_Chat.emplace(port);
    EXPECT_TRUE(joined.Reaches([&] { return findText("The chat is back."); }));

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
        const float speed = Distance(place, std::exchange(last, place)) * 60;
        if (!joined.GetBen()->IsInState(CHARACTER_STATE::CS_BE_HIT)) fastest = std::max(fastest, speed);
        running = speed > 3 ? running + 1 : 0;
        longestRun = std::max(longestRun, running);
    }
    EXPECT_LT(fastest, 8.5f);  // he runs 4 metres a second, and twice as fast where he has to catch up
    EXPECT_GT(longestRun, 45);
}

}  // namespace
}  // namespace game
