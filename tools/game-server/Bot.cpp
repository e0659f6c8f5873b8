/*
 * Plays one player over the network, driven from two sides: packets from the server and calls of
 * Update with the time. OnConnected sends the login, and OnPacket answers the steps into the map
 * until the own player is created, whose id lets Update act. From then on packets keep places and
 * life up to date, while Update sends the regular sign, lands a blow that is due or lets Act
 * choose. m_HitAt and m_NextStep tie the two together: a packet can call off a blow or put off the
 * next act.
 */
#include "Bot.h"

#include "Court.h"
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
constexpr int kDou = 2;
constexpr int kLansBlow = 1001, kDousBlow = 5001;

}  // namespace

Bot::Bot(std::string name, int port, const std::string& address) : m_Name(std::move(name)) {
    m_Client->OnConnectEvent = On(&Bot::OnConnected, this);
    m_Client->ReceivePkgHandle = On(&Bot::OnPacket, this);
    m_Client->ConnectSocket(address, port);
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
    // A broken message gives a record with its defaults, so the cases below test ids and optional
    // parts instead of a failure.
    const auto read = [&]<class T>(T record) {
        return DecodeRecord(packet->m_Message, record) ? record : T();
    };
    // It moves only what is already listed: without contains(), the [] would make a monster or a
    // player out of an unknown id.
    const auto follow = [&](uint64_t id, const auto& place) {
        if (place && id == m_Own.m_Id) m_Own.m_Place = Flat(FromSyncVector(*place));  // a blow has moved it
        for (auto* others : {&m_Monsters, &m_Friends})
            if (place && others->contains(id)) (*others)[id] = FromSyncVector(*place);
    };
    const auto followState = [&]<class T>(T record) {
        const T state = read(record);
        follow(state.dwNpcId, state.stDestPos);
        return state;
    };
    switch (packet->m_Id) {
        case PTC_S2C_SYNCPLAYEREND: return Say(PTC_C2S_ENTERMAP, BGGSEnterMapReq());
        case PTC_S2C_ENTERMAP_RET: {
            const auto map = read(BGGSEnterMapResp());
            m_Own.m_Place = {map.fPosX, 0, map.fPosZ};
            return Say(PTC_C2S_LOADMAPSUCC, BGGSLoadMapSuccReq());
        }
        case PTC_S2C_CREATEPLAYER_RET: {
            const auto player = read(BGGSCreatePlayerResp());
            if (!player.stRoleInfo || !player.stFsmBaseData) return;
            if (player.stRoleInfo->szRoleName != m_Name) {
                m_Friends[player.nIndexID] = {player.stFsmBaseData->fPosX, 0, player.stFsmBaseData->fPosZ};
                return;
            }
            // From here IsHere() is true and Update begins to act, so the life and the skill have
            // to be set in this same case.
            m_Own.m_Id = player.nIndexID;
            m_Life = player.nPlayerHp;
            m_Skill = player.stRoleInfo->nProfessionId == kDou ? kDousBlow : kLansBlow;
            return;
        }
        case PTC_S2C_CREATEPLAYERPET_RET: {
            const auto pet = read(BGGSCreatePlayerPetResp());
            if (pet.nHostIndex == m_Own.m_Id && pet.stFsmBaseData)
                m_Koi = {pet.nIndexID, {pet.stFsmBaseData->fPosX, 0, pet.stFsmBaseData->fPosZ}};
            return;
        }
        case PTC_S2C_CREATEMONSTER_RET: {
            const auto monster = read(BGGSCreateMonsterResp());
            if (monster.stFsmBaseData && monster.nHostIndex == 0)  // not one that a player has called
                m_Monsters[monster.nIndexID] = {monster.stFsmBaseData->fPosX, 0,
                                                monster.stFsmBaseData->fPosZ};
            return;
        }
        case PTC_S2C_SYNC_STATE_MOVE: followState(BGGSServerSyncStateMoveResp()); return;
        case PTC_S2C_SYNC_STATE_IDLE: followState(BGGSServerSyncStateIdleResp()); return;
        case PTC_S2C_SYNC_STATE_BORN: followState(BGGSServerSyncStateBornResp()); return;
        case PTC_S2C_SYNC_STATE_KNOCKDOWN: followState(BGGSServerSyncStateKnockDownResp()); return;
        case PTC_S2C_SYNC_STATE_BEHIT: {
            const auto state = followState(BGGSServerSyncStateBeHitResp());
            if (state.dwNpcId != m_Own.m_Id) return;
            // Being hit calls off a blow that has not landed, and nothing is done until the hit is
            // over: 500 milliseconds put the next act half a second after m_Now.
            m_HitAt = 0;
            m_NextStep = m_Now + state.nHitTime / 1000.0;
            return;
        }
        case PTC_S2C_FSMSTATE_SELFUSESKILLRET: {
            if (read(BGGSFSMState_SelfUseSkillResp()).eResult != USE_SKILL_SELF_RET_SUCCESS) m_HitAt = 0;
            return;
        }
        case PTC_S2C_REMOVEAOIOBJ: {
            for (const uint64_t id : read(BGGSRemoveAoiObjResp()).nIndexID) m_Friends.erase(id);
            return;
        }
        case PTC_S2C_SYNC_STATE_DIE: {
            m_Monsters.erase(read(BGGSServerSyncStateDieResp()).dwNpcId);
            return;
        }
        case PTC_S2C_BROADCASTNPCATTRIB: {
            const auto life = read(BGGSBroadCastNpcAttribResp());
            if (life.nNpcIndex == m_Own.m_Id && life.stInfo)
                for (const auto& value : life.stInfo->listInfo)
                    if (value.nId == kLifeAttribute) m_Life = Truncate(value.lfValue);
            return;
        }
    }
}

void Bot::Update(double now) {
    // exchange() stores the new time before the client's Update runs, so a handler called from in
    // there reckons with it.
    m_Client->Update(static_cast<float>(now - std::exchange(m_Now, now)));
    if (IsHere() && now >= m_NextSign) {  // who says nothing for long is sent off
        m_NextSign = now + 2;
        Say(PTC_C2S_SENDCURRENTTIME, BGGSSendCurrentTimeReq());
    }
    // Zero in m_HitAt means that no blow is under way. A dead player loses his, or it would land
    // as soon as he had life again.
    if (m_Life <= 0) m_HitAt = 0;
    if (!IsHere() || m_Life <= 0) return;
    // A blow begun at 10.0 is due at 10.15; after it the next act waits for 0.4 seconds more, and
    // until it has landed Act is not called.
    if (m_HitAt > 0 && now >= m_HitAt) return Strike();
    if (m_HitAt > 0 || now < m_NextStep) return;
    m_NextStep = now + kStep;
    Act();
}

// Whoever stands there already has his side of the foe: he steps aside, or they would be one heap.
void Bot::Act() {
    constexpr Vec3 kKoisPlace{-0.8f, 0, 0};
    constexpr float kRoom = 0.6f;
    Go(m_Koi, Inside(m_Own.m_Place + kKoisPlace));
    const auto nearest = std::ranges::min_element(
        m_Monsters, {}, [this](const auto& monster) { return Distance(monster.second, m_Own.m_Place); });
    if (nearest == m_Monsters.end()) return Rest(m_Own);
    const Vec3 foe = Flat(nearest->second);
    // Only the one with the higher id gives way: of 7 and 9 in one spot, 9 goes and 7 stays, so
    // they do not both move off together.
    const bool isCrowded = std::ranges::any_of(m_Friends, [&](const auto& one) {
        return one.first < m_Own.m_Id && Distance(Flat(one.second), m_Own.m_Place) < kRoom;
    });
    // The sideways part leads towards z = 0: for a foe at z = 2 the end is at 1.4, for one at -2
    // it is at -1.4, before Inside has its say.
    const Vec3 aside{SideOf(foe.x - m_Own.m_Place.x).x, 0, foe.z > 0 ? -kRoom : kRoom};
    const Vec3 end = isCrowded ? Inside(foe + aside) : foe;
    if (Distance(end, m_Own.m_Place) > (isCrowded ? kRoom : kReach)) return Go(m_Own, end);
    Begin(nearest->first, foe);
}

void Bot::Go(Body& body, Vec3 end) {
    constexpr float kThere = 0.1f;
    const Vec3 way = end - body.m_Place;
    // This also covers a pet that is not there, whose id is 0, and keeps a way of no length from
    // Normalized().
    if (body.m_Id == 0 || Length(way) < kThere) return Rest(body);
    constexpr auto kSeconds = static_cast<float>(kStep);
    // The last step is cut to what is left, so the end is not overrun: a way of 1.0 takes 0.4, 0.4
    // and 0.2 if no heap is in between.
    const Vec3 step = RoundHeaps(body.m_Place, Normalized(way) * std::min(kSpeed * kSeconds, Length(way)));
    const Vec3 velocity = step * (1 / kSeconds);
    if (&body == &m_Own) m_Face = SideOf(step.x);
    // The place is moved here without waiting for an answer; a state from the server sets the
    // player's own right again in OnPacket.
    body.m_Place += step;
    body.m_IsWalking = true;
    BGGSClientSendStateMoveReq walk;
    walk.dwNpcId = body.m_Id;
    walk.stDestPos = ToSyncVector(body.m_Place);
    walk.stFaceDir = ToSyncVector(Normalized(velocity));
    walk.stMoveDir = ToSyncVector(velocity);
    walk.eMoveMode = BGGameBase::Move_Mode_Type_Forward_Run;
    Say(PTC_C2S_SEND_STATE_MOVE, walk);
}

void Bot::Rest(Body& body) {
    // exchange() clears the mark as it reads it, so a body that stands still tells it once and not
    // at each act.
    if (!std::exchange(body.m_IsWalking, false)) return;
    BGGSClientSendStateIdleReq idle;
    idle.dwNpcId = body.m_Id;
    idle.stDestPos = ToSyncVector(body.m_Place);
    idle.stFaceDir = ToSyncVector(m_Face);
    Say(PTC_C2S_SEND_STATE_IDLE, idle);
}

void Bot::Begin(uint64_t monster, Vec3 place) {
    m_Victim = monster;
    m_HitAt = m_Now + 0.15;
    m_Own.m_IsWalking = true;  // it has to tell when it rests again
    BGGSFSMState_UseSkillReq cast;
    cast.dwNpcId = m_Own.m_Id;
    cast.stDestPos = ToSyncVector(m_Own.m_Place);
    cast.stFaceDir = ToSyncVector(m_Face = SideOf(place.x - m_Own.m_Place.x));
    cast.stMoveDir = ToSyncVector({});
    cast.nSkillID = m_Skill;
    cast.nSkillStageID = 1;
    cast.nStateStep = 1;
    Say(PTC_C2S_FSMSTATE_USESKILL, cast);
}

void Bot::Strike() {
    // Without this the same blow would land again at the next update.
    m_HitAt = 0;
    m_NextStep = m_Now + 0.4;  // the rest of the blow
    BGGSSkillDamageReq hit;
    hit.nSkillID = m_Skill;
    hit.nSkillStageID = 1;
    hit.nSkillDamageIndex = m_Own.m_Id;
    hit.stParam.emplace();
    DamagePosPacket& packet = hit.stDamagePosPackets.emplace_back();
    packet.nIndexID = m_Victim;
    packet.fPosX = m_Own.m_Place.x;
    packet.fPosZ = m_Own.m_Place.z;
    Say(PTC_C2S_APPLYSKILLDAMAGE, hit);
}

}  // namespace game::server
