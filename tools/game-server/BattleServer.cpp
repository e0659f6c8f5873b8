/*
 * Keeps the state of one shared fight and decides which of the players' messages change it. Update
 * takes the news from the network and gives each packet to Hear, which decodes it and calls the
 * matching On or Relay. These check it against the sender's Player, change that, and spread the
 * result with Tell to those whose m_IsHere is set. A guest has to log in and then report his map
 * loaded before his moves and blows count. Handlers run on every Update, while buffs, monsters and
 * things advance only at the steps that m_NextThought sets.
 */
#include "BattleServer.h"

#include <algorithm>

#include "base/records/Codec.h"
#include "base/records/FieldTable.h"
#include "common/Constant.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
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

// Relay also uses it as the cap for the speed that it writes into the length of the face's
// direction.
constexpr float kFastest = 14;      // metres a second; a dash is that fast
constexpr float kLongestDodge = 4;  // metres
// Also how long after a refused skill its hits are dropped without a report.
constexpr double kLongestCast = 6;  // from its beginning to the last hit, shots included
constexpr double kNextStage = 0.2;  // until his game has told of it, at the latest
// Seconds, after which nobody is there. Who fights is given up before his game gives up the server, so that
// he can come back as himself; who loads may be busy.
constexpr double kLongestSilence = 11, kLongestLoading = 20;
constexpr double kLongestPause = 0.5;  // between two updates; what is more is nobody's silence
// The character row of every player's pet; HelpFriends reads from it the one skill with which a
// pet may help.
constexpr int kKoi = 4101;
constexpr double kHelpEvery = 1;  // seconds
// What one deals in a second, as the rows of skills count it. Great blows take that of ten seconds at once.
constexpr double kStrength = 15, kLongestEffort = 10, kLeastHit = 0.1;
constexpr size_t kMostShots = 200;      // of one player that are remembered
constexpr int kLan = 1, kFists = 1001;  // which may set alight, as offline
constexpr int kEmbers = 3012;
constexpr float kEmberChance = 0.15f;

// Of the facing only x is carried over; the other members keep their defaults.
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

// The tables are singletons, so one call serves all servers of the process. The folder has to be
// set before the first LoadConfig.
void LoadTables(const std::string& folder) {
    IConfig::SetFolder(folder);
    DataConfigSystemConstantInfoList::Singleton().LoadConfig();
    DataConfigSkillInfoInfoList::Singleton().LoadConfig();
    DataConfigSkillStageInfoInfoList::Singleton().LoadConfig();
    DataConfigCharacterInfoInfoList::Singleton().LoadConfig();
    DataConfigBuffConfigInfoList::Singleton().LoadConfig();
    DataConfigSceneUnitInfoList::Singleton().LoadConfig();
    ReadStrengths();
}

void BattleServer::Update(double now) {
    // The exchange also sets m_Now, the clock that all handlers below read. After an update at
    // 10.0 and one at 13.0 the gap is 3 seconds, of which 2.5 are credited to everybody, so that a
    // server that stood still does not throw its players out.
    const double stoodStill = std::max(0.0, now - std::exchange(m_Now, now) - kLongestPause);
    for (auto& [guest, player] : m_Players) player.m_LastWord += stoodStill;
    for (const Guests::News& news : m_Guests.Update(now)) {
        if (news.m_What == Guests::What::Came) {
            // The index creates the Player. Players and pets draw from one counter that begins at
            // 1000, so their numbers never clash in a message.
            m_Players[news.m_Guest].m_Id = ++m_LastId;
            m_Players[news.m_Guest].m_LastWord = now;
            m_Players[news.m_Guest].m_Address = news.m_Address;
        }
        if (news.m_What == Guests::What::Left) Leave(news.m_Guest);
        if (const auto packet = ReadBody(news.m_Body)) Hear(news.m_Guest, *packet);
    }
    // Messages above are handled on each call, however often it comes; what follows runs at most
    // once in kThought.
    if (now < m_NextThought) return;
    m_NextThought = now + kThought;
    for (auto& [guest, player] : m_Players) {
        // Who is still loading gets 20 seconds, who is in the fight only 11.
        if (now - player.m_LastWord > (player.m_IsHere ? kLongestSilence : kLongestLoading)) {
            Refuse(guest, "has been silent for too long");
            // The entry stays in the map here, since erasing it would break the iterator of this
            // loop. Leave takes it out.
            m_Guests.Cut(guest);
            continue;
        }
        // Who is still loading has no profession or strength yet, so nothing below applies to him.
        if (!player.m_IsHere) continue;
        Free(player);
        Roll(player);
        UpdateBuffs(player);
        UpdatePower(guest, player);
        if (player.m_Call && now >= player.m_CallAt) Call(player);
    }
    EndCalls();
    AddMonsters();
    // The loop holds a reference into the vector, so nothing called from it may add or remove
    // monsters.
    for (Monster& monster : m_Monsters) {
        UpdateBuffs(monster);
        MendArmor(monster);
        Lead(monster);
    }
    UpdateThings();
}

void BattleServer::Hear(GuestId guest, const PacketContent& packet) {
    const std::string_view message = packet.m_Message;
    // The argument only names the type; the lambda decodes into a fresh T, and overload resolution
    // picks the On for it.
    const auto hear = [&]<class T>(const T&) {
        T request;
        if (DecodeRecord(message, request)) On(guest, request);
        else Refuse(guest, "sends a broken " + std::string(T::s_Type.m_Name));
    };
    // Comes before the check for a name, because the login is what gives one.
    if (packet.m_Id == PTC_C2S_LOGICLOGIN) return hear(BGGSLogicLoginReq());
    if (m_Players[guest].m_Name.empty()) return Refuse(guest, "has no name yet");
    // Any later packet counts as a sign of life, even an unknown one. Packets of a guest without a
    // name do not, so he is given up 20 seconds after he came.
    m_Players[guest].m_LastWord = m_Now;
    switch (packet.m_Id) {
        case PTC_C2G_CREATE_ROLE: return hear(BGCreateRoleReq());
        case PTC_C2S_SENDCURRENTTIME: return hear(BGGSSendCurrentTimeReq());
        case PTC_C2S_ENTERMAP: return hear(BGGSEnterMapReq());
        case PTC_C2S_LOADMAPSUCC: return hear(BGGSLoadMapSuccReq());
        // Nothing is left to do: the line that sets m_LastWord has already used them.
        case PTC_C2S_SYNCPLAYEREND:
        case PTC_C2S_PING_REPLY: return;
        case PTC_C2S_EXITACCOUNT: return m_Guests.SendOff(guest);
    }
    // From here on he has to be in the fight.
    if (!m_Players[guest].m_IsHere) return Refuse(guest, "moves before he is here");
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

void BattleServer::Refuse(GuestId guest, const std::string& why) {
    // Looks up with find, not with an index, which would create an empty Player for an unknown
    // guest. Refusing only reports; callers have to return by themselves.
    const auto player = m_Players.find(guest);
    const bool isKnown = player != m_Players.end() && !player->second.m_Name.empty();
    m_Guests.Report(guest, "battle: " + (isKnown ? player->second.m_Name : "guest " + std::to_string(guest)),
                    why);
}

const BattleServer::Fighter* BattleServer::Find(uint64_t id) const {
    // Players are found even while they load; pets are not, as they are no fighters of their own.
    // The pointer lasts only until the player leaves or m_Monsters changes.
    for (const auto& [guest, player] : m_Players)
        if (player.m_Id == id) return &player;
    const auto monster = std::ranges::find(m_Monsters, id, &Monster::m_Id);
    return monster == m_Monsters.end() ? nullptr : &*monster;
}

bool BattleServer::Knows(const std::string& name, in_addr_t address) const {
    return std::ranges::any_of(m_Players, [&](const auto& one) {
        return one.second.m_Name == name && one.second.m_Address == address;
    });
}

void BattleServer::Tell(int32_t id, const Record& record, GuestId except, GuestId only) {
    // Zero stands for nobody in except and for everybody in only, so no guest may have the number
    // 0. Who is still loading misses these messages and gets the present state from the Show calls
    // once his map is loaded.
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere && guest != except && (only == 0 || guest == only))
            m_Guests.Say(guest, id, record);
}

void BattleServer::Leave(GuestId guest) {
    // Taken out first, so that the messages below no longer go to him, while the node keeps the
    // Player alive for them. An unknown guest gives an empty node.
    const auto found = m_Players.extract(guest);
    // Others were never shown somebody who had not finished loading, so there is nothing to
    // remove.
    if (!found || !found.mapped().m_IsHere) return;
    Player& player = found.mapped();
    DropWeapon(player);
    Remove(player.m_Pet);
    Remove(player.m_Id);
}

// Only takes it off the players' screens; the server's own record is the caller's business.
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
    // A name is given once and then stays, so a second login on the same connection fails, even
    // with another name.
    const bool isWelcome = player.m_Name.empty() && !request.szAccount.empty() &&
                           request.szAccount.size() <= kLongestName && isFree;
    BGGSLogicLoginRetResp answer;
    answer.szAccount = request.szAccount;
    answer.eRet = isWelcome ? GS_LOGIN_RET_SUCCESS : GS_LOGIN_RET_FAILED;
    // The answer goes out in both cases, so that his game learns of a refusal too.
    m_Guests.Say(guest, PTC_S2C_LOGICLOIN_RET, answer);
    // Cut to the longest permitted length, so that a huge name does not fill the report.
    if (!isWelcome) return Refuse(guest, "cannot be '" + request.szAccount.substr(0, kLongestName) + "'");
    player.m_Name = request.szAccount;
    m_Guests.Say(guest, PTC_S2C_LOGINSYNCPLAYERSTART, BGGSLoginSyncPlayerStartResp());
    m_Guests.Say(guest, PTC_S2C_SYNCPLAYEREND, BGGSSyncPlayerEndResp());
}

void BattleServer::On(GuestId guest, const BGCreateRoleReq& request) {
    // Professions count from 1 and the outfits from 0: profession 2 is index 1, and 0 becomes -1
    // and is refused.
    const int index = request.nProfessionId - 1;
    if (index < 0 || index >= kFighters) return Refuse(guest, "wants to be somebody whom nobody knows");
    // Only remembers what he would wear as that one. Which one he plays is settled by
    // ChooseProfession when his map is loaded.
    m_Players[guest].m_Outfits[static_cast<size_t>(index)] = request.nClothId;
}

void BattleServer::On(GuestId guest, const BGGSSendCurrentTimeReq& request) {
    BGGSSendCurrentTimeResp answer;
    // His own time goes back unchanged beside the server's, which is in milliseconds: 12.5 seconds
    // become 12500.
    answer.fCurrentTime = request.fCurrentTime;
    answer.dwServerTime = static_cast<int64_t>(m_Now * 1000);
    m_Guests.Say(guest, PTC_S2C_RESPCURRENTTIME, answer);
}

void BattleServer::On(GuestId guest, const BGGSEnterMapReq&) {
    Player& player = m_Players[guest];
    BGGSEnterMapResp answer;
    answer.nMapID = kMap;
    answer.eRet = player.m_IsHere ? ENTERMAP_VALUE_TYPE_REPEAT : ENTERMAP_VALUE_TYPE_SUCCESS;
    // Only a newcomer gets a new place; who is already here is told where he stands. He does not
    // count as here until his map is loaded, so asking again before that draws another place.
    if (!player.m_IsHere) player.m_Place = BeforeHeaps({m_Random.Float(-6, 0), 0, m_Random.Float(-2, 2)});
    answer.fPosX = player.m_Place.x;
    answer.fPosZ = player.m_Place.z;
    m_Guests.Say(guest, PTC_S2C_ENTERMAP_RET, answer);
}

void BattleServer::On(GuestId guest, const BGGSLoadMapSuccReq&) {
    Player& player = m_Players[guest];
    // A second report would otherwise heal him, give him another pet and show everything twice.
    if (player.m_IsHere) return;
    // Has to come before m_IsHere is set, or he would be counted among those who already play.
    player.m_Profession = ChooseProfession();
    player.TakeStrength(StrengthOfPlayer(player.m_Profession));
    player.m_Mass = FindFighter(player.m_Profession)->CHARACTER_MASS;
    // Starts the allowance of MovesTo now. From its initial 0 he would be granted 14 metres for
    // each second on the server's clock.
    player.m_LastMove = m_Now;
    player.m_IsHere = true;
    player.m_Pet = ++m_LastId;
    // He is already marked as here, so the loop also shows him to himself; the others and he are
    // shown to each other.
    for (const auto& [other, here] : m_Players) {
        if (!here.m_IsHere) continue;
        Show(other, player);
        if (other != guest) Show(guest, here);
    }
    for (const Monster& monster : m_Monsters)
        if (monster.IsAlive()) Show(guest, monster);
    for (const Thing& thing : m_Things) Show(guest, thing);
}

// The one whom fewest play, so that they can be told apart.
int BattleServer::ChooseProfession() const {
    std::array<int, kFighters> counts{};
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere) ++counts[static_cast<size_t>(player.m_Profession) - 1];
    // Of equal counts the first wins: with nobody here it gives 1, and with one player of
    // profession 1 the counts are 1 and 0, which gives 2.
    return 1 + static_cast<int>(std::ranges::min_element(counts) - counts.begin());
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
    role.nClothId = player.m_Outfits[static_cast<size_t>(player.m_Profession) - 1];
    shown.stFsmBaseData = PoseOf(player.m_Id, player.m_Place, player.m_Face);
    // The creation goes first, because the messages after it refer to this number. Death, buffs
    // and the weapon are not part of it, so a latecomer gets each of them separately.
    m_Guests.Say(to, PTC_S2C_CREATEPLAYER_RET, shown);
    ShowPet(to, player);
    if (!player.IsAlive())
        m_Guests.Say(to, PTC_S2C_SYNC_STATE_DIE,
                     StateOf<BGGSServerSyncStateDieResp>(player.m_Id, player.m_Place, player.m_Face));
    for (const Buff& buff : player.m_Buffs) TellBuff(player, buff, to);
    if (player.m_Weapon != 0) TellWeapon(player, OBJECT_CHANGESTATE_PICKUP, to);
}

void BattleServer::ShowPet(GuestId to, const Player& master) {
    BGGSCreatePlayerPetResp shown;
    shown.nIndexID = master.m_Pet;
    shown.nPetID = kKoi;
    // The server keeps only a number for the pet: its life is taken from its master and its place
    // is 0.8 metres beside him.
    shown.nPetHP = shown.nPetHPMax = master.m_MostLife;
    shown.nCurCamp = kPlayers;
    shown.nHostIndex = master.m_Id;
    shown.stFsmBaseData = PoseOf(master.m_Pet, Inside(master.m_Place - Vec3{0.8f, 0, 0}), master.m_Face);
    m_Guests.Say(to, PTC_S2C_CREATEPLAYERPET_RET, shown);
}

void BattleServer::Show(GuestId to, const Monster& monster) {
    BGGSCreateMonsterResp shown;
    shown.nIndexID = monster.m_Id;
    shown.nMonsterID = monster.m_Row;
    shown.nMonsterHP = monster.m_Life;
    shown.nMonsterHPMax = monster.m_MostLife;
    // A monster that a player called stands in the players' camp, with that player as its host.
    shown.nCurCamp = monster.IsFoe() ? kMonsters : kPlayers;
    shown.nHostIndex = monster.m_Caller;
    shown.nMonsterLevel = 1;
    shown.lHitShield = monster.m_Armor;
    shown.stFsmBaseData = PoseOf(monster.m_Id, monster.m_Place, monster.m_Face);
    m_Guests.Say(to, PTC_S2C_CREATEMONSTER_RET, shown);
    // From here on a latecomer learns what is already under way: broken armour, buffs, a blow that
    // has begun, or a hold.
    if (monster.m_BrokenAt > 0 && monster.m_Armor <= 0) TellBroken(monster, to);
    for (const Buff& buff : monster.m_Buffs) TellBuff(monster, buff, to);
    if (monster.m_Deed == Deed::Strikes && monster.m_Strike > 0) TellStrike(monster, to);
    if (monster.m_Deed == Deed::IsHeld) TellHold(monster, to);
}

// ---- What players do ----

// A fighter cannot be faster than his legs, whatever his game says. Late news come in bursts, so some way is
// always granted.
bool BattleServer::MovesTo(GuestId guest, Player& player, Vec3 place) {
    // Half a second after his last accepted move he may be 3 + 14 * 0.5 = 10 metres away. Refused
    // moves do not touch m_LastMove, so the allowance goes on growing until he is believed again.
    const double most = 3 + kFastest * (m_Now - player.m_LastMove);
    // Both comparisons are negated so that a place that is not a number fails them too. The second
    // one grants less than a metre beyond what Inside permits.
    if (!(Distance(place, player.m_Place) <= most) || !(Distance(Inside(place), place) < 1)) {
        Refuse(guest, "cannot be there already");
        return false;
    }
    player.m_Place = place;
    player.m_LastMove = m_Now;
    player.m_RollEnd.reset();
    player.m_SlideEnd = 0;  // he has left it by himself
    return true;
}

// The answer has the members of the request, but the length of the face's direction is now the speed. A dodge
// tells in place of its velocity where it ends.
template <class T>
void BattleServer::Relay(GuestId guest, int32_t id, std::string_view message) {
    Player& player = m_Players[guest];
    T state;
    // The request is decoded straight into the answer's type. Place and facing are required; the
    // direction of the movement may be missing.
    if (!DecodeRecord(message, state) || !state.stDestPos || !state.stFaceDir)
        return Refuse(guest, "sends a broken " + std::string(T::s_Type.m_Name));
    // A pet's state is passed on without a check of its place, and it leaves its master's place
    // and facing as they were.
    const bool isPet = state.dwNpcId == player.m_Pet;
    if (!isPet && state.dwNpcId != player.m_Id) return Refuse(guest, "speaks for another");
    const Vec3 place = FromSyncVector(*state.stDestPos);
    // Late news of the dead or held is dropped silently, while MovesTo reports a place that it
    // does not believe.
    if (!isPet && (!player.IsFree() || !MovesTo(guest, player, place))) return;
    const Vec3 face = Normalized(FromSyncVector(*state.stFaceDir));
    if (face != Vec3{} && !isPet) player.m_Face = face;
    if constexpr (std::is_same_v<T, BGGSServerSyncStateDodgeResp>) {
        // Here stMoveDir holds a point, not a direction, so his place is subtracted. From x = 1 to
        // x = 8 the way is 7 metres, is cut to 4 and ends at x = 5, unless Inside moves it.
        const Vec3 way = state.stMoveDir ? FromSyncVector(*state.stMoveDir) - place : Vec3{};
        const Vec3 end = Inside(place + Normalized(way) * std::min(Length(way), kLongestDodge));
        state.stMoveDir = ToSyncVector(end);
        // Must follow MovesTo, which clears m_RollEnd.
        player.m_RollEnd = end;
        player.m_SafeUntil =
            m_Now + static_cast<double>(FindFighter(player.m_Profession)->EVADE_INVINCIBLE_TIME);
    } else if constexpr (requires { state.stMoveDir; }) {
        const Vec3 velocity = state.stMoveDir ? FromSyncVector(*state.stMoveDir) : Vec3{};
        state.stMoveDir = ToSyncVector(velocity);
        // At 5 metres a second the face's direction gets the length 5, at 20 it gets 14. The state
        // of a skill keeps the facing as it was sent.
        if constexpr (!std::is_same_v<T, BGGSServerSyncStateSkillResp>)
            state.stFaceDir = ToSyncVector(face * std::min(Length(Flat(velocity)), kFastest));
    }
    Tell(id, state, guest);
}

// False: it is not for others.
bool BattleServer::Believes(GuestId guest, const std::optional<BGGameBase::BGGSFSMBaseData>& told) {
    Player& player = m_Players[guest];
    // For a pet nothing is checked and nobody is moved.
    if (told && told->nIndexID == player.m_Pet) return true;
    if (!told || told->nIndexID != player.m_Id) {
        Refuse(guest, "speaks for another");
        return false;
    }
    // More than a question: a believed place becomes his place at once.
    return player.IsFree() && MovesTo(guest, player, {told->fPosX, told->fPosY, told->fPosZ});
}

void BattleServer::On(GuestId guest, const BGGSFSMStateReq& request) {
    if (!Believes(guest, request.stFsmBaseData)) return;
    BGGSFSMStateResp state;
    state.stFsmBaseData = request.stFsmBaseData;
    Tell(PTC_S2C_FSMSTATE_RET, state, guest);
}

void BattleServer::On(GuestId guest, const BGGSFSMValueReq& request) {
    if (!Believes(guest, request.stFsmBaseData)) return;
    BGGSFSMValueResp state;
    // Believes gives true only when there is a value, so it can be dereferenced.
    state.stFsmBaseData.push_back(*request.stFsmBaseData);
    Tell(PTC_S2C_FSMVALUE_RET, state, guest);
}

// The price falls with the first stage. Who is held by a blow can only begin what goes on under blows.
BEUseSkillSelfResult BattleServer::Begin(GuestId guest, Player& player,
                                         const BGGSFSMState_UseSkillReq& request) {
    // The generated number goes before the plain one, and a stage below 1 counts as the first. The
    // hits are looked up by the same kind of number in m_Casts.
    const int skill = request.nGenId > 0 ? request.nGenId : request.nSkillID;
    const auto* row = FindSkill(skill);
    const auto* stage = FindStage(skill, std::max(1, request.nSkillStageID));
    if (request.dwNpcId != player.m_Id || !row || !stage) {
        Refuse(guest, "has no skill " + std::to_string(skill));
        return USE_SKILL_SELF_RET_NOTBREAK;
    }
    if (!player.IsAlive() || (player.m_IsHeld && !GoesOnUnderBlows(*row))) return USE_SKILL_SELF_RET_NOTBREAK;
    // Later stages belong to a skill that is already paid for. The energy is compared first, so a
    // refusal costs nothing.
    if (request.nSkillStageID <= 1) {
        if (player.m_Power.m_Energy < row->Power) return USE_SKILL_SELF_RET_LIMITPOWER;
        if (row->Power > 0) AddEnergy(player, -row->Power);
    }
    player.m_IsHeld = false;
    // Every stage renews this time, from which the hits of the skill are accepted for
    // kLongestCast.
    player.m_Casts[skill] = m_Now;
    player.m_Skill = skill;
    const std::vector<float> hits = OtherTool::SplitToFloat(stage->Damage_Time, "|");
    // A last hit may come after the animation: hits at "0.3|0.9" with an animation of 0.7 give
    // 0.9, and with kNextStage the stage ends 1.1 seconds from now.
    const float length = std::max(stage->ANIMATION_OVER, hits.empty() ? 0 : hits.back());
    player.m_SkillEnd = m_Now + static_cast<double>(length) + kNextStage;
    // The result is ignored: if the place is not believed, he begins the skill where the server
    // has him.
    if (request.stDestPos) MovesTo(guest, player, FromSyncVector(*request.stDestPos));
    if (row->Skill_Type == Constant::SkillType::MainWeapon) DropWeapon(player);  // his hand is full
    if (stage->Summoned_ID > 0) {
        // Update makes the call once m_CallAt has come. There is room for one, so a newer call
        // replaces one that still waits.
        player.m_Call = stage;
        player.m_CallAt = m_Now + static_cast<double>(StringUtil::ToFloat(stage->Damage_Time));
    }
    return USE_SKILL_SELF_RET_SUCCESS;
}

void BattleServer::On(GuestId guest, const BGGSFSMState_UseSkillReq& request) {
    Player& player = m_Players[guest];
    const bool isPet = request.dwNpcId == player.m_Pet;
    BGGSFSMState_SelfUseSkillResp verdict;
    // A pet's skill skips Begin, so it costs its master no energy and is not entered in m_Casts.
    verdict.eResult = isPet ? USE_SKILL_SELF_RET_SUCCESS : Begin(guest, player, request);
    verdict.nSkillID = request.nSkillID;
    verdict.nGenId = request.nGenId;
    verdict.nSkillStageID = request.nSkillStageID;
    verdict.nNpcIndexId = request.dwNpcId;
    m_Guests.Say(guest, PTC_S2C_FSMSTATE_SELFUSESKILLRET, verdict);
    if (verdict.eResult != USE_SKILL_SELF_RET_SUCCESS) {
        // Hits that his game sent before it heard the verdict are forgiven by this time.
        player.m_RefusedAt = m_Now;
        return;
    }

    BGGSFSMState_UseSkillResp shown;
    shown.dwNpcId = request.dwNpcId;
    // For a player the server's own place is told, so others see him where blows are measured
    // from.
    shown.stDestPos = isPet && request.stDestPos ? *request.stDestPos : ToSyncVector(player.m_Place);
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
    if (request.nSkillDamageIndex == player.m_Pet) return HelpFriends(player, request);
    if (!player.IsAlive()) return;
    const int skill = request.nSubSkillID > 0 ? request.nSubSkillID : request.nSkillID;
    const auto* stage = FindStage(skill, request.nSkillStageID);
    const auto cast = player.m_Casts.find(skill);
    // Begun at 20, a skill may hit until 26; after that it has to be begun again.
    if (!stage || cast == player.m_Casts.end() || m_Now - cast->second > kLongestCast) {
        if (m_Now - player.m_RefusedAt < kLongestCast) return;  // he has not heard of it yet
        return Refuse(guest, "hits with a skill that he has not begun");
    }
    const BGGSSkillDamageParam param = request.stParam.value_or(BGGSSkillDamageParam());
    // Runs for every accepted request, also for news of a shot that hits nobody; the second call
    // below is made only after a hit.
    PayShot(player, *stage, param.nAmmuCost, false);
    if (param.eState != SKILLBULLET_STATE_DAMAGE) return TellShot(guest, player, request);

    Blow blow{player.m_Id, request.nSkillID, request.nSubSkillID, request.nSkillStageID};
    if (param.dwBulletIndex != 0 && param.fSkillRate > 0 && stage->PCTBASE > 0)  // what bounces grows weaker
        blow.m_Rate = std::min(1.0f, param.fSkillRate * param.fDamageRate / stage->PCTBASE);
    if (const auto shot = player.m_Shots.find(param.dwBulletIndex); shot != player.m_Shots.end()) {
        blow.m_Shooter = guest;
        std::tie(blow.m_OwnShot, blow.m_Shot) = *shot;
    }
    bool hasHit = false;
    for (const DamagePosPacket& packet : request.stDamagePosPackets) {
        const auto monster = std::ranges::find(m_Monsters, packet.nIndexID, &Monster::m_Id);
        if (monster == m_Monsters.end() || !monster->IsAlive()) continue;  // another was quicker
        // Measured between the places that the server knows: 25 metres for a shot, 7 for a blow by
        // hand.
        if (!monster->IsFoe() ||
            Distance(monster->m_Place, player.m_Place) > (param.dwBulletIndex != 0 ? 25.0f : 7.0f)) {
            Refuse(guest, "cannot reach that far");
            continue;
        }
        // Each target costs effort of its own. Once there is too little left, the remaining
        // targets are not struck either.
        if (!CanDeal(player, stage->PCTBASE * blow.m_Rate)) {
            Refuse(guest, "strikes more than he can");
            break;
        }
        hasHit = true;
        // The iterator is used again below, so Hit must not add or remove monsters, even when this
        // one dies.
        GainFromBlow(player, *monster, Hit(*monster, player, blow, *stage));
        blow.m_Shooter = 0;  // games count a shot's hit once, however many it meets
        blow.m_OwnShot = blow.m_Shot = 0;
        if (monster->IsAlive() && player.m_Profession == kLan && skill == kFists &&
            m_Random.Float(0, 1) < kEmberChance)
            AddBuff(*monster, player, kEmbers);
    }
    if (hasHit) PayShot(player, *stage, 0, true);
    // One use goes for a request that hits, however many monsters it meets, and only for stages
    // that name a weapon type as their cost.
    if (hasHit && player.m_Weapon != 0 && !stage->COST_WEAPON_TYPE.empty() && --player.m_Uses <= 0)
        DropWeapon(player);
}

bool BattleServer::CanDeal(Player& player, float share) const {
    // A share of 1 takes 1/15 of a second, so a rested player can deal 150 at once. Even a blow of
    // no share costs as much as 0.1.
    const double effort = std::max(kLeastHit, static_cast<double>(share)) / kStrength;
    // Counted from now if he is rested, so a long wait saves up nothing beyond the ten seconds. If
    // he is tired for 4 more seconds, a share of 120 would add 8 and is refused, and a refusal
    // adds no tiredness.
    const double end = std::max(player.m_TiredUntil, m_Now) + effort;
    if (end > m_Now + kLongestEffort) return false;
    player.m_TiredUntil = end;
    return true;
}

// All see a shot fly, and whom it goes for next.
void BattleServer::TellShot(GuestId guest, Player& player, const BGGSSkillDamageReq& request) {
    const uint64_t own = request.stParam->dwBulletIndex;
    if (request.stParam->eState == SKILLBULLET_STATE_CREATE) {
        // The map is ordered by his own numbers, so the lowest of them gives way.
        if (player.m_Shots.size() >= kMostShots) player.m_Shots.erase(player.m_Shots.begin());
        // Two games may use the same number for their shots, so everybody else gets one from a
        // counter that all players share.
        player.m_Shots[own] = ++m_LastBullet;
    }
    const auto found = player.m_Shots.find(own);
    // News of a shot that was never announced, or has been forgotten, goes to nobody.
    if (found == player.m_Shots.end()) return;
    BGGSSkillDamageValueResp shot;
    shot.nSrcNpcIndx = player.m_Id;
    shot.nSkillID = request.nSkillID;
    shot.nSubSkillID = request.nSubSkillID;
    shot.nSkillStageID = request.nSkillStageID;
    shot.stParam = request.stParam;
    shot.stParam->dwBulletIndex = found->second;
    // Only the targets' numbers are filled in here; damage is worked out when the hit itself is
    // reported.
    for (const DamagePosPacket& target : request.stDamagePosPackets)
        shot.stDamageValuePackets.emplace_back().nIndexID = target.nIndexID;
    Tell(PTC_S2C_SKILLDAMAGE_VALUERET, shot, guest);  // his own flies already
}

// Pets strike nobody.
void BattleServer::HelpFriends(Player& master, const BGGSSkillDamageReq& request) {
    const auto* stage = FindStage(request.nSkillID, request.nSkillStageID);
    // Too early a request or any skill but the pet's own is dropped without a report.
    if (m_Now < master.m_NextHelp || !stage ||
        request.nSkillID != StringUtil::ToInt(FindCharacter(kKoi)->SKILL))
        return;
    // The wait begins even if nobody named turns out to be a living player.
    master.m_NextHelp = m_Now + kHelpEvery;
    for (auto& [guest, player] : m_Players) {  // once each, however often he is named
        const auto& named = request.stDamagePosPackets;
        if (!player.IsAlive() ||
            std::ranges::find(named, player.m_Id, &DamagePosPacket::nIndexID) == named.end())
            continue;
        // A stage may list several buffs, separated by bars, and each friend gets all of them with
        // the master as the giver.
        for (const int buff : OtherTool::SplitToInt(stage->BUFF_ID, "|")) AddBuff(player, master, buff);
    }
}

}  // namespace game::server
