#pragma once

#include <set>

#include "chat/ChatLogin.h"
#include "chat/FileTransfer.h"
#include "common/NamedEnum.h"
#include "engine/Routine.h"
#include "engine/sound/AudioSource.h"
#include "framework/Module.h"
#include "net/MessageLink.h"
#include "schema/BChatServerProtocol.h"

#define IM_MESSAGE_TYPES(X) X(Unknow, 0) X(Text, 1) X(Voice, 2)
#define IM_ROOM_TYPES(X) X(Unknow, 0) X(PrivateChat, 1) X(RoomChat, 2)
#define IM_ERROR_CODES(X) X(Success, 0)

namespace game {

NAMED_ENUM(IMMessageType, IM_MESSAGE_TYPES)
NAMED_ENUM(IMRoomType, IM_ROOM_TYPES)
NAMED_ENUM(IMErrorCode, IM_ERROR_CODES)

// The chat as scripts use it: login, rooms, texts and voice. What comes of a call is told to the callbacks.
//     local chat = IMManager.Instance
//     chat.OnRecvMessageEvent = function(message, sender, receiver) print(sender, message.Context) end
//     chat:Login("7", password, token, "127.0.0.1", "7002")
//     local wasSent, id = chat:SendTextMessage("8", true, "Hello", "")
class IMManager final : public Module {
public:
    static const ClassOf<IMManager, Module> s_Class;
    using MessageData = BChatServerProtocol::IMMessageData;

    static Ptr<IMManager> GetInstance() { return s_Instance.Get(); }

    void Login(const std::string& id, const std::string& passwd, const std::string& token,
               const std::string& ip, const std::string& port);
    void SetUserId(const std::string& id) { m_UserId = id; }
    void Logout() { IMEvent.SendEvent(IMEVENT_REQUEST_DISCONNECT); }
    bool IsInServer() const { return m_Login.IsInServer(); }

    void JoinIMRoom(const std::string& channelName);
    void LeaveIMRoom(const std::string& channelName);
    void SendUserInfo(const std::string& strUserInfo);
    void QueryUserInfo(const std::string& userID);

    // By a format such as "yyyy-MM-dd HH:mm:ss": the local time, and a time told in seconds since 2009.
    static std::string GetNowTime(std::string_view format);
    static std::string GetTimeSince2009(uint32_t second, std::string_view format);

    uint64_t GetRequestID(const std::string& strRecvID);  // a new one each time, whoever receives
    std::tuple<bool, std::string> SendTextMessage(const std::string& strRecvID, bool isPrivateChat,
                                                  const std::string& strContent,
                                                  const std::string& strAttachParam);  // sent, request id
    void SetMessageRead(uint64_t, bool) {}                                             // scripts call it
    void Clear();

    // Voice: a recording is sent when it stops. The file's name, which the scripts pass on in a message of
    // their own, is what others get and play it by.
    void GetMicrophoneStatus();
    bool SendAudioMessage(const std::string& szRequestID);
    void StopAudioMessage(const std::string& szRequestID);  // by another id it is kept for its own
    void CancleAudioMessage();
    Shared<AudioClip> DownloadAudioFile(const std::string& szRequestID, const std::string& fileName);
    bool HasAudioResource(const std::string& fileName) const;
    bool StartPlayAudio(const std::string& fileName);
    void StopPlayAudio();
    void SendUploadFileDate(const std::string& fileId);

    MessageLink& GetMessages() { return m_Messages; }
    bool UseServer() const { return m_Messages.UseServer(); }
    void ForceUseLocalSimulate(bool force) { m_Messages.ForceUseLocalSimulate(force); }
    bool PrintsPings() const { return m_Messages.m_EnableDebugSyncProtocol; }  // when messages are logged
    void SetPrintsPings(bool prints) { m_Messages.m_EnableDebugSyncProtocol = prints; }

    Callback<int32_t> OnLogicLoginEvent;                                           // the server's code
    Callback<std::string_view, std::string_view, int32_t> OnRecvUserInfoEvent;     // id, info, online
    Callback<std::string_view, bool> OnSendMessageStatusEvent;                     // request id, success
    Callback<MessageData, std::string_view, std::string_view> OnRecvMessageEvent;  // sender, receiver
    Callback<bool> OnGetMicrophoneStatusEvent;                                     // there is one
    // request id, success, file, error or text, seconds
    Callback<std::string_view, bool, std::string_view, std::string_view, int32_t>
        OnSendAudioMessageStatusEvent;
    Callback<std::string_view, bool, std::string_view> OnDownloadEvent;  // request id, success, file
    Callback<std::string_view> OnPlayCompletionEvent;                    // file

private:
    void OnCreated() override;
    void OnEnabled() override { SetHears(true); }
    void OnUpdate() override;
    void OnDisabled() override { SetHears(false); }
    void SetHears(bool hears);

    void OnPing(const Value& ping);
    void OnUserInfo(const Value& reply);
    void OnMessage(const Value& message);
    void OnMessageSent(const Value& reply);
    void OnLogicLogin(const Value& reply);

    void OnAudioSent(const std::string& fileName, const std::string& error);
    void OnAudioReceived(const std::string& fileName, const std::string& error, const std::string& data);
    Shared<AudioClip> FindClip(const std::string& fileName);
    Routine TellOfEnd(float seconds, std::string fileName);

    static Ref<IMManager> s_Instance;

    // In the order in which they hear the bus: a logout ends the login before the connection.
    ChatLogin m_Login;
    ChatSocket m_Socket;
    MessageLink m_Messages{IMEvent,
                           {IMEVENT_DATAREPLAY, IMEVENT_REQUEST_SEND, IMEVENT_REQ_SEND_HEADER,
                            IMEVENT_REP_RECV_HEADER, "IMTcpProtocolId"},
                           ChatMessages()};
    FileTransfer m_Files;

    std::string m_UserId;
    uint32_t m_RequestCount = 0;
    std::map<std::string, MessageData> m_SentMessages;  // by request id, until the server has answered

    std::map<std::string, MessageData> m_Recordings;  // by request id; each id records once
    std::string m_RecordingId;                        // of the last one, until it is sent or dropped
    // By file name:
    std::map<std::string, MessageData> m_SentAudios;           // until they have arrived
    std::map<std::string, std::set<std::string>> m_Downloads;  // the requests that wait for it
    std::map<std::string, std::string> m_AudioData;            // not yet unpacked
    std::map<std::string, Shared<AudioClip>> m_Clips;
    Ref<AudioSource> m_Source;
    RoutineRef m_Playing;
};

}  // namespace game
