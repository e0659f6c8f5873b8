// The battle server and players that only speak its protocol.

#include <gtest/gtest.h>

#include "BattleServer.h"
#include "Bot.h"
#include "ChatGuest.h"
#include "ChatServer.h"
#include "Court.h"
#include "Elsewhere.h"
#include "Folders.h"
#include "base/Digest.h"
#include "base/records/Codec.h"
#include "common/GlobalConst.h"
#include "config/tables/SkillTables.h"
#include "net/sync/SyncVector.h"
#include "schema/BGIMSys.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

// Everything here runs in one thread on the clock m_Time, which the tests push forward themselves.
// Server and guests move only when they are updated, so who is not updated falls silent.
struct Battle : testing::Test {
    // Port 0 lets the system choose a free one, which the guests ask for with GetPort.
    BattleServer m_Server{0};
    double m_Time = 0;

    Battle() {
        LoadTables(MADE_CONTENT);
        testing::internal::CaptureStdout();  // where the server says what it refuses
    }
    // This also ends the capture. Each test must therefore call it, even if it does not look at
    // the text, and one that goes on afterwards has to start a new capture.
    std::string GetRefusals() { return testing::internal::GetCapturedStdout(); }

    template <class Done>
    bool Run(double seconds, std::initializer_list<Bot*> bots, const Done& done) {
        // No time is slept away: a minute is some 3,000 steps of 0.02 seconds. Many tests use done
        // as something to do in each step and return false from it. It runs before the bots and
        // the server, and once more at the end for the result.
        for (const double end = m_Time + seconds; m_Time < end && !done(); m_Time += 0.02) {
            for (Bot* bot : bots) bot->Update(m_Time);
            m_Server.Update(m_Time);
        }
        return done();
    }
};

TEST_F(Battle, PlayersBeatTheMonstersTogether) {
    Bot anna("anna", m_Server.GetPort()), ben("ben", m_Server.GetPort());
    ASSERT_TRUE(Run(5, {&anna, &ben}, [&] { return anna.IsHere() && ben.IsHere(); }));
    EXPECT_NE(anna.GetId(), ben.GetId());
    // Waits until the monsters are there, or the count of 0 below would be true from the start.
    ASSERT_TRUE(Run(5, {&anna, &ben}, [&] { return ben.CountMonsters() >= 3; }));
    EXPECT_TRUE(Run(60, {&anna, &ben}, [&] { return ben.CountMonsters() == 0; }));
    EXPECT_EQ(anna.CountMonsters(), 0);
    EXPECT_LT(anna.GetLife() + ben.GetLife(), 2900 + 2600);  // they have been bitten, too
    EXPECT_TRUE(Run(10, {&anna, &ben}, [&] { return anna.CountMonsters() > 0; }));  // the next ones come
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Battle, EightPlayersComeAndGoForTwoMinutes) {
    std::vector<std::unique_ptr<Bot>> bots(8);
    const auto join = [&](size_t i) {
        bots[i] = std::make_unique<Bot>("bot " + std::to_string(i), m_Server.GetPort());
    };
    for (size_t i = 0; i < bots.size(); ++i) join(i);
    // Run takes a fixed list of bots, so these are updated in done instead. The place of one who
    // has just left is empty meanwhile.
    const auto run = [&](double seconds) {
        return Run(seconds, {}, [&] {
            for (const auto& bot : bots)
                if (bot) bot->Update(m_Time);
            return false;
        });
    };
    run(5);
    for (size_t round = 0; round < 20; ++round) {
        // Steps of three through eight places meet each of them: 0, 3, 6, 1, 4, 7, 2, 5. Twenty
        // rounds of six seconds make the two minutes.
        const size_t who = round * 3 % bots.size();
        bots[who].reset();
        // The server needs this second to notice that the old one has gone before the name comes
        // back.
        run(1);
        join(who);  // under the same name
        run(5);
        EXPECT_TRUE(std::ranges::all_of(bots, [](const auto& bot) { return bot->IsHere(); })) << round;
    }
    EXPECT_EQ(GetRefusals(), "");
}

// Somebody who has changed his game.
struct Liar : Live {
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    // These stay 0 until the server has told of each. m_Sword keeps the first thing that came,
    // m_Monster the last monster.
    uint64_t m_Id = 0, m_Pet = 0, m_Sword = 0, m_Monster = 0;
    Vec3 m_DrawnTo;                // a monster
    int m_Steps = 0, m_Burns = 0;  // of the last monster that came
    // The numbers of all packets since the list was last emptied. Tests clear it first when they
    // want to know what is new.
    std::vector<uint16_t> m_Heard;
    int m_Verdict = 0;   // on the last skill
    int m_Flinches = 0;  // of his own
    int m_Outfit = 0;
    std::map<std::string, int> m_Professions;
    std::map<uint64_t, double> m_Things;  // when they came
    double m_ShortestStay = 100;          // of one that has gone
    std::vector<BGGSSkillDamageValueResp> m_Blows;
    double m_Time = 0, m_Silent = 0;

    // The connect only begins here. Until updates have completed it, whatever is said is lost, so
    // tests let a little time pass before the login.
    explicit Liar(int port) {
        m_Client->ReceivePkgHandle = On(&Liar::OnPacket, this);
        m_Client->ConnectSocket("127.0.0.1", port);
    }
    // Now and then it says that it is still there.
    void Update(float seconds) {
        m_Time += static_cast<double>(seconds);
        m_Client->Update(seconds);
        // The silence is counted from the moment he has an id. After that he speaks every five
        // seconds, which keeps the server from sending him off.
        if (m_Id == 0 || (m_Silent += static_cast<double>(seconds)) < 5) return;
        m_Silent = 0;
        Say(PTC_C2S_SENDCURRENTTIME, BGGSSendCurrentTimeReq());
    }
    void OnPacket(const TcpNetClient::BSReply& reply) {
        const PacketContent packet = *ReadBody(reply.byData);
        // Each record below stays empty unless the number fits and the content can be read, so one
        // packet passes through all these checks and fills at most one of them.
        m_Heard.push_back(packet.m_Id);
        BGGSFSMState_SelfUseSkillResp verdict;
        if (packet.m_Id == PTC_S2C_FSMSTATE_SELFUSESKILLRET && DecodeRecord(packet.m_Message, verdict))
            m_Verdict = verdict.eResult;
        BGGSCreatePlayerResp player;
        // The first player told of is taken for himself. The test of m_Id stands last because
        // others must be decoded, too: their professions are noted just below.
        if (packet.m_Id == PTC_S2C_CREATEPLAYER_RET && DecodeRecord(packet.m_Message, player) && m_Id == 0) {
            m_Id = player.nIndexID;
            m_Outfit = player.stRoleInfo->nClothId;
        }
        if (player.stRoleInfo)
            m_Professions[player.stRoleInfo->szRoleName] = player.stRoleInfo->nProfessionId;
        BGGSCreatePlayerPetResp pet;
        if (packet.m_Id == PTC_S2C_CREATEPLAYERPET_RET && DecodeRecord(packet.m_Message, pet) &&
            pet.nHostIndex == m_Id)
            m_Pet = pet.nIndexID;
        BGGSCreateMonsterResp monster;
        // Each new monster replaces the one before. Tests that take one or two away from this id
        // count on monsters that were numbered in a row.
        if (packet.m_Id == PTC_S2C_CREATEMONSTER_RET && DecodeRecord(packet.m_Message, monster))
            m_Monster = monster.nIndexID;
        BGGSServerSyncStateTractionResp drawn;
        if (packet.m_Id == PTC_S2C_SYNC_STATE_TRACTION && DecodeRecord(packet.m_Message, drawn))
            m_DrawnTo = FromSyncVector(*drawn.stDestPos);
        BGGSServerSyncStateMoveResp step;
        if (packet.m_Id == PTC_S2C_SYNC_STATE_MOVE && DecodeRecord(packet.m_Message, step))
            m_Steps += step.dwNpcId == m_Monster;
        BGGSServerSyncStateBeHitResp struck;
        if (packet.m_Id == PTC_S2C_SYNC_STATE_BEHIT && DecodeRecord(packet.m_Message, struck))
            m_Flinches += struck.dwNpcId == m_Id;
        BGGSSkillDamageValueResp hurt;
        if (packet.m_Id == PTC_S2C_SKILLDAMAGE_VALUERET && DecodeRecord(packet.m_Message, hurt)) {
            // Keeps the blows of everybody, whoever struck, so a test that wants only some has to
            // choose by their source.
            m_Blows.push_back(hurt);
            for (const DamageValuePacket& one : hurt.stDamageValuePackets)
                m_Burns += one.nIndexID == m_Monster && one.eType == BGGameBase::DAMEGE_VALUE_TYPE_BUFF;
        }
        BGGSCreateObjectResp thing;
        if (packet.m_Id == PTC_S2C_CREATEOBJECT_RET && DecodeRecord(packet.m_Message, thing)) {
            if (m_Sword == 0) m_Sword = thing.dwID;
            m_Things[thing.dwID] = m_Time;
        }
        BGGSRemoveAoiObjResp gone;
        if (packet.m_Id == PTC_S2C_REMOVEAOIOBJ && DecodeRecord(packet.m_Message, gone))
            for (const uint64_t id : gone.nIndexID) {
                // The message also names what is no thing, such as a fighter, so unknown ids are
                // passed over. A thing that came at 3 and went at 5 brings the shortest stay down
                // to 2.
                if (m_Things.contains(id)) m_ShortestStay = std::min(m_ShortestStay, m_Time - m_Things[id]);
                m_Things.erase(id);
            }
    }
    void Say(int32_t id, const Record& record) {
        std::string content;
        EncodeRecord(record, content);
        // The number goes in front of the content here; the client adds the length in front of
        // both.
        m_Client->OnSendSocketMsg(PacketToBin(static_cast<uint16_t>(id), content));
    }
    // Does not wait for an answer between the two, as the server reads them in order. He asks for
    // no role of his own.
    void Enter(const std::string& name) {
        BGLogin::BGGSLogicLoginReq login;
        login.szAccount = name;
        Say(PTC_C2S_LOGICLOGIN, login);
        Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    }
    // Only asks. The answer is in m_Verdict after later updates, and until then an older one
    // stands there.
    void Cast(int skill) {
        BGGSFSMState_UseSkillReq cast;
        cast.dwNpcId = m_Id;
        cast.nSkillID = skill;
        cast.nSkillStageID = 1;
        Say(PTC_C2S_FSMSTATE_USESKILL, cast);
    }
    int64_t Count(uint16_t id) const { return std::ranges::count(m_Heard, id); }
};

struct Stranger : Liar {
    // The temporary Elsewhere lives until the constructor is done, so the connect begins while it
    // is there. Afterwards the guest keeps that address.
    explicit Stranger(int port, const Elsewhere& = Elsewhere()) : Liar(port) {}
};

TEST_F(Battle, NobodyIsBelieved) {
    Liar liar(m_Server.GetPort());
    // A tenth of a second in twenty small steps for both sides. Gives back what was heard and
    // empties the list.
    const auto hear = [&] {
        for (int i = 0; i < 20; ++i) {
            m_Server.Update(m_Time += 0.005);
            liar.Update(0.005f);
        }
        return std::exchange(liar.m_Heard, {});
    };
    hear();
    // From here on, each lie is answered by one line of refusal, in this order. The proper login
    // and the second word of the loaded map pass without one.
    liar.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    BGLogin::BGGSLogicLoginReq login;
    liar.Say(PTC_C2S_LOGICLOGIN, login);
    login.szAccount = "eve";
    liar.Say(PTC_C2S_LOGICLOGIN, login);
    liar.Say(PTC_C2S_APPLYSKILLDAMAGE, BGGSSkillDamageReq());
    liar.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    hear();
    ASSERT_NE(liar.m_Id, 0u);

    // Another one sees what is told of her.
    Bot witness("witness", m_Server.GetPort());
    // Only the witness is updated, and the monsters must be there so that the blow below could
    // have a victim.
    ASSERT_TRUE(Run(2, {&witness}, [&] { return witness.IsHere() && witness.CountMonsters() > 0; }));
    hear();

    liar.Say(PTC_C2G_CREATE_ROLE, BGLogin::BGCreateRoleReq());
    BGGSClientSendStateMoveReq move;
    move.dwNpcId = witness.GetId();
    move.stDestPos = ToSyncVector({0, 0, 0});
    move.stFaceDir = move.stMoveDir = ToSyncVector({1, 0, 0});
    liar.Say(PTC_C2S_SEND_STATE_MOVE, move);  // another's fighter
    move.dwNpcId = liar.m_Id;
    move.stDestPos = ToSyncVector({9, 0, 0});
    liar.Say(PTC_C2S_SEND_STATE_MOVE, move);  // across the court at once
    // The same message without its destination can be read no longer, although it is of a known
    // kind.
    move.stDestPos.reset();
    liar.Say(PTC_C2S_SEND_STATE_MOVE, move);
    BGGSSkillDamageReq hit;
    hit.nSkillID = 1001;
    hit.nSkillStageID = 1;
    // A rate of his own choosing does not matter here, as the skill itself has not begun.
    hit.stParam.emplace().fSkillRate = 1000;
    liar.Say(PTC_C2S_APPLYSKILLDAMAGE, hit);  // no skill has begun
    // A known number with content that is no record, and then a number that nobody knows: each has
    // its own refusal.
    liar.m_Client->OnSendSocketMsg(PacketToBin(PTC_C2S_SEND_STATE_IDLE, "nonsense"));
    liar.m_Client->OnSendSocketMsg(PacketToBin(9999, ""));
    hear();
    EXPECT_EQ(GetRefusals(),
              "battle: guest 1 has no name yet\n"
              "battle: guest 1 cannot be ''\n"
              "battle: eve moves before he is here\n"
              "battle: eve wants to be somebody whom nobody knows\n"
              "battle: eve speaks for another\n"
              "battle: eve cannot be there already\n"
              "battle: eve sends a broken BGNormalProto.BGGSServerSyncStateMoveResp\n"
              "battle: eve hits with a skill that he has not begun\n"
              "battle: eve sends a broken BGNormalProto.BGGSServerSyncStateIdleResp\n"
              "battle: eve says 9999, which nobody here knows\n");
}

// One player alone, who strikes from wherever he stands.
struct Duel : Battle {
    Liar m_Player{m_Server.GetPort()};

    // Lets the whole time pass, as done returns false. Only the player and the server move.
    void Listen(double seconds) {
        Run(seconds, {}, [&] {
            m_Player.Update(0.02f);
            return false;
        });
    }
    void Join() {
        // The link must stand before the login, or the login would be dropped.
        Listen(0.2);
        BGLogin::BGGSLogicLoginReq login;
        login.szAccount = "dou";
        m_Player.Say(PTC_C2S_LOGICLOGIN, login);
        // Asks for two roles, with the outfits 101 and 102. The tests below find the first one in
        // use.
        for (const int profession : {1, 2}) {
            BGLogin::BGCreateRoleReq role;
            role.nProfessionId = profession;
            role.nClothId = 100 + profession;
            m_Player.Say(PTC_C2G_CREATE_ROLE, role);
        }
        m_Player.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
        Listen(0.5);
    }
    void Cast(int skill) { m_Player.Cast(skill); }
    void Hit(int skill) {
        // An old success would end the loop before this skill has been allowed.
        m_Player.m_Verdict = 0;
        // Up to 50 tries of 0.04 seconds, two seconds in all, since he may not strike while a blow
        // holds him. The hit is then claimed for m_Monster, wherever it stands.
        for (int i = 0; i < 50 && m_Player.m_Verdict != USE_SKILL_SELF_RET_SUCCESS; ++i) {
            Cast(skill);  // a blow may hold him
            Listen(0.04);
        }
        BGGSSkillDamageReq hit;
        hit.nSkillID = skill;
        hit.nSkillStageID = 1;
        hit.stParam.emplace().dwBulletIndex = 1;
        hit.stDamagePosPackets.emplace_back().nIndexID = m_Player.m_Monster;
        m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, hit);
        Listen(0.2);
    }
};

TEST_F(Duel, AllHearWhatHeWears) {
    Join();
    EXPECT_EQ(m_Player.m_Outfit, 101);
    EXPECT_EQ(GetRefusals(), "");
}

// A blow may meet him in the air, and his word of the landing is passed over.
TEST_F(Duel, WhoTellsNothingMoreHasLanded) {
    Join();
    const auto getHeight = [&] { return m_Server.Find(m_Player.m_Id)->m_Place.y; };
    BGGSClientSendStateJumpUpReq jump;
    jump.dwNpcId = m_Player.m_Id;
    jump.stDestPos = ToSyncVector(m_Server.Find(m_Player.m_Id)->m_Place + Vec3{0, 1.5f, 0});
    jump.stFaceDir = jump.stMoveDir = ToSyncVector({1, 0, 0});
    m_Player.Say(PTC_C2S_SEND_STATE_JUMPUP, jump);
    // No word of the landing follows. After 0.1 seconds he is still up, half a second later the
    // server has put him down by itself.
    Listen(0.1);
    EXPECT_EQ(getHeight(), 1.5f);
    Listen(0.5);
    EXPECT_EQ(getHeight(), 0);
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, TheLongHandDrawsItsFoeNear) {
    Join();
    Hit(5004);
    // Nothing has been cleared since he joined, so this is the only effect in the whole test.
    EXPECT_EQ(std::ranges::count(m_Player.m_Heard, PTC_S2C_SYNCBUFFADD), 1);
    EXPECT_NEAR(Length(m_Player.m_DrawnTo), 1.2f, 0.01f);  // he stands in the middle
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, AFoeIsThrownAsHighAsOffline) {
    Join();
    --m_Player.m_Monster;  // an imp; the last one has armour
    const auto* imp = m_Server.Find(m_Player.m_Monster);
    Hit(1004);
    float highest = 0;
    // Looks at the server's place of the imp every 0.02 seconds for one second, so the very top
    // may fall between two looks; the tolerance below allows for it.
    for (int i = 0; i < 50; ++i, Listen(0.02)) highest = std::max(highest, imp->m_Place.y);
    // Thrown up with speed v against gravity g, a body rises v * v / 2 / g. With a speed of 4 and
    // a gravity of 10, for example, that would be 0.8.
    const float speed = FindStage(1004, 1)->HIT_AIRBORNE_POWER / FindCharacter(2001)->CHARACTER_MASS;
    EXPECT_NEAR(highest, speed * speed / 2 / static_cast<float>(GlobalConst::Gravity_Fly), 0.05f);
    EXPECT_EQ(GetRefusals(), "");
}

// Or nobody else could reach it, and no new ones would come.
TEST_F(Duel, WhomSomebodyThrowsUpForEverComesDown) {
    Join();
    --m_Player.m_Monster;  // an imp
    // The tests reach into the server here, as Find gives a fighter that cannot be changed. With
    // so much life the imp outlasts all the blows that follow.
    auto* imp = const_cast<BattleServer::Fighter*>(m_Server.Find(m_Player.m_Monster));
    imp->m_Life = 1'000'000;
    Hit(1004);
    const double begin = m_Time;
    // Strikes again and again until the imp is told to be down. Ten seconds are the limit in case
    // that never comes.
    while (m_Time < begin + 10 && m_Player.Count(PTC_S2C_SYNC_STATE_KNOCKDOWN) == 0) {
        const int life = imp->m_Life;
        Hit(1001);
        EXPECT_LT(imp->m_Life, life) << "also a blow that throws it no more";
    }
    // It may be kept up for a while, but not for longer than four seconds.
    EXPECT_GT(m_Time, begin + 2);
    EXPECT_LT(m_Time, begin + 4);
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, FireHurtsAndWhoIsStunnedStandsStill) {
    Join();
    Hit(2002);  // an imp's ember, for three seconds
    // Five seconds are more than the three of the fire, so a fourth bite would be seen, too.
    Listen(5);
    EXPECT_EQ(m_Player.m_Burns, 3);

    // Changes the loaded table itself, from which the server takes the skill. It has to be done
    // before the hit.
    auto* stage = const_cast<ConfigModel::SkillStageInfoInfo*>(
        DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(5001, 1));
    stage->BUFF_ID = "5011";  // for a second and a half
    m_Player.m_Steps = 0;
    Hit(5001);
    // Hit has already waited 0.2 seconds after the blow. Together these are 1.4, just within the
    // stun of 1.5, and the four seconds after them go well beyond it.
    Listen(1.2);
    EXPECT_EQ(m_Player.m_Steps, 0);
    Listen(4);
    EXPECT_GT(m_Player.m_Steps, 0);
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, AFinisherTakesAllHisEnergy) {
    Join();
    // Gives the answer 0.2 seconds to arrive before the verdict is read.
    const auto cast = [&] {
        Cast(1009);
        Listen(0.2);
        return m_Player.m_Verdict;
    };
    EXPECT_EQ(cast(), USE_SKILL_SELF_RET_LIMITPOWER);
    const double begin = m_Time;
    while (m_Time < begin + 60 && cast() != USE_SKILL_SELF_RET_SUCCESS) continue;
    EXPECT_GT(m_Time, begin + 10);  // two come back each second, and more with each bite
    // The last verdict was a success, so this one is a new answer: the finisher has left too
    // little for a second.
    EXPECT_EQ(cast(), USE_SKILL_SELF_RET_LIMITPOWER);
    EXPECT_EQ(GetRefusals(), "");
}

// Its shooter knows a shot by his own number, all others by the server's.
TEST_F(Duel, AShotIsTheSameForAll) {
    Join();
    Liar other(m_Server.GetPort());
    // Moves both players, but returns and empties only the blows of the other. Those of the
    // shooter are cleared by hand below.
    const auto listen = [&](double seconds) {
        Run(seconds, {}, [&] {
            m_Player.Update(0.02f);
            other.Update(0.02f);
            return false;
        });
        const auto blows = std::exchange(other.m_Blows, {});
        return blows;
    };
    listen(0.2);
    BGLogin::BGGSLogicLoginReq login;
    login.szAccount = "lan";
    other.Say(PTC_C2S_LOGICLOGIN, login);
    other.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    listen(0.5);
    Cast(5005);
    BGGSSkillDamageReq shot;
    shot.nSkillID = 5005;
    shot.nSkillStageID = 1;
    // The number that the shooter gives his shot. He must hear it again, while the other is told
    // one of the server's.
    shot.stParam.emplace().dwBulletIndex = 77;
    shot.stParam->eState = BGGameBase::SKILLBULLET_STATE_CREATE;
    m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, shot);
    // The same record goes on to serve for the next stage of the shot, now with a target.
    shot.stParam->eState = BGGameBase::SKILLBULLET_STATE_CHANGETARGET;
    shot.stDamagePosPackets.emplace_back().nIndexID = m_Player.m_Monster;
    m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, shot);
    m_Player.m_Blows.clear();
    const auto flight = listen(0.2);
    // One message for the start and one for the new target, both under one number and without
    // damage. The shooter hears neither, as he told of them himself.
    ASSERT_EQ(flight.size(), 2u);
    const uint64_t number = flight[0].stParam->dwBulletIndex;
    EXPECT_EQ(flight[1].stParam->dwBulletIndex, number);
    EXPECT_EQ(flight[1].stDamageValuePackets[0].nDamageValue, 0);
    EXPECT_TRUE(m_Player.m_Blows.empty());

    // It hits two at once, which is one hit of the shot.
    shot.stParam->eState = BGGameBase::SKILLBULLET_STATE_DAMAGE;
    // Now two targets are in the record, the last monster and the one before it.
    shot.stDamagePosPackets.emplace_back().nIndexID = m_Player.m_Monster - 1;
    m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, shot);
    const auto hits = listen(0.2);
    ASSERT_EQ(hits.size(), 2u);
    ASSERT_EQ(m_Player.m_Blows.size(), 2u);
    // Each of the two gets a message for each target. Only the first carries the data of the shot,
    // so one shot is not counted twice.
    for (const auto& blows : {hits, m_Player.m_Blows}) {
        EXPECT_FALSE(blows[1].stParam);
        EXPECT_GT(blows[1].stDamageValuePackets[0].nDamageValue, 0);
    }
    EXPECT_EQ(hits[0].stParam->dwBulletIndex, number);
    EXPECT_EQ(m_Player.m_Blows[0].stParam->dwBulletIndex, 77u);
    EXPECT_LT(hits[0].stDamageValuePackets[0].nDamageValue, 0);  // so games count it for the shot
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, NothingHitsWhoRollsInTime) {
    Join();
    BGGSClientSendStateDodgeReq roll;
    roll.dwNpcId = m_Player.m_Id;
    // Stands for 30 seconds or more and returns the number of blows. If he rolls, the list is
    // emptied in each round, so that only a skill begun in the last tenth of a second makes him
    // roll.
    const auto count = [&](bool rolls) {
        m_Player.m_Blows.clear();
        for (int i = 0; i < 300; ++i) {
            m_Player.m_Heard.clear();
            Listen(0.1);
            if (!rolls || std::ranges::count(m_Player.m_Heard, PTC_S2C_FSMSTATE_USESKILLRET) == 0) continue;
            Listen(0.2);  // the blow falls a little later
            // He rolls on the spot: neither the place nor the way leads him out of reach, so it is
            // the roll itself that lets the blow miss.
            roll.stDestPos = roll.stMoveDir = ToSyncVector({});
            roll.stFaceDir = ToSyncVector({1, 0, 0});
            m_Player.Say(PTC_C2S_SEND_STATE_DODGE, roll);
            Listen(0.2);
        }
        return m_Player.m_Blows.size();
    };
    const auto rolling = count(true);
    // Rolling must bring less than a third of the blows, although the rolls make that run the
    // longer one.
    EXPECT_LT(rolling * 3, count(false));  // two foes may strike one after the other
    GetRefusals();
}

TEST_F(Duel, SomeSkillsGoOnUnderBlows) {
    Join();
    const auto count = [&](int skill) {
        m_Player.m_Flinches = 0;
        // Asks for the skill every 0.2 seconds for half a minute, so that he is nearly always in
        // the middle of it when a blow comes.
        for (int i = 0; i < 150; ++i) {
            Cast(skill);
            Listen(0.2);
        }
        return m_Player.m_Flinches;
    };
    EXPECT_EQ(count(1003), 0);  // which one may begin while one is hit, too
    // Also shows that foes do strike in such a time, without which the 0 above would mean nothing.
    EXPECT_GT(count(1006), 0);
    EXPECT_EQ(GetRefusals(), "");
}

// His game gives the server up after twelve seconds. Who comes again then is himself.
TEST_F(Duel, WhoSaysNothingForLongIsGone) {
    Join();
    Bot ben("ben", m_Server.GetPort());
    ASSERT_TRUE(Run(2, {&ben}, [&] { return ben.IsHere(); }));
    // His client is not updated here. The line stays open, but nothing is said on it.
    Run(12, {&ben}, [] { return false; });
    EXPECT_TRUE(ben.IsHere());
    EXPECT_EQ(GetRefusals(), "battle: dou has been silent for too long\n");
    Liar again(m_Server.GetPort());
    const auto listen = [&] {
        again.Update(0.02f);
        return again.m_Professions.contains("dou");
    };
    Run(0.2, {&ben}, listen);
    // Enter asks for no role. The profession 1 that comes back below is the one chosen in Join, so
    // the server has kept it under his name.
    again.Enter("dou");
    EXPECT_TRUE(Run(1, {&ben}, listen));
    EXPECT_EQ(again.m_Professions["dou"], 1);  // ben is the other one
}

// Nobody could say anything to it meanwhile. But it misses who is gone, however slow it is.
TEST_F(Duel, AServerThatStoodStillSendsNobodyOff) {
    Join();
    const auto isHere = [&] { return m_Server.Find(m_Player.m_Id) != nullptr; };
    // One leap of 30 seconds in which the server itself did nothing does not count as his silence.
    m_Server.Update(m_Time += 30);
    m_Server.Update(m_Time += 0.1);
    EXPECT_TRUE(isHere());
    // 25 steps of 0.6 seconds are 15 seconds, more than the twelve he has. Slow steps must count,
    // or on a slow server nobody would ever be missed.
    for (int i = 0; i < 25; ++i) m_Server.Update(m_Time += 0.6);
    EXPECT_FALSE(isHere());
    EXPECT_EQ(GetRefusals(), "battle: dou has been silent for too long\n");
}

// Also those that only say rubbish.
TEST_F(Battle, LinesWithoutANameMakeRoom) {
    std::vector<std::unique_ptr<Liar>> strangers(64);
    for (auto& stranger : strangers) {
        stranger = std::make_unique<Liar>(m_Server.GetPort());
        m_Server.Update(m_Time);  // only a few can wait at the door
    }
    // Tries for a second with a new guest, who leaves again at the end.
    const auto letsIn = [&](const std::string& name) {
        Bot one(name, m_Server.GetPort());
        return Run(1, {&one}, [&] { return one.IsHere(); });
    };
    EXPECT_FALSE(letsIn("too early"));
    Run(20, {}, [&] {
        for (const auto& stranger : strangers) stranger->m_Client->Update(0.02f);
        // A guest without a name who keeps talking must go as well as the silent ones.
        strangers[0]->Say(PTC_C2S_PING_REPLY, BGGSSendCurrentTimeReq());
        return false;
    });
    // Takes out those whose line the server has closed, so an empty list means that all of them
    // had to go.
    std::erase_if(strangers, [](const auto& stranger) { return !stranger->m_Client->IsConnected(); });
    EXPECT_TRUE(strangers.empty());
    EXPECT_TRUE(letsIn("ben"));
    GetRefusals();
}

TEST_F(Battle, OneAddressHasHalfOfThePlaces) {
    std::vector<std::unique_ptr<Stranger>> strangers(64);
    for (auto& stranger : strangers) {
        stranger = std::make_unique<Stranger>(m_Server.GetPort());
        m_Server.Update(m_Time);
    }
    // The clients learn that they were sent off only in an update of their own.
    for (int i = 0; i < 3; ++i)
        for (const auto& stranger : strangers) stranger->m_Client->Update(0.02f);
    EXPECT_EQ(std::ranges::count_if(strangers, [](const auto& one) { return one->m_Client->IsConnected(); }),
              32);
    // Ben comes from the usual address, and for him there is still a place.
    Bot ben("ben", m_Server.GetPort());
    EXPECT_TRUE(Run(1, {&ben}, [&] { return ben.IsHere(); }));
    GetRefusals();
}

// However much a guest says at once, the others are heard in between, and in the end all of it is.
TEST_F(Battle, WhoSaysTooMuchIsHeardBitByBit) {
    constexpr int kMany = 6'000;
    // Each cast gets one verdict, so the verdicts heard say how many casts the server has read.
    // The list is not cleared, so the count grows from run to run. Returns how many there were
    // after about two seconds.
    const auto flood = [&](Liar& eve) {
        const auto run = [&](double seconds) {
            Run(seconds, {}, [&] {
                eve.Update(0.02f);
                return false;
            });
            return eve.Count(PTC_S2C_FSMSTATE_SELFUSESKILLRET);
        };
        run(0.1);
        eve.Enter("eve");
        run(1);
        for (int i = 0; i < kMany; ++i) eve.Cast(1001);
        // Evaluated from left to right: first after a single step, then after two seconds more.
        const auto atOnce = run(0.02), soon = run(2);
        EXPECT_EQ(run(20), kMany);
        EXPECT_LT(atOnce, 500);
        return soon;
    };
    {
        Liar here(m_Server.GetPort());
        // From this machine all 6,000 are read within the two seconds. A stranger is read more
        // slowly, but in the end he is heard in full, too.
        EXPECT_EQ(flood(here), kMany);
    }
    // Time for the server to let the first eve go, before another comes by the same name.
    Run(1, {}, [] { return false; });
    Stranger stranger(m_Server.GetPort());
    EXPECT_LT(flood(stranger), kMany);
    EXPECT_EQ(GetRefusals(), "");
}

// They say far less than what is too much.
TEST_F(Battle, ElevenFriendsOfOneAddressAreHeardAtOnce) {
    std::vector<std::unique_ptr<Bot>> friends(10);
    for (auto& one : friends) {
        // Lives for one round of the loop, just long enough for the bot to begin its connect.
        const Elsewhere elsewhere;
        one = std::make_unique<Bot>(std::to_string(&one - friends.data()), m_Server.GetPort());
        m_Server.Update(m_Time);
    }
    Stranger last(m_Server.GetPort());
    const auto run = [&](double seconds) {
        Run(seconds, {}, [&] {
            for (const auto& one : friends) one->Update(m_Time);
            last.Update(0.02f);
            return false;
        });
    };
    run(1);
    last.Enter("last");
    run(3);
    EXPECT_TRUE(std::ranges::all_of(friends, &Bot::IsHere));
    // 300 questions in 18 seconds, and each must be answered within three steps.
    for (int i = 0; i < 300; ++i) {
        last.m_Heard.clear();
        last.Say(PTC_C2S_SENDCURRENTTIME, BGGSSendCurrentTimeReq());
        run(0.06);
        // Not exactly one, since Liar asks by himself every five seconds.
        EXPECT_GE(last.Count(PTC_S2C_RESPCURRENTTIME), 1) << i;
    }
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Duel, NobodyStrikesForEver) {
    Join();
    // Names one foe so many times in a single message and returns how many of these blows the
    // server let pass. Blows of the foes are in the same list, so it counts by the source.
    const auto strike = [&](int times, float share = 1) {
        const uint64_t foe = m_Player.m_Monster;
        const_cast<BattleServer::Fighter*>(m_Server.Find(foe))->m_Life = 1'000'000;
        BGGSSkillDamageReq hit;
        hit.nSkillID = 2101;  // counts 3.25
        hit.nSkillStageID = 1;
        hit.stParam.emplace().dwBulletIndex = 1;
        hit.stParam->fSkillRate = 3.25f;
        hit.stParam->fDamageRate = share;
        for (int i = 0; i < times; ++i) hit.stDamagePosPackets.emplace_back().nIndexID = foe;
        Cast(hit.nSkillID);
        m_Player.m_Blows.clear();
        m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, hit);
        Listen(0.1);
        return std::ranges::count(m_Player.m_Blows, m_Player.m_Id, &BGGSSkillDamageValueResp::nSrcNpcIndx);
    };
    EXPECT_EQ(strike(20), 20);  // a great blow may meet many
    EXPECT_EQ(GetRefusals(), "");
    // GetRefusals has ended the capture, and the refusals that come now are counted at the end.
    testing::internal::CaptureStdout();
    // The first 20 blows weigh 65 and these 26 weigh 84.5, together 149.5. After that no more of
    // them count.
    EXPECT_EQ(strike(1'000), 26);
    Listen(2);
    // Two seconds give back 2 * 15 = 30, which is enough for about nine blows of 3.25.
    EXPECT_NEAR(static_cast<double>(strike(1'000)), 2 * 15 / 3.25, 1);
    // The strike before has already waited 0.1 seconds, so two seconds lie between the hits.
    Listen(1.9);
    // A blow weighs at least 0.1, however small its share, so about 300 pass. At 0.00325 each, all
    // the 1,000 would.
    EXPECT_NEAR(static_cast<double>(strike(1'000, 0.001f)), 2 * 15 / 0.1, 30) << "shares of shots count, too";
    // One line for each strike that went too far, not one for each blow.
    EXPECT_EQ(std::ranges::count(GetRefusals(), '\n'), 3);
}

TEST_F(Duel, AKoiHelpsOnceASecond) {
    Join();
    BGGSSkillDamageReq help;
    help.nSkillID = 4101;
    help.nSkillStageID = 1;
    // The pet's id stands here, which makes it the pet that helps, and the target is the player
    // himself.
    help.nSkillDamageIndex = m_Player.m_Pet;
    help.stDamagePosPackets.emplace_back().nIndexID = m_Player.m_Id;
    m_Player.m_Heard.clear();
    // A hundred requests within two seconds bring two effects. The others are passed over without
    // a line.
    for (int i = 0; i < 100; ++i) {
        m_Player.Say(PTC_C2S_APPLYSKILLDAMAGE, help);
        Listen(0.02);
    }
    EXPECT_EQ(m_Player.Count(PTC_S2C_SYNCBUFFADD), 2);
    EXPECT_EQ(GetRefusals(), "");
}

TEST_F(Battle, InTheChatANameIsWhoseItIsInTheFight) {
    using namespace BChatServerProtocol;
    using namespace BGIMSys;
    // The chat is given the battle server, so it can ask who bears a name in the fight.
    ChatServer chat(0, kThisMachine, &m_Server);
    // Held by a pointer, so that he can leave in the middle of the test.
    auto fighter = std::make_unique<Bot>("ben", m_Server.GetPort());
    // Both servers and the fighter move only in here, so it is also handed to each chat guest.
    const auto step = [&] {
        Run(0.02, {}, [&] {
            if (fighter) fighter->Update(m_Time);
            chat.Update(m_Time);
            return false;
        });
    };
    for (int i = 0; i < 50; ++i) step();
    ChatGuest ben(step), eve(step);
    ben.Enter("ben", chat.GetPort());
    BGChatApplyUserLoginReq texts;
    texts.szUserId = "ben";
    ben.Say(CHAT_PTC_C2S_APPLY_USER_LOGIN, texts);
    BGChatApplyLogicLoginReq stolen;
    // Eve gets hold of the real key that the chat gave to ben.
    stolen.szUserId = "ben";
    stolen.szLoginGuid = ben.Hear<BGChatReturnUserLoginResp>(CHAT_PTC_S2C_RETURN_USER_LOGIN).szLoginGuid;
    {
        // The place makes the difference: ben chats from where he fights, eve from somewhere else.
        // Thus neither the name, nor the key, nor the login for voices helps her.
        const Elsewhere elsewhere;
        eve.m_Client->ConnectSocket("127.0.0.1", chat.GetPort());
    }
    while (!eve.m_Client->IsConnected()) eve.m_Client->Update(0.02f);
    eve.Say(CHAT_PTC_C2S_APPLY_USER_LOGIN, texts);
    EXPECT_EQ(eve.Hear<BGChatReturnUserLoginResp>(CHAT_PTC_S2C_RETURN_USER_LOGIN).eErrorCode,
              BIM_ERROR_CODE_FAILED);
    eve.Say(CHAT_PTC_C2S_APPLY_LOGIC_LOGIN, stolen);
    EXPECT_EQ(eve.Hear<BGChatReturnLogicLoginResp>(CHAT_PTC_S2C_RETURN_LOGIC_LOGIN).eErrorCode,
              BIM_ERROR_CODE_FAILED);
    IMClientLoginReq voices;
    voices.userId = "ben";
    eve.Say(IMC2S_Login, voices);
    EXPECT_EQ(eve.Hear<IMClientLoginResp>(IMS2C_Login).result, IMClientLoginResultFailedNotUser);
    fighter.reset();
    // A second for the servers to notice that the fighter has gone; ben's client then needs an
    // update to see that his chat has ended.
    for (int i = 0; i < 50; ++i) step();
    ben.m_Client->Update(0.02f);
    EXPECT_FALSE(ben.m_Client->IsConnected()) << "the next ben may be another";
    GetRefusals();
}

// Their names can be foreseen, and who sent them first would keep the other one from it.
TEST_F(Battle, NobodySendsTheVoicesOfAnother) {
    using namespace BGIMSys;
    ChatServer chat(0, kThisMachine, &m_Server);
    Bot ben("ben", m_Server.GetPort()), sly("5_ben", m_Server.GetPort());
    const auto step = [&] {
        Run(0.02, {&ben, &sly}, [&] {
            chat.Update(m_Time);
            return false;
        });
    };
    for (int i = 0; i < 50; ++i) step();
    ChatGuest bensChat(step), slysChat(step);
    bensChat.Enter("ben", chat.GetPort());
    slysChat.Enter("5_ben", chat.GetPort());
    // The stranger sends a block under this name first, and the step lets the server read it.
    // Returns whether the rightful sender can still store his own.
    const auto reaches = [&](const std::string& name, ChatGuest& stranger, ChatGuest& sender) {
        IMUpLoadFileDataReq block;
        block.fileName = name;
        block.content = "x";
        block.contentMd5 = Md5("x");
        stranger.Say(IMC2S_UploadFileData, block);
        step();
        sender.Say(IMC2S_UploadFileData, block);
        return sender.Hear<IMUpLoadFileDataResp>(IMS2C_UploadFileData).result == FileTransferResultSuccess;
    };
    // Whose voice it is follows from what stands behind the first underscore: 5_ben is ben's, and
    // 5_5_ben belongs to the player named 5_ben.
    EXPECT_TRUE(reaches("5_ben", slysChat, bensChat));
    EXPECT_TRUE(reaches("5_5_ben", bensChat, slysChat));
    EXPECT_EQ(GetRefusals(), "chat: 5_ben sends a voice of another\nchat: ben sends a voice of another\n");
}

TEST_F(Duel, WhoJoinsLateSeesWhoBurnsAndWhoStrikes) {
    Join();
    // Two things that last: an effect on a foe and a strike. Each is paired with the message that
    // tells of it.
    const struct {
        const char* m_Name;
        uint16_t m_News;
    } cases[] = {{"one", PTC_S2C_SYNCBUFFADD}, {"another", PTC_S2C_FSMSTATE_USESKILLRET}};
    for (const auto& [name, news] : cases) {
        // Connected before the event but without a name until after it, so he can learn of it only
        // from what the server tells a newcomer.
        Liar late(m_Server.GetPort());
        const auto hears = [&](const Liar& who) {
            m_Player.Update(0.02f);
            late.Update(0.02f);
            return std::ranges::count(who.m_Heard, news) > 0;
        };
        Listen(0.1);
        // Older news must not end the wait below, as what they told of may be over.
        m_Player.m_Heard.clear();
        if (news == PTC_S2C_SYNCBUFFADD) Hit(2002);  // an imp's ember
        ASSERT_TRUE(Run(20, {}, [&] { return hears(m_Player); }));
        late.Enter(name);
        // A tenth of a second is too short to wait for the next event, so it is the present one
        // that he hears of.
        EXPECT_TRUE(Run(0.1, {}, [&] { return hears(late); })) << name;
    }
    EXPECT_EQ(GetRefusals(), "");
}

// Foes take turns, as offline, and leave everybody the time to look round.
TEST_F(Battle, WhoOnlyLooksIsBittenNowAndThen) {
    Liar anna(m_Server.GetPort());
    BGLogin::BGGSLogicLoginReq login;
    login.szAccount = "anna";
    // Counts how often a foe begins a skill, and empties the list for the next count.
    const auto countBlows = [&](double seconds) {
        Run(seconds, {}, [&] {
            anna.Update(0.02f);
            return false;
        });
        return std::ranges::count(std::exchange(anna.m_Heard, {}), PTC_S2C_FSMSTATE_USESKILLRET);
    };
    countBlows(0.2);
    anna.Say(PTC_C2S_LOGICLOGIN, login);
    anna.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    EXPECT_EQ(countBlows(3), 0);
    const auto blows = countBlows(20);
    // In 20 seconds that is one strike every 1.4 to 4 seconds.
    EXPECT_GE(blows, 5);
    EXPECT_LE(blows, 14);
    GetRefusals();
}

TEST_F(Battle, ManyFoesWaitSideBySide) {
    constexpr double kLongest = 4;  // seconds; two may strike from one place
    std::vector<std::unique_ptr<Liar>> players;
    for (int i = 0; i < 4; ++i) players.push_back(std::make_unique<Liar>(m_Server.GetPort()));
    std::map<uint64_t, double> since;  // when each foe came to stand in another
    double longest = 0;
    const auto watch = [&] {
        std::vector<std::pair<uint64_t, Vec3>> foes;
        // The four players have the ids from 1001 to 1004, so the foes begin at 1005.
        for (uint64_t id = 1001 + players.size(); id < 1100; ++id)  // they came first
            if (const BattleServer::Fighter* one = m_Server.Find(id); one && one->IsAlive())
                foes.emplace_back(id, one->m_Place);
        for (const auto& [id, place] : foes) {
            const bool isApart = std::ranges::none_of(foes, [&](const auto& other) {
                return other.first != id && Distance(other.second, place) < 0.3f;
            });
            if (isApart) since[id] = m_Time;
            // emplace leaves an entry that is there already, so since keeps the last moment at
            // which the foe stood apart. Apart at 10 and crowded until 12.5 makes 2.5; who is
            // apart now counts 0.
            longest = std::max(longest, m_Time - since.emplace(id, m_Time).first->second);
        }
    };
    const auto run = [&](double seconds) {
        Run(seconds, {}, [&] {
            for (const auto& player : players) player->Update(0.02f);
            watch();
            return false;
        });
    };
    run(0.2);
    for (size_t i = 0; i < players.size(); ++i) players[i]->Enter("player " + std::to_string(i));
    run(40);
    GetRefusals();
    EXPECT_LT(longest, kLongest);
}

TEST_F(Battle, TheSwordIsForWhoStandsThereAndAllHearOfArmourAndBuffs) {
    Liar anna(m_Server.GetPort());
    Bot ben("ben", m_Server.GetPort());
    // Waits until all the wanted messages have come since this call. What has been said before it
    // is not lost, as answers arrive only in an update.
    const auto hears = [&](double seconds, std::initializer_list<uint16_t> wanted) {
        anna.m_Heard.clear();
        return Run(seconds, {&ben}, [&] {
            anna.Update(0.02f);
            return std::ranges::all_of(wanted,
                                       [&](uint16_t id) { return std::ranges::count(anna.m_Heard, id) > 0; });
        });
    };
    hears(0.2, {PTC_S2C_SYNCPLAYEREND});
    BGLogin::BGGSLogicLoginReq login;
    login.szAccount = "anna";
    anna.Say(PTC_C2S_LOGICLOGIN, login);
    anna.Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
    ASSERT_TRUE(hears(2, {PTC_S2C_CREATEPLAYER_RET, PTC_S2C_CREATEOBJECT_RET}));

    BGGSClientSendStateMoveReq move;
    move.dwNpcId = anna.m_Id;
    move.stFaceDir = move.stMoveDir = ToSyncVector({1, 0, 0});
    BGGSApplyPickUpObjReq take;
    take.nIndexID = static_cast<int32_t>(anna.m_Sword);
    const auto takeFrom = [&](Vec3 place) {
        // No message has the number 0, so this simply lets a second pass. Without it the server
        // would take the next move for a leap.
        hears(1, {0});  // she needs the time
        move.stDestPos = ToSyncVector(place);
        anna.Say(PTC_C2S_SEND_STATE_MOVE, move);
        anna.Say(PTC_C2S_APPLYPICKUPOBJ, take);
        // Both must come: the thing vanishes, and its state changes.
        return hears(0.3, {PTC_S2C_REMOVEAOIOBJ, PTC_S2C_NOTIFYOBJECTSTATECHANGE});
    };
    EXPECT_FALSE(takeFrom({-6, 0, 1}));
    // The server tells of the sword once more, so that it lies there again in her game.
    EXPECT_EQ(std::ranges::count(anna.m_Heard, PTC_S2C_CREATEOBJECT_RET), 1) << "her game had put it away";
    EXPECT_TRUE(takeFrom({-1, 0, 1}));
    EXPECT_FALSE(takeFrom({-1, 0, 1}));  // she has it already
    for (int i = 0; i < 100; ++i) {      // fruits are eaten or rot, and everybody hears of it
        hears(1, {0});
        // Nothing may lie there for longer than 21 seconds, or its end was not told.
        for (const auto& [id, came] : anna.m_Things) EXPECT_LT(anna.m_Time - came, 21) << id;
    }
    EXPECT_GT(anna.m_ShortestStay, 0.4) << "nobody has seen it";
    // Over two minutes each of these must be told at least once, although she does nothing but
    // listen.
    EXPECT_TRUE(hears(120, {PTC_S2C_NOTIFY_HITSHIELD_BREAK, PTC_S2C_SYNCBUFFADD, PTC_S2C_SYNCBUFFREMOVE,
                            PTC_S2C_MIN_SKILLDAMAGE_VALUERET}));
    EXPECT_EQ(GetRefusals(), "");
}

}  // namespace
}  // namespace game::server
