// What blows do to players and monsters.

#include <algorithm>

#include "BattleServer.h"
#include "combat/DamageFormula.h"
#include "common/GlobalConst.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

constexpr double kBlowTime = 0.4;  // in which one is not easily stopped
constexpr double kBreath = 1;      // from one flinch of a player to the next
constexpr double kThrownOn = 2;    // seconds in the air; then it comes down, whatever hits it
constexpr float kRollSpeed = 10;   // metres a second
constexpr double kCritical = 1.5;
constexpr int kSafeBuff = 6012;  // for who comes back

// Who has no mass is not moved, as offline.
float SpeedOf(float power, const BattleServer::Fighter& victim) {
    return victim.m_Mass > 0 ? power / victim.m_Mass : 0;
}

}  // namespace

// A shot counts its hits by values below 0, each game under its own number. Where his body is not there yet,
// the number goes for nothing; so all hear what is left of his life, too.
void BattleServer::Hurt(Fighter& victim, const Blow& blow) {
    victim.m_Life = std::max(0, victim.m_Life - blow.m_Damage);
    BGGSSkillDamageValueResp hit;
    hit.nSrcNpcIndx = blow.m_Attacker;
    hit.nSkillID = blow.m_Skill;
    hit.nSubSkillID = blow.m_FollowUp;
    hit.nSkillStageID = blow.m_Stage;
    DamageValuePacket& packet = hit.stDamageValuePackets.emplace_back();
    packet.nIndexID = victim.m_Id;
    packet.eType = blow.m_Type;
    packet.nDamageValue = blow.m_Shot != 0 ? -blow.m_Damage : blow.m_Damage;
    packet.nMinusDamage = -blow.m_Damage;
    if (blow.m_Shot != 0) {
        hit.stParam.emplace().dwBulletIndex = blow.m_OwnShot;
        Tell(PTC_S2C_SKILLDAMAGE_VALUERET, hit, 0, blow.m_Shooter);
        hit.stParam->dwBulletIndex = blow.m_Shot;
    }
    Tell(PTC_S2C_SKILLDAMAGE_VALUERET, hit, blow.m_Shooter);
    TellLife(victim);
    if (victim.IsAlive()) return;
    StopSlide(victim);
    Tell(PTC_S2C_SYNC_STATE_DIE,
         StateOf<BGGSServerSyncStateDieResp>(victim.m_Id, victim.m_Place, victim.m_Face));
}

int BattleServer::HurtByBlow(Fighter& victim, const Fighter& attacker, Blow blow,
                             const ConfigModel::SkillStageInfoInfo& stage) {
    const auto propertyOf = [](const Fighter& fighter) {
        const Shared<CharacterProperty> property = new CharacterProperty;
        for (const AttrType_t attack : {AttrType_t::Atk, AttrType_t::WeaponAttack})
            property->SetBatAttr(attack, fighter.m_Attack);
        for (const AttrType_t defence : {AttrType_t::Defence, AttrType_t::WeaponDefense})
            property->SetBatAttr(defence, fighter.m_Defence);
        property->SetBatAttr(AttrType_t::CritDam, kCritical);
        return property;
    };
    const Shared<CharacterProperty> one = propertyOf(attacker), other = propertyOf(victim);
    const SkillModifiers none;
    const DamageResult drawn =
        DamageFormula({*one}, {*other}, {stage, none}, DamageFormula::Rules::Read(nullptr)).Draw(m_Random);
    if (drawn.resultType == DamageResultType::DT_CRIT_DAMAGE) blow.m_Type = DAMEGE_VALUE_TYPE_CRIT;
    blow.m_Damage = std::max(1, Truncate(static_cast<float>(drawn.damage) * blow.m_Rate));
    Hurt(victim, blow);
    return blow.m_Damage;
}

int BattleServer::Hit(Monster& monster, const Fighter& attacker, const Blow& blow,
                      const ConfigModel::SkillStageInfoInfo& stage) {
    const int damage = HurtByBlow(monster, attacker, blow, stage);
    WearArmor(monster, static_cast<float>(damage) * stage.ARMOR_BASE);
    if (monster.IsAlive()) {
        Throw(monster, attacker, stage.SKILL_GROUP, stage.SKILL_STAGE_ID);
        GiveBuffs(monster, attacker, stage);
    } else {
        Fall(monster, blow.m_Attacker);
    }
    return damage;
}

// A light blow makes it flinch, a heavy one makes it fly.
void BattleServer::Throw(Monster& monster, const Fighter& attacker, int skill, int stage) {
    const auto* row = FindStage(skill, stage);
    const bool isInAir = monster.m_Deed == Deed::Flies;
    if (!row || row->HIT_AIRBORNE == 0 || monster.m_Armor > 0 || monster.m_Deed == Deed::Lies) return;
    if (isInAir && m_Now >= monster.m_Until) return;
    const auto& kind = *FindCharacter(monster.m_Row);
    if (kind.CHARACTER_HIT_LEVEL >= row->HIT_LEVEL) return;
    const Vec3 away = SideOf(monster.m_Place.x - attacker.m_Place.x);
    monster.m_Face = away * -1;
    monster.m_Skill = skill;
    monster.m_Stage = stage;
    if ((row->HIT_AIRBORNE >= 2 || isInAir) && kind.IMMUNITY_AIRBORNE == 0) {
        StopSlide(monster);
        if (!isInAir) monster.m_Until = m_Now + kThrownOn;
        monster.m_Deed = Deed::Flies;
        // It slows down once a thought, so it begins half a step faster to fly as high as offline.
        const float more = static_cast<float>(GlobalConst::Gravity_Fly) * static_cast<float>(kThought) / 2;
        monster.m_Velocity = away * SpeedOf(row->HIT_AIR_POWER, monster) +
                             Vec3{0, SpeedOf(row->HIT_AIRBORNE_POWER, monster) + more, 0};
        return TellFlight(monster, true);
    }
    monster.m_Deed = Deed::IsHit;
    monster.m_Until = m_Now + static_cast<double>(row->HIT_STATE_TIME);
    Flinch(monster, away, *row);
}

// Who strikes goes on under lighter blows, and nobody is held for ever.
bool BattleServer::Resists(const Player& player, const ConfigModel::SkillStageInfoInfo& blow) const {
    if (m_Now < player.m_FreeAt + kBreath) return true;
    if (const auto* skill = m_Now < player.m_SkillEnd ? FindSkill(player.m_Skill) : nullptr;
        skill && GoesOnUnderBlows(*skill))
        return true;
    for (const auto& [skill, begin] : player.m_Casts)
        if (m_Now - begin < kBlowTime && FindStage(skill, 1)->SKILL_HIT_LEVEL >= blow.HIT_LEVEL) return true;
    return false;
}

void BattleServer::Flinch(Fighter& victim, Vec3 away, const ConfigModel::SkillStageInfoInfo& stage) {
    constexpr float kStep = 0.1f;
    StopSlide(victim);
    Vec3 end = victim.m_Place;
    const float way = SpeedOf(stage.HIT_DISTANCE_POWER, victim) * stage.HIT_STATE_TIME / 2;
    for (float left = way; left > 0; left -= kStep) {
        const Vec3 next = end + away * std::min(left, kStep);
        if (IsBlocked(next)) break;
        end = Inside(next, victim.m_Radius);
    }
    auto hit = StateOf<BGGSServerSyncStateBeHitResp>(victim.m_Id, end, away * -1);
    hit.nSkillId = stage.SKILL_GROUP;
    hit.nSkillStage = stage.SKILL_STAGE_ID;
    hit.nHitTime = Truncate(stage.HIT_STATE_TIME * 1000);
    hit.bStart = true;
    Tell(PTC_S2C_SYNC_STATE_BEHIT, hit);
    victim.m_Slide = end - victim.m_Place;
    victim.m_SlideTime = static_cast<double>(stage.HIT_STATE_TIME);
    victim.m_SlideEnd = m_Now + victim.m_SlideTime;
    victim.m_Place = end;
}

// What moves him next begins where all see him, or his body would be thrown to the slide's end at once.
void BattleServer::StopSlide(Fighter& victim) const {
    const double left = (victim.m_SlideEnd - m_Now) / victim.m_SlideTime;
    if (left > 0) victim.m_Place = victim.m_Place - victim.m_Slide * static_cast<float>(left * left);
    victim.m_SlideEnd = 0;
}

void BattleServer::TellFlight(const Monster& monster, bool isStart) {
    auto flight = StateOf<BGGSServerSyncStateKnockFlyResp>(monster.m_Id, monster.m_Place, monster.m_Face);
    flight.stMoveDir = ToSyncVector(monster.m_Velocity);
    flight.nSkillId = monster.m_Skill;
    flight.nSkillStage = monster.m_Stage;
    flight.bStart = isStart;
    Tell(PTC_S2C_SYNC_STATE_KNOCKFLY, flight);
}

// Ends what blows have done to him. Who tells nothing has landed meanwhile, also if one met him in a jump.
void BattleServer::Free(Player& player) {
    constexpr double kLanding = 0.3;  // seconds
    if (m_Now > player.m_LastMove + kLanding) player.m_Place = Flat(player.m_Place);
    if (!player.IsAlive() && m_Now >= player.m_BackAt) return Revive(player);
    if (!player.IsAlive() || !player.m_IsHeld || m_Now < player.m_FreeAt) return;
    player.m_IsHeld = false;
    Tell(PTC_S2C_SYNC_STATE_IDLE,
         StateOf<BGGSServerSyncStateIdleResp>(player.m_Id, player.m_Place, player.m_Face));
}

// As fast as his game shows it.
void BattleServer::Roll(Player& player) {
    if (!player.m_RollEnd) return;
    player.m_Place = MoveToward(player.m_Place, *player.m_RollEnd, kRollSpeed * static_cast<float>(kThought));
    if (player.m_Place == *player.m_RollEnd) player.m_RollEnd.reset();
}

void BattleServer::Revive(Player& player) {
    player.m_IsHeld = false;
    player.m_Place = {m_Random.Float(-2, 2), 0, m_Random.Float(-2, 1)};  // two may come back at once
    player.m_LastMove = m_Now;
    player.m_Life = player.m_MostLife;
    for (const int skill : OtherTool::SplitToInt(FindFighter(player.m_Profession)->REVIVE_SKILL, "|"))
        player.m_Casts[skill] = m_Now;  // which his game strikes as he gets up
    TellLife(player);
    Tell(PTC_S2C_SYNC_STATE_BORN,
         StateOf<BGGSServerSyncStateBornResp>(player.m_Id, player.m_Place, player.m_Face));
    AddBuff(player, player, kSafeBuff);
}

void BattleServer::TellLife(const Fighter& fighter) {
    BGGSBroadCastNpcAttribResp life;
    life.nNpcIndex = fighter.m_Id;
    AttribData& value = life.stInfo.emplace().listInfo.emplace_back();
    value.nId = kLifeAttribute;
    value.lfValue = fighter.m_Life;
    Tell(PTC_S2C_BROADCASTNPCATTRIB, life);
}

}  // namespace game::server
