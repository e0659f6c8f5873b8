#include "BattleServer.h"

#include <algorithm>

#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "config/tables/SkillTables.h"
#include "net/sync/SyncVector.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGLogin;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

constexpr int kMap = 1004;  // the evening court
constexpr Vec3 kLowest{-9.2f, -0.5f, -3}, kHighest{9.2f, 9, 2.6f};
constexpr float kFastest = 14;    // metres a second; a dash is that fast
constexpr double kThought = 0.1;  // seconds between two thoughts of a monster
constexpr double kReviveTime = 4, kSafeTime = 2, kWaveTime = 3, kLieTime = 0.6, kStandUpTime = 0.7;
constexpr double kLongestCast = 6;  // from its beginning to the last hit, shots included
constexpr double kBlowTime = 0.4;   // in which one is not easily stopped
constexpr double kBreath = 1;       // from one flinch of a player to the next
constexpr float kLongestDodge = 4;  // metres
constexpr float kGravity = 23;
constexpr int kPlayerLife = 2900;
constexpr float kPlayerAttack = 260;
constexpr int kPlayers = 1, kMonsters = 2;  // camps
constexpr int kLifeAttribute = 6;

// What a monster of a row is here. Its life and attack are those of level 1.
struct MonsterKind {
    int m_Row, m_Life, m_Skill;
    float m_Attack, m_Speed, m_Reach;
    double m_StrikeAt, m_StrikeTime;  // seconds
    bool m_IsHeavy;                   // nothing throws it
};
constexpr MonsterKind kKinds[] = {
    {2001, 1530, 2001, 170, 2.9f, 1.1f, 0.43, 1.3, false},
    {2004, 2250, 2004, 170, 2.0f, 0.9f, 0.5, 1.6, true},
};

const MonsterKind& KindOf(int row) { return *std::ranges::find(kKinds, row, &MonsterKind::m_Row); }

const ConfigModel::SkillStageInfoInfo* FindStage(int skill, int stage) {
    return DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(skill, stage);
}

Vec3 Inside(Vec3 place) {
    return {Clamp(place.x, kLowest.x, kHighest.x), Clamp(place.y, kLowest.y, kHighest.y),
            Clamp(place.z, kLowest.z, kHighest.z)};
}
Vec3 Flat(Vec3 vector) { return {vector.x, 0, vector.z}; }
Vec3 SideOf(float x) { return {x < 0 ? -1.0f : 1.0f, 0, 0}; }

template <class T>
T StateOf(uint64_t id, Vec3 place, Vec3 face) {
    T state;
    state.dwNpcId = id;
    state.stDestPos = ToSyncVector(place);
    state.stFaceDir = ToSyncVector(face);
    return state;
}

BGGSFSMBaseData PoseOf(uint64_t id, Vec3 place, Vec3 face) {
    BGGSFSMBaseData pose;
    pose.nIndexID = id;
    pose.nStateId = 1;
    pose.fPosX = place.x;
    pose.fPosY = place.y;
    pose.fPosZ = place.z;
    pose.fFaceDirX = face.x;
    return pose;
}

}  // namespace

void BattleServer::Update(double now) {
    m_Now = now;
    for (const Guests::News& news : m_Guests.Update(now)) {
        if (news.m_What == Guests::What::Came) m_Players[news.m_Guest].m_Id = ++m_LastId;
        if (news.m_What == Guests::What::Left) Leave(news.m_Guest);
        if (const auto packet = ReadBody(news.m_Body)) Hear(news.m_Guest, *packet);
    }
    if (now < m_NextThought) return;
    m_NextThought = now + kThought;
    for (auto& [guest, player] : m_Players)
        if (player.m_IsHere) Free(player);
    AddMonsters();
    for (Monster& monster : m_Monsters) Lead(monster);
}

void BattleServer::Hear(GuestId guest, const PacketContent& packet) {
    const std::string_view message = packet.m_Message;
    const auto hear = [&]<class T>(const T&) {
        T request;
        if (DecodeRecord(message, request)) On(guest, request);
        else Refuse(guest, "sends a broken " + std::string(T::s_Type.m_Name));
    };
    if (packet.m_Id == PTC_C2S_LOGICLOGIN) return hear(BGGSLogicLoginReq());
    if (m_Players[guest].m_Name.empty()) return Refuse(guest, "has no name yet");
    switch (packet.m_Id) {
        case PTC_C2S_SENDCURRENTTIME: return hear(BGGSSendCurrentTimeReq());
        case PTC_C2S_ENTERMAP: return hear(BGGSEnterMapReq());
        case PTC_C2S_LOADMAPSUCC: return hear(BGGSLoadMapSuccReq());
        case PTC_C2S_SYNCPLAYEREND:
        case PTC_C2S_PING_REPLY: return;
        case PTC_C2S_EXITACCOUNT: return m_Guests.SendOff(guest);
    }
    // From here on he has to be in the fight. The dead say nothing; the last words of a living one may be
    // late.
    if (!m_Players[guest].m_IsHere) return Refuse(guest, "moves before he is here");
    if (!m_Players[guest].IsAlive()) return;
    switch (packet.m_Id) {
        case PTC_C2S_FSMSTATE: return hear(BGGSFSMStateReq());
        case PTC_C2S_FSMVALUE: return hear(BGGSFSMValueReq());
        case PTC_C2S_FSMSTATE_USESKILL: return hear(BGGSFSMState_UseSkillReq());
        case PTC_C2S_APPLYSKILLDAMAGE: return hear(BGGSSkillDamageReq());
        case PTC_C2S_SEND_STATE_IDLE:
            return Relay<BGGSServerSyncStateIdleResp>(guest, PTC_S2C_SYNC_STATE_IDLE, message);
        case PTC_C2S_SEND_STATE_MOVE:
            return Relay<BGGSServerSyncStateMoveResp>(guest, PTC_S2C_SYNC_STATE_MOVE, message);
        case PTC_C2S_SEND_STATE_STOPMOVE:
            return Relay<BGGSServerSyncStateStopMoveResp>(guest, PTC_S2C_SYNC_STATE_STOPMOVE, message);
        case PTC_C2S_SEND_STATE_BORN:
            return Relay<BGGSServerSyncStateBornResp>(guest, PTC_S2C_SYNC_STATE_BORN, message);
        case PTC_C2S_SEND_STATE_ANIMATION:
            return Relay<BGGSServerSyncStateAnimationResp>(guest, PTC_S2C_SYNC_STATE_ANIMATION, message);
        case PTC_C2S_SEND_STATE_JUMPUP:
            return Relay<BGGSServerSyncStateJumpUpResp>(guest, PTC_S2C_SYNC_STATE_JUMPUP, message);
        case PTC_C2S_SEND_STATE_FALLDOWN:
            return Relay<BGGSServerSyncStateFallDownResp>(guest, PTC_S2C_SYNC_STATE_FALLDOWN, message);
        case PTC_C2S_SEND_STATE_LAND:
            return Relay<BGGSServerSyncStateLandResp>(guest, PTC_S2C_SYNC_STATE_LAND, message);
        case PTC_C2S_SEND_STATE_STANDUP:
            return Relay<BGGSServerSyncStateStandUpResp>(guest, PTC_S2C_SYNC_STATE_STANDUP, message);
        case PTC_C2S_SEND_STATE_DODGE:
            return Relay<BGGSServerSyncStateDodgeResp>(guest, PTC_S2C_SYNC_STATE_DODGE, message);
        case PTC_C2S_SEND_STATE_SKILL:
            return Relay<BGGSServerSyncStateSkillResp>(guest, PTC_S2C_SYNC_STATE_SKILL, message);
    }
    Refuse(guest, "says " + std::to_string(packet.m_Id) + ", which nobody here knows");
}

void BattleServer::Refuse(GuestId guest, const std::string& why) const {
    const auto player = m_Players.find(guest);
    const bool isKnown = player != m_Players.end() && !player->second.m_Name.empty();
    Report("battle: " + (isKnown ? player->second.m_Name : "guest " + std::to_string(guest)), why);
}

void BattleServer::Tell(int32_t id, const Record& record, GuestId except) {
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere && guest != except) m_Guests.Say(guest, id, record);
}

void BattleServer::Leave(GuestId guest) {
    const auto player = m_Players.extract(guest);
    if (!player || !player.mapped().m_IsHere) return;
    BGGSRemoveAoiObjResp gone;
    gone.nIndexID.push_back(player.mapped().m_Id);
    Tell(PTC_S2C_REMOVEAOIOBJ, gone);
}

// ---- The way in ----

void BattleServer::On(GuestId guest, const BGGSLogicLoginReq& request) {
    Player& player = m_Players[guest];
    const bool isFree = std::ranges::none_of(
        m_Players, [&](const auto& other) { return other.second.m_Name == request.szAccount; });
    const bool isWelcome =
        player.m_Name.empty() && !request.szAccount.empty() && request.szAccount.size() <= 40 && isFree;
    BGGSLogicLoginRetResp answer;
    answer.szAccount = request.szAccount;
    answer.eRet = isWelcome ? GS_LOGIN_RET_SUCCESS : GS_LOGIN_RET_FAILED;
    m_Guests.Say(guest, PTC_S2C_LOGICLOIN_RET, answer);
    if (!isWelcome) return Refuse(guest, "cannot be '" + request.szAccount.substr(0, 40) + "'");
    player.m_Name = request.szAccount;
    m_Guests.Say(guest, PTC_S2C_LOGINSYNCPLAYERSTART, BGGSLoginSyncPlayerStartResp());
    m_Guests.Say(guest, PTC_S2C_SYNCPLAYEREND, BGGSSyncPlayerEndResp());
}

void BattleServer::On(GuestId guest, const BGGSSendCurrentTimeReq& request) {
    BGGSSendCurrentTimeResp answer;
    answer.fCurrentTime = request.fCurrentTime;
    answer.dwServerTime = static_cast<int64_t>(m_Now * 1000);
    m_Guests.Say(guest, PTC_S2C_RESPCURRENTTIME, answer);
}

void BattleServer::On(GuestId guest, const BGGSEnterMapReq&) {
    Player& player = m_Players[guest];
    BGGSEnterMapResp answer;
    answer.nMapID = kMap;
    answer.eRet = player.m_IsHere ? ENTERMAP_VALUE_TYPE_REPEAT : ENTERMAP_VALUE_TYPE_SUCCESS;
    if (!player.m_IsHere) player.m_Place = {m_Random.Float(-6, 0), 0, m_Random.Float(-2, 2)};
    answer.fPosX = player.m_Place.x;
    answer.fPosZ = player.m_Place.z;
    m_Guests.Say(guest, PTC_S2C_ENTERMAP_RET, answer);
}

void BattleServer::On(GuestId guest, const BGGSLoadMapSuccReq&) {
    Player& player = m_Players[guest];
    if (player.m_IsHere) return;
    // Every other one is Dou, so that they can be told apart.
    player.m_Profession = 1 + std::ranges::count_if(m_Players, IsHere) % 2;
    player.m_Life = player.m_MostLife = kPlayerLife;
    player.m_Attack = kPlayerAttack;
    player.m_LastMove = m_Now;
    player.m_IsHere = true;
    for (const auto& [other, here] : m_Players) {
        if (!here.m_IsHere) continue;
        Show(other, player);
        if (other != guest) Show(guest, here);
    }
    for (const Monster& monster : m_Monsters)
        if (monster.IsAlive()) Show(guest, monster);
}

void BattleServer::Show(GuestId to, const Player& player) {
    BGGSCreatePlayerResp shown;
    shown.nIndexID = player.m_Id;
    shown.nPlayerHp = player.m_Life;
    shown.nPlayerHpMax = player.m_MostLife;
    shown.nCurCamp = kPlayers;
    BGRoleBaseInfo& role = shown.stRoleInfo.emplace();
    role.ullRoleGuid = player.m_Id;
    role.szRoleName = player.m_Name;
    role.nLevel = 1;
    role.nProfessionId = player.m_Profession;
    shown.stFsmBaseData = PoseOf(player.m_Id, player.m_Place, player.m_Face);
    m_Guests.Say(to, PTC_S2C_CREATEPLAYER_RET, shown);
}

void BattleServer::Show(GuestId to, const Monster& monster) {
    BGGSCreateMonsterResp shown;
    shown.nIndexID = monster.m_Id;
    shown.nMonsterID = monster.m_Row;
    shown.nMonsterHP = monster.m_Life;
    shown.nMonsterHPMax = monster.m_MostLife;
    shown.nCurCamp = kMonsters;
    shown.nMonsterLevel = 1;
    shown.stFsmBaseData = PoseOf(monster.m_Id, monster.m_Place, monster.m_Face);
    m_Guests.Say(to, PTC_S2C_CREATEMONSTER_RET, shown);
}

// ---- What players do ----

// A fighter cannot be faster than his legs, whatever his game says. Late news come in bursts, so some way is
// always granted.
bool BattleServer::MovesTo(GuestId guest, Player& player, Vec3 place) {
    const double most = 3 + kFastest * (m_Now - player.m_LastMove);
    if (!(Distance(place, player.m_Place) <= most) || !(Distance(Inside(place), place) < 1)) {
        Refuse(guest, "cannot be there already");
        return false;
    }
    player.m_Place = place;
    player.m_LastMove = m_Now;
    return true;
}

// The answer has the members of the request, but the length of the face's direction is now the speed. A dodge
// tells in place of its velocity where it ends.
template <class T>
void BattleServer::Relay(GuestId guest, int32_t id, std::string_view message) {
    Player& player = m_Players[guest];
    T state;
    if (!DecodeRecord(message, state) || !state.stDestPos || !state.stFaceDir)
        return Refuse(guest, "sends a broken " + std::string(T::s_Type.m_Name));
    if (state.dwNpcId != player.m_Id) return Refuse(guest, "speaks for another");
    const Vec3 place = FromSyncVector(*state.stDestPos);
    if (!MovesTo(guest, player, place)) return;
    const Vec3 face = Normalized(FromSyncVector(*state.stFaceDir));
    if (face != Vec3{}) player.m_Face = face;
    if constexpr (std::is_same_v<T, BGGSServerSyncStateDodgeResp>) {
        const Vec3 way = state.stMoveDir ? FromSyncVector(*state.stMoveDir) - place : Vec3{};
        state.stMoveDir =
            ToSyncVector(Inside(place + Normalized(way) * std::min(Length(way), kLongestDodge)));
    } else if constexpr (requires { state.stMoveDir; }) {
        const Vec3 velocity = state.stMoveDir ? FromSyncVector(*state.stMoveDir) : Vec3{};
        state.stMoveDir = ToSyncVector(velocity);
        if constexpr (!std::is_same_v<T, BGGSServerSyncStateSkillResp>)
            state.stFaceDir = ToSyncVector(face * std::min(Length(Flat(velocity)), kFastest));
    }
    Tell(id, state, guest);
}

void BattleServer::On(GuestId guest, const BGGSFSMStateReq& request) {
    Player& player = m_Players[guest];
    if (!request.stFsmBaseData || request.stFsmBaseData->nIndexID != player.m_Id)
        return Refuse(guest, "speaks for another");
    const BGGSFSMBaseData& told = *request.stFsmBaseData;
    if (!MovesTo(guest, player, {told.fPosX, told.fPosY, told.fPosZ})) return;
    BGGSFSMStateResp state;
    state.stFsmBaseData = told;
    Tell(PTC_S2C_FSMSTATE_RET, state, guest);
}

void BattleServer::On(GuestId guest, const BGGSFSMValueReq& request) {
    Player& player = m_Players[guest];
    if (!request.stFsmBaseData || request.stFsmBaseData->nIndexID != player.m_Id)
        return Refuse(guest, "speaks for another");
    const BGGSFSMBaseData& told = *request.stFsmBaseData;
    if (!MovesTo(guest, player, {told.fPosX, told.fPosY, told.fPosZ})) return;
    BGGSFSMValueResp state;
    state.stFsmBaseData.push_back(told);
    Tell(PTC_S2C_FSMVALUE_RET, state, guest);
}

void BattleServer::On(GuestId guest, const BGGSFSMState_UseSkillReq& request) {
    Player& player = m_Players[guest];
    const int skill = request.nGenId > 0 ? request.nGenId : request.nSkillID;
    const bool isPossible = request.dwNpcId == player.m_Id && FindStage(skill, 1);
    BGGSFSMState_SelfUseSkillResp verdict;
    verdict.eResult = isPossible ? USE_SKILL_SELF_RET_SUCCESS : USE_SKILL_SELF_RET_NOTBREAK;
    verdict.nSkillID = request.nSkillID;
    verdict.nGenId = request.nGenId;
    verdict.nSkillStageID = 1;
    verdict.nNpcIndexId = player.m_Id;
    m_Guests.Say(guest, PTC_S2C_FSMSTATE_SELFUSESKILLRET, verdict);
    if (!isPossible) return Refuse(guest, "has no skill " + std::to_string(skill));
    player.m_Casts[skill] = m_Now;

    BGGSFSMState_UseSkillResp shown;
    shown.dwNpcId = player.m_Id;
    shown.stDestPos = ToSyncVector(player.m_Place);
    shown.stFaceDir = request.stFaceDir ? *request.stFaceDir : ToSyncVector(player.m_Face);
    shown.stMoveDir = request.stMoveDir ? *request.stMoveDir : ToSyncVector({});
    shown.nSkillID = request.nSkillID;
    shown.nSkillStageID = request.nSkillStageID;
    shown.nGenId = request.nGenId;
    shown.nStateStep = 1;
    Tell(PTC_S2C_FSMSTATE_USESKILLRET, shown, guest);
}

void BattleServer::On(GuestId guest, const BGGSSkillDamageReq& request) {
    Player& player = m_Players[guest];
    const int skill = request.nSubSkillID > 0 ? request.nSubSkillID : request.nSkillID;
    const auto* stage = FindStage(skill, request.nSkillStageID);
    const auto cast = player.m_Casts.find(skill);
    if (!stage || cast == player.m_Casts.end() || m_Now - cast->second > kLongestCast)
        return Refuse(guest, "hits with a skill that he has not begun");
    const bool isShot = request.stParam && request.stParam->dwBulletIndex != 0;
    if (request.stParam && request.stParam->eState == SKILLBULLET_STATE_CREATE) {
        BGGSSkillDamageValueResp shot;
        shot.nSrcNpcIndx = player.m_Id;
        shot.nSkillID = request.nSkillID;
        shot.nSubSkillID = request.nSubSkillID;
        shot.nSkillStageID = request.nSkillStageID;
        shot.stParam = request.stParam;
        shot.stParam->dwBulletIndex = ++m_LastBullet;
        return Tell(PTC_S2C_SKILLDAMAGE_VALUERET, shot, guest);  // his own flies already
    }
    const int damage = std::max(1, Truncate(player.m_Attack * stage->PCTBASE));
    for (const DamagePosPacket& packet : request.stDamagePosPackets) {
        const auto monster = std::ranges::find(m_Monsters, packet.nIndexID, &Monster::m_Id);
        if (monster == m_Monsters.end() || !monster->IsAlive()) continue;  // another was quicker
        if (Distance(monster->m_Place, player.m_Place) > (isShot ? 25.0f : 7.0f)) {
            Refuse(guest, "cannot reach that far");
            continue;
        }
        Hurt(*monster, player, request.nSkillID, request.nSkillStageID, damage);
        if (monster->IsAlive()) Throw(*monster, player, skill, request.nSkillStageID);
    }
}

// ---- What blows do ----

void BattleServer::Hurt(Fighter& victim, const Fighter& attacker, int skill, int stage, int damage) {
    victim.m_Life = std::max(0, victim.m_Life - damage);
    BGGSSkillDamageValueResp hit;
    hit.nSrcNpcIndx = attacker.m_Id;
    hit.nSkillID = skill;
    hit.nSkillStageID = stage;
    DamageValuePacket& packet = hit.stDamageValuePackets.emplace_back();
    packet.nIndexID = victim.m_Id;
    packet.eType = DAMEGE_VALUE_TYPE_HIT;
    packet.nDamageValue = damage;
    packet.nMinusDamage = -damage;
    Tell(PTC_S2C_SKILLDAMAGE_VALUERET, hit);
    if (!victim.IsAlive())
        Tell(PTC_S2C_SYNC_STATE_DIE,
             StateOf<BGGSServerSyncStateDieResp>(victim.m_Id, victim.m_Place, victim.m_Face));
}

// A light blow makes it flinch, a heavy one makes it fly.
void BattleServer::Throw(Monster& monster, const Fighter& attacker, int skill, int stage) {
    const auto* row = FindStage(skill, stage);
    const bool isHeavy = KindOf(monster.m_Row).m_IsHeavy, isInAir = monster.m_Deed == Deed::Flies;
    if (!row || row->HIT_AIRBORNE == 0 || isHeavy || monster.m_Deed == Deed::Lies) return;
    const Vec3 away = SideOf(monster.m_Place.x - attacker.m_Place.x);
    monster.m_Face = away * -1;
    monster.m_Skill = skill;
    monster.m_Stage = stage;
    if (row->HIT_AIRBORNE >= 2 || isInAir) {
        monster.m_Deed = Deed::Flies;
        monster.m_Velocity = away * row->HIT_AIR_POWER + Vec3{0, row->HIT_AIRBORNE_POWER, 0};
        return TellFlight(monster, true);
    }
    monster.m_Deed = Deed::IsHit;
    monster.m_Until = m_Now + static_cast<double>(row->HIT_STATE_TIME);
    monster.m_Place = Flinch(monster, away, *row);
}

// Who strikes goes on under lighter blows, and nobody is held for ever.
bool BattleServer::Resists(const Player& player, const ConfigModel::SkillStageInfoInfo& blow) const {
    if (m_Now < player.m_FreeAt + kBreath) return true;
    for (const auto& [skill, begin] : player.m_Casts)
        if (m_Now - begin < kBlowTime && FindStage(skill, 1)->SKILL_HIT_LEVEL >= blow.HIT_LEVEL) return true;
    return false;
}

// Gives where it slides to.
Vec3 BattleServer::Flinch(const Fighter& victim, Vec3 away, const ConfigModel::SkillStageInfoInfo& stage) {
    const Vec3 end = Inside(victim.m_Place + away * (stage.HIT_DISTANCE_POWER * stage.HIT_STATE_TIME / 2));
    auto hit = StateOf<BGGSServerSyncStateBeHitResp>(victim.m_Id, end, away * -1);
    hit.nSkillId = stage.SKILL_GROUP;
    hit.nSkillStage = stage.SKILL_STAGE_ID;
    hit.nHitTime = Truncate(stage.HIT_STATE_TIME * 1000);
    hit.bStart = true;
    Tell(PTC_S2C_SYNC_STATE_BEHIT, hit);
    return end;
}

void BattleServer::TellFlight(const Monster& monster, bool isStart) {
    auto flight = StateOf<BGGSServerSyncStateKnockFlyResp>(monster.m_Id, monster.m_Place, monster.m_Face);
    flight.stMoveDir = ToSyncVector(monster.m_Velocity);
    flight.nSkillId = monster.m_Skill;
    flight.nSkillStage = monster.m_Stage;
    flight.bStart = isStart;
    Tell(PTC_S2C_SYNC_STATE_KNOCKFLY, flight);
}

// Ends what blows have done to him.
void BattleServer::Free(Player& player) {
    if (!player.IsAlive() && m_Now >= player.m_BackAt) return Revive(player);
    if (!player.IsAlive() || !player.m_IsHeld || m_Now < player.m_FreeAt) return;
    player.m_IsHeld = false;
    Tell(PTC_S2C_SYNC_STATE_IDLE,
         StateOf<BGGSServerSyncStateIdleResp>(player.m_Id, player.m_Place, player.m_Face));
}

void BattleServer::Revive(Player& player) {
    player.m_IsHeld = false;
    player.m_SafeUntil = m_Now + kSafeTime;
    player.m_Place = {};  // in the middle of the court
    player.m_LastMove = m_Now;
    player.m_Life = player.m_MostLife;
    TellLife(player);
    Tell(PTC_S2C_SYNC_STATE_BORN,
         StateOf<BGGSServerSyncStateBornResp>(player.m_Id, player.m_Place, player.m_Face));
}

void BattleServer::TellLife(const Fighter& fighter) {
    BGGSBroadCastNpcAttribResp life;
    life.nNpcIndex = fighter.m_Id;
    AttribData& value = life.stInfo.emplace().listInfo.emplace_back();
    value.nId = kLifeAttribute;
    value.lfValue = fighter.m_Life;
    Tell(PTC_S2C_BROADCASTNPCATTRIB, life);
}

// ---- The monsters ----

// A new group comes when the old one is beaten: two for each player.
void BattleServer::AddMonsters() {
    const auto players = std::ranges::count_if(m_Players, IsHere);
    if (players == 0) return m_Monsters.clear();
    if (std::ranges::any_of(m_Monsters, &Fighter::IsAlive)) {
        m_NextWave = m_Now + kWaveTime;
        return;
    }
    if (m_Now < m_NextWave) return;
    if (!m_Monsters.empty()) {
        BGGSRemoveAoiObjResp gone;
        for (const Monster& monster : m_Monsters) gone.nIndexID.push_back(monster.m_Id);
        Tell(PTC_S2C_REMOVEAOIOBJ, gone);
        m_Monsters.clear();
    }
    for (int i = 0; i < players * 2 + 1; ++i) {
        const MonsterKind& kind = kKinds[i % 4 == 3];
        Monster monster;
        monster.m_Id = ++m_LastId;
        monster.m_Row = kind.m_Row;
        monster.m_Life = monster.m_MostLife = kind.m_Life;
        monster.m_Attack = kind.m_Attack;
        monster.m_Place = {m_Random.Float(4, 8), 0, m_Random.Float(-2, 2)};
        monster.m_Face = {-1, 0, 0};
        monster.m_Until = m_Now + 1;
        for (const auto& [guest, player] : m_Players)
            if (player.m_IsHere) Show(guest, monster);
        m_Monsters.push_back(monster);
    }
}

BattleServer::Player* BattleServer::FindNearest(const Monster& monster) {
    Player* nearest = nullptr;
    for (auto& [guest, player] : m_Players)
        if (player.m_IsHere && player.IsAlive() && m_Now >= player.m_SafeUntil &&
            (!nearest ||
             Distance(player.m_Place, monster.m_Place) < Distance(nearest->m_Place, monster.m_Place)))
            nearest = &player;
    return nearest;
}

void BattleServer::Lead(Monster& monster) {
    if (!monster.IsAlive()) return;
    if (monster.m_Deed == Deed::Flies) return Fly(monster);
    if (monster.m_Deed == Deed::Strikes && monster.m_Strike > 0 && m_Now >= monster.m_Strike) Strike(monster);
    if (m_Now < monster.m_Until) return;
    if (monster.m_Deed == Deed::Lies) return StandUp(monster);
    const MonsterKind& kind = KindOf(monster.m_Row);
    Player* target = FindNearest(monster);
    if (!target) return Stand(monster);
    const Vec3 way = Flat(target->m_Place - monster.m_Place);
    monster.m_Face = SideOf(way.x);
    if (Length(way) > kind.m_Reach) return Walk(monster, way);
    if (monster.m_Deed != Deed::Stands) {  // a breath before the blow
        monster.m_Until = m_Now + static_cast<double>(m_Random.Float(0.2f, 0.9f));
        return Stand(monster);
    }
    monster.m_Deed = Deed::Strikes;
    monster.m_Target = target->m_Id;
    monster.m_Strike = m_Now + kind.m_StrikeAt;
    monster.m_Until = m_Now + kind.m_StrikeTime;
    auto cast = StateOf<BGGSFSMState_UseSkillResp>(monster.m_Id, monster.m_Place, monster.m_Face);
    cast.stMoveDir = ToSyncVector({});
    cast.nSkillID = kind.m_Skill;
    cast.nSkillStageID = 1;
    cast.nStateStep = 1;
    Tell(PTC_S2C_FSMSTATE_USESKILLRET, cast);
}

void BattleServer::Stand(Monster& monster) {
    if (std::exchange(monster.m_Deed, Deed::Stands) == Deed::Stands) return;
    Tell(PTC_S2C_SYNC_STATE_IDLE,
         StateOf<BGGSServerSyncStateIdleResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

// Tells where it will be at the next thought, so that all see it walk there meanwhile.
void BattleServer::Walk(Monster& monster, Vec3 way) {
    const MonsterKind& kind = KindOf(monster.m_Row);
    monster.m_Deed = Deed::Walks;
    const Vec3 velocity = Normalized(way) * kind.m_Speed;
    monster.m_Place = Inside(monster.m_Place + velocity * static_cast<float>(kThought));
    auto walk =
        StateOf<BGGSServerSyncStateMoveResp>(monster.m_Id, monster.m_Place, Normalized(way) * kind.m_Speed);
    walk.stMoveDir = ToSyncVector(velocity);
    walk.eMoveMode = Move_Mode_Type_Forward_Run;
    Tell(PTC_S2C_SYNC_STATE_MOVE, walk);
}

void BattleServer::Strike(Monster& monster) {
    monster.m_Strike = 0;
    const MonsterKind& kind = KindOf(monster.m_Row);
    const auto* stage = FindStage(kind.m_Skill, 1);
    for (auto& [guest, player] : m_Players) {
        if (player.m_Id != monster.m_Target || !player.IsAlive()) continue;
        const Vec3 way = player.m_Place - monster.m_Place;
        const bool isBefore = way.x * monster.m_Face.x > -0.3f;
        if (Length(way) > kind.m_Reach + 0.8f || !isBefore) return;  // he has stepped aside
        Hurt(player, monster, kind.m_Skill, 1, Truncate(monster.m_Attack * (stage ? stage->PCTBASE : 1)));
        TellLife(player);
        if (!player.IsAlive()) player.m_BackAt = m_Now + kReviveTime;
        else if (stage && stage->HIT_AIRBORNE > 0 && !Resists(player, *stage)) {
            player.m_Place = Flinch(player, SideOf(way.x), *stage);
            player.m_IsHeld = true;
            player.m_FreeAt = m_Now + static_cast<double>(stage->HIT_STATE_TIME);
        }
    }
}

void BattleServer::Fly(Monster& monster) {
    const auto seconds = static_cast<float>(kThought);
    monster.m_Velocity.y -= kGravity * seconds;
    monster.m_Place = Inside(monster.m_Place + monster.m_Velocity * seconds);
    if (monster.m_Place.y > 0) return TellFlight(monster, false);
    monster.m_Place.y = 0;
    monster.m_Deed = Deed::Lies;
    monster.m_Until = m_Now + kLieTime;
    Tell(PTC_S2C_SYNC_STATE_KNOCKDOWN,
         StateOf<BGGSServerSyncStateKnockDownResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

void BattleServer::StandUp(Monster& monster) {
    monster.m_Deed = Deed::IsHit;  // until it stands
    monster.m_Until = m_Now + kStandUpTime;
    Tell(PTC_S2C_SYNC_STATE_STANDUP,
         StateOf<BGGSServerSyncStateStandUpResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

}  // namespace game::server
