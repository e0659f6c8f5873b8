#pragma once

#include <deque>
#include <set>

#include "Guests.h"
#include "schema/BChatServerProtocol.h"
#include "schema/BGIMSys.h"

namespace game::server {

class BattleServer;

// Texts, rooms and voice messages between players, for the game's both chat links. Games come from a fight,
// which knows whose a name is. Without one it takes anybody who gives a name, but nobody's word for who he is
// afterwards.
class ChatServer {
public:
    explicit ChatServer(int port, const std::string& address = kThisMachine,
                        const BattleServer* fight = nullptr)
        : m_Fight(fight), m_Guests(port, {}, address) {}
    int GetPort() const { return m_Guests.GetPort(); }
    void Update(double now);  // in seconds

private:
    struct Download {
        std::string m_File, m_Id;  // as he numbers it
        size_t m_Sent = 0;
    };
    struct User {
        in_addr_t m_Address = kOwn;
        std::string m_Id;      // empty until the login
        std::string m_Info;    // what he tells of himself
        bool m_Chats = false;  // this is his link for texts, not the one for files
        std::set<std::string> m_Rooms;
        std::deque<Download> m_Downloads;  // on their way to him, one after the other
        double m_Came = 0, m_NextPing = 0;
    };
    struct Ticket {  // of the first login, for the second, which comes over a new line
        std::string m_User, m_Text;
    };
    struct File {
        std::string m_Owner, m_Data;
        std::string m_Md5;  // once it is whole
        std::vector<std::string> m_BlockMd5s;
        in_addr_t m_Address = kOwn;
        int m_Number = 0;
    };

    void Hear(GuestId guest, const PacketContent& packet);
    template <class T>
    void Read(GuestId guest, std::string_view message);
    void Refuse(GuestId guest, const std::string& why);
    bool IsHis(GuestId guest, const std::string& name);
    void ForgetFile();
    void SendBlocks(GuestId guest, std::deque<Download>& downloads);

    void On(GuestId guest, const BChatServerProtocol::BGChatApplyUserLoginReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatApplyLogicLoginReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatApplySetUserInfoReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatApplyGetUserInfoReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatApplyJoinChatRoomReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatApplyLeaveChatRoomReq& request);
    void On(GuestId guest, const BChatServerProtocol::BGChatSendMessageReq& request);

    void On(GuestId guest, const BGIMSys::IMClientLoginReq& request);
    void On(GuestId guest, const BGIMSys::IMClientPingReq& request);
    void On(GuestId guest, const BGIMSys::IMUpLoadFileDataReq& request);
    void On(GuestId guest, const BGIMSys::IMUploadFileDoneReq& request);
    void On(GuestId guest, const BGIMSys::IMDownLoadFileBeginReq& request);

    const BattleServer* const m_Fight;
    Guests m_Guests;
    std::map<GuestId, User> m_Users;
    std::map<GuestId, Ticket> m_Tickets;  // by who asked for them, each for one
    std::map<std::string, File> m_Files;  // by name
    int m_LastFile = 0;
};

}  // namespace game::server
