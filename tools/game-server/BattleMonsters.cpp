// How monsters come, walk and strike.

#include <algorithm>

#include "BattleServer.h"
#include "Strength.h"
#include "common/GlobalConst.h"
#include "common/StringUtil.h"
#include "schema/BGProtoBase.h"

namespace game::server {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

// Seconds: from the last foe's fall to the next group, from a player's death to his return, and
// for a thrown monster to lie and then to get up.
constexpr double kWaveTime = 3, kReviveTime = 4, kLieTime = 0.6, kStandUpTime = 0.7;

// How a monster of a row fights here. What it is stands in the game's tables.
struct MonsterKind {
    int m_Row;
    double m_StrikeTime;                  // seconds, from one blow's beginning to its end
    float m_ShortestRest, m_LongestRest;  // until the next one
};
constexpr MonsterKind kImp{2001, 1.3, 3, 6};
constexpr MonsterKind kGuard{2004, 1.6, 3, 3};
constexpr MonsterKind kBrute{2101, 2.2, 1, 1.8f};
constexpr MonsterKind kMonk{4001, 0.45, 0, 0.2f};
constexpr MonsterKind kKinds[] = {kImp, kGuard, kBrute, kMonk};
constexpr int kBruteEvery = 3;              // groups
constexpr int kFruit = 2, kFruitEvery = 3;  // beaten monsters

// The row must be one of kKinds, since the result is used untested. AddMonsters takes its rows
// from there, and Call checks before it makes a helper.
const MonsterKind& KindOf(int row) { return *std::ranges::find(kKinds, row, &MonsterKind::m_Row); }

// Of several skills, parted by "|", a monster here uses the first.
int SkillOf(int row) { return OtherTool::SplitToInt(FindCharacter(row)->SKILL, "|").at(0); }

float SpeedOf(int row) { return FindCharacter(row)->SPEED_RUN * FindCharacter(row)->SPEED_RUN_ADDITION; }

}  // namespace

// Place, face and times are left to the caller, who also shows the monster and puts it into
// m_Monsters.
BattleServer::Monster BattleServer::MakeMonster(int row) {
    Monster monster;
    monster.m_Id = ++m_LastId;
    monster.m_Row = row;
    monster.m_Radius = FindCharacter(row)->MODEL_RADIUS;
    monster.m_Mass = FindCharacter(row)->CHARACTER_MASS;
    monster.TakeStrength(StrengthOfMonster(row));
    // After TakeStrength, because the armour is reckoned from the life.
    monster.m_Armor = MostArmorOf(row, monster.m_Life);
    return monster;
}

// A new group comes when the old one is beaten: two for each player.
void BattleServer::AddMonsters() {
    const auto players = std::ranges::count_if(m_Players, IsHere);
    // With nobody here the helpers go too, and nobody needs to be told.
    if (players == 0) return m_Monsters.clear();
    if (std::ranges::any_of(m_Monsters, [](const Monster& one) { return one.IsFoe() && one.IsAlive(); })) {
        // Pushed on while a foe lives, so the pause begins when the last one falls. Helpers do not
        // hold up the next group.
        m_NextWave = m_Now + kWaveTime;
        return;
    }
    if (m_Now < m_NextWave) return;
    // Beaten foes lie until the next group comes and are cleared away here; helpers stay.
    std::erase_if(m_Monsters, [this](const Monster& monster) {
        if (monster.IsFoe()) Remove(monster.m_Id);
        return monster.IsFoe();
    });
    ++m_Waves;
    // One more than two for each player: 3 for one player, 5 for two.
    for (int i = 0; i < players * 2 + 1; ++i) {
        const bool isBrute = i == 0 && m_Waves % kBruteEvery == 0;
        // For one player that makes two kImp and a kGuard. In groups 3, 6 and so on, kBrute takes
        // the first place.
        const MonsterKind& kind = isBrute ? kBrute : i % 3 == 2 ? kGuard : kImp;
        Monster monster = MakeMonster(kind.m_Row);
        monster.m_Place = BeforeHeaps({m_Random.Float(4, 8), 0, m_Random.Float(-2, 2)}, monster.m_Radius);
        monster.m_Face = {-1, 0, 0};
        // It stands still for its first second, as Lead waits for m_Until.
        monster.m_Until = m_Now + 1;
        monster.m_NextBlow =
            m_Now + static_cast<double>(m_Random.Float(kind.m_ShortestRest, kind.m_LongestRest));
        // The post where FindPost begins to look, different for each of the group.
        monster.m_Post = i;
        for (const auto& [guest, player] : m_Players)
            if (player.m_IsHere) Show(guest, monster);
        m_Monsters.push_back(monster);
    }
}

// Whom a player calls fights for him for a while.
void BattleServer::Call(Player& caller) {
    // Cleared at once, so a call is answered just once, even if nobody comes. m_Call must be set
    // when this is called.
    const auto& stage = *std::exchange(caller.m_Call, nullptr);
    // The row comes from the skill table, so it is looked up here; KindOf would not bear an
    // unknown one.
    const auto* kind = std::ranges::find(kKinds, stage.Summoned_ID, &MonsterKind::m_Row);
    if (kind == std::end(kKinds) || !caller.IsAlive()) return;
    Monster helper = MakeMonster(kind->m_Row);
    helper.m_Caller = caller.m_Id;
    helper.m_End = m_Now + static_cast<double>(stage.Summoned_DestroyTime);
    helper.m_Face = SideOf(caller.m_Face.x);
    // He appears 1.2 metres before the caller, moved if the court's edge or a heap is in the way.
    helper.m_Place =
        BeforeHeaps(Inside(caller.m_Place + helper.m_Face * 1.2f, helper.m_Radius), helper.m_Radius);
    helper.m_Until = m_Now + 0.7;  // until he has risen
    for (const auto& [guest, player] : m_Players)
        if (player.m_IsHere) Show(guest, helper);
    m_Monsters.push_back(helper);
}

// A helper goes in two steps. When his time is up he dies, and m_End is set anew to the end of his
// fading; a call 2 seconds later takes him out.
void BattleServer::EndCalls() {
    constexpr double kFadeTime = 2;
    for (Monster& helper : m_Monsters) {
        if (helper.IsFoe() || !helper.IsAlive() || m_Now < helper.m_End) continue;
        helper.m_Life = 0;
        helper.m_End = m_Now + kFadeTime;
        Tell(PTC_S2C_SYNC_STATE_DIE,
             StateOf<BGGSServerSyncStateDieResp>(helper.m_Id, helper.m_Place, helper.m_Face));
    }
    std::erase_if(m_Monsters, [this](const Monster& helper) {
        const bool isGone = !helper.IsFoe() && !helper.IsAlive() && m_Now >= helper.m_End;
        if (isGone) Remove(helper.m_Id);
        return isGone;
    });
}

// Its next victim.
BattleServer::Fighter* BattleServer::FindNearest(const Monster& monster) {
    // Foes look for players who are here and not safe, helpers look for foes. Null means there is
    // none. The pointer leads into m_Players or m_Monsters, so it must not be kept when those
    // change.
    Fighter* nearest = nullptr;
    const auto look = [&](Fighter& one) {
        if (one.IsAlive() && (!nearest || Distance(one.m_Place, monster.m_Place) <
                                              Distance(nearest->m_Place, monster.m_Place)))
            nearest = &one;
    };
    if (monster.IsFoe()) {
        for (auto& [guest, player] : m_Players)
            if (player.m_IsHere && !IsSafe(player)) look(player);
    } else {
        for (Monster& other : m_Monsters)
            if (other.IsFoe()) look(other);
    }
    return nearest;
}

void BattleServer::Lead(Monster& monster) {
    if (!monster.IsAlive()) return;
    // Before the rest, since flight ends on the ground and not at m_Until, and being held does not
    // stop it.
    if (monster.m_Deed == Deed::Flies) return Fly(monster);
    const bool isHeld = IsHeld(monster);
    // Being held breaks off a blow that has not landed. With m_Until at 0 too, Hold follows in
    // this same call.
    if (isHeld && monster.m_Deed == Deed::Strikes) monster.m_Strike = monster.m_Until = 0;
    // The blow lands in the middle of the deed, so this stands before the wait for m_Until.
    if (monster.m_Deed == Deed::Strikes && monster.m_Strike > 0 && m_Now >= monster.m_Strike) Strike(monster);
    if (m_Now < monster.m_Until) return;
    // One who lies gets up first, even when held, and is held after that.
    if (monster.m_Deed == Deed::Lies) return StandUp(monster);
    if (isHeld) return Hold(monster);
    const Fighter* target = FindNearest(monster);
    if (!target) return Stand(monster);
    const Vec3 way = Flat(BeforeHeaps(target->m_Place, monster.m_Radius) - monster.m_Place);
    monster.m_Face = SideOf(way.x);
    // Until its next blow is due it keeps a post beside the target, and does not crowd in.
    if (m_Now < monster.m_NextBlow) return WaitBeside(monster, *target);
    if (Length(way) > GetReach(monster, *target)) return Walk(monster, way);
    Stand(monster);  // for those who have missed its last steps
    const MonsterKind& kind = KindOf(monster.m_Row);
    const int skill = SkillOf(monster.m_Row);
    // Blows follow one another through the skill's stages and begin again: with three stages, 3 is
    // followed by 1, because there is no stage 4.
    monster.m_Blow = FindStage(skill, monster.m_Blow + 1) ? monster.m_Blow + 1 : 1;
    monster.m_Deed = Deed::Strikes;
    monster.m_Target = target->m_Id;
    // Damage_Time must be shorter than m_StrikeTime. After m_Until the monster turns to another
    // deed, and a blow still to land would be lost.
    monster.m_Strike =
        m_Now + static_cast<double>(StringUtil::ToFloat(FindStage(skill, monster.m_Blow)->Damage_Time));
    monster.m_Until = m_Now + kind.m_StrikeTime;
    // The rest begins at the end of this blow: kBrute strikes for 2.2 seconds and rests 1 to 1.8,
    // which makes 3.2 to 4 from one beginning to the next.
    monster.m_NextBlow =
        monster.m_Until + static_cast<double>(m_Random.Float(kind.m_ShortestRest, kind.m_LongestRest));
    TellStrike(monster);
}

float BattleServer::GetReach(const Monster& monster, const Fighter& target) {
    return FindSkill(SkillOf(monster.m_Row))->ATTACK_FOLLOW_POINT + monster.m_Radius + target.m_Radius;
}

void BattleServer::TellStrike(const Monster& monster, GuestId to) {
    auto cast = StateOf<BGGSFSMState_UseSkillResp>(monster.m_Id, monster.m_Place, monster.m_Face);
    cast.stMoveDir = ToSyncVector({});
    cast.nSkillID = SkillOf(monster.m_Row);
    cast.nSkillStageID = monster.m_Blow;
    cast.nStateStep = 1;
    Tell(PTC_S2C_FSMSTATE_USESKILLRET, cast, 0, to);
}

// Three on either side of him, so that he sees them all, and as many farther out. Nobody takes the place of
// one who came before him.
Vec3 BattleServer::FindPost(const Monster& monster, const Fighter& target) const {
    constexpr int kPosts = 6;
    constexpr float kAside = 1.3f, kApart = 0.8f, kRoom = 0.5f;
    // Even posts are on one side, odd ones on the other, and each pair has its own depth of -0.8,
    // 0 or 0.8. Post 5 in the first row is 1.3 metres to the left at depth 0.8. Post 6 is post 0
    // again, so numbers may run past the end.
    const auto placeOf = [&](int post, int row) {
        const float x = kAside + kApart * static_cast<float>(row);
        const Vec3 aside{post % 2 == 0 ? x : -x, 0, static_cast<float>(post / 2 % 3 - 1) * kApart};
        return BeforeHeaps(Inside(target.m_Place + aside, monster.m_Radius), monster.m_Radius);
    };
    // Its own post comes first, then the five others, then the same six 0.8 metres farther out.
    for (int i = 0; i < 2 * kPosts; ++i) {
        const Vec3 place = placeOf(monster.m_Post + i, i / kPosts);
        // Just foes with a smaller number, who came earlier, can take a place. So of two who want
        // the same one the later yields, and they do not both keep moving away.
        const bool isTaken = std::ranges::any_of(m_Monsters, [&](const Monster& other) {
            return other.IsFoe() && other.IsAlive() && other.m_Id < monster.m_Id &&
                   Distance(Flat(other.m_Place), Flat(place)) < kRoom;
        });
        if (!isTaken) return place;
    }
    // When the twelve are taken it shares its own post.
    return placeOf(monster.m_Post, 0);
}

void BattleServer::WaitBeside(Monster& monster, const Fighter& target) {
    constexpr float kSetsOut = 0.7f, kStops = 0.3f;
    const Vec3 way = Flat(FindPost(monster, target) - monster.m_Place);
    // Two limits keep it from starting and stopping again and again: at 0.5 metres from its post,
    // one who stands goes on standing and one who walks goes on walking.
    if (Length(way) > (monster.m_Deed == Deed::Walks ? kStops : kSetsOut)) return Walk(monster, way);
    Stand(monster);
}

void BattleServer::Stand(Monster& monster) {
    // Games are told just when it stops doing something else.
    if (std::exchange(monster.m_Deed, Deed::Stands) == Deed::Stands) return;
    Tell(PTC_S2C_SYNC_STATE_IDLE,
         StateOf<BGGSServerSyncStateIdleResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

// Tells where it will be at the next thought, so that all see it walk there meanwhile.
void BattleServer::Walk(Monster& monster, Vec3 way) {
    constexpr auto kStep = static_cast<float>(kThought);
    // Of the way just the direction counts; the length of the step comes from the speed.
    const Vec3 step =
        RoundHeaps(monster.m_Place, Normalized(way) * (SpeedOf(monster.m_Row) * kStep), monster.m_Radius);
    // Taken from the step after it has been led round the heaps, so the games see the turn as
    // well.
    const Vec3 velocity = step * (1 / kStep);
    monster.m_Deed = Deed::Walks;
    monster.m_Place = Inside(monster.m_Place + step, monster.m_Radius);
    auto walk = StateOf<BGGSServerSyncStateMoveResp>(monster.m_Id, monster.m_Place, velocity);
    walk.stMoveDir = ToSyncVector(velocity);
    walk.eMoveMode = Move_Mode_Type_Forward_Run;
    Tell(PTC_S2C_SYNC_STATE_MOVE, walk);
}

void BattleServer::Strike(Monster& monster) {
    // Otherwise Lead would land the same blow again at its next thought.
    monster.m_Strike = 0;
    const int skill = SkillOf(monster.m_Row);
    const auto* stage = FindStage(skill, monster.m_Blow);
    const Blow blow{.m_Attacker = monster.m_Id, .m_Skill = skill, .m_Stage = monster.m_Blow};
    // Just the target chosen at the beginning can be hit. He may be 0.8 metres beyond the reach,
    // and a little behind: for a monster facing right, one 0.2 metres to its left is still hit,
    // one 0.5 metres is not.
    const auto reaches = [&](const Fighter& victim) {  // unless he has stepped aside
        const Vec3 way = victim.m_Place - monster.m_Place;
        return victim.m_Id == monster.m_Target && victim.IsAlive() &&
               Length(way) <= GetReach(monster, victim) + 0.8f && way.x * monster.m_Face.x > -0.3f;
    };
    if (!monster.IsFoe()) {
        const auto victim = std::ranges::find_if(m_Monsters, reaches);
        if (victim != m_Monsters.end()) Hit(*victim, monster, blow, *stage);
        return;
    }
    for (auto& [guest, player] : m_Players)
        if (reaches(player) && m_Now >= player.m_SafeUntil) Strike(player, monster, blow, *stage);
}

void BattleServer::Strike(Player& player, const Monster& monster, const Blow& blow,
                          const ConfigModel::SkillStageInfoInfo& stage) {
    const int damage = HurtByBlow(player, monster, blow, stage);
    // Before the question whether he lives, so the blow that kills him gives energy too.
    GainFromLoss(player, damage);
    if (!player.IsAlive()) {
        player.m_RollEnd.reset();
        player.m_BackAt = m_Now + kReviveTime;
        DropWeapon(player);
    } else if (stage.HIT_AIRBORNE > 0 && !Resists(player, stage)) {
        player.m_RollEnd.reset();
        // Thrown to the side away from the monster, whichever way he faces.
        Flinch(player, SideOf(player.m_Place.x - monster.m_Place.x), stage);
        player.m_IsHeld = true;
        player.m_FreeAt = m_Now + static_cast<double>(stage.HIT_STATE_TIME);
    }
}

// Who has beaten it gains, and now and then it leaves a fruit.
void BattleServer::Fall(const Monster& monster, uint64_t winner) {
    // The winner is told by a fighter's number. If no player has it nobody gains, but the fall
    // still counts towards the fruit.
    for (auto& [guest, player] : m_Players)
        if (player.m_Id == winner) AddEnergy(player, StrengthOfMonster(monster.m_Row).m_Prize);
    if (++m_Beaten % kFruitEvery == 0) PutThing(kFruit, monster.m_Place);
}

void BattleServer::Fly(Monster& monster) {
    const auto seconds = static_cast<float>(kThought);
    monster.m_Velocity.y -= static_cast<float>(GlobalConst::Gravity_Fly) * seconds;
    // Against an obstacle it loses its way along the ground but goes on rising or falling.
    if (IsBlocked(monster.m_Place + monster.m_Velocity * seconds, monster.m_Radius))
        monster.m_Velocity = {0, monster.m_Velocity.y, 0};
    monster.m_Place = Inside(monster.m_Place + monster.m_Velocity * seconds, monster.m_Radius);
    if (monster.m_Place.y > 0) return TellFlight(monster, false);
    // Set to the ground exactly, as the last step may end below it. Lead calls StandUp when the
    // lying time is over.
    monster.m_Place.y = 0;
    monster.m_Deed = Deed::Lies;
    monster.m_Until = m_Now + kLieTime;
    Tell(PTC_S2C_SYNC_STATE_KNOCKDOWN,
         StateOf<BGGSServerSyncStateKnockDownResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

void BattleServer::StandUp(Monster& monster) {
    // It must not remain Deed::Lies, or Lead would make it stand up again after each m_Until.
    monster.m_Deed = Deed::IsHit;  // until it stands
    monster.m_Until = m_Now + kStandUpTime;
    Tell(PTC_S2C_SYNC_STATE_STANDUP,
         StateOf<BGGSServerSyncStateStandUpResp>(monster.m_Id, monster.m_Place, monster.m_Face));
}

}  // namespace game::server
