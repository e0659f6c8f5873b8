// Two players and a chat server, all in this program: what one says or records, the other gets.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "ChatGuest.h"
#include "ChatServer.h"
#include "Elsewhere.h"
#include "PlayedMicrophone.h"
#include "base/Digest.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "chat/IMManager.h"
#include "chat/IMMicrophoneTools.h"
#include "chat/IMTcpComponent.h"
#include "chat/VoiceData.h"
#include "common/Classes.h"
#include "common/GameEvent.h"
#include "schema/BGIMSys.h"
#include "script/Scripts.h"

namespace game {
namespace {

using namespace BChatServerProtocol;
using namespace BGIMSys;

// Drives a chat client, a chat server and raw guest connections by hand, frame by frame, and
// checks what each side hears. The fixture turns script callbacks and connection events into lines
// of text in the Lua table told; a test acts, lets Hear step frames until enough lines are there,
// and compares the joined text. Time passes for the server just in Frame, so a ChatGuest gets a
// lambda that calls it. Enter has to come before whatever needs a login. Later tests drive
// FileTransfer objects of their own, or send packets through a guest that the client itself would
// not send.
struct Chat : Live, testing::Test {
    // Stands before m_World so that it is destroyed after it: the world's Microphone is given its
    // address.
    PlayedMicrophone m_Microphone;
    World m_World{ChatClasses()};
    // Port 0 lets the system choose a free one; tests read the real one from GetPort.
    server::ChatServer m_Server{0};
    IMManager& m_Chat = m_World.GetRoot().AddChild("Chat").Add<IMManager>();
    IMTcpComponent& m_Files = m_World.GetRoot().AddChild("Files").Add<IMTcpComponent>();
    Lua& m_Lua = m_World.Get<Scripts>().Open();
    // The server's clock in seconds: the sum of the frames during which it was awake.
    double m_Time = 0;
    // While this is set, Frame still moves the clients but the server answers nothing, which is
    // how time-outs are brought about.
    bool m_ServerSleeps = false;

    Chat() {
        TakeLog();
        m_World.Get<Microphone>().SetDevice(&m_Microphone);
        m_Lua.Set("chat", m_Chat);
        m_Lua.Set("files", m_Files);
        m_Lua.Set("port", m_Server.GetPort());
        // tell joins a callback's name and its arguments with single spaces. It counts them with
        // select("#"), so a nil in between is not lost, and an empty argument shows as two spaces
        // in a row, as in "_anna  1". OnRecvMessageEvent has a function of its own because its
        // first argument is an object whose members are wanted.
        m_Lua.Run(R"(
            told = {}
            local function tell(what)
                return function(...)
                    local words = {what}
                    for i = 1, select("#", ...) do words[#words + 1] = tostring((select(i, ...))) end
                    told[#told + 1] = table.concat(words, " ")
                end
            end
            for _, name in ipairs {"OnLogicLoginEvent", "OnRecvUserInfoEvent", "OnSendMessageStatusEvent",
                "OnGetMicrophoneStatusEvent", "OnSendAudioMessageStatusEvent", "OnDownloadEvent",
                "OnPlayCompletionEvent"} do chat[name] = tell(name) end
            chat.OnRecvMessageEvent = function(message, sender, receiver)
                told[#told + 1] = sender .. " to " .. receiver .. ": " .. message.Context .. " " .. message.MessageParams
            end
            files.OnTcpConnectEvent = tell "files")",
                  "test");
        BGEvent.RegistEvent(EVENT_UI_IM_CONNECT, On(&Chat::OnState, this));
        BGEvent.RegistEvent(EVENT_UI_IM_RECONNECT_TIME, On(&Chat::OnWaited, this));
        m_World.Step(0.016f);
    }
    // BGEvent is not a member and lives on after the test, whereas the handlers registered above
    // belong to this object.
    ~Chat() override { BGEvent.Init(); }

    // The text is pasted into Lua source between single quotes, so it must not contain a quote, a
    // backslash or a line break.
    void Tell(const std::string& what) { m_Lua.Run("told[#told + 1] = '" + what + "'", "test"); }
    void OnState(int32_t state) { Tell("state " + std::to_string(state)); }
    void OnWaited(int32_t time) { Tell("waited " + std::to_string(time)); }

    // The world steps first, so the server can already find in this frame what the client has just
    // sent.
    void Frame(float seconds = 0.016f) {
        m_World.Step(seconds);
        if (!m_ServerSleeps) m_Server.Update(m_Time += static_cast<double>(seconds));
    }
    // Evaluates a Lua expression and returns its first result as text: true becomes "true", nil
    // becomes "nil". The expression may also act, so some tests use it merely to send something.
    std::string Ask(const std::string& what) {
        const Value answer = m_Lua.Run("return tostring(" + what + ")", "test");
        return std::string(answer.ToText());
    }
    // What scripts have been told since the last call, once it is so much.
    std::string Hear(int count) {
        // Gives up after 2'000 frames, 32 seconds of game time, so a missing line fails the
        // comparison instead of hanging the test. The count is a minimum: lines that come in the
        // same frame are returned too. Hear(0) steps no frame and returns what has gathered.
        for (int i = 0; i < 2'000 && Ask("#told >= " + std::to_string(count)) != "true"; ++i) Frame();
        const std::string told = Ask("table.concat(told, ', ')");
        m_Lua.Run("told = {}", "test");
        return told;
    }
    // The chat and the files use two connections to the same port, and each logs in separately. A
    // failed ASSERT leaves this function but not the test that called it.
    void Enter() {
        m_Chat.Login("anna", "secret", "", "127.0.0.1", std::to_string(m_Server.GetPort()));
        ASSERT_EQ(Hear(3), "state 2, state 4, OnLogicLoginEvent 1");
        ASSERT_TRUE(m_Chat.IsInServer());
        m_Files.ConnectServer("127.0.0.1", m_Server.GetPort());
        ASSERT_EQ(Hear(1), "files 0 Connect Success");
        IMClientLoginReq login;
        login.userId = "anna";
        std::string bytes;
        EncodeRecord(login, bytes);
        // No answer to this login is awaited; the packet just has to go out before the files that
        // follow.
        m_Files.SendLuaSocketPacket(IMC2S_Login, bytes);
    }
};

TEST_F(Chat, TextsReachTheOtherPlayerAndTheRoom) {
    // Before the login a text is refused at once, and so is an empty one after it.
    EXPECT_EQ(Ask("chat:SendTextMessage('ben', true, 'too early', '')"), "false");
    Enter();
    ChatGuest ben([this] { Frame(); });
    ben.Enter("ben", m_Server.GetPort());

    EXPECT_EQ(Ask("chat:SendTextMessage('ben', true, '', '')"), "false");
    // The second result is kept in a global, because the status event below has to carry the same
    // id.
    m_Lua.Run("_, id = chat:SendTextMessage('ben', true, 'hello \"ben\"', 'a|b')", "test");
    const auto text = ben.Hear<BGChatRecvMessageResp>(CHAT_PTC_S2C_RECV_MESSAGE);
    EXPECT_EQ(text.szSendUserId, "anna");
    EXPECT_EQ(text.eChatType, BIM_CHAT_TYPE_PRIVATE);
    // The quotes in the text must be escaped, or the JSON around it would end too early.
    EXPECT_NE(text.szMessageBody.find(R"("Context":"hello \"ben\"")"), std::string::npos)
        << text.szMessageBody;
    EXPECT_NE(text.szMessageBody.find(R"("MessageType":1)"), std::string::npos) << text.szMessageBody;
    EXPECT_EQ(Hear(1), "OnSendMessageStatusEvent " + Ask("id") + " true");

    m_Chat.JoinIMRoom("court");
    ben.Join("court");
    BGChatSendMessageReq answer;
    answer.szRecvId = "court";
    answer.eChatType = BIM_CHAT_TYPE_ROOM;
    // The server passes on bodies without looking into them, so this one still counts as sent. The
    // receiving client drops it: the script hears just the next message.
    answer.szMessageBody = "no JSON";
    ben.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    answer.szMessageBody = R"({"Context": "hello all", "MessageParams": "!"})";
    ben.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    EXPECT_EQ(Hear(1), "ben to court: hello all !");
    // If the room returned a text to its sender, another line could stand here before the status.
    // The cut at 24 is the length of the event's name and leaves out the changing id.
    Ask("chat:SendTextMessage('court', false, 'my own words do not come back', '')");
    EXPECT_EQ(Hear(1).substr(0, 24), "OnSendMessageStatusEvent");
    answer.szMessageBody = std::string(65'518, 'a');  // with his name it no longer fits into a packet
    ben.Say(CHAT_PTC_C2S_SEND_MESSAGE, answer);
    // One answer for each of ben's three messages, in the order he sent them.
    for (const auto code : {BIM_ERROR_CODE_SUCCESS, BIM_ERROR_CODE_SUCCESS, BIM_ERROR_CODE_FAILED})
        EXPECT_EQ(ben.Hear<BGChatReturnSendMessageResq>(CHAT_PTC_S2C_RETURN_SEND_MESSAGE).eErrorCode, code);

    m_Chat.SendUserInfo("level 7");
    m_Chat.QueryUserInfo("anna");
    EXPECT_EQ(Hear(1), "OnRecvUserInfoEvent anna level 7 1");
    // From here on the answer to a query has no listener. The text sent after the query serves as
    // a marker: the first thing heard must be its status, not the user info.
    m_Chat.GetMessages().UnSubscribeEventNotify(CHAT_PTC_S2C_RETURN_GET_USER_INFO);
    m_Chat.QueryUserInfo("anna");
    Ask("chat:SendTextMessage('court', false, 'bye', '')");
    EXPECT_EQ(Hear(1).substr(0, 24), "OnSendMessageStatusEvent");
    EXPECT_EQ(Ask("files:IsTcpConnect()"), "true");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Chat, AFailedLoginIsTriedAgainUntilTheLogout) {
    m_Chat.Login("anna", "", "", "127.0.0.1", "1");  // where nobody listens
    // The wait is counted in frames of 16 ms and told about once a second: 62 frames make 992, the
    // 63rd makes 1008, and 63 more make 2016.
    EXPECT_EQ(Hear(3), "waited 1008, waited 2016, waited 3024");
    m_Chat.Login("anna", "", "", "127.0.0.1", std::to_string(m_Server.GetPort()));  // the old try is not over
    // How many waits come before the success is left open, but nothing may follow it in what is
    // collected.
    EXPECT_TRUE(Hear(20).ends_with("state 2, state 4, OnLogicLoginEvent 1"));
    m_Chat.Logout();
    EXPECT_FALSE(m_Chat.IsInServer());
    // Twenty seconds, far more than the waits above, so a retry that survived the logout would be
    // heard.
    for (int i = 0; i < 200; ++i) Frame(0.1f);
    EXPECT_EQ(Hear(0), "");
}

TEST_F(Chat, ARefusedLoginIsTriedAgainAndAWrongPortChangesNothing) {
    Enter();
    // The port is read before anything is given up, so the session survives the exception.
    EXPECT_THROW(m_Chat.Login("anna", "", "", "127.0.0.1", "seven"), std::exception);
    EXPECT_TRUE(m_Chat.IsInServer());
    m_Chat.Login("anna", "", "", "127.0.0.1", std::to_string(m_Server.GetPort()));
    EXPECT_TRUE(Hear(3).ends_with("OnLogicLoginEvent 1"));
    // A refusal has no members, so nothing comes with it.
    IMEvent.SendValue(CHAT_PTC_S2C_RETURN_LOGIC_LOGIN, {});
    EXPECT_FALSE(m_Chat.IsInServer());
    // Nobody calls Login again: after the refusal the client waits and logs in by itself.
    const std::string told = Hear(18);
    EXPECT_TRUE(told.starts_with("OnLogicLoginEvent 0, waited")) << told;
    EXPECT_TRUE(told.ends_with("OnLogicLoginEvent 1")) << told;
}

// Nor does a flood of first logins, or of rubbish, fill the server or its log.
TEST_F(Chat, LinesThatNeverSayAWordMakeRoom) {
    // One more than the 64 connections the server keeps at a time.
    std::vector<Shared<TcpNetClient>> strangers(65);
    for (auto& stranger : strangers) {
        stranger = new TcpNetClient;
        stranger->ConnectSocket("127.0.0.1", m_Server.GetPort());
        Frame();  // only a few can wait at the door
    }
    // The strangers are not part of the world, so they notice a closed connection only when they
    // are updated here. A few rounds give them the chance to do so.
    const auto countThere = [&] {
        for (int i = 0; i < 3; ++i)
            for (const auto& stranger : strangers) stranger->Update(0.016f);
        return std::ranges::count_if(strangers, [](const auto& one) { return one->IsConnected(); });
    };
    EXPECT_EQ(countThere(), 64);
    testing::internal::CaptureStdout();
    // Twenty-one seconds without a login. One stranger sends a packet in each frame, which must
    // neither keep his line open nor give a log line for each of the 210 packets.
    for (int i = 0; i < 210; ++i) {
        Frame(0.1f);
        for (const auto& stranger : strangers) stranger->Update(0.1f);
        strangers[0]->OnSendSocketMsg(PacketToBin(9'999, ""));
    }
    const std::string log = testing::internal::GetCapturedStdout();
    EXPECT_LE(std::ranges::count(log, '\n'), 10) << log;
    EXPECT_EQ(countThere(), 0);
    // With the strangers gone there is room for a real login again.
    Enter();
}

TEST_F(Chat, AVoiceIsRecordedSentFetchedAndPlayed) {
    Enter();
    // One and a half seconds, which the status event below reports as 1.
    m_Microphone.m_Samples.resize(VoiceData::kRate * 3 / 2);
    for (size_t i = 0; i < m_Microphone.m_Samples.size(); ++i)
        m_Microphone.m_Samples[i] = std::sin(static_cast<float>(i) * 0.3f) * 0.9f;
    m_Chat.GetMicrophoneStatus();
    EXPECT_EQ(Hear(1), "OnGetMicrophoneStatusEvent true");

    EXPECT_TRUE(m_Chat.SendAudioMessage("71"));
    EXPECT_THROW(m_Chat.SendAudioMessage("71"), std::exception);
    // One frame is enough for the whole recording, since PlayedMicrophone does not keep to real
    // time.
    Frame();
    m_Chat.StopAudioMessage("71");
    std::string told = Hear(1);
    EXPECT_TRUE(told.starts_with("OnSendAudioMessageStatusEvent 71 true 2")) << told;
    EXPECT_TRUE(told.ends_with("_anna  1")) << told;
    // "OnSendAudioMessageStatusEvent 71 true " has 38 characters and the tail "  1" has 3, so 41
    // fewer than the whole remain for the file's name.
    const std::string file = told.substr(38, told.size() - 41);
    ASSERT_TRUE(IMMicrophoneTools::clip) << "it stays, but goes only once";
    EXPECT_EQ(IMMicrophoneTools::clip->GetSampleCount(), VoiceData::kRate * 3 / 2);
    m_Chat.StopAudioMessage("71");
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(Hear(0), "");

    EXPECT_TRUE(m_Chat.DownloadAudioFile("72", file));  // the own one is there
    // Without its own copy the client has to fetch the file. Three requests under two ids give two
    // events: the repeated 72 is told once.
    m_Chat.Clear();
    for (const char* id : {"72", "72", "74"}) EXPECT_FALSE(m_Chat.DownloadAudioFile(id, file));
    EXPECT_EQ(Hear(2), "OnDownloadEvent 72 true " + file + ", OnDownloadEvent 74 true " + file);
    EXPECT_TRUE(m_Chat.HasAudioResource(file));
    ASSERT_TRUE(m_Chat.StartPlayAudio(file));
    const std::vector<float> samples = m_Chat.DownloadAudioFile("72", file)->GetSamples();
    ASSERT_EQ(samples.size(), m_Microphone.m_Samples.size());
    // Samples travel as 16-bit numbers, where 1.0 comes back as 32767 / 32768. Scaling and
    // rounding together stay below two steps of 1 / 32768, about 0.00006.
    for (size_t i = 0; i < samples.size(); ++i) ASSERT_NEAR(samples[i], m_Microphone.m_Samples[i], 1e-4f);
    EXPECT_EQ(Hear(1), "OnPlayCompletionEvent " + file);

    m_Chat.DownloadAudioFile("73", "nobody's");
    EXPECT_EQ(Hear(1), "OnDownloadEvent 73 false nobody's");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Chat, NothingIsSentOfRecordingsThatAreNone) {
    Enter();
    // One sample less than a second.
    m_Microphone.m_Samples.resize(VoiceData::kRate - 1);
    m_Chat.SendAudioMessage("1");
    Frame();
    m_Chat.StopAudioMessage("1");  // too short
    m_Microphone.m_Samples.resize(VoiceData::kRate * 2);
    m_Chat.SendAudioMessage("2");
    Frame();
    // After this there is no recording 2 to send, just as there never was a 3.
    m_Chat.CancleAudioMessage();
    m_Chat.StopAudioMessage("2");
    m_Chat.StopAudioMessage("3");
    for (int i = 0; i < 100; ++i) Frame(0.1f);
    EXPECT_EQ(Hear(0), "");
    // Forty seconds are offered, but a recording holds 30 at most.
    m_Microphone.m_Samples.resize(VoiceData::kRate * 40);
    m_Chat.SendAudioMessage("4");
    Frame();
    m_Chat.StopAudioMessage("4");
    const std::string told = Hear(1);
    EXPECT_TRUE(told.starts_with("OnSendAudioMessageStatusEvent 4 true")) << told;
    EXPECT_TRUE(told.ends_with("_anna  30")) << told;  // it ends by itself
}

TEST_F(Chat, AStopUnderAnotherIdKeepsTheRecording) {
    Enter();
    m_Microphone.m_Samples.resize(VoiceData::kRate * 2);
    m_Chat.SendAudioMessage("5");
    Frame();
    // The wrong id does end the recording, but nothing is sent and the clip stays until the right
    // id asks for it.
    m_Chat.StopAudioMessage("nobody's");
    EXPECT_FALSE(m_World.Get<Microphone>().IsRecording());
    m_Chat.StopAudioMessage("5");
    const std::string told = Hear(1);
    EXPECT_TRUE(told.starts_with("OnSendAudioMessageStatusEvent 5 true")) << told;
    EXPECT_TRUE(told.ends_with("_anna  2")) << told;
    m_Chat.SendAudioMessage("6");
    Frame();
    m_Chat.StopAudioMessage("6");
    // The ids 5 and 6 would differ in any case, so the cut leaves them out and compares the names.
    EXPECT_NE(Hear(1).substr(38), told.substr(38)) << "two within a second are two files";
}

// As when the player goes to another window.
TEST_F(Chat, ScriptsRecordBetweenTwoFrames) {
    // No frame and no login comes before this, so the recording must start within the call itself.
    EXPECT_EQ(Ask("IMMicrophoneTools.TryStartRecording()"), "true");
    EXPECT_TRUE(m_World.Get<Microphone>().IsRecording());
}

TEST_F(Chat, WhoIsDisabledHearsNothing) {
    Enter();
    // The server keeps this while the client is disabled: the last query gets it without its being
    // sent again.
    m_Chat.SendUserInfo("level 7");
    m_Chat.SetEnabled(false);
    m_Chat.QueryUserInfo("anna");
    for (int i = 0; i < 30; ++i) Frame();
    EXPECT_EQ(Hear(0), "");
    m_Chat.SetEnabled(true);
    Frame();
    m_Chat.QueryUserInfo("anna");
    EXPECT_EQ(Hear(1), "OnRecvUserInfoEvent anna level 7 1");
}

// Whoever asked hears of each file once, in whatever order they end.
TEST_F(Chat, FilesGoSideBySideAndEndWhenTheServerIsSilent) {
    Enter();
    // Notes each finished transfer as name:error. Success has an empty error, so "f1:" means that
    // f1 came through.
    struct Asker : Live {
        std::vector<std::string> m_Told;
        std::map<std::string, std::string> m_Data;
        void OnDone(const std::string& name, const std::string& error, const std::string& data) {
            m_Told.push_back(name + ":" + error);
            m_Data[name] = data;
        }
    } asker;
    FileTransfer files;
    const auto done = On(&Asker::OnDone, &asker);
    // This FileTransfer is not in the world, so its OnTick is called by hand. The order of
    // finishing is not fixed, hence the sorting. The list is emptied for the next run, where a
    // callback too many would show up.
    const auto run = [&](size_t count, float seconds = 0.016f) {
        for (int i = 0; i < 3'000 && asker.m_Told.size() < count; ++i) {
            Frame(seconds);
            files.OnTick(m_World.GetClock().m_RealTime);
        }
        std::ranges::sort(asker.m_Told);
        return std::exchange(asker.m_Told, {});
    };
    using Told = std::vector<std::string>;

    Random random(5);
    std::map<std::string, std::string> sent;
    // 8'192 and 8'193 bytes try a size that is a power of two and one with a single byte left
    // over. The contents are arbitrary bytes, so a zero must not end them.
    for (const size_t size : {8'192, 8'193, 1, 100'000}) {
        std::string& data = sent["f" + std::to_string(size)];
        for (size_t i = 0; i < size; ++i) data += static_cast<char>(random.Int(0, 256));
        files.Upload(std::to_string(size), "f" + std::to_string(size), data, done);
    }
    EXPECT_THROW(files.Upload("1", "", "x", done), std::invalid_argument);
    // In sorted order "f100000:" precedes "f1:" because '0' comes before ':'.
    EXPECT_EQ(run(4), (Told{"f100000:", "f1:", "f8192:", "f8193:"}));
    files.Upload("9", "late", "x", {});  // nobody waits for it, and those behind it still go
    files.Upload("10", "later", "x", done);
    for (const auto& [name, data] : sent) files.Download("d" + name, name, done);
    const Shared<FileTask> same = files.Download("df1", "f1", done);
    files.Download("none", "none", done);
    // Four files, f1 once more for the second request under the same id, "later" and "none" make
    // seven. "late" had no callback and does not appear.
    EXPECT_EQ(run(7), (Told{"f100000:", "f1:", "f1:", "f8192:", "f8193:", "later:", "none:error"}));
    EXPECT_EQ(same->GetProgress(), 100);
    for (const auto& [name, data] : sent) EXPECT_TRUE(asker.m_Data[name] == data) << name;
    asker.m_Data.clear();
    // Requests are told apart by name as well as by id, so these three are not taken for one.
    for (const char* name : {"f8193", "f1", "f8192"}) files.Download("1", name, done);  // one id for all
    EXPECT_EQ(run(3), (Told{"f1:", "f8192:", "f8193:"}));
    for (const auto& [name, data] : asker.m_Data) EXPECT_TRUE(sent[name] == data) << name;

    m_ServerSleeps = true;
    files.Upload("11", "up", "x", done);
    files.Upload("12", "up next", "x", done);
    files.Download("13", "down", done);
    const double begin = m_World.GetClock().m_RealTime;
    const std::string late = ":[Dovekint] Task timed out.";
    // Uploads wait for one another, while a download runs beside them. So "up" and "down" run out
    // of time together after 8 seconds, and "up next" starts its own wait only then.
    EXPECT_EQ(run(2, 0.1f), (Told{"down" + late, "up" + late}));
    EXPECT_NEAR(m_World.GetClock().m_RealTime - begin, 8, 0.5);
    EXPECT_EQ(run(1, 0.1f), (Told{"up next" + late}));
    const Shared<FileTask> dropped = files.Download("14", "f1", done);
    dropped->Cancel();
    // Cancelling twice must still be told once.
    dropped->Cancel();
    EXPECT_EQ(run(1), (Told{"f1:[Dovekint] Canced by user."}));
}

TEST_F(Chat, TheOldestVoiceMakesRoom) {
    Enter();
    struct Asker : Live {
        std::map<std::string, std::string> m_Errors;
        void OnDone(const std::string& name, const std::string& error) { m_Errors[name] = error; }
    } asker;
    FileTransfer files;
    const auto done = On(&Asker::OnDone, &asker);
    // OnTick is not called here: these transfers finish through the frames alone.
    const auto run = [&](size_t count) {
        for (int i = 0; i < 5'000 && asker.m_Errors.size() < count; ++i) Frame();
        return std::exchange(asker.m_Errors, {});
    };
    // The server keeps 200 of these files, so the last upload drives out v0 and leaves v1.
    constexpr size_t kMany = 201;
    for (size_t i = 0; i < kMany; ++i) files.Upload(std::to_string(i), "v" + std::to_string(i), "x", done);
    const auto sent = run(kMany);
    EXPECT_EQ(sent.size(), kMany);
    EXPECT_TRUE(std::ranges::all_of(sent, [](const auto& one) { return one.second.empty(); }));
    for (const char* name : {"v0", "v1", "v200"}) files.Download(name, name, done);
    EXPECT_EQ(run(3), (std::map<std::string, std::string>{{"v0", "error"}, {"v1", ""}, {"v200", ""}}));
}

// One file after the other.
struct Voices : Chat {
    FileTransfer m_Transfer;
    // Empty while a transfer runs, then the error text, which is "" on success.
    std::optional<std::string> m_Error;

    void OnDone(const std::string&, const std::string& error) { m_Error = error; }
    // The limit is measured on m_Time, so the server must be awake for it to run out. If it does,
    // m_Error has no value, which does not equal "", and the result is false.
    bool Arrives(double seconds) {
        for (const double end = m_Time + seconds; m_Time < end && !m_Error;) {
            Frame();
            m_Transfer.OnTick(m_World.GetClock().m_RealTime);
        }
        return std::exchange(m_Error, {}) == "";
    }
    bool Upload(const std::string& name, const std::string& data, double seconds = 1) {
        m_Transfer.Upload("1", name, data, On(&Voices::OnDone, this));
        return Arrives(seconds);
    }
    bool Download(const std::string& name) {
        m_Transfer.Download("2", name, On(&Voices::OnDone, this));
        return Arrives(1);
    }
};

TEST_F(Voices, TheLongestComesThroughFromElsewhereToo) {
    {
        // Needed just while the connections are made; the transfers come after its end.
        const Elsewhere elsewhere;
        Enter();
    }
    EXPECT_TRUE(Upload("long", std::string(990'000, 'x'), 15));
    EXPECT_TRUE(Download("long"));
}

// To measure a file takes time, so nobody has it done again and again.
TEST_F(Chat, AFileIsMeasuredOnce) {
    ChatGuest eve([this] { Frame(); });
    eve.Enter("eve", m_Server.GetPort());
    testing::internal::CaptureStdout();
    const auto upload = [&] {
        IMUpLoadFileDataReq block;
        block.fileName = "voice";
        block.content = "x";
        block.contentMd5 = Md5("x");
        eve.Say(IMC2S_UploadFileData, block);
    };
    // Tells the server the file is complete and which digest it should have; true if the server
    // agrees.
    const auto isWhole = [&](const std::string& content) {
        IMUploadFileDoneReq done;
        done.fileName = "voice";
        done.fileMd5 = Md5(content);
        eve.Say(IMC2S_UploadFileDone, done);
        return eve.Hear<IMUploadFileDoneResp>(IMS2C_UploadFileDone).result == FileTransferResultSuccess;
    };
    upload();
    // A wrong digest makes the server discard the upload, so even the right one fails until the
    // block is sent again. Once a file has been accepted, a wrong digest is refused but the file
    // stays.
    EXPECT_FALSE(isWhole("y"));
    EXPECT_FALSE(isWhole("x")) << "it is forgotten";
    upload();
    EXPECT_TRUE(isWhole("x"));
    EXPECT_FALSE(isWhole("y"));
    EXPECT_TRUE(isWhole("x")) << "others may be about to hear it";
    testing::internal::GetCapturedStdout();
}

TEST_F(Voices, NobodyDrivesOutThoseOfOthers) {
    Enter();
    EXPECT_TRUE(Upload("anna's", "x"));
    ChatGuest eve([this] { Frame(); });
    {
        const Elsewhere elsewhere;
        eve.Enter("eve", m_Server.GetPort());
    }
    testing::internal::CaptureStdout();
    IMUpLoadFileDataReq nothing;
    // 300 names are more than the 200 files the server keeps in TheOldestVoiceMakesRoom, so under
    // one common limit anna's file would be gone.
    for (int i = 0; i < 300; ++i) {
        nothing.fileName = std::to_string(i);
        eve.Say(IMC2S_UploadFileData, nothing);
    }
    // Waiting for each answer makes sure the server has dealt with all 300 before the download is
    // tried.
    for (int i = 0; i < 300; ++i) eve.Hear<IMUpLoadFileDataResp>(IMS2C_UploadFileData);
    testing::internal::GetCapturedStdout();
    EXPECT_TRUE(Download("anna's"));
}

// A few words that ask for much hold up nobody.
TEST_F(Voices, WhoAsksForManyGetsThemBitByBit) {
    Enter();
    EXPECT_TRUE(Upload("long", std::string(990'000, 'x'), 15));
    ChatGuest eve([this] { Frame(); });
    eve.Enter("eve", m_Server.GetPort());
    IMDownLoadFileBeginReq request;
    request.filePath = "long";
    for (int i = 0; i < 10; ++i) eve.Say(IMC2S_DownloadFileBegin, request);
    // 990'000 bytes come as 242 blocks, numbered 0 to 241, and the ten copies follow one another
    // without mixing. The ASSERT stops at the first wrong number instead of waiting for the rest.
    for (int i = 0; i < 10 * 242; ++i)
        ASSERT_EQ(eve.Hear<IMDownLoadFileDataResp>(IMS2C_DownloadFileData).num, i % 242);

    testing::internal::CaptureStdout();
    BGChatApplySetUserInfoReq info;
    // Too long to be accepted, yet eve gets an answer, so her connection has survived the flood.
    info.szUserInfo = std::string(65'000, 'x');
    eve.Say(CHAT_PTC_C2S_APPLY_SET_USER_INFO, info);
    EXPECT_EQ(eve.Hear<BGChatReturnSetUserInfoResp>(CHAT_PTC_S2C_RETURN_SET_USER_INFO).eErrorCode,
              BIM_ERROR_CODE_FAILED);
    testing::internal::GetCapturedStdout();
}

// Who hears of a failure may ask for the same file at once.
TEST_F(Chat, AFileThatFailedIsAskedForAgain) {
    Enter();
    struct Asker : Live {
        FileTransfer m_Files;
        int m_Failures = 0;
        void Ask() { m_Files.Download("1", "none", On(&Asker::OnDone, this)); }
        void OnDone() {
            // The new request is made inside the callback of the old one, with the same id and
            // name. It must become a transfer of its own and not join the one that is just ending,
            // or the count would stop at 1.
            if (++m_Failures < 3) Ask();
        }
    } asker;
    asker.Ask();
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(asker.m_Failures, 3);
}

// Other players' data: it may be anything.
TEST_F(Chat, ForeignVoicesDoNoHarm) {
    // Unpack returns nothing for data that is not gzip, for no samples at all, and for 31 seconds,
    // one more than the longest recording.
    EXPECT_FALSE(VoiceData::Unpack("no gzip"));
    EXPECT_FALSE(VoiceData::Unpack(VoiceData::Pack({})));
    EXPECT_FALSE(VoiceData::Unpack(VoiceData::Pack(std::vector<float>(VoiceData::kRate * 31))));
    // Values beyond 1 are cut off: 2.0 becomes the same as 1.0, and both come back as 32767 /
    // 32768.
    EXPECT_EQ(*VoiceData::Unpack(VoiceData::Pack(std::vector{1.0f, -1.0f, 2.0f})),
              (std::vector{32767 / 32768.0f, -32767 / 32768.0f, 32767 / 32768.0f}));
}

}  // namespace
}  // namespace game
