// Buffs, armour, and what lies in the court.

#include <algorithm>
#include <cmath>

#include "BattleServer.h"
#include "base/Text.h"
#include "common/OtherTool.h"
#include "config/tables/BuffTables.h"
#include "config/tables/SceneTables.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

// BUFF_Type
constexpr int kHeals = 201, kBurns = 301, kStuns = 501, kFreezes = 504, kDraws = 507, kNothingHits = 601;
// kCalm is how long worn armour must go unhit before it mends, and kMendEvery is the least time
// between two mendings of one monster.
constexpr double kCalm = 3, kMendEvery = 1;  // seconds, as offline
constexpr int kSword = 3;
// kForEver stands for a time that does not come: the end of a thing without a DestroyTime, and
// m_NextSword while no sword is due.
constexpr double kSwordTime = 15, kForEver = 1e9;  // seconds until there is a new one
constexpr double kRipens = 0.5;                    // seconds
constexpr float kArm = 2.5f;                       // metres, on a bad line

// A missing or unreadable argument counts as 0. The callers build on this: Draw gives up on a
// speed of 0, and Heal does nothing with a life of 0.
float ArgumentOf(const ConfigModel::BuffConfigInfo& row, size_t index) {
    const auto value = index < row.Argument.size() ? TextToNumber(row.Argument[index]) : std::nullopt;
    return static_cast<float>(value.value_or(0));
}

}  // namespace

// ---- Buffs ----

// The games show them and obey them. The server minds their time and what they do to a life.
void BattleServer::AddBuff(Fighter& fighter, const Fighter& giver, int row) {
    // A fighter has at most one buff of a row. A second one renews the first, which keeps its
    // index and its m_NextEffect, so renewing brings no extra effect. The row must be in the
    // table, since m_Row is used untested from here on; GiveBuffs and FindEater look it up
    // beforehand.
    auto buff = std::ranges::find(fighter.m_Buffs, row, [](const Buff& one) { return one.m_Row->Buff_ID; });
    if (buff == fighter.m_Buffs.end())
        buff = fighter.m_Buffs.insert(
            buff, {DataConfigBuffConfigInfoList::Singleton().GetInfoById(row), ++m_LastBuff});
    // The latest giver takes over, so later burns count as his.
    buff->m_Giver = giver.m_Id;
    buff->m_End = m_Now + static_cast<double>(buff->m_Row->Time);
    TellBuff(fighter, *buff);
}

// What a skill leaves on whom it hits.
void BattleServer::GiveBuffs(Monster& monster, const Fighter& giver,
                             const ConfigModel::SkillStageInfoInfo& stage) {
    // BUFF_ID may name several buffs, parted by "|". Those without a row in the table are passed
    // over.
    for (const int id : OtherTool::SplitToInt(stage.BUFF_ID, "|")) {
        const auto* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(id);
        if (!row) continue;
        AddBuff(monster, giver, id);
        if (row->BUFF_Type == kDraws) Draw(monster, giver, *row);
    }
}

// Along the ground, to the one who has caught it.
void BattleServer::Draw(Monster& monster, const Fighter& catcher, const ConfigModel::BuffConfigInfo& buff) {
    StopSlide(monster);
    const Vec3 way = Flat(catcher.m_Place - monster.m_Place);
    // The first argument is the gap to leave between the two, the second the speed. From 5 metres
    // away, with arguments 1 and 8, it goes 4 metres in half a second.
    const float distance = Length(way) - ArgumentOf(buff, 0), speed = ArgumentOf(buff, 1);
    // One that is near enough already stays where it is, and one in the air or on the ground
    // finishes that first. The test of the speed also keeps the division below from a zero.
    if (distance <= 0 || speed <= 0 || monster.m_Deed == Deed::Flies || monster.m_Deed == Deed::Lies) return;
    // The buff's time limits the way: at speed 8 and 0.25 seconds it gets 2 metres, however far
    // the catcher is.
    const float seconds = std::min(distance / speed, buff.Time);
    // The server puts it at the end of the way at once, while the games are told the direction and
    // the milliseconds to show it moving.
    monster.m_Place = BeforeHeaps(monster.m_Place + Normalized(way) * (seconds * speed), monster.m_Radius);
    monster.m_Deed = Deed::IsHit;
    // It stays in this deed for the buff's whole time, even if it arrives sooner, because Lead
    // does nothing new before m_Until.
    monster.m_Until = m_Now + static_cast<double>(buff.Time);
    auto drawn = StateOf<BGGSServerSyncStateTractionResp>(monster.m_Id, monster.m_Place, monster.m_Face);
    drawn.stMoveDir = ToSyncVector(Normalized(way) * speed);
    drawn.nTime = Truncate(seconds * 1000);
    drawn.bStart = true;
    Tell(PTC_S2C_SYNC_STATE_TRACTION, drawn);
}

void BattleServer::TellBuff(const Fighter& fighter, const Buff& buff, GuestId to) {
    BGGSBuffAddResp added;
    added.nNpcIndex = fighter.m_Id;
    added.nSrcNpcIndex = buff.m_Giver;
    BGGSNpcBuffInfo& info = added.stBuffInfo.emplace();
    info.nBuffId = buff.m_Row->Buff_ID;
    info.nBuffIndex = buff.m_Index;
    // Rounded up, so that a buff with 0.4 seconds left is told as 1 and not as 0.
    info.nBuffTime = static_cast<int>(std::ceil(buff.m_End - m_Now));
    info.nBuffLevel = info.nFloor = 1;
    Tell(PTC_S2C_SYNCBUFFADD, added, 0, to);
}

// Effects come first and removal second, so a fighter whom a burn kills here loses his buffs in
// the same call.
void BattleServer::UpdateBuffs(Fighter& fighter) {
    for (Buff& buff : fighter.m_Buffs) {
        const int type = buff.m_Row->BUFF_Type;
        // Asked anew for each buff, since an earlier burn in this loop may have ended the life.
        const bool isDue = m_Now >= buff.m_NextEffect && m_Now < buff.m_End && fighter.IsAlive();
        if (!isDue || (type != kHeals && type != kBurns)) continue;
        // Counted from now and not from when it was due, so a late call gives one effect and does
        // not make up for those missed.
        buff.m_NextEffect = m_Now + static_cast<double>(buff.m_Row->Affect_Gap);
        // A fixed part and a share of the whole life: arguments 10 and 0.25 with a most life of
        // 400 make 110.
        const int life = Truncate(ArgumentOf(*buff.m_Row, 0) +
                                  ArgumentOf(*buff.m_Row, 1) * static_cast<float>(fighter.m_MostLife));
        if (type == kHeals) Heal(fighter, life);
        else Hurt(fighter, {.m_Attacker = buff.m_Giver, .m_Damage = life, .m_Type = DAMEGE_VALUE_TYPE_BUFF});
    }
    // The test also tells the games, before the buff is gone and its index with it. Death ends
    // buffs whose time is not up yet.
    std::erase_if(fighter.m_Buffs, [&](const Buff& buff) {
        if (m_Now < buff.m_End && fighter.IsAlive()) return false;
        BGGSBuffRemoveResp removed;
        removed.nNpcIndex = fighter.m_Id;
        removed.nBuffID = buff.m_Row->Buff_ID;
        removed.nBuffIndex = buff.m_Index;
        Tell(PTC_S2C_SYNCBUFFREMOVE, removed);
        return true;
    });
}

void BattleServer::Heal(Fighter& fighter, int life) {
    BGGSMinSkillDamageValueResp healed;  // each game adds it to his life
    healed.nIndexID = fighter.m_Id;
    // Cut to what is lacking, and told like that: 30 for one who has 90 of 100 becomes 10. At full
    // life nothing is told.
    healed.nDamageValue = std::min(life, fighter.m_MostLife - fighter.m_Life);
    healed.eType = DAMEGE_VALUE_TYPE_HEAL;
    if (healed.nDamageValue <= 0) return;
    fighter.m_Life += healed.nDamageValue;
    Tell(PTC_S2C_MIN_SKILLDAMAGE_VALUERET, healed);
}

// Goes by the type, so different rows of one type count alike. A buff whose time is up still
// counts until UpdateBuffs takes it away.
bool BattleServer::Has(const Fighter& fighter, int buffType) {
    return std::ranges::any_of(fighter.m_Buffs,
                               [&](const Buff& buff) { return buff.m_Row->BUFF_Type == buffType; });
}
bool BattleServer::IsSafe(const Player& player) { return Has(player, kNothingHits); }
bool BattleServer::IsHeld(const Monster& monster) { return Has(monster, kStuns) || Has(monster, kFreezes); }

void BattleServer::Hold(Monster& monster) {
    // Lead comes here at each thought while the monster is held. The exchange lets the games hear
    // of it just once, when the deed changes.
    if (std::exchange(monster.m_Deed, Deed::IsHeld) != Deed::IsHeld) TellHold(monster);
}

void BattleServer::TellHold(const Monster& monster, GuestId to) {
    const auto tell = [&]<class T>(int32_t id, std::type_identity<T>) {
        Tell(id, StateOf<T>(monster.m_Id, monster.m_Place, monster.m_Face), 0, to);
    };
    // Frozen goes before dizzy when it has both.
    if (Has(monster, kFreezes))
        tell(PTC_S2C_SYNC_STATE_FROZEN, std::type_identity<BGGSServerSyncStateFrozenResp>());
    else tell(PTC_S2C_SYNC_STATE_DIZZY, std::type_identity<BGGSServerSyncStateDizzyResp>());
}

// ---- Armour ----

// The games see it worn by the same blows.
void BattleServer::WearArmor(Monster& monster, float damage) {
    // Noted before any return, so even a blow too weak to wear the armour puts off its mending.
    monster.m_LastHit = m_Now;
    if (monster.m_Armor <= 0) return;
    // Armour does not go below 0: a blow of 50 on armour of 30 leaves 0, and the other 20 are not
    // used here.
    monster.m_Armor = std::max(0, monster.m_Armor - Truncate(damage));
    if (monster.m_Armor > 0) return;
    // Reached just by the blow that takes the last of it, since monsters without armour have
    // returned above. MendArmor counts ARMOR_TIME from this moment.
    monster.m_BrokenAt = m_Now;
    TellBroken(monster);
}

void BattleServer::TellBroken(const Monster& monster, GuestId to) {
    BGGSNotifyClientNpcHitShieldBreakResp broken;
    broken.nNpcIndex = monster.m_Id;
    Tell(PTC_S2C_NOTIFY_HITSHIELD_BREAK, broken, 0, to);
}

// It mends while nothing hits, and some kinds get it back a while after it broke.
void BattleServer::MendArmor(Monster& monster) {
    // There are two ways back. Worn armour grows by a share of the most life at each mending;
    // broken armour stays at 0 until ARMOR_TIME has passed, and then is whole at once.
    const int most = MostArmorOf(monster.m_Row, monster.m_MostLife);
    if (most == 0 || !monster.IsAlive() || m_Now < monster.m_NextMend) return;
    monster.m_NextMend = m_Now + kMendEvery;
    const auto& row = *FindCharacter(monster.m_Row);
    BGGSNotifyClientNpcHitShieldRecoverResp mended;
    mended.nNpcIndex = monster.m_Id;
    if (monster.m_Armor > 0) {
        const int armor = std::min(
            most, monster.m_Armor + Truncate(row.ARMOR_MEND * static_cast<float>(monster.m_MostLife)));
        // The order matters: during the calm the exchange must not run, or the armour would grow.
        // If the old value equals the new one, nothing has changed and nothing is told.
        if (m_Now < monster.m_LastHit + kCalm || std::exchange(monster.m_Armor, armor) == armor) return;
        mended.lHitShield = armor;
        return Tell(PTC_S2C_NOTIFY_HITSHIELD_RECVOER, mended);
    }
    // Zero means that broken armour stays broken, and it must not reach the division below.
    if (row.ARMOR_TIME == 0) return;
    const double part = (m_Now - monster.m_BrokenAt) / static_cast<double>(row.ARMOR_TIME);
    // Just a number for the games to show: with 200 at most and an ARMOR_TIME of 10, they hear 100
    // after 5 seconds. The monster's own m_Armor is still 0 then, so blows meanwhile do not set
    // this back.
    mended.lHitShield = static_cast<int64_t>(most * std::min(part, 1.0));
    if (part < 1) return Tell(PTC_S2C_NOTIFY_HITSHIELD_RECVOER, mended);
    monster.m_Armor = most;
    BGGSNotifyClientNpcHitShieldResetResp whole;
    whole.nNpcIndex = monster.m_Id;
    whole.lHitShield = most;
    Tell(PTC_S2C_NOTIFY_HITSHIELD_RESET, whole);
}

// ---- What lies in the court ----

void BattleServer::PutThing(int row, Vec3 place) {
    // The row must be in the table, for it is used untested.
    const auto* kind = DataConfigSceneUnitInfoList::Singleton().GetInfoById(row);
    const double end = kind->DestroyTime > 0 ? m_Now + static_cast<double>(kind->DestroyTime) : kForEver;
    // Things and monsters take their numbers from the same m_LastId, so no two of them share one
    // and Remove needs nothing else.
    m_Things.push_back({++m_LastId, kind, Flat(place), end, m_Now + kRipens});
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere) Show(guest, m_Things.back());
}

void BattleServer::Show(GuestId to, const Thing& thing) {
    BGGSCreateObjectResp shown;
    shown.dwID = thing.m_Id;
    shown.nObjId = thing.m_Row->ID;
    shown.fPosX = thing.m_Place.x;
    shown.fPosZ = thing.m_Place.z;
    m_Guests.Say(to, PTC_S2C_CREATEOBJECT_RET, shown);
}

// Who has what comes by itself: somebody who is near, and lacks what it heals.
BattleServer::Player* BattleServer::FindEater(const Thing& thing) {
    const auto* buff = DataConfigBuffConfigInfoList::Singleton().GetInfoById(thing.m_Row->BuffID);
    // Without a row for its BuffID a thing is not eaten, and lies until its end or until it is
    // taken by hand.
    if (!buff) return nullptr;
    // The first in the order of m_Players who fits gets it, not the nearest.
    for (auto& [guest, player] : m_Players)
        if (player.m_IsHere && player.IsAlive() &&
            (buff->BUFF_Type != kHeals || player.m_Life < player.m_MostLife) &&
            Distance(player.m_Place, thing.m_Place) <= thing.m_Row->Param2)
            return &player;
    return nullptr;
}

void BattleServer::UpdateThings() {
    if (m_Now >= m_NextSword) {
        // No further sword comes by itself after this one. DropWeapon sets the time anew.
        m_NextSword = kForEver;
        PutThing(kSword, {0, 0, 1});
    }
    std::erase_if(m_Things, [&](const Thing& thing) {
        // An unripe thing has no eater but can still end. A ripe one at its very end still goes to
        // somebody who is near.
        Player* const eater = m_Now < thing.m_RipeAt ? nullptr : FindEater(thing);
        if (!eater && m_Now < thing.m_End) return false;
        Remove(thing.m_Id);
        if (eater) AddBuff(*eater, *eater, thing.m_Row->BuffID);
        return true;
    });
}

// Games ask for what they see taken. What is taken by hand goes to who asks, all else to whom it is near.
void BattleServer::On(GuestId guest, const BGGSApplyPickUpObjReq& request) {
    Player& player = m_Players[guest];
    const auto thing = std::ranges::find(m_Things, static_cast<uint64_t>(request.nIndexID), &Thing::m_Id);
    if (thing == m_Things.end()) return;  // another was quicker
    if (FindEater(*thing)) {              // he has seen it
        // Ripe at once, so the next UpdateThings gives it away. Nothing is handed out here, which
        // keeps the buff and the removal in one place.
        thing->m_RipeAt = m_Now;
        return;
    }
    const bool isNear = Distance(player.m_Place, thing->m_Place) <= kArm;
    if (thing->m_Row->WEAPON_ID == 0 || !isNear || !player.IsAlive())
        return Show(guest, *thing);  // his game has put it away already
    // Before the new weapon is set, because the drop tells the games the number still in m_Weapon.
    DropWeapon(player);
    player.m_Weapon = thing->m_Row->ID;
    player.m_Uses = thing->m_Row->Durability;
    // Whatever is needed from the thing is read before the erase, which ends the iterator.
    Remove(thing->m_Id);
    m_Things.erase(thing);
    TellWeapon(player, OBJECT_CHANGESTATE_PICKUP);
}

void BattleServer::TellWeapon(const Player& player, BEObjectChangeState change, GuestId to) {
    BGGSNotifyObjectStateChangeResp state;
    state.eState = change;
    state.nObjectId = player.m_Weapon;
    state.dwNpcId = player.m_Id;
    Tell(PTC_S2C_NOTIFYOBJECTSTATECHANGE, state, 0, to);
}

void BattleServer::DropWeapon(Player& player) {
    // Zero means empty hands, so callers need not ask first.
    if (player.m_Weapon == 0) return;
    // Must come before m_Weapon is cleared, since TellWeapon reads it.
    TellWeapon(player, OBJECT_CHANGESTATE_DROP);
    player.m_Weapon = 0;
    m_NextSword = m_Now + kSwordTime;
}

}  // namespace game::server
