/*
 * Runs the shots that do more than fly straight: one that homes in level flight, a thrown bomb, an
 * arm that reaches out and returns, and one that jumps between victims. OnShow reads their numbers
 * from the config row, OnUpdate moves them, and hits go out through Hit, AreaDetetion or BeAttack.
 * The shooter's own game picks targets and victims; with a net owner, targets come from
 * m_BulletData or from events. A hit or a base update may end the shot, so the code asks
 * IsAvailable again before it goes on.
 */
#include "ai/Camps.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/SyncState.h"
#include "combat/RowNumbers.h"
#include "combat/bullets/Bullets.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/OtherTool.h"
#include "engine/Layers.h"
#include "engine/motion/Animation.h"
#include "scene/SceneDataManager.h"
#include "scene/units/Crush.h"
#include "schema/ConfigModel/ProjectileInfoInfo.h"

// Shots that look for their target: homing ones, bombs, arms and those that jump on.

namespace game {
namespace {

// ChooseTarget treats a number outside this list like kNobody.
enum Track { kNobody = 0, kCurrentTarget, kRandom, kNearest };  // TRACK_TYPE
constexpr float kLooksAgain = 1;                                // seconds
// Within this distance a homing shot snaps to its goal instead of taking another step.
constexpr float kReached = 0.1f;
constexpr float kBounceReached = 0.2f;
// Seconds that a jumping shot waits after a hit before it sets off for the next victim.
constexpr float kBouncePause = 0.15f;
constexpr int32_t kChangesTarget = 2;  // the server's name for it, SKILLBULLET_STATE_CHANGETARGET
constexpr const char *kOut = "GoAhead", *kBack = "GoBack";

// One number alone does not count.
bool HasTwo(std::string_view numbers) { return numbers.find('|') != numbers.npos; }

// The server names a shot by its shooter and his number for it.
bool IsAbout(const BGGSFSMBaseData& message, const BulletData& bullet) {
    // A shot without an Owner matches no message, and that check must stand before Owner is read.
    return message.nBulletIndex == bullet.m_BulletIndex && bullet.Owner &&
           message.nIndexID == bullet.Owner->GetCharacterData()->CharacterID;
}

}  // namespace

const ClassOf<FollowBullet, BulletBase> FollowBullet::s_Class{"FollowBullet"};
const ClassOf<MoveBombBullet, HorizontalBullet> MoveBombBullet::s_Class{"MoveBombBullet"};
const ClassOf<GraspBullet, HorizontalBullet> GraspBullet::s_Class{"GraspBullet"};
const ClassOf<BounceBullet, HorizontalBullet> BounceBullet::s_Class{"BounceBullet"};

// ---- homing ----

void FollowBullet::OnShow(const Value& userData) {
    BulletBase::OnShow(userData);
    if (!Owner) return;
    m_Timer = kLooksAgain;  // at once
    m_Beat.Start(GetRow().HIT_INTERVAL);
    // Both columns hold pairs. TRACK_SPEED "10|6" means a gain of 10 per second up to a speed of
    // 6; LAUNCH_MOVE_PARAM "2|4" draws a starting speed between 2 and 4. Fly applies the cap from
    // its first step, so a start above the cap has no effect.
    if (HasTwo(GetRow().TRACK_SPEED)) {
        const auto [acceleration, most] = ReadNumbers<2>(GetRow().TRACK_SPEED);
        m_Acceleration = acceleration;
        m_MaxSpeed = most;
    }
    if (HasTwo(GetRow().LAUNCH_MOVE_PARAM)) {
        const auto [least, most] = ReadNumbers<2>(GetRow().LAUNCH_MOVE_PARAM);
        m_Speed = GameRandom.Float(least, most);
    }
    Hear(BGEvent, EVENT_REFRESH_BULLET_TARGET, &FollowBullet::OnRefreshTarget, EventManager::Stage::Listen);
}

void FollowBullet::OnRefreshTarget(const BGGSFSMBaseData& hit) {
    // Fills a gap only: a target already held is kept. Where ChooseTarget picks for itself, its
    // choice in the next update may replace this one.
    if (!m_TrackTarget && hit.AttackTarget && IsAbout(hit, *m_BulletData)) m_TrackTarget = hit.AttackTarget;
}

void FollowBullet::OnUpdate(float seconds, float unscaledSeconds) {
    // Strikes before the base update, which may end the shot in the same frame. IsDue stands last,
    // so the beat is not asked while there is no owner or the shot is over.
    if (HasOwner() && !IsNetOwner() && !IsOver() && m_Beat.IsDue(seconds)) AreaDetetion();
    if (IsAvailable()) BulletBase::OnUpdate(seconds, unscaledSeconds);
    // Either call above may have hidden the shot, and ChooseTarget reads m_BulletData.
    if (!IsAvailable() || !m_BulletData) return;
    ChooseTarget(seconds);
    Fly(seconds);
}

// Runs in each update that the shot survives. Without an owner the target is dropped, and Fly then
// leaves the shot where it is. For a net owner an empty Target changes nothing, so one set by
// OnRefreshTarget stays.
void FollowBullet::ChooseTarget(float seconds) {
    if (!HasOwner()) {
        m_TrackTarget = nullptr;
        return;
    }
    if (IsNetOwner()) {
        if (m_BulletData->Target) m_TrackTarget = m_BulletData->Target;
        return;
    }
    const CharacterManager& characters = *GameEntry::Character;
    switch (GetRow().TRACK_TYPE) {
        case kCurrentTarget: m_TrackTarget = Owner->GetMyCurrentTarget(); break;
        case kRandom:
            // Draws only while nobody is held; otherwise the shot would swerve to somebody else in
            // every frame.
            if (!m_TrackTarget)
                m_TrackTarget = characters.GetRandomRivalCampCharacterInAlert(*Owner, GetRow().TRACK_AREA);
            break;
        case kNearest:
            // The search runs about once a second, and the target found is kept in between. OnShow
            // fills the timer, so the first update searches at once.
            if ((m_Timer += seconds) < kLooksAgain) break;
            m_Timer = 0;
            m_TrackTarget =
                characters.GetNearestRivalCampCharacterInAlert(*Owner, {true, GetRow().TRACK_AREA});
            break;
        default: m_TrackTarget = nullptr;
    }
}

void FollowBullet::Fly(float seconds) {
    if (!m_TrackTarget) return;
    const Vec3 here = GetObject().GetPosition(), goal = m_TrackTarget->GetPosition();
    const Vec3 way = goal - here;
    // Both the snap and the step below keep the shot's own height; only x and z follow the target.
    if (way != Vec3{} && Length(way) <= kReached) return GetObject().SetPosition({goal.x, here.y, goal.z});
    // Speed grows before the step. From 4 with a gain of 10, a frame of 0.1 seconds gives 5; with
    // a cap of 4.5 it gives 4.5.
    m_Speed = std::min(m_MaxSpeed, m_Speed + m_Acceleration * seconds);
    GetObject().Translate(Normalized({way.x, 0, way.z}) * (m_Speed * seconds));
}

// ---- bombs ----

void MoveBombBullet::OnUpdate(float seconds, float unscaledSeconds) {
    HorizontalBullet::OnUpdate(seconds, unscaledSeconds);
    // The base update may have ended the flight, and what follows needs m_BulletData.
    if (!IsAvailable() || !m_BulletData) return;
    Rise(static_cast<float>(GlobalConst::Gravity), seconds);
    // With a net owner and no hit limit, a counted hit means that the blast has already taken
    // place. The flag is set before hiding so that OnHide does not set off another one here.
    if (!IsNetOwner() || m_BulletData->MaxHitCount != 0 || m_BulletData->HitCount == 0) return;
    m_HasExploded = true;
    HideSelf();
}

void MoveBombBullet::OnContact(Collider& other) {
    if (m_HasExploded) return;
    if (!HasOwner()) return HideSelf();
    if (!Meets(other)) return;
    Explode();
    HideSelf();
}

// Tells whether a touch sets the bomb off. Characters and units are judged first, whatever layer
// they are on: a friend does not set it off, nor does a unit that FindUnit turns down. Only other
// things are judged by layer.
bool MoveBombBullet::Meets(const Collider& other) const {
    const int layer = other.GetObject().GetLayer();
    const bool isScenery = layer == layers::Ground || layer == layers::Wall;
    if (IsNetOwner()) return isScenery;  // the server tells of the rest
    if (other.GetObject().Get<Character>()) {
        const Ptr<Character> victim = FindVictim(other, Dead::AreSpared);
        return victim && IsRival(*victim, GetRelation());
    }
    return other.GetObject().Get<SceneUnit_Crush>() ? FindUnit(other) != nullptr : isScenery;
}

void MoveBombBullet::Explode() {
    m_HasExploded = true;  // first: what it hits may end it
    AreaDetetion();
}

void MoveBombBullet::OnHide(bool isShutdown, const Value& userData) {
    HorizontalBullet::OnHide(isShutdown, userData);
    // A bomb that ends without having met anything explodes here, for instance when its time runs
    // out. The flag keeps one that exploded on contact from doing so twice, and a shutdown or a
    // scene being cleared sets off nothing.
    if (!m_HasExploded && !isShutdown && m_BulletData && !GameEntry::SceneData->IsClearing()) Explode();
}

// ---- arms ----

void GraspBullet::OnShow(const Value& userData) {
    HorizontalBullet::OnShow(userData);
    m_Animation = GetObject().GetBelow<Animation>();
    if (m_Animation) m_Animation->Play(kOut);
}

void GraspBullet::OnUpdate(float seconds, float unscaledSeconds) {
    // The end of a clip drives the phases: after the way out comes the way back, and after that
    // the owner may go on with his combo. Without an Animation the phase does not advance here.
    if (m_Animation && !m_Animation->IsPlaying()) {
        if (m_Phase == Phase::Out) {
            Back(true);
        } else if (m_Phase == Phase::Back) {
            m_Phase = Phase::Over;
            if (Owner) Owner->IsCanCombo = true;
        }
    }
    HorizontalBullet::OnUpdate(seconds, unscaledSeconds);
}

void GraspBullet::Back(bool fromFirstFrame) {
    // Cleared before anything else, so an arm on its way back grabs nobody, even if it has no
    // return clip.
    m_IsActive = false;
    m_Phase = Phase::Back;
    const Ptr<ClipState> back = m_Animation ? m_Animation->GetClip(kBack) : nullptr;
    if (!back) return;
    if (!fromFirstFrame) {  // from where the arm is now
        const Ptr<ClipState> out = m_Animation->GetClip(kOut);
        // The return starts as far from its end as the arm has come. If the way out lasts 0.4
        // seconds and stands at 0.1, a quarter is done, so a return of 0.8 seconds starts at 0.6.
        // A clip of length zero counts as not begun, which puts the return at its end.
        const float reached = out && out->GetLength() > 0 ? out->GetTime() / out->GetLength() : 0;
        back->SetTime((1 - reached) * back->GetLength());
    }
    m_Animation->Play(kBack);
}

void GraspBullet::OnContact(Collider& other) {
    if (!m_IsActive) return;
    if (!HasOwner()) return HideSelf();
    if (IsNetOwner()) return;
    const Ptr<Character> victim = FindVictim(other, Dead::AreSpared);
    // Back comes before the hit in both branches, since it clears m_IsActive and so keeps the grab
    // to a single victim.
    if (victim && IsRival(*victim, RelationType::Hostile)) {
        Back(false);
        Hit({victim});
    } else if (const Ptr<SceneUnit_Crush> unit = FindUnit(other)) {
        Back(false);
        unit->BeAttack(*this);
    }
}

// ---- those that jump on ----

void BounceBullet::OnShow(const Value& userData) {
    HorizontalBullet::OnShow(userData);
    if (!Owner) return;
    // A draw of its own for the jumps; the first straight flight uses m_HorMoveSpeed, which may
    // come from m_BulletData instead.
    m_MoveSpeed = DrawSpeed();
    if (!GetRow().BOUNCE.empty()) {
        // "6|2|0.8" means that it looks 6 around itself, flies to the same victim at most 2 times,
        // and multiplies its strength by 0.8 after each hit. It must be read before FindNear
        // below, which searches within m_SearchRadius.
        const auto [radius, hits, ratio] = ReadNumbers<3>(GetRow().BOUNCE);
        m_SearchRadius = radius;
        m_MaxHits = Truncate(hits);
        m_HitRatio = ratio;
    }
    if (!m_BulletData->Target && !IsNetOwner()) {
        const Targets near = FindNear(Owner->GetPosition());
        if (!near.empty()) m_BulletData->Target = near.front();
    }
    Hear(BGEvent, EVENT_CHANGE_BOUNCE_BULLET_TARGET, &BounceBullet::OnChangeTarget,
         EventManager::Stage::Listen);
}

void BounceBullet::OnChangeTarget(const BGGSFSMBaseData& change) {
    if (!IsAvailable() || !IsAbout(change, *m_BulletData)) return;
    // No target to go on to means that the shooter's shot has ended, so this one ends too.
    if (change.nDamageValuePackets == 0 || !change.AttackTarget) return HideSelf();
    m_BulletData->Target = change.AttackTarget;
    m_BulletElapseSeconds = 0;  // while it jumps it lives on
}

BulletBase::Targets BounceBullet::FindNear(Vec3 center) const {
    // The area holds only a pointer to this list, so the list has to live until the search below
    // is done.
    const std::vector<int32_t> types = OtherTool::SplitToInt(GetStage().Target_Type, "&");
    CharacterManager::Area area;
    area.m_Relation = GetRelation();
    area.m_Types = types.empty() ? nullptr : &types;
    return GameEntry::Character->GetCharacterInSphere(area, *Owner, center, m_SearchRadius);
}

Ptr<Object> BounceBullet::GetGoal() const {
    const Ref<Character>& target = m_BulletData->Target;
    // Null when the target is missing or no longer available; OnUpdate then ends a jumping shot.
    return target && target->IsAvailable() ? target->GetHitPoint(HitPoint::Point_Center) : nullptr;
}

void BounceBullet::OnUpdate(float seconds, float unscaledSeconds) {
    // OnContact alone sets m_IsBouncing, and it ignores shots of a net owner, so those stay in
    // this branch throughout. The shooter's own shot leaves it with its first hit.
    if (!m_IsBouncing) {  // others' fly on straight until the server counts a hit
        HorizontalBullet::OnUpdate(seconds, unscaledSeconds);
        const Ref<Character> target = IsAvailable() && IsNetOwner() ? m_BulletData->Target : nullptr;
        if (!target || !target->IsAvailable()) return;
        const Ptr<Object> goal = GetGoal();
        if (goal && m_BulletData->HitCount > 0) FlyTo(*goal, seconds);
        if (!goal || m_BulletData->HitCount >= m_BulletData->MaxHitCount) HideSelf();
        return;
    }
    const BulletData& data = *m_BulletData;
    const Ptr<Object> goal = HasOwner() ? GetGoal() : nullptr;
    // Here a MaxHitCount of 0 does not count as a limit that has been reached.
    if (!goal || (data.MaxHitCount != 0 && data.HitCount >= data.MaxHitCount)) return HideSelf();
    // With frames of 0.1 seconds it waits for two of them and moves in the third, as the sum is
    // then 0.2.
    if (m_Pause < kBouncePause) {
        m_Pause += seconds;
        return;
    }
    if (FlyTo(*goal, seconds)) Bounce(nullptr);
    // Bounce may have hidden the shot, so IsAvailable is asked before data is read again.
    if (IsAvailable() && data.MaxHitCount <= 0) HideSelf();
}

// Never beyond the goal, however fast it is.
bool BounceBullet::FlyTo(const Object& goal, float seconds) {
    GetObject().LookAt(goal.GetPosition());
    m_MoveDir = GetObject().GetForward();
    // At speed 20 a frame of 0.02 seconds covers 0.4. From 0.5 away that leaves 0.1, which is
    // within kBounceReached and counts as arrived.
    GetObject().SetPosition(MoveToward(GetObject().GetPosition(), goal.GetPosition(), m_MoveSpeed * seconds));
    return Distance(GetObject().GetPosition(), goal.GetPosition()) <= kBounceReached;
}

void BounceBullet::OnContact(Collider& other) {
    // Only the first touch matters. From then on OnUpdate steers from goal to goal, and bodies on
    // the way are passed by.
    if (m_IsBouncing || IsNetOwner()) return;
    if (!HasOwner()) return HideSelf();
    const Ptr<Character> victim = FindVictim(other, Dead::AndInvalidAreSpared);
    const bool isRival = victim && IsRival(*victim, RelationType::Hostile);
    const Ptr<SceneUnit_Crush> unit = isRival ? nullptr : FindUnit(other);
    if (!isRival && !unit) return;
    // Set before Bounce, so that a touch caused by the hit itself does not start a second one.
    m_IsBouncing = true;
    if (isRival) m_BulletData->Target = victim;
    Bounce(unit);
}

void BounceBullet::Bounce(Ptr<SceneUnit_Crush> touched) {
    HitAround(touched);
    // Lowered after the hit, so the first one has full strength: with a ratio of 0.8 the hits
    // weigh 1, 0.8 and 0.64.
    m_HitRadio *= m_HitRatio;
    if (IsAvailable() && HasOwner()) SearchTarget();
}

// The target first, then what it has touched, then others around it, up to the stage's limit.
void BounceBullet::HitAround(Ptr<SceneUnit_Crush> touched) {
    // With a limit of 3, a target, a touched unit and four others, the target leaves 2 and the
    // unit 1, so one of the others is hit and no further unit.
    int32_t left = GetDamageNumberLimit();
    if (left <= 0) return HideSelf();
    const Ref<Character> target = m_BulletData->Target;
    const Ref<SceneUnit_Crush> first = touched;
    auto [others, units] = FindAround();
    Targets hit;
    if (target) {
        hit.push_back(target);
        // Only the one it flew to is counted; those hit beside it can still become targets as
        // often as before.
        ++m_HitCounts[target->GetId()];
        --left;
    }
    if (first && left > 0) {
        first->BeAttack(*this);
        --left;
    }
    // FindAround may list the target as well, and it must not be hit twice.
    std::erase_if(others, [&](const Ref<Character>& one) { return one.Is(target); });
    others.resize(std::min(others.size(), static_cast<size_t>(std::max(left, 0))));
    hit.insert(hit.end(), others.begin(), others.end());
    left -= static_cast<int32_t>(others.size());
    // Worked out before the units below use up the rest of the limit.
    const bool isTold = left <= 0 || !units.empty() || !others.empty();
    for (const Ref<SceneUnit_Crush>& unit : units)
        if (left > 0 && unit && !unit.Is(first)) {
            unit->BeAttack(*this);
            --left;
        }
    // Taken before Hit, which may end the shot, because the event below still needs the skill.
    const Shared<Skill> skill = m_BulletData->Skill;
    Hit(hit, m_HitRadio);
    if (isTold) BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACKTARGET, skill.Get());
}

// The last one in the list, not the nearest: so it jumps to and fro.
void BounceBullet::SearchTarget() {
    // Starts the wait that OnUpdate observes before the next jump.
    m_Pause = 0;
    const Ref<Character> previous = m_BulletData->Target;
    Ref<Character> next;
    for (const Ref<Character>& one : FindNear(GetObject().GetPosition())) {
        const auto count = m_HitCounts.find(one->GetId());
        // With m_MaxHits 2 and only A and B near, it hits A, B, A, B. Then A is used up and B is
        // the previous one, so nobody is left and the shot ends.
        const bool isDone = count != m_HitCounts.end() && count->second >= m_MaxHits;
        if (!isDone && !one.Is(previous) &&
            Distance(one->GetPosition(), GetObject().GetPosition()) < m_SearchRadius)
            next = one;
    }
    m_BulletData->Target = next;
    // Sent even when nobody was found, and before HideSelf, while the shot can still send it.
    if (IsOnline()) Hit({next}, m_HitRadio, kChangesTarget);
    if (!next) HideSelf();
}

}  // namespace game
