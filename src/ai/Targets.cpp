#include "ai/Targets.h"

#include <algorithm>

#include "action/State.h"
#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "combat/RowNumbers.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/AITables.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {
namespace {

using Characters = CharacterManager::Characters;
using Row = ConfigModel::AISwitchTargetInfo;

// ---- who could be meant ----

enum Who { kMe = 1, kFriends, kFriendsAndMe, kTarget, kOtherEnemies, kEnemies };  // TARGET_TYPE
enum Aim { kAtFriends = 1, kAtFriendsAndMe };                                     // TARGETS_TYPE

Characters FindCandidates(int32_t who, Character& owner, AIUtility::TargetTypes types) {
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (who == kMe) return {&owner};
    if (who == kTarget) return target ? Characters{target} : Characters();
    if (who < kMe || who > kEnemies) return {};
    CharacterManager::Alert alert;
    alert.m_Types = types;
    alert.m_Relation = who >= kOtherEnemies ? RelationType::Hostile : RelationType::Friendly;
    Characters found = GameEntry::Character->GetRivalCampCharacterInAlert(owner, alert);
    const auto isOne = [](Ptr<Character> whom) {
        return [whom](const Ref<Character>& one) { return one.Get() == static_cast<Character*>(whom); };
    };
    if (who <= kFriendsAndMe) std::erase_if(found, isOne(&owner));
    if (who == kFriendsAndMe) found.push_back(&owner);
    if (who == kOtherEnemies) std::erase_if(found, isOne(target));
    if (who == kEnemies && target && std::ranges::none_of(found, isOne(target))) found.push_back(target);
    return found;
}

// ---- filters: CONDITION, each with its ARG ----

bool Passes(int32_t filter, std::string_view argument, const Character& owner, const Character& one) {
    enum Filter { kLife = 1, kDistance, kHits };
    if (argument.empty()) return true;
    const auto isWanted = [](float value, std::string_view modeAndLimit) {
        const auto [isAbove, limit] = ReadNumbers<2>(modeAndLimit, "&");
        return isAbove != 0 ? value > limit : value < limit;
    };
    if (filter == kLife) return isWanted(one.GetProperty().GetHPRatio(), argument);
    if (filter == kHits) return one.GetHitTargetDamageCount(owner.GetId()) < StringUtil::ToInt(argument);
    if (filter != kDistance) return true;
    const std::vector<std::string> limits = StringUtil::Split(argument, "|");
    const Vec3 way = one.GetPosition() - owner.GetPosition();
    const float bodies = owner.GetProperty().Radius + one.GetProperty().Radius;
    const auto gap = [&](float distance) { return std::max(std::abs(distance) - bodies, 0.0f); };
    return limits.size() < 2 || (isWanted(gap(way.x), limits[0]) && isWanted(gap(way.z), limits[1]));
}

// ---- pickers: TARGETS. Among equals the first one wins. ----

Ptr<Character> Pick(int32_t picker, const Character& owner, const Characters& all) {
    enum Picker { kNearest = 1, kFurthest, kLeastLife, kMostLife, kMostHits };
    const auto worth = [&](const Ref<Character>& one) -> double {
        const Vec3 way = one->GetPosition() - owner.GetPosition();
        const float distance = Length({way.x, 0, way.z});
        switch (picker) {
            case kNearest: return -distance;
            case kFurthest: return distance;
            case kLeastLife: return -one->GetProperty().GetCurHP();
            case kMostLife: return one->GetProperty().GetCurHP();
            default: return one->GetHitTargetDamageCount(owner.GetId());
        }
    };
    if (picker < kNearest || picker > kMostHits || all.empty()) return nullptr;
    return std::ranges::max_element(all, {}, worth)->Get();
}

Ptr<Character> FindByRule(const Row& row, Character& owner) {
    const std::vector<int32_t> types = OtherTool::SplitToInt(row.TARGETS_ARG, "|");
    const AIUtility::TargetTypes allowed = types.empty() ? nullptr : &types;
    if (row.TARGET_TYPE != 0) {  // only while there is somebody of this sort
        Characters sort = FindCandidates(row.TARGET_TYPE, owner, allowed);
        for (size_t i = 0; i < row.CONDITION.size() && i < row.ARG.size(); ++i)
            std::erase_if(sort, [&](const Ref<Character>& one) {
                return !Passes(row.CONDITION[i], row.ARG[i], owner, *one);
            });
        if (sort.empty()) return nullptr;
    }
    const Who who = row.TARGETS_TYPE == kAtFriends        ? kFriends
                    : row.TARGETS_TYPE == kAtFriendsAndMe ? kFriendsAndMe
                                                          : kEnemies;
    const Ptr<Character> picked = Pick(row.TARGETS, owner, FindCandidates(who, owner, allowed));
    return picked && !picked->IsInState(CHARACTER_STATE::CS_DIE) ? picked : nullptr;
}

}  // namespace

Ptr<Character> FindMaster(const Character& character) {
    if (const auto* pet = dynamic_cast<const CharacterPet*>(&character)) return pet->m_Master.Get();
    const Ptr<CharacterData> data = character.GetCharacterData();
    const auto summoned = data.As<CharacterSummonerData>();
    return summoned ? summoned->m_Owner.Get() : nullptr;
}

void TargetSwitch::Init(const Character& owner, const ConfigModel::CharacterStageAIInfo& stage) {
    if (stage.CD_TIME.empty()) {
        if (const LastingText& own = owner.GetRow().CHANGE_TARGET; !own.empty())
            m_Pause = ReadNumbers<2>(own);
    } else if (const std::vector<std::string> times = StringUtil::Split(stage.CD_TIME, "|");
               times.size() > 1) {
        m_FirstDelay = StringUtil::ToFloat(times[0]);
        m_Pause = ReadNumbers<2>(times[1], "&");
    }
    for (const std::string& text : StringUtil::SplitRemoveEmpty(stage.SWITCH_TARGET, "|")) {
        const std::vector<int32_t> rule = OtherTool::SplitToInt(text, "&");
        if (rule.size() < 3 || rule[0] == 0) continue;
        if (const Row* row = DataConfigAISwitchTargetInfo::Singleton().GetInfoById(rule[0]))
            m_Rules.push_back({row, rule[1], rule[2]});
    }
}

bool TargetSwitch::Rule::IsAboutFriends() const {
    return m_Row->TARGETS_TYPE == kAtFriends || m_Row->TARGETS_TYPE == kAtFriendsAndMe;
}

bool TargetSwitch::IsDue() {
    if (m_HasBegun) return m_Clock >= m_Interval;
    return m_HasBegun = m_Clock >= m_FirstDelay;
}

bool TargetSwitch::Choose(Character& owner, bool mayReplace, float seconds) {
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (!m_Pause || (!mayReplace && target)) return false;
    const Ptr<Character> better = FindBetter(owner, seconds);
    if (better && better != target) {
        owner.SetMyCurrentTarget(better);
        m_Interval = GameRandom.Float((*m_Pause)[0], (*m_Pause)[1]);
        m_Clock = 0;
        return true;
    }
    if (target && !MayKeep(*target)) owner.SetMyCurrentTarget(nullptr);
    return false;
}

Ptr<Character> TargetSwitch::FindBetter(Character& owner, float seconds) {
    for (Rule& rule : m_Rules) {
        rule.m_Clock += seconds;
        if (rule.m_Clock < static_cast<float>(rule.m_Seconds)) continue;
        rule.m_Clock = 0;
        if (GameRandom.Int(0, 100) >= rule.m_Percent) continue;
        if (const Ptr<Character> found = FindByRule(*rule.m_Row, owner)) {
            m_IsAboutFriends = rule.IsAboutFriends();
            return found;
        }
    }
    return nullptr;
}

bool TargetSwitch::MayKeep(const Character& target) const {
    return std::ranges::any_of(m_Rules, [&](const Rule& rule) {
        const std::vector<int32_t> types = OtherTool::SplitToInt(rule.m_Row->TARGETS_ARG, "|");
        return types.empty() || std::ranges::count(types, target.GetRow().CHARACTER_TYPE) > 0;
    });
}

}  // namespace game
