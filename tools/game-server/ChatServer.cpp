/*
 * Takes in guests on one port and carries texts and voice files between them. Update is the way
 * in: it turns the news from m_Guests into entries of m_Users and hands each packet to Hear, which
 * checks how far the guest has logged in and lets Read decode it for the matching On. Those answer
 * at once, except that a download is only queued there and goes out block by block from Update. A
 * link for texts logs in twice, the second time with a ticket, and a link for files once.
 */
#include "ChatServer.h"

#include <algorithm>
#include <random>

#include "BattleServer.h"
#include "base/Digest.h"
#include "base/records/Codec.h"
#include "base/records/FieldTable.h"

namespace game::server {
namespace {

using namespace BChatServerProtocol;
using namespace BGIMSys;

constexpr double kPingTime = 10;  // seconds
// Block n starts at byte n * 4096, on the way in and on the way out, so m_BlockMd5s[n] belongs to
// it.
constexpr size_t kBlockSize = 4'096;
constexpr size_t kLongestFile = 1'000'000;  // half a minute of voice takes less than half of it
constexpr size_t kMostFiles = 200;          // of all users
constexpr size_t kMostDownloads = 20;       // that wait for one user
constexpr int kBlocksAtOnce = 8;            // for one user in an update
constexpr size_t kMostTickets = 200;        // the oldest one goes
constexpr size_t kMostRooms = 20;           // of one user
constexpr size_t kLongestInfo = 1'000;      // bytes, which anybody may ask for again and again
constexpr double kLoginTime = 20;           // seconds, after which a stranger has to go

// An empty name has to be turned away here, since an empty m_Id means that a guest has not logged
// in.
bool IsNameGood(const std::string& name) { return !name.empty() && name.size() <= kLongestName; }

std::string NewTicket() {
    std::random_device random;
    std::string ticket;
    for (int i = 0; i < 4; ++i) ticket += std::to_string(random());
    return ticket;
}

}  // namespace

void ChatServer::Update(double now) {
    for (const Guests::News& news : m_Guests.Update(now)) {
        if (news.m_What == Guests::What::Came) {
            // Who comes at 50 gets his first ping at 60 at the earliest, and is cut once 70 has
            // passed if he has no name by then.
            m_Users[news.m_Guest].m_NextPing = (m_Users[news.m_Guest].m_Came = now) + kPingTime;
            m_Users[news.m_Guest].m_Address = news.m_Address;
        }
        if (news.m_What == Guests::What::Left) m_Users.erase(news.m_Guest);
        if (const auto packet = ReadBody(news.m_Body)) Hear(news.m_Guest, *packet);
    }
    for (auto& [guest, user] : m_Users) {
        // The name is tested at each update and not just at the login, so a guest goes when the
        // fight no longer knows him. His entry stays until the news that he left, which keeps this
        // loop's map unchanged.
        if (user.m_Id.empty() ? now - user.m_Came > kLoginTime : !IsHis(guest, user.m_Id))
            m_Guests.Cut(guest);
        SendBlocks(guest, user.m_Downloads);
        if (!user.m_Chats || user.m_NextPing > now) continue;
        user.m_NextPing = now + kPingTime;
        BGChatSendPingResp ping;
        ping.nPintTime = static_cast<int64_t>(now * 1000);
        m_Guests.Say(guest, CHAT_PTC_S2C_PING, ping);
    }
}

void ChatServer::Hear(GuestId guest, const PacketContent& packet) {
    const std::string_view message = packet.m_Message;
    switch (packet.m_Id) {
        case CHAT_PTC_C2S_REPLY_PING: return;
        case CHAT_PTC_C2S_APPLY_USER_LOGIN: return Read<BGChatApplyUserLoginReq>(guest, message);
        case CHAT_PTC_C2S_APPLY_LOGIC_LOGIN: return Read<BGChatApplyLogicLoginReq>(guest, message);
        case IMC2S_Login: return Read<IMClientLoginReq>(guest, message);
        case IMC2S_Ping: return Read<IMClientPingReq>(guest, message);
    }
    if (m_Users[guest].m_Id.empty()) return Refuse(guest, "has no name yet");
    // Ids below CHAT_PTC_END need the text login. The others need only a name, so files may come
    // over either link.
    const bool isForTexts = packet.m_Id < CHAT_PTC_END;
    if (isForTexts && !m_Users[guest].m_Chats) return Refuse(guest, "has only come for voices");
    switch (packet.m_Id) {
        case CHAT_PTC_C2S_APPLY_SET_USER_INFO: return Read<BGChatApplySetUserInfoReq>(guest, message);
        case CHAT_PTC_C2S_APPLY_GET_USER_INFO: return Read<BGChatApplyGetUserInfoReq>(guest, message);
        case CHAT_PTC_C2S_APPLY_JOIN_CHAT_ROOM: return Read<BGChatApplyJoinChatRoomReq>(guest, message);
        case CHAT_PTC_C2S_APPLY_LEAVE_CHAT_ROOM: return Read<BGChatApplyLeaveChatRoomReq>(guest, message);
        case CHAT_PTC_C2S_SEND_MESSAGE: return Read<BGChatSendMessageReq>(guest, message);
        case IMC2S_UploadFileData: return Read<IMUpLoadFileDataReq>(guest, message);
        case IMC2S_UploadFileDone: return Read<IMUploadFileDoneReq>(guest, message);
        case IMC2S_DownloadFileBegin: return Read<IMDownLoadFileBeginReq>(guest, message);
    }
    Refuse(guest, "says " + std::to_string(packet.m_Id) + ", which nobody here knows");
}

template <class T>
void ChatServer::Read(GuestId guest, std::string_view message) {
    T request;
    if (DecodeRecord(message, request)) On(guest, request);
    else Refuse(guest, "sends a broken " + std::string(T::s_Type.m_Name));
}

void ChatServer::Refuse(GuestId guest, const std::string& why) {
    const auto user = m_Users.find(guest);
    const bool isKnown = user != m_Users.end() && !user->second.m_Id.empty();
    m_Guests.Report(guest, "chat: " + (isKnown ? user->second.m_Id : "guest " + std::to_string(guest)), why);
}

// The fight's players alone: who has left it may not speak as somebody who comes later.
bool ChatServer::IsHis(GuestId guest, const std::string& name) {
    return IsNameGood(name) && (!m_Fight || m_Fight->Knows(name, m_Users[guest].m_Address));
}

// The second login goes where the first one went, which the guest knows best: his way may lead through a
// router.
void ChatServer::On(GuestId guest, const BGChatApplyUserLoginReq& request) {
    BGChatReturnUserLoginResp answer;
    if (!IsHis(guest, request.szUserId)) {
        answer.eErrorCode = BIM_ERROR_CODE_FAILED;
        Refuse(guest, "wants in without a name that can be his");
    } else {
        answer.eErrorCode = BIM_ERROR_CODE_SUCCESS;
        answer.szLoginGuid = NewTicket();
        if (m_Tickets.size() >= kMostTickets) m_Tickets.erase(m_Tickets.begin());
        m_Tickets[guest] = {request.szUserId, answer.szLoginGuid};
    }
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_USER_LOGIN, answer);
}

void ChatServer::On(GuestId guest, const BGChatApplyLogicLoginReq& request) {
    // The search goes by the text, because this login comes over a new line and so from another
    // guest id than the key.
    const auto ticket = std::ranges::find_if(
        m_Tickets, [&](const auto& one) { return one.second.m_Text == request.szLoginGuid; });
    const bool isHis = ticket != m_Tickets.end() && ticket->second.m_User == request.szUserId &&
                       IsHis(guest, request.szUserId);
    // The ticket is used up even if the name does not fit, so each serves one try. It goes only
    // after isHis has read it.
    if (ticket != m_Tickets.end()) m_Tickets.erase(ticket);
    if (isHis) {
        m_Users[guest].m_Id = request.szUserId;
        m_Users[guest].m_Chats = true;
    } else {
        Refuse(guest, "has no ticket for the name that he gives");
    }
    BGChatReturnLogicLoginResp answer;
    answer.eErrorCode = isHis ? BIM_ERROR_CODE_SUCCESS : BIM_ERROR_CODE_FAILED;
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_LOGIC_LOGIN, answer);
}

void ChatServer::On(GuestId guest, const BGChatApplySetUserInfoReq& request) {
    const bool isWelcome = request.szUserInfo.size() <= kLongestInfo;
    if (isWelcome) m_Users[guest].m_Info = request.szUserInfo;
    else Refuse(guest, "tells too much of himself");
    BGChatReturnSetUserInfoResp answer;
    answer.eErrorCode = isWelcome ? BIM_ERROR_CODE_SUCCESS : BIM_ERROR_CODE_FAILED;
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_SET_USER_INFO, answer);
}

void ChatServer::On(GuestId guest, const BGChatApplyGetUserInfoReq& request) {
    BGChatReturnGetUserInfoResp answer;
    answer.eErrorCode = BIM_ERROR_CODE_FAILED;
    answer.szUserId = request.szUserId;
    // One name can be on two links; only the one for texts has the info and counts as online.
    for (const auto& [id, user] : m_Users) {
        if (!user.m_Chats || user.m_Id != request.szUserId) continue;
        answer.eErrorCode = BIM_ERROR_CODE_SUCCESS;
        answer.szUserInfo = user.m_Info;
        answer.nOnline = 1;
    }
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_GET_USER_INFO, answer);
}

void ChatServer::On(GuestId guest, const BGChatApplyJoinChatRoomReq& request) {
    std::set<std::string>& rooms = m_Users[guest].m_Rooms;
    // Somebody with 20 rooms may still ask for one he is in, since this adds nothing; a 21st is
    // refused.
    const bool isWelcome = IsNameGood(request.szChatRoomId) &&
                           (rooms.size() < kMostRooms || rooms.contains(request.szChatRoomId));
    if (isWelcome) rooms.insert(request.szChatRoomId);
    else Refuse(guest, "wants into a room too many");
    BGChatReturnJoinChatRoomResp answer;
    answer.eErrorCode = isWelcome ? BIM_ERROR_CODE_SUCCESS : BIM_ERROR_CODE_FAILED;
    answer.szChatRoomId = request.szChatRoomId;
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_JOIN_CHAT_ROOM, answer);
}

void ChatServer::On(GuestId guest, const BGChatApplyLeaveChatRoomReq& request) {
    BGChatReturnLeaveChatRoomResp answer;
    answer.eErrorCode =
        m_Users[guest].m_Rooms.erase(request.szChatRoomId) ? BIM_ERROR_CODE_SUCCESS : BIM_ERROR_CODE_FAILED;
    answer.szChatRoomId = request.szChatRoomId;
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_LEAVE_CHAT_ROOM, answer);
}

void ChatServer::On(GuestId guest, const BGChatSendMessageReq& request) {
    const User& sender = m_Users[guest];
    const bool isForRoom = request.eChatType == BIM_CHAT_TYPE_ROOM;
    BGChatRecvMessageResp text;
    text.iRequestID = request.iRequestID;
    // The name comes from the login and not from the request, so the sender has no say in it.
    text.szSendUserId = sender.m_Id;
    text.szRecvId = request.szRecvId;
    text.eChatType = request.eChatType;
    text.szMessageBody = request.szMessageBody;
    int count = 0;
    // Only somebody inside may write to a room. He is among its hearers himself, so his text comes
    // back to him, and a room with just him in it counts as success if Say gets through.
    if (!isForRoom || sender.m_Rooms.contains(request.szRecvId))
        for (const auto& [id, user] : m_Users) {
            const bool hears =
                isForRoom ? user.m_Rooms.contains(request.szRecvId) : user.m_Id == request.szRecvId;
            // Links for files carry the same name, so m_Chats is what keeps texts away from them.
            if (user.m_Chats && hears && m_Guests.Say(id, CHAT_PTC_S2C_RECV_MESSAGE, text)) ++count;
        }
    if (count == 0) Refuse(guest, "writes to '" + request.szRecvId + "', where nobody hears him");
    BGChatReturnSendMessageResq answer;
    answer.eErrorCode = count > 0 ? BIM_ERROR_CODE_SUCCESS : BIM_ERROR_CODE_FAILED;
    answer.iRequestID = request.iRequestID;
    m_Guests.Say(guest, CHAT_PTC_S2C_RETURN_SEND_MESSAGE, answer);
}

void ChatServer::On(GuestId guest, const IMClientLoginReq& request) {
    // A text link has its name by ticket, and this login asks for none, so it may not change that
    // name.
    if (m_Users[guest].m_Chats) return Refuse(guest, "has a name already");
    const bool isWelcome = IsHis(guest, request.userId);
    if (isWelcome) m_Users[guest].m_Id = request.userId;
    IMClientLoginResp answer;
    answer.result = isWelcome ? IMClientLoginResultSuccess : IMClientLoginResultFailedNotUser;
    m_Guests.Say(guest, IMS2C_Login, answer);
}

void ChatServer::On(GuestId guest, const IMClientPingReq&) {
    m_Guests.Say(guest, IMS2C_Ping, IMClientPingResp());
}

void ChatServer::On(GuestId guest, const IMUpLoadFileDataReq& request) {
    // With a fight, "17_bot" has to come from bot. In a name without '_' find() gives npos, npos +
    // 1 is 0, and the whole name is compared.
    const std::string& user = m_Users[guest].m_Id;
    // Games call a voice after the second and its speaker, so others could take the name before him.
    if (m_Fight && request.fileName.substr(request.fileName.find('_') + 1) != user)
        return Refuse(guest, "sends a voice of another");
    const std::string_view block = request.content ? std::string_view(*request.content) : "";
    if (!m_Files.contains(request.fileName)) {
        // Room is made before the new entry, so there are never more than 200 files and the new
        // one cannot be picked.
        if (m_Files.size() >= kMostFiles) ForgetFile();
        m_Files[request.fileName].m_Owner = user;
        m_Files[request.fileName].m_Address = m_Users[guest].m_Address;
        m_Files[request.fileName].m_Number = ++m_LastFile;
    }
    File& file = m_Files[request.fileName];
    // Blocks come in order and without gaps, and only the last may be short: after 4096 and 100
    // bytes the size is 4196, which no number times 4096 gives, so a third is refused. A block
    // sent twice fails in the same way.
    const bool isNext = file.m_Data.size() == static_cast<size_t>(request.contentNum) * kBlockSize;
    IMUpLoadFileDataResp answer;
    answer.fileId = request.fileId;
    answer.contentNum = request.contentNum;
    answer.result = FileTransferResultFailed;
    // A sum in m_Md5 means that the file is closed, so nothing can be added to what others may
    // already be fetching.
    if (file.m_Owner != user || !file.m_Md5.empty() || !isNext || block.empty() ||
        block.size() > kBlockSize || file.m_Data.size() + block.size() > kLongestFile ||
        Md5(block) != request.contentMd5) {
        Refuse(guest, "sends a wrong block of " + request.fileName);
    } else {
        file.m_Data += block;
        // Kept for SendBlocks, which sends it along without measuring again.
        file.m_BlockMd5s.push_back(request.contentMd5);
        answer.result = FileTransferResultSuccess;
    }
    m_Guests.Say(guest, IMS2C_UploadFileData, answer);
}

// The oldest one of whoever has sent most, or he could drive out everybody's.
void ChatServer::ForgetFile() {
    std::map<in_addr_t, int> counts;
    for (const auto& [name, file] : m_Files) ++counts[file.m_Address];
    // The pair sorts by most files first, then by age: if one address has files 5 and 9 and
    // another has 2, the pairs are (-2, 5), (-2, 9) and (-1, 2), and 5 goes. There has to be a
    // file at all, or erase() would get end().
    m_Files.erase(std::ranges::min_element(m_Files, {}, [&](const auto& file) {
        return std::pair(-counts[file.second.m_Address], file.second.m_Number);
    }));
}

void ChatServer::On(GuestId guest, const IMUploadFileDoneReq& request) {
    const auto found = m_Files.find(request.fileName);
    const bool isHis = found != m_Files.end() && found->second.m_Owner == m_Users[guest].m_Id;
    // Only the first report measures the data; later ones are compared with the sum that was
    // stored then. A wrong first report drops the file, so it has to be sent again from block 0,
    // while a wrong later one leaves it alone.
    const bool isNew = isHis && found->second.m_Md5.empty();
    if (isNew) found->second.m_Md5 = Md5(found->second.m_Data);
    const bool isWhole = isHis && found->second.m_Md5 == request.fileMd5;
    if (!isWhole) Refuse(guest, "says that " + request.fileName + " is whole, which it is not");
    if (isNew && !isWhole) m_Files.erase(found);  // or he could have it measured for ever
    IMUploadFileDoneResp answer;
    answer.fileId = request.fileId;
    answer.fileName = request.fileName;
    answer.fileMd5 = request.fileMd5;
    answer.result = isWhole ? FileTransferResultSuccess : FileTransferResultFailed;
    m_Guests.Say(guest, IMS2C_UploadFileDone, answer);
}

void ChatServer::On(GuestId guest, const IMDownLoadFileBeginReq& request) {
    const auto found = m_Files.find(request.filePath);
    std::deque<Download>& downloads = m_Users[guest].m_Downloads;
    IMDownLoadFileBeginResp answer;
    answer.fileId = request.fileId;
    answer.filePath = request.filePath;
    answer.result = FileTransferResultFailedFileNotExist;
    // A file that is not closed yet, or one too many in the queue, is answered as if the file did
    // not exist.
    if (found != m_Files.end() && !found->second.m_Md5.empty() && downloads.size() < kMostDownloads) {
        answer.result = FileTransferResultSuccess;
        answer.fileSize = static_cast<int32_t>(found->second.m_Data.size());
        answer.fileMd5 = found->second.m_Md5;
        downloads.push_back({request.filePath, request.fileId});
    }
    m_Guests.Say(guest, IMS2C_DownloadFileBegin, answer);
}

// Bit by bit and as he takes them, or a few words that ask for many files would hold up everybody.
void ChatServer::SendBlocks(GuestId guest, std::deque<Download>& downloads) {
    // At most 8 * 4096 = 32768 bytes go to one guest in an update. Dropping a finished or vanished
    // file takes one of the eight turns too.
    for (int i = 0; i < kBlocksAtOnce && !downloads.empty() && !m_Guests.IsBehind(guest); ++i) {
        Download& next = downloads.front();
        const auto file = m_Files.find(next.m_File);
        if (file == m_Files.end() || next.m_Sent >= file->second.m_Data.size()) {
            downloads.pop_front();
            continue;
        }
        IMDownLoadFileDataResp block;
        block.result = FileTransferResultSuccess;
        block.fileId = next.m_Id;
        // A file of 10000 bytes goes as blocks 0, 1 and 2 with 4096, 4096 and 1808 bytes. m_Sent
        // grows by whole blocks, so it ends at 12288, past the size, and the next turn drops the
        // entry.
        block.num = static_cast<int32_t>(next.m_Sent / kBlockSize);
        block.data = file->second.m_Data.substr(next.m_Sent, kBlockSize);
        block.dataSize = static_cast<int32_t>(block.data->size());
        block.dataMd5 = file->second.m_BlockMd5s[next.m_Sent / kBlockSize];
        next.m_Sent += kBlockSize;
        m_Guests.Say(guest, IMS2C_DownloadFileData, block);
    }
}

}  // namespace game::server
