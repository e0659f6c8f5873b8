/*
 * Turns script calls into requests on IMEvent and the server's replies into calls of the script
 * callbacks. SetHears attaches and removes the reply handlers as the module is enabled and
 * disabled, while OnUpdate drives the login, the socket and the file transfers. A text waits in
 * m_SentMessages from SendTextMessage until OnMessageSent finds it again by its request id. The
 * date functions stand apart and use none of this state.
 */
#include "chat/IMManager.h"

#include <chrono>
#include <ctime>

#include "base/records/Json.h"
#include "common/StringUtil.h"

namespace game {

using namespace BChatServerProtocol;

// The quoted names are what scripts use and have to stay, even where the member behind one is
// called otherwise, as with m_EnableDebugSyncProtocol and PrintsPings.
const ClassOf<IMManager, Module> IMManager::s_Class{
    "IMManager",
    Property("Instance", &IMManager::GetInstance),
    Method("Login", &IMManager::Login),
    Method("SetUserId", &IMManager::SetUserId),
    Method("Logout", &IMManager::Logout),
    Method("IsInServer", &IMManager::IsInServer),
    Method("JoinIMRoom", &IMManager::JoinIMRoom),
    Method("LeaveIMRoom", &IMManager::LeaveIMRoom),
    Method("SendUserInfo", &IMManager::SendUserInfo),
    Method("QueryUserInfo", &IMManager::QueryUserInfo),
    Method("GetRequestID", &IMManager::GetRequestID),
    Method("SendTextMessage", &IMManager::SendTextMessage),
    Property("UseServer", &IMManager::UseServer),
    Method("ForceUseLocalSimulate", &IMManager::ForceUseLocalSimulate),
    Method("SetMessageRead", &IMManager::SetMessageRead),
    Method("Clear", &IMManager::Clear),
    Method("GetMicrophoneStatus", &IMManager::GetMicrophoneStatus),
    Method("SendAudioMessage", &IMManager::SendAudioMessage),
    Method("StopAudioMessage", &IMManager::StopAudioMessage),
    Method("CancleAudioMessage", &IMManager::CancleAudioMessage),
    Method("DownloadAudioFile", &IMManager::DownloadAudioFile),
    Method("HasAudioResource", &IMManager::HasAudioResource),
    Method("StartPlayAudio", &IMManager::StartPlayAudio),
    Method("StopPlayAudio", &IMManager::StopPlayAudio),
    Method("SendUploadFileDate", &IMManager::SendUploadFileDate),
    Property("m_EnableDebugSyncProtocol", &IMManager::PrintsPings, &IMManager::SetPrintsPings),
    CallbackField("OnLogicLoginEvent", &IMManager::OnLogicLoginEvent),
    CallbackField("OnRecvUserInfoEvent", &IMManager::OnRecvUserInfoEvent),
    CallbackField("OnSendMessageStatusEvent", &IMManager::OnSendMessageStatusEvent),
    CallbackField("OnRecvMessageEvent", &IMManager::OnRecvMessageEvent),
    CallbackField("OnGetMicrophoneStatusEvent", &IMManager::OnGetMicrophoneStatusEvent),
    CallbackField("OnSendAudioMessageStatusEvent", &IMManager::OnSendAudioMessageStatusEvent),
    CallbackField("OnDownloadEvent", &IMManager::OnDownloadEvent),
    CallbackField("OnPlayCompletionEvent", &IMManager::OnPlayCompletionEvent),
};

Ref<IMManager> IMManager::s_Instance;

static int64_t SecondsSince1970() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(now).count();
}

// Init comes here and not in SetHears, since it would drop handlers that are already on the bus.
void IMManager::OnCreated() {
    s_Instance = this;
    IMEvent.Init();
}

// Both directions run through the same lines, so a handler added here is also removed when the
// module is disabled. Keep the order of the first three calls, which decides who hears an event
// first.
void IMManager::SetHears(bool hears) {
    m_Login.SetHears(hears);
    m_Socket.SetHears(hears);
    hears ? m_Messages.Start() : m_Messages.Stop();
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_PING}, On(&IMManager::OnPing, this));
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_RETURN_GET_USER_INFO}, On(&IMManager::OnUserInfo, this));
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_RECV_MESSAGE}, On(&IMManager::OnMessage, this));
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_RETURN_SEND_MESSAGE}, On(&IMManager::OnMessageSent, this));
    // Scripts hear of a login when it counts already.
    ListenToChat(hears, Event<Value>{CHAT_PTC_S2C_RETURN_LOGIC_LOGIN}, On(&IMManager::OnLogicLogin, this));
}

void IMManager::OnUpdate() {
    const Clock& clock = GetWorld().GetClock();
    m_Login.Update(clock.m_FrameTime);
    m_Socket.Update();
    m_Files.OnTick(clock.m_RealTime);
}

void IMManager::Login(const std::string& id, const std::string& passwd, const std::string& token,
                      const std::string& ip, const std::string& port) {
    // Kept here as well, because OnMessage compares senders with it and the names of voice files
    // end in it.
    m_UserId = id;
    IMEvent.SendEvent(IMEVENT_APPLY_LOGIN_SERVER, IMLoginInfo{id, passwd, token, ip, port});
}

void IMManager::JoinIMRoom(const std::string& channelName) {
    BGChatApplyJoinChatRoomReq request;
    request.szChatRoomId = channelName;
    IMEvent.SendValue(CHAT_PTC_C2S_APPLY_JOIN_CHAT_ROOM, request);
}

void IMManager::LeaveIMRoom(const std::string& channelName) {
    BGChatApplyLeaveChatRoomReq request;
    request.szChatRoomId = channelName;
    IMEvent.SendValue(CHAT_PTC_C2S_APPLY_LEAVE_CHAT_ROOM, request);
}

void IMManager::SendUserInfo(const std::string& strUserInfo) {
    BGChatApplySetUserInfoReq request;
    request.szUserInfo = strUserInfo;
    IMEvent.SendValue(CHAT_PTC_C2S_APPLY_SET_USER_INFO, request);
}

void IMManager::QueryUserInfo(const std::string& userID) {
    BGChatApplyGetUserInfoReq request;
    request.szUserId = userID;
    IMEvent.SendValue(CHAT_PTC_C2S_APPLY_GET_USER_INFO, request);
}

// The first second of 2009 in UTC, counted from 1970: 14245 days of 86400 seconds.
static constexpr time_t k2009 = 1'230'768'000;

std::string IMManager::GetNowTime(std::string_view format) {
    const time_t now = time(nullptr);
    tm local;
    localtime_r(&now, &local);
    // The zone's offset is added first, and GetTimeSince2009 then splits the sum without any zone.
    // At 12:00 UTC with an offset of 28800 seconds the text says 20:00.
    return GetTimeSince2009(static_cast<uint32_t>(now + local.tm_gmtoff - k2009), format);
}

// Takes the format run by run, a run being one letter repeated. For second 0, "yyyy-MM-dd" gives
// the runs "yyyy", "-", "MM", "-" and "dd", and so "2009-01-01".
std::string IMManager::GetTimeSince2009(uint32_t second, std::string_view format) {
    const time_t at = k2009 + second;
    tm date;
    gmtime_r(&at, &date);
    std::string text;
    while (!format.empty()) {
        const char letter = format[0];
        // The last run has no other letter after it, and the search gives npos; the minimum turns
        // that into the length of the rest.
        const size_t count = std::min(format.find_first_not_of(letter), format.size());
        // Hours of a twelve-hour clock: 0 and 12 both become 12, and 13 becomes 1.
        const int hour = date.tm_hour % 12 == 0 ? 12 : date.tm_hour % 12;
        const int number = letter == 'y'   ? date.tm_year + 1900
                           : letter == 'M' ? date.tm_mon + 1
                           : letter == 'd' ? date.tm_mday
                           : letter == 'H' ? date.tm_hour
                           : letter == 'h' ? hour
                           : letter == 'm' ? date.tm_min
                           : letter == 's' ? date.tm_sec
                                           : -1;
        // A letter without a meaning is copied as often as it stands there, so the padding below
        // adds nothing to it.
        std::string digits = number < 0 ? std::string(count, letter) : std::to_string(number);
        // Fewer than four letters give the last two digits of the year, so "yy" and "y" both make
        // "09" of 2009.
        if (letter == 'y' && count < 4) digits = digits.substr(digits.size() - 2);
        // Zeros fill up to the length of the run, but nothing is cut: minute 5 is "05" for "mm",
        // and minute 45 stays "45" for "m".
        text.append(count > digits.size() ? count - digits.size() : 0, '0').append(digits);
        format.remove_prefix(count);
    }
    return text;
}

uint64_t IMManager::GetRequestID(const std::string&) {
    // The counter is written behind the seconds: 1700000000 and 7 give 17000000007. The seconds
    // have ten digits, so two ids are equal only if both parts are. The counter runs on when the
    // second changes.
    const std::string digits = std::to_string(SecondsSince1970()) + std::to_string(m_RequestCount++);
    return StringUtil::Find<uint64_t>(digits).value_or(0);
}

std::tuple<bool, std::string> IMManager::SendTextMessage(const std::string& strRecvID, bool isPrivateChat,
                                                         const std::string& strContent,
                                                         const std::string& strAttachParam) {
    // Refused before anything is stored, so no callback follows and the returned id is empty.
    if (strContent.empty() || !IsInServer()) return {false, ""};
    const uint64_t id = GetRequestID(strRecvID);
    const IMRoomType room = isPrivateChat ? IMRoomType::PrivateChat : IMRoomType::RoomChat;
    MessageData message;
    message.MessageType = static_cast<int32_t>(IMMessageType::Text);
    message.Context = strContent;
    message.RequestId = std::to_string(id);
    message.RoomType = static_cast<int32_t>(room);
    message.CreateTime = SecondsSince1970();
    message.MessageParams = strAttachParam;
    // Stored before the request goes out, so that OnMessageSent finds it however soon the answer
    // comes.
    m_SentMessages[message.RequestId] = message;

    BGChatSendMessageReq request;
    request.iRequestID = id;
    request.szRecvId = strRecvID;
    request.eChatType = isPrivateChat ? BIM_CHAT_TYPE_PRIVATE : BIM_CHAT_TYPE_ROOM;
    // The whole record travels as JSON inside the request, and OnMessage on the other side reads
    // it back. The attached parameters reach the receiver this way.
    request.szMessageBody = RecordToJson(message);
    IMEvent.SendValue(CHAT_PTC_C2S_SEND_MESSAGE, request);
    return {true, message.RequestId};
}

// Requests under way are not called back. Their answers find no entry any more, and OnMessageSent,
// OnAudioSent and OnAudioReceived then return without telling the scripts. Stopping m_Playing also
// keeps OnPlayCompletionEvent from coming.
void IMManager::Clear() {
    m_SentMessages.clear();
    m_SentAudios.clear();
    m_Downloads.clear();
    m_Clips.clear();
    m_Playing.Stop();
}

// The time of the ping goes back unchanged. A ping without a record is answered too, with the time
// left at its default.
void IMManager::OnPing(const Value& ping) {
    const auto* asked = ping.Find<const BGChatSendPingResp>();  // none at the time 0
    BGChatReplyPingReq answer;
    if (asked) answer.nPintTime = asked->nPintTime;
    IMEvent.SendValue(CHAT_PTC_C2S_REPLY_PING, answer);
}

// A failed query and an empty info are both dropped, so a script that asked must not count on a
// callback.
void IMManager::OnUserInfo(const Value& reply) {
    const auto* user = reply.Find<const BGChatReturnGetUserInfoResp>();
    if (user && user->eErrorCode == BIM_ERROR_CODE_SUCCESS && !user->szUserInfo.empty())
        OnRecvUserInfoEvent(user->szUserId, user->szUserInfo, user->nOnline);
}

void IMManager::OnMessage(const Value& message) {
    const auto* received = message.Find<const BGChatRecvMessageResp>();
    MessageData data;
    // The user's own messages come back from the server and are skipped here, as are bodies that
    // are not valid JSON for the record.
    if (!received || received->szSendUserId == m_UserId || !RecordFromJson(received->szMessageBody, data))
        return;
    // The id inside the body is replaced by the one the server gives with the message.
    data.RequestId = std::to_string(received->iRequestID);
    OnRecvMessageEvent(data, received->szSendUserId, received->szRecvId);
}

void IMManager::OnMessageSent(const Value& reply) {
    const auto* answer = reply.Find<const BGChatReturnSendMessageResq>();
    // Taking the entry out means that a second answer with the same id finds nothing and is
    // ignored. The message now lives in the node, so a callback may call Clear without harm to the
    // reference below.
    const auto sent = answer ? m_SentMessages.extract(std::to_string(answer->iRequestID))
                             : decltype(m_SentMessages)::node_type();
    if (!sent) return;
    const MessageData& message = sent.mapped();
    const bool success = answer->eErrorCode == BIM_ERROR_CODE_SUCCESS;
    if (message.MessageType == static_cast<int32_t>(IMMessageType::Voice))
        OnSendAudioMessageStatusEvent(message.RequestId, success, message.FilePath, message.Context,
                                      message.Duration);
    else OnSendMessageStatusEvent(message.RequestId, success);
}

void IMManager::OnLogicLogin(const Value& reply) { OnLogicLoginEvent(CodeOfLogin(reply)); }

}  // namespace game
