// Energy and ammunition: what players gain, and what their skills cost, as offline.

#include <algorithm>

#include "BattleServer.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;

constexpr double kMostEnergy = 100, kMostAmmunition = 60, kAmmunitionBack = 5;
constexpr double kEnergyOfHits = 2;  // for a whole life
constexpr int kEnergyAttribute = 8, kAmmunitionAttribute = 10;

// The last argument picks the column. A row that is missing counts as 0.
double Constant(const char* field, LastingText ConfigModel::SystemConstantInfo::*value) {
    const auto* row = DataConfigSystemConstantInfoList::Singleton().GetInfoById(field);
    return row ? static_cast<double>(StringUtil::ToFloat(row->*value)) : 0;
}
constexpr auto kFirst = &ConfigModel::SystemConstantInfo::VALUE1;
constexpr auto kSecond = &ConfigModel::SystemConstantInfo::VALUE2;

// Costs come as negative amounts. A stock does not go below 0: paying 5 out of 3 leaves 0.
void Add(double& stock, double most, double amount) { stock = Clamp(stock + amount, 0, most); }

}  // namespace

void BattleServer::AddEnergy(Player& player, double energy) {
    Add(player.m_Power.m_Energy, kMostEnergy, energy);
    // Just marks the change; UpdatePower tells it later, so several changes go out in one message.
    player.m_Power.m_IsNews = true;
}

void BattleServer::AddAmmunition(Player& player, double ammunition) {
    Add(player.m_Power.m_Ammunition, kMostAmmunition, ammunition);
    player.m_Power.m_IsNews = true;
}

void BattleServer::GainFromBlow(Player& player, const Monster& monster, int damage) {
    // The share of the monster's whole life, at most 1: a blow that takes a quarter gives 0.5. The
    // cast comes before the division, which would otherwise drop the fraction.
    AddEnergy(player, std::min(1.0, static_cast<double>(damage) / monster.m_MostLife) * kEnergyOfHits);
}

void BattleServer::GainFromLoss(Player& player, int damage) {
    // Here the share is not cut to 1, but Add keeps the sum within kMostEnergy.
    const double share = static_cast<double>(damage) / player.m_MostLife;
    AddEnergy(player, share * Constant("Fight_SkillPower_Value_Get_Life", kFirst));
}

// "1|20": told with each use, since a longer press costs more. "2|5": whenever it hits.
void BattleServer::PayShot(Player& player, const ConfigModel::SkillStageInfoInfo& stage, int told,
                           bool hasHit) {
    const auto cost = StringUtil::Split(stage.COST_POWER, "|");
    // A stage without both parts costs nothing.
    if (cost.size() < 2) return;
    // The amount told is what he pays, not the one in the table. It must be above 0, or a negative
    // one would add ammunition.
    if (cost[0] == "1" && told > 0) AddAmmunition(player, -told);
    if (cost[0] == "2" && hasHit) AddAmmunition(player, -StringUtil::ToFloat(cost[1]));
}

void BattleServer::UpdatePower(GuestId guest, Player& player) {
    Power& power = player.m_Power;
    if (m_Now >= power.m_NextEnergy) {
        power.m_NextEnergy = m_Now + Constant("Fight_SkillPower_Value_Get_Time", kFirst);
        // A full stock is left alone, since AddEnergy would call it news even when nothing
        // changes.
        if (power.m_Energy < kMostEnergy)
            AddEnergy(player, Constant("Fight_SkillPower_Value_Get_Time", kSecond));
    }
    if (m_Now >= power.m_NextAmmunition) {
        power.m_NextAmmunition = m_Now + Constant("WEAPON_POWER", kFirst);
        // The last refill is cut: 58 and 5 make 60.
        if (power.m_Ammunition < kMostAmmunition) AddAmmunition(player, kAmmunitionBack);
    }
    // Reading the mark clears it, so nothing is sent until the next change. Both stocks are then
    // told, whichever has changed.
    if (!std::exchange(power.m_IsNews, false)) return;
    BGGSBroadCastNpcAttribResp told;
    told.nNpcIndex = player.m_Id;
    auto& values = told.stInfo.emplace().listInfo;
    for (const auto& [attribute, value] :
         {std::pair{kEnergyAttribute, power.m_Energy}, {kAmmunitionAttribute, power.m_Ammunition}}) {
        values.emplace_back().nId = attribute;
        values.back().lfValue = value;
    }
    Tell(PTC_S2C_BROADCASTNPCATTRIB, told, 0, guest);
}

}  // namespace game::server
