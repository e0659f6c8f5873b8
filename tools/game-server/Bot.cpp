#include "Bot.h"

#include "Guests.h"
#include "base/records/Codec.h"
#include "net/Packet.h"
#include "net/sync/SyncVector.h"
#include "schema/BGLogin.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "schema/BGSkillSys.h"

namespace game::server {
namespace {

using namespace BGLogin;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

constexpr double kStep = 0.1;  // seconds
constexpr float kSpeed = 4, kReach = 1.2f;
constexpr int kBlows[] = {1001, 5001};  // of each profession

}  // namespace

Bot::Bot(std::string name, int port) : m_Name(std::move(name)) {
    m_Client->OnConnectEvent = On(&Bot::OnConnected, this);
    m_Client->ReceivePkgHandle = On(&Bot::OnPacket, this);
    m_Client->ConnectSocket(kThisMachine, port);
}

void Bot::Say(int32_t id, const Record& record) {
    std::string content;
    if (EncodeRecord(record, content))
        m_Client->OnSendSocketMsg(PacketToBin(static_cast<uint16_t>(id), content));
}

void Bot::OnConnected(int32_t code) {
    if (code != 0) return;
    BGGSLogicLoginReq login;
    login.szAccount = m_Name;
    Say(PTC_C2S_LOGICLOGIN, login);
}

void Bot::OnPacket(const TcpNetClient::BSReply& reply) {
    const std::optional<PacketContent> packet = ReadBody(reply.byData);
    if (!packet) return;
    const auto read = [&]<class T>(T record) {
        return DecodeRecord(packet->m_Message, record) ? record : T();
    };
    const auto follow = [&](uint64_t id, const auto& place) {
        if (place && id == m_Id) m_Place = FromSyncVector(*place);  // a blow has moved it
        if (place && m_Monsters.contains(id)) m_Monsters[id] = FromSyncVector(*place);
    };
    switch (packet->m_Id) {
        case PTC_S2C_SYNCPLAYEREND: return Say(PTC_C2S_ENTERMAP, BGGSEnterMapReq());
        case PTC_S2C_ENTERMAP_RET: {
            const auto map = read(BGGSEnterMapResp());
            m_Place = {map.fPosX, 0, map.fPosZ};
            return Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
        }
        case PTC_S2C_CREATEPLAYER_RET: {
            const auto player = read(BGGSCreatePlayerResp());
            if (!player.stRoleInfo || player.stRoleInfo->szRoleName != m_Name) return;
            m_Id = player.nIndexID;
            m_Life = player.nPlayerHp;
            m_Skill = kBlows[player.stRoleInfo->nProfessionId == 2];
            return;
        }
        case PTC_S2C_CREATEMONSTER_RET: {
            const auto monster = read(BGGSCreateMonsterResp());
            if (monster.stFsmBaseData && monster.nHostIndex == 0)  // not one that a player has called
                m_Monsters[monster.nIndexID] = {monster.stFsmBaseData->fPosX, 0,
                                                monster.stFsmBaseData->fPosZ};
            return;
        }
        case PTC_S2C_SYNC_STATE_MOVE: {
            const auto state = read(BGGSServerSyncStateMoveResp());
            return follow(state.dwNpcId, state.stDestPos);
        }
        case PTC_S2C_SYNC_STATE_BEHIT: {
            const auto state = read(BGGSServerSyncStateBeHitResp());
            return follow(state.dwNpcId, state.stDestPos);
        }
        case PTC_S2C_SYNC_STATE_BORN: {
            const auto state = read(BGGSServerSyncStateBornResp());
            return follow(state.dwNpcId, state.stDestPos);
        }
        case PTC_S2C_SYNC_STATE_KNOCKDOWN: {
            const auto state = read(BGGSServerSyncStateKnockDownResp());
            return follow(state.dwNpcId, state.stDestPos);
        }
        case PTC_S2C_SYNC_STATE_DIE: {
            m_Monsters.erase(read(BGGSServerSyncStateDieResp()).dwNpcId);
            return;
        }
        case PTC_S2C_BROADCASTNPCATTRIB: {
            const auto life = read(BGGSBroadCastNpcAttribResp());
            if (life.nNpcIndex == m_Id && life.stInfo && !life.stInfo->listInfo.empty())
                m_Life = Truncate(life.stInfo->listInfo[0].lfValue);
            return;
        }
    }
}

void Bot::Update(double now) {
    m_Client->Update(static_cast<float>(now - std::exchange(m_Now, now)));
    if (IsHere() && now >= m_NextSign) {  // who says nothing for long is sent off
        m_NextSign = now + 2;
        Say(PTC_C2S_SENDCURRENTTIME, BGGSSendCurrentTimeReq());
    }
    if (!IsHere() || m_Life <= 0 || now < m_NextStep) return;
    m_NextStep = now + kStep;
    if (m_HitAt > 0) {
        if (now >= m_HitAt) Strike(m_Victim, m_Place);
        return;
    }
    const auto nearest = std::ranges::min_element(
        m_Monsters, {}, [this](const auto& monster) { return Distance(monster.second, m_Place); });
    if (nearest == m_Monsters.end()) return;
    const Vec3 way = nearest->second - m_Place;
    if (Length(way) > kReach) return Walk(way);
    m_Victim = nearest->first;
    m_HitAt = now + 0.15;
    BGGSFSMState_UseSkillReq cast;
    cast.dwNpcId = m_Id;
    cast.stDestPos = ToSyncVector(m_Place);
    cast.stFaceDir = ToSyncVector({way.x < 0 ? -1.0f : 1.0f, 0, 0});
    cast.stMoveDir = ToSyncVector({});
    cast.nSkillID = m_Skill;
    cast.nSkillStageID = 1;
    cast.nStateStep = 1;
    Say(PTC_C2S_FSMSTATE_USESKILL, cast);
}

void Bot::Walk(Vec3 way) {
    const Vec3 velocity = Normalized({way.x, 0, way.z}) * kSpeed;
    m_Place += velocity * static_cast<float>(kStep);
    BGGSClientSendStateMoveReq walk;
    walk.dwNpcId = m_Id;
    walk.stDestPos = ToSyncVector(m_Place);
    walk.stFaceDir = ToSyncVector(Normalized(velocity));
    walk.stMoveDir = ToSyncVector(velocity);
    walk.eMoveMode = BGGameBase::Move_Mode_Type_Forward_Run;
    Say(PTC_C2S_SEND_STATE_MOVE, walk);
}

void Bot::Strike(uint64_t monster, Vec3 place) {
    m_HitAt = 0;
    m_NextStep = m_Now + 0.4;  // the rest of the blow
    BGGSSkillDamageReq hit;
    hit.nSkillID = m_Skill;
    hit.nSkillStageID = 1;
    hit.nSkillDamageIndex = m_Id;
    hit.stParam.emplace();
    DamagePosPacket& packet = hit.stDamagePosPackets.emplace_back();
    packet.nIndexID = monster;
    packet.fPosX = place.x;
    packet.fPosZ = place.z;
    Say(PTC_C2S_APPLYSKILLDAMAGE, hit);
}

}  // namespace game::server
