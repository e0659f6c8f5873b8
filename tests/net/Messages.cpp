// Messages between the game's bus, its scripts and a server.

#include <gtest/gtest.h>

#include "Server.h"
#include "base/Log.h"
#include "base/records/Codec.h"
#include "common/Classes.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "net/TcpComponent.h"
#include "schema/BGLogin.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "script/Scripts.h"

namespace game {
namespace {

using namespace BGProtoBase;

// Joins a real TcpComponent to a server in the same process and writes down what each side learns:
// the scripts in the Lua table told, the game's bus in m_Heard. Tests call Connect() first unless
// they are about connecting, then let the server talk or raise events, and compare both lists.
struct GameLink : Live, testing::Test {
    World m_World{NetClasses()};
    TcpComponent& m_Link = m_World.GetRoot().AddChild("Net").Add<TcpComponent>();
    Lua& m_Lua = m_World.Get<Scripts>().Open();
    Server m_Server;
    std::vector<std::string> m_Heard;

    GameLink() {
        // Drops what earlier code has logged, so that later checks of the log see this test's
        // lines.
        TakeLog();
        m_Lua.Set("link", m_Link);
        m_Lua.Set("port", std::to_string(m_Server.GetPort()));
        // Each callback of the link adds a word and its code to told. For packets the code is the
        // short read from the front, which is the message's id.
        m_Lua.Run(R"(
            told = {}
            local function tell(what) return function(code) told[#told + 1] = what .. code end end
            link.OnTcpConnectSuccessEvent, link.OnTcpConnectFailedEvent = tell "connected ", tell "failed "
            link.OnTcpDisconnectedEvent, link.OnTcpTimeoutEvent = tell "lost ", tell "late "
            link.OnTcpRecvPkgEvent = function(packet) told[#told + 1] = "packet " .. packet:ReadShort() end)",
                  "test");
        // A message's id is also the id of its event on the bus.
        for (const int32_t id : {PTC_S2C_RESPCURRENTTIME, PTC_S2C_SYNC_STATE_MOVE, PTC_S2C_SYNCPLAYEREND})
            BGEvent.RegistEvent(Event<Value>{static_cast<uint32_t>(id)}, On(&GameLink::OnMessage, this));
        BGEvent.RegistEvent(EVENT_WEB_REP_RECV_HEADER, On(&GameLink::OnReceived, this));
        BGEvent.RegistEvent(EVENT_WEB_REQ_SEND_HEADER, On(&GameLink::OnSent, this));
        BGEvent.RegistEvent(EVENT_WEB_DISCONNECT, On(&GameLink::OnLost, this));
    }
    ~GameLink() override {
        // The debug switches and the bus outlive the fixture, and the handlers on the bus point to
        // it, so both are put back.
        GlobalConst::EnableDebugSend = GlobalConst::EnableDebugReceive = false;
        BGEvent.Init();
    }

    void OnMessage(const Value& record) {
        // An empty value stands for a message that came without content.
        m_Heard.push_back(record ? std::string(record.As<const Record&>().GetType().m_Name) : "nothing");
    }
    void OnReceived(int32_t id) { m_Heard.push_back("< " + std::to_string(id)); }
    void OnSent(int32_t id) { m_Heard.push_back("> " + std::to_string(id)); }
    void OnLost() { m_Heard.push_back(IsOnline() ? "lost online" : "lost offline"); }

    std::string Told() { return std::string(m_Lua.Run("return table.concat(told, ', ')", "test").ToText()); }
    bool Reaches(const std::string& told) {
        // Steps the world until the text matches exactly, so a line too many fails as well as one
        // too few.
        return RunUntil([&] { m_World.Step(0.016f); }, [&] { return Told() == told; });
    }
    void Connect() {
        m_World.Step(0.016f);
        m_Lua.Run("link:ConnectServer('127.0.0.1', port)", "test");
        // The script has asked for the link; the server must take it before the success can be
        // told. The list is emptied afterwards, so tests see their own packets alone.
        m_Server.Accept();
        ASSERT_TRUE(Reaches("connected 0")) << Told();
        m_Lua.Run("told = {}", "test");
    }
    template <class T>
    void Say(int32_t id, const T& record) {
        std::string content;
        EncodeRecord(record, content);
        // From the inside out: the record's bytes, the id before them, and the length before both.
        m_Server.Say(PacketOf(PacketToBin(static_cast<uint16_t>(id), content)));
    }
};
using Lines = std::vector<std::string>;

TEST_F(GameLink, WhatServersSayReachesTheGameAndThenTheScripts) {
    Connect();
    BGNormalProto::BGGSSendCurrentTimeResp time;
    time.dwServerTime = 7;
    BGNormalProto::BGGSServerSyncStateMoveResp move;
    move.dwNpcId = 3;
    Say(PTC_S2C_RESPCURRENTTIME, time);
    Say(PTC_S2C_SYNC_STATE_MOVE, move);
    m_Server.Say(PacketOf(PacketToBin(PTC_S2C_SYNCPLAYEREND, "")));
    // Content that cannot be read still reaches the scripts and raises its header event, but no
    // record goes to the game.
    m_Server.Say(PacketOf(PacketToBin(PTC_S2C_SYNC_STATE_MOVE, "nonsense")));
    m_Server.Say(PacketOf(PacketToBin(9999, "whatever")));
    m_Server.Say(PacketOf("x"));  // without an id: it says nothing, and the link goes on
    m_Server.Say(PacketOf(PacketToBin(9998, "")));
    EXPECT_TRUE(Reaches("packet 2008, packet 2270, packet 2014, packet 2270, packet 9999, packet 9998"))
        << Told();
    // For each message the header event comes before the record. The time message 2008 raises no
    // header event, the one without content is heard as "nothing", and the last 2270 has no record
    // after it. Ids the game does not know appear with the scripts alone.
    EXPECT_EQ(m_Heard, (Lines{"BGNormalProto.BGGSSendCurrentTimeResp", "< 2270",
                              "BGNormalProto.BGGSServerSyncStateMoveResp", "< 2014", "nothing", "< 2270"}));

    GlobalCacheValueManager::m_CanSync = true;
    m_Heard.clear();
    m_Server.Hang();
    EXPECT_TRUE(RunUntil([&] { m_World.Step(0.016f); }, [&] { return !m_Heard.empty(); }));
    // The link already counts as offline when the listeners are told, so they may ask about it.
    EXPECT_EQ(m_Heard, Lines{"lost offline"});
    EXPECT_TRUE(Told().ends_with("lost -1"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(GameLink, WhatTheGameRaisesGoesToTheServer) {
    Connect();
    BGNormalProto::BGGSFSMStateReq state;
    // Three values that are no such message, then a right one. A single "> 2016" in m_Heard shows
    // that just the last went out.
    BGEvent.SendValue(PTC_C2S_FSMSTATE, BGNormalProto::BGGSFSMValueReq());  // another message's record
    BGEvent.SendValue(PTC_C2S_FSMSTATE, 5);
    BGEvent.SendValue(PTC_C2S_FSMSTATE, {});
    BGEvent.SendValue(PTC_C2S_FSMSTATE, state);
    // Length 4, which counts itself, then id 2016 as E0 07. A record with nothing set adds no
    // content.
    EXPECT_EQ(m_Server.Hear(4), std::string("\4\0\xe0\7", 4));
    const std::string log = TakeLog();
    EXPECT_NE(log.find("StateReq is not sent: a BGNormalProto.BGGSFSMValueReq was given"), std::string::npos);
    EXPECT_NE(log.find("StateReq is not sent: what was given is no message"), std::string::npos);
    BGNormalProto::BGGSSendCurrentTimeReq time;
    time.fCurrentTime = 1;
    BGEvent.SendValue(PTC_C2S_SENDCURRENTTIME, time);
    // Two bytes of length, two of id 2007 and five of content: the tag 0D for field 1 and 1.0f.
    // This message raises no sent event, which is why 2007 is missing from m_Heard below.
    EXPECT_EQ(m_Server.Hear(9), std::string("\x9\0\xd7\7\r\0\0\x80?", 9));
    BGNormalProto::BGGSClientSendStateMoveReq move;
    // No such mode exists. The field is left out and logged, but the packet still goes, with its
    // four bytes of length and id.
    move.eMoveMode = static_cast<BGGameBase::PlayerMoveMode_t>(99);
    BGEvent.SendValue(PTC_C2S_SEND_STATE_MOVE, move);
    EXPECT_EQ(m_Server.Hear(4), std::string("\4\0\xdd\x8", 4));
    EXPECT_NE(TakeLog().find("StateMoveReq holds what cannot be sent"), std::string::npos);
    m_Link.SendExitAccountRequest();
    EXPECT_EQ(m_Server.Hear(4), std::string("\4\0\xd9\7", 4));
    m_Link.SendLuaSocketPacket(4321, "hi");
    // A script's content goes out as it is behind the id: 4321 is E1 10, and 4 + 2 bytes make 6.
    EXPECT_EQ(m_Server.Hear(6), std::string("\6\0\xe1\x10hi", 6));
    EXPECT_EQ(m_Heard, (Lines{"> 2016", "> 2269", "> 2009"}));

    m_Heard.clear();
    // Leaving by one's own wish is no loss: a few frames later nobody has been told of one.
    m_Link.Disconnect();
    for (int i = 0; i < 5; ++i) m_World.Step(0.016f);
    EXPECT_EQ(m_Heard, Lines{});
    // The port has to be a number as a whole; reading just the 40 at its front would reach for a
    // wrong port.
    EXPECT_THROW(m_Link.ConnectServer("127.0.0.1", "40a1"), std::exception);
    EXPECT_EQ(TakeLog(), "");
}

// Scripts get all packets, whatever the game wants to know.
TEST_F(GameLink, WhatIsRaisedMayBeChosen) {
    Connect();
    MessageLink& messages = m_Link.GetMessages();
    const auto say = [&] { m_Server.Say(PacketOf(PacketToBin(PTC_S2C_SYNCPLAYEREND, ""))); };
    messages.SubscribeEventNotify(PTC_S2C_SYNCPLAYEREND, {});  // the first one stays
    say();
    EXPECT_TRUE(Reaches("packet 2014"));
    // The empty handler has not replaced the fixture's, or "nothing" would be missing here.
    EXPECT_EQ(m_Heard, (Lines{"< 2014", "nothing"}));
    // From here on the game hears no more of it, neither header nor record, while the scripts go
    // on getting each packet.
    messages.UnSubscribeEventNotify(PTC_S2C_SYNCPLAYEREND);
    say();
    EXPECT_TRUE(Reaches("packet 2014, packet 2014"));
    // Switching receiving on and off again must leave nothing subscribed: m_Heard keeps its two
    // entries.
    messages.SetReceives(true);
    messages.SetReceives(false);
    say();
    EXPECT_TRUE(Reaches("packet 2014, packet 2014, packet 2014"));
    EXPECT_EQ(m_Heard.size(), 2u);
}

// As the game itself does, with a list of its own.
TEST_F(GameLink, AScriptMayAskForItByTheEvent) {
    m_World.Step(0.016f);
    const std::string event = std::to_string(EVENT_WEB_REQUEST_CONNECT.m_Id);
    // The list holds the event's arguments. With the port missing the request is refused with a
    // log line, and the next one with both still works.
    m_Lua.Run("BGEvent.SendEvent(" + event + ", {'127.0.0.1'})", "test");
    EXPECT_NE(TakeLog().find("an address and a port are needed"), std::string::npos);
    m_Lua.Run("BGEvent.SendEvent(" + event + ", {'127.0.0.1', port})", "test");
    m_Server.Accept();
    EXPECT_TRUE(Reaches("connected 0")) << Told();
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(GameLink, DevelopersReadAlong) {
    Connect();
    // Switched on after Connect(), so the log holds just the messages below; the destructor
    // switches them off.
    GlobalConst::EnableDebugSend = GlobalConst::EnableDebugReceive = true;
    BGNormalProto::BGGSFSMStateReq state;
    state.nTime = 5;
    BGEvent.SendValue(PTC_C2S_FSMSTATE, state);
    BGEvent.SendValue(PTC_C2S_SENDCURRENTTIME, BGNormalProto::BGGSSendCurrentTimeReq());
    const std::string sent = TakeLog();
    EXPECT_NE(sent.find("Send: BGGSFSMStateReq <color=red> [ProtocolID = 2016]</color>\n"), sent.npos)
        << sent;
    EXPECT_NE(sent.find("nTime = 5\n"), sent.npos) << sent;
    // The time message is sent too but kept out of the log.
    EXPECT_EQ(sent.find("2007"), sent.npos);
    m_Server.Say(PacketOf(PacketToBin(PTC_S2C_SYNCPLAYEREND, "")));
    EXPECT_TRUE(Reaches("packet 2014"));
    // A message without content has no fields to list, so the log says that instead, with its id.
    EXPECT_NE(TakeLog().find("Receive: Packet Content Is Empty! <color=lime> [ProtocolID = 2014]</color>"),
              std::string::npos);
}

}  // namespace
}  // namespace game
