#include "BattleServer.h"

#include <algorithm>

#include "Court.h"
#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SmallTables.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGLogin;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

constexpr float kFastest = 14;      // metres a second; a dash is that fast
constexpr float kLongestDodge = 4;  // metres
constexpr double kLongestCast = 6;  // from its beginning to the last hit, shots included
constexpr int kPlayerLife = 2900;
constexpr double kPlayerAttack = 300, kPlayerDefence = 60;
constexpr int kFruit = 2, kFruitEvery = 3;  // beaten monsters
constexpr int kLan = 1, kFists = 1001;      // which may set alight, as offline
constexpr int kEmbers = 3012;
constexpr float kEmberChance = 0.15f;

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

void LoadTables(const std::string& folder) {
    IConfig::SetFolder(folder);
    DataConfigSkillStageInfoInfoList::Singleton().LoadConfig();
    DataConfigCharacterInfoInfoList::Singleton().LoadConfig();
    DataConfigBuffConfigInfoList::Singleton().LoadConfig();
    DataConfigSceneUnitInfoList::Singleton().LoadConfig();
    DataConfigSystemConstantInfoList::Singleton().LoadConfig();
}

void BattleServer::Update(double now) {
    m_Now = now;
    for (const Guests::News& news : m_Guests.Update(now)) {
        if (news.m_What == Guests::What::Came) m_Players[news.m_Guest].m_Id = ++m_LastId;
        if (news.m_What == Guests::What::Left) Leave(news.m_Guest);
        if (const auto packet = ReadBody(news.m_Body)) Hear(news.m_Guest, *packet);
    }
    if (now < m_NextThought) return;
    m_NextThought = now + kThought;
    for (auto& [guest, player] : m_Players) {
        if (!player.m_IsHere) continue;
        Free(player);
        UpdateBuffs(player);
    }
    AddMonsters();
    for (Monster& monster : m_Monsters) {
        UpdateBuffs(monster);
        MendArmor(monster);
        Lead(monster);
    }
    UpdateThings();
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
        case PTC_C2S_APPLYPICKUPOBJ: return hear(BGGSApplyPickUpObjReq());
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

void BattleServer::Tell(int32_t id, const Record& record, GuestId except, GuestId only) {
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere && guest != except && (only == 0 || guest == only))
            m_Guests.Say(guest, id, record);
}

void BattleServer::Leave(GuestId guest) {
    const auto player = m_Players.extract(guest);
    if (player && player.mapped().m_IsHere) Remove(player.mapped().m_Id);
}

void BattleServer::Remove(uint64_t id) {
    BGGSRemoveAoiObjResp gone;
    gone.nIndexID.push_back(id);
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
    player.m_Defence = kPlayerDefence;
    player.m_LastMove = m_Now;
    player.m_IsHere = true;
    for (const auto& [other, here] : m_Players) {
        if (!here.m_IsHere) continue;
        Show(other, player);
        if (other != guest) Show(guest, here);
    }
    for (const Monster& monster : m_Monsters)
        if (monster.IsAlive()) Show(guest, monster);
    for (const Thing& thing : m_Things) Show(guest, thing);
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
    for (const Buff& buff : player.m_Buffs) TellBuff(player, buff, to);
    if (player.m_Weapon != 0) TellWeapon(player, OBJECT_CHANGESTATE_PICKUP, to);
}

void BattleServer::Show(GuestId to, const Monster& monster) {
    BGGSCreateMonsterResp shown;
    shown.nIndexID = monster.m_Id;
    shown.nMonsterID = monster.m_Row;
    shown.nMonsterHP = monster.m_Life;
    shown.nMonsterHPMax = monster.m_MostLife;
    shown.nCurCamp = kMonsters;
    shown.nMonsterLevel = 1;
    shown.lHitShield = monster.m_Armor;
    shown.stFsmBaseData = PoseOf(monster.m_Id, monster.m_Place, monster.m_Face);
    m_Guests.Say(to, PTC_S2C_CREATEMONSTER_RET, shown);
    if (monster.m_BrokenAt > 0 && monster.m_Armor <= 0) TellBroken(monster, to);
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
    bool hasHit = false;
    for (const DamagePosPacket& packet : request.stDamagePosPackets) {
        const auto monster = std::ranges::find(m_Monsters, packet.nIndexID, &Monster::m_Id);
        if (monster == m_Monsters.end() || !monster->IsAlive()) continue;  // another was quicker
        if (Distance(monster->m_Place, player.m_Place) > (isShot ? 25.0f : 7.0f)) {
            Refuse(guest, "cannot reach that far");
            continue;
        }
        hasHit = true;
        const int damage = HurtByBlow(*monster, player, request.nSkillID, *stage);
        if (!monster->IsAlive() && ++m_Beaten % kFruitEvery == 0) PutThing(kFruit, monster->m_Place);
        WearArmor(*monster, static_cast<float>(damage) * stage->ARMOR_BASE);
        if (!monster->IsAlive()) continue;
        Throw(*monster, player, skill, request.nSkillStageID);
        GiveBuffs(*monster, player, *stage);
        if (player.m_Profession == kLan && skill == kFists && m_Random.Float(0, 1) < kEmberChance)
            AddBuff(*monster, player, kEmbers);
    }
    if (hasHit && player.m_Weapon != 0 && !stage->COST_WEAPON_TYPE.empty() && --player.m_Uses <= 0)
        DropWeapon(player);
}

}  // namespace game::server
