/*
 * Holds the chat's bus and the table that ties each message id to the record sent or received
 * under it. ServerOf chooses between the two chat servers for an outgoing body by the id inside
 * it. Both rest on the ids of the two protocols staying apart.
 */
#include "chat/IMEvent.h"

#include "net/Packet.h"
#include "schema/BChatServerProtocol.h"
#include "schema/BGIMSys.h"

namespace game {

EventManager IMEvent;

std::span<const Message> ChatMessages() {
    using namespace BChatServerProtocol;
    using namespace BGIMSys;
    // Static, because the returned span only points to the table. It is built at the first call
    // and shared by later ones.
    static const Message messages[] = {
        Sent<IMUpLoadFileBeginReq>(IMC2S_UploadFileBegin),
        Sent<IMUpLoadFileDataReq>(IMC2S_UploadFileData),
        Sent<IMUploadFileDoneReq>(IMC2S_UploadFileDone),
        Sent<IMDownLoadFileBeginReq>(IMC2S_DownloadFileBegin),
        Sent<IMDownLoadFileDataReq>(IMC2S_DownloadFileData),
        Received<IMUpLoadFileBeginResp>(IMS2C_UploadFileBegin),
        Received<IMUpLoadFileDataResp>(IMS2C_UploadFileData),
        Received<IMUploadFileDoneResp>(IMS2C_UploadFileDone),
        Received<IMDownLoadFileBeginResp>(IMS2C_DownloadFileBegin),
        Received<IMDownLoadFileDataResp>(IMS2C_DownloadFileData),

        Sent<BGChatReplyPingReq>(CHAT_PTC_C2S_REPLY_PING),
        Sent<BGChatApplyUserLoginReq>(CHAT_PTC_C2S_APPLY_USER_LOGIN),
        Sent<BGChatApplyLogicLoginReq>(CHAT_PTC_C2S_APPLY_LOGIC_LOGIN),
        Sent<BGChatApplySetUserInfoReq>(CHAT_PTC_C2S_APPLY_SET_USER_INFO),
        Sent<BGChatApplyJoinChatRoomReq>(CHAT_PTC_C2S_APPLY_JOIN_CHAT_ROOM),
        Sent<BGChatApplyLeaveChatRoomReq>(CHAT_PTC_C2S_APPLY_LEAVE_CHAT_ROOM),
        Sent<BGChatApplyGetUserInfoReq>(CHAT_PTC_C2S_APPLY_GET_USER_INFO),
        Sent<BGChatSendMessageReq>(CHAT_PTC_C2S_SEND_MESSAGE),
        Received<BGChatSendPingResp>(CHAT_PTC_S2C_PING),
        Received<BGChatReturnUserLoginResp>(CHAT_PTC_S2C_RETURN_USER_LOGIN),
        Received<BGChatReturnLogicLoginResp>(CHAT_PTC_S2C_RETURN_LOGIC_LOGIN),
        Received<BGChatReturnGetUserInfoResp>(CHAT_PTC_S2C_RETURN_GET_USER_INFO),
        Received<BGChatRecvMessageResp>(CHAT_PTC_S2C_RECV_MESSAGE),
        Received<BGChatReturnSendMessageResq>(CHAT_PTC_S2C_RETURN_SEND_MESSAGE),
    };
    return messages;
}

// Ids below CHAT_PTC_END belong to the chat server. Everything else goes to the IM server,
// including a body that ReadBody cannot read, so the answer is no proof that the body is valid.
ChatServer ServerOf(std::string_view body) {
    const std::optional<PacketContent> content = ReadBody(body);
    return content && content->m_Id < BChatServerProtocol::CHAT_PTC_END ? ChatServer::Chat : ChatServer::IM;
}

}  // namespace game
