/*
 * Runs small pieces of Lua against the network classes that scripts may use, and compares what
 * they return with texts in C++. The fixture opens a World, gives its HttpComponent to Lua as http
 * and starts the scripts. Tests with a link put a Server at the other end: Lua callbacks write
 * into the table told while Reaches steps the world, and C++ reads that table afterwards. Accept
 * blocks, so the script must have begun to connect before it is called, unless a thread of its own
 * does the accepting.
 */
#include <gtest/gtest.h>

#include "Server.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/Classes.h"
#include "net/HttpComponent.h"
#include "net/PacketBuffer.h"
#include "net/TcpNetClient.h"
#include "script/Scripts.h"

namespace game {
namespace {

struct NetScripts : testing::Test {
    // The world stands first because the two references below point into it and are filled in this
    // order.
    World m_World{NetClasses()};
    HttpComponent& m_Http = m_World.GetRoot().AddChild("Http").Add<HttpComponent>();
    Lua& m_Lua = m_World.Get<Scripts>().Open();

    NetScripts() {
        // The log is emptied here, so that a later look at it shows what the test itself caused.
        TakeLog();
        m_Lua.Set("http", m_Http);
        m_World.Get<Scripts>().Start();
    }
    // An error in the script reaches the caller as an exception. A script without a result gives
    // "", the same as one that returns an empty text.
    std::string Run(std::string_view code) {
        const Value result = m_Lua.Run(code, "test");
        return result ? std::string(result.ToText()) : "";
    }
    // The condition is a Lua expression. It is tried before each frame, for 5,000 frames at most,
    // and once more at the end.
    bool Reaches(const std::string& condition) {
        return RunUntil([&] { m_World.Step(0.016f); },
                        [&] { return m_Lua.Run("return " + condition, "test").ToBool(); });
    }
};

// Whole numbers have their lowest byte first, 1 as 0100, but floating ones their highest, 1 as
// 3f800000. BGByteBuffer puts a length of two bytes before a string and one of four before bytes.
TEST_F(NetScripts, BuffersHaveTheLayoutThatServersExpect) {
    const struct {
        const char* m_Class;
        const char* m_Write;
        const char* m_Bytes;
    } cases[] = {
        {"BGNetPacketBuffer", "WriteFloat(1)", "3f800000"},
        {"BGNetPacketBuffer", "WriteDouble(-2)", "c000000000000000"},
        {"BGNetPacketBuffer", "WriteShort(1)", "0100"},
        {"BGNetPacketBuffer", "WriteInt(-2)", "feffffff"},
        {"BGNetPacketBuffer", "WriteLong(-2)", "feffffffffffffff"},
        {"BGNetPacketBuffer", "WriteString('abc')", "616263"},
        {"BGByteBuffer", "WriteString('abc')", "0300616263"},
        {"BGByteBuffer", "WriteBytes('\\1\\2')", "020000000102"},
        {"BGByteBuffer", "WriteBuffer('\\1\\2')", "020000000102"},
        {"BGByteBuffer", "WriteBytesNoLength('\\1\\2')", "0102"},
    };
    // Each case runs twice, as a script may make an empty buffer with no argument or with nil.
    for (const auto& [name, write, bytes] : cases)
        for (const char* none : {"() b:", "(nil) b:"})
            EXPECT_EQ(
                BytesToDigits(Run(std::string("local b = ") + name + none + write + " return b:ToBytes()")),
                bytes)
                << write;

    // Reads everything back in the order of writing. The length is 1+2+4+8+4+8 for the numbers,
    // 2+3 for the string, 4+3 for the bytes, whose zero does not end them, and 8 for the last
    // number: 47.
    EXPECT_EQ(Run(R"(
        local w = BGByteBuffer()
        w:WriteByte(7) w:WriteShort(65535) w:WriteInt(-5) w:WriteLong(-1 << 62) w:WriteFloat(0.5) w:WriteDouble(0.1)
        w:WriteString("火") w:WriteBytes("x\0y") w:WriteLong(1 << 60)
        local r = BGByteBuffer(w:ToBytes())
        return table.concat({r:ReadByte(), r:ReadShort(), r:ReadInt(), r:ReadLong(), r:ReadFloat(), r:ReadDouble(),
            r:ReadString(), #r:ReadBuffer(), r:ReadInt64ToString(), r:GetByteLength()}, " "))"),
              "7 65535 -5 -4611686018427387904 0.5 0.1 火 3 1152921504606846976 47");
}

TEST_F(NetScripts, BuffersRefuseWhatTheyDoNotHold) {
    for (const char* code : {
             "BGNetPacketBuffer('ab'):ReadInt()",
             "BGNetPacketBuffer('ab'):WriteByte(1)",
             "BGNetPacketBuffer():ReadByte()",
             "BGByteBuffer('\\255\\255\\255\\255'):ReadBytes()",
             "BGByteBuffer():WriteString(('x'):rep(65536))",
             "local b = BGByteBuffer('ab') b:Close() b:Close() b:ReadByte()",
         })
        EXPECT_THROW(Run(code), std::exception) << code;
    // The length says 2,147,483,647 but two bytes follow: the reader gives what is there. Four
    // bytes of 255, in the list above, throw instead.
    EXPECT_EQ(Run("return BGByteBuffer('\\255\\255\\255\\127ab'):ReadBytes()"), "ab");
    EXPECT_EQ(Run("return BGNetPacketBuffer('a\\255b'):ReadString()"), "a\uFFFDb");
}

TEST_F(NetScripts, AScriptDrivesAClientOfItsOwn) {
    Server server;
    m_Lua.Set("port", server.GetPort());
    Run(R"(
        told = {}
        client = TcpNetClient()
        client.OnConnectEvent = function(code, text) told[#told + 1] = text end
        client.OnCloseEvent = function(code, text) told[#told + 1] = text end
        client.ReceivePkgHandle = function(reply)
            local packet = BGNetPacketBuffer(reply.byData)
            told[#told + 1] = packet:ReadShort() .. packet:ReadString()
        end
        UpdateBeat:Add(function() client:Update() end)
        client:ConnectSocket("127.0.0.1", port))");
    server.Accept();
    ASSERT_TRUE(Reaches("client.IsConnected"));
    Run("client:OnSendSocketMsg('hi')");
    // The length in front counts its own two bytes, so "hi" is announced as 4.
    EXPECT_EQ(server.Hear(4), std::string("\4\0hi", 4));
    server.Say(PacketOf(PacketToBin(2009, "you")));
    server.Hang();
    ASSERT_TRUE(Reaches("#told >= 3"));
    EXPECT_EQ(Run("return table.concat(told, ', ')"), "Connect Success, 2009you, EndReceive = 0");
    // Without a close callback the client still tells of a bad port through OnConnectEvent.
    Run("client.OnCloseEvent = nil client:ConnectSocket('127.0.0.1', 0)");
    ASSERT_TRUE(Reaches("told[#told] == '0 is no port'"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(NetScripts, WebRequestsRunSideBySideAndReportByNumber) {
    Server first, second;
    m_Lua.Set("first", "http://127.0.0.1:" + std::to_string(first.GetPort()) + "/a b");
    m_Lua.Set("second", "http://127.0.0.1:" + std::to_string(second.GetPort()) + "/");
    Run(R"(
        told = {}
        http:AddResponseCallBack(function(id, code, text) told[#told + 1] = id .. " " .. code .. " " .. text end)
        ids = {http:AddWebRequest(first, 0, "x=1&y=火%20", "a=x&bad&b=c=d&a=y&evil=1\r\nHost: other"),
               http:AddWebRequest("", 0, "", ""), http:AddWebRequest(first, -1, "", ""),
               http:AddWebRequest(second, 1, "火", "content-type=text/plain"), http:AddWebRequest(second, 2, "never sent", ""),
               http:AddWebRequest("http://127.0.0.1:1/", 0, "", "")})");
    // An empty address and the method -1 give -1 and use up no number, so the next request is 2.
    EXPECT_EQ(Run("return table.concat(ids, ' ')"), "1 -1 -1 2 3 4");
    std::string get, post;
    // Both servers hear their request before either answers. Requests that waited for each other
    // would stop here. The second answers first, so the reports come out of order and are sorted
    // below.
    std::thread servers([&] {
        first.Accept();
        second.Accept();
        get = first.HearRequest();
        post = second.HearRequest();
        // HearRequest ends at the empty line; the body is one sign of three bytes.
        post += second.Hear(3);
        second.Say("HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\ngone");
        second.Hang();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        first.Say("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
        first.Hang();
    });
    EXPECT_TRUE(Reaches("#told >= 3"));
    // The thread writes get and post, so they may be read only after this.
    servers.join();
    EXPECT_TRUE(get.starts_with("GET /a%20b?x=1&y=%E7%81%AB%20 HTTP/1.1\r\n")) << get;
    // Of two headers with one name the later wins. Those without a value, with a second equals
    // sign or with a line break are left out.
    EXPECT_NE(get.find("\r\na: y\r\n"), get.npos);
    for (const char* wrong : {"bad", "b:", "evil", "other"}) EXPECT_EQ(get.find(wrong), get.npos) << wrong;
    EXPECT_TRUE(post.starts_with("POST / HTTP/1.1\r\n") && post.ends_with("\r\n\r\n火")) << post;
    EXPECT_EQ(Run("table.sort(told) return table.concat(told, ', ')"), "1 200 hi, 2 404 gone, 4 0 ");
    EXPECT_NE(post.find("\r\ncontent-type: text/plain\r\n"), post.npos) << post;
    EXPECT_EQ(post.find("Content-Type"), post.npos) << post;

    // A request under way at the shutdown is not reported, even after twenty more frames, and the
    // numbers begin at 1 again.
    Run("told = {} http:AddWebRequest(first, 0, '', '')");
    m_World.Step(0.016f);
    Run("http:Shutdown()");
    for (int i = 0; i < 20; ++i) m_World.Step(0.016f);
    EXPECT_EQ(Run("return #told .. ' ' .. http:AddWebRequest(first, 0, '', '')"), "0 1");
}

}  // namespace
}  // namespace game
