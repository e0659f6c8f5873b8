/*
 * Plays a second chat client inside a test, over a real socket to a server on this machine.
 * Incoming bodies queue up in OnPacket until Hear takes them out, and Say encodes a record and
 * sends it under its id. Enter has to come before Join, for it makes the connection and logs in.
 */
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "net/Packet.h"
#include "net/TcpNetClient.h"
#include "schema/BChatServerProtocol.h"

namespace game {

// Another player, who only speaks the chat's protocol. While he waits, the frames of all others go on.
struct ChatGuest : Live {
    std::function<void()> m_Frame;
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    std::deque<std::string> m_Bodies;

    explicit ChatGuest(std::function<void()> frame) : m_Frame(std::move(frame)) {
        m_Client->ReceivePkgHandle = On(&ChatGuest::OnPacket, this);
    }
    void OnPacket(const TcpNetClient::BSReply& reply) { m_Bodies.push_back(reply.byData); }
    template <class T>
    void Say(int32_t id, const T& record) {
        std::string bytes;
        EncodeRecord(record, bytes);
        m_Client->OnSendSocketMsg(PacketToBin(static_cast<uint16_t>(id), bytes));
    }
    template <class T>
    T Hear(int32_t id) {
        T record;
        for (int i = 0; i < 2'000; ++i, m_Frame(), m_Client->Update(0.016f))
            while (!m_Bodies.empty()) {
                const std::string body = m_Bodies.front();
                m_Bodies.pop_front();
                if (ReadBody(body)->m_Id == id && DecodeRecord(ReadBody(body)->m_Message, record))
                    return record;
            }
        ADD_FAILURE() << T::s_Type.m_Name << " has not come";
        return record;
    }
    void Enter(const std::string& name, int port) {
        using namespace BChatServerProtocol;
        m_Client->ConnectSocket("127.0.0.1", port);
        while (!m_Client->IsConnected()) m_Client->Update(0.016f);
        BGChatApplyUserLoginReq user;
        user.szUserId = name;
        Say(CHAT_PTC_C2S_APPLY_USER_LOGIN, user);
        BGChatApplyLogicLoginReq logic;
        logic.szUserId = name;
        // The logic login must carry the guid that the user login gave out, so the first answer is
        // awaited before the second request goes.
        logic.szLoginGuid = Hear<BGChatReturnUserLoginResp>(CHAT_PTC_S2C_RETURN_USER_LOGIN).szLoginGuid;
        Say(CHAT_PTC_C2S_APPLY_LOGIC_LOGIN, logic);
        EXPECT_EQ(Hear<BGChatReturnLogicLoginResp>(CHAT_PTC_S2C_RETURN_LOGIC_LOGIN).eErrorCode,
                  BIM_ERROR_CODE_SUCCESS);
    }
    void Join(const std::string& room) {
        using namespace BChatServerProtocol;
        BGChatApplyJoinChatRoomReq join;
        join.szChatRoomId = room;
        Say(CHAT_PTC_C2S_APPLY_JOIN_CHAT_ROOM, join);
        Hear<BGChatReturnJoinChatRoomResp>(CHAT_PTC_S2C_RETURN_JOIN_CHAT_ROOM);
    }
};

}  // namespace game
