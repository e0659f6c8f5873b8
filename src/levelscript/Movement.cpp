/*
 * Leads fighters about for level scripts: to a point, through a jump, round a list of points or
 * after somebody. The walking scripts find their owner, claim a task for him, ask for a path with
 * MoveToPoint and give the order to walk in OnPath; their updates then look for arrival, a blocked
 * way or another leader. LeadingScript keeps what they share: the owner, his former AI flag, the
 * end of his path and how long he has been held up. ScriptMove, ScriptCharacterJump and
 * ScriptLoopMove look again on each update while no owner has been found.
 */
#include "levelscript/Movement.h"

#include "action/appears/Move.h"
#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "combat/BattleHelper.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "engine/Layers.h"
#include "levelscript/Labels.h"

namespace game {
namespace {

constexpr int32_t kRuns = 2;  // a walking mode of the rows
constexpr float kArrived = 0.2f;

void LookToward(Character& fighter, float x) {
    fighter.SetCharacterDirection(x < fighter.GetPosition().x ? CharacterDirection::Left
                                                              : CharacterDirection::Right);
}

float GetWay(Vec3 from, Vec3 to) { return std::hypot(to.x - from.x, to.z - from.z); }  // on the ground

void WalkTo(Character& fighter, Vec3 goal, int32_t mode) {
    fighter.m_MoveAppear->SetMoveMode(mode == kRuns ? MoveMode::ForwardRun : MoveMode::Forward);
    fighter.GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE, {MoveType::MT_MoveToPos, goal, 1.0f});
}

}  // namespace

// Puts everybody meant on the same point at once, without a path or a walk.
void FlashCharacters(const LevelScriptBase& script) {
    const Labels::Point* point = Labels::FindPathPoint(script.GetInt(2));
    if (!point) return;
    for (const Ref<Character>& one : Labels::GetMonsterSet(script.GetInt(1)))
        one->GetObject().SetPosition(Labels::PositionOf(*point));
}

// ---- errands ----

void LeadingScript::BeginErrand() { TakeTask(GetErrand()); }

// Stops the fighter's AI and remembers whether it was stopped before, so that GiveBackMind
// restores that state instead of simply switching it on.
void LeadingScript::TakeMind() {
    m_HasMind = true;
    m_WasStopped = std::exchange(m_Owner->GetAI().IsStopAI, true);
}

void LeadingScript::GiveBackMind() {
    bool& isStopped = m_Owner->GetAI().IsStopAI;
    // If the flag is already off, somebody else has switched the AI on meanwhile, and that stands.
    if (m_HasMind && isStopped) isStopped = m_WasStopped;
}

// Waiting means standing idle, or sitting in a vehicle that follows no path and that the player
// does not steer.
bool LeadingScript::IsWaiting() const {
    const bool isDriving = m_Owner->IsInState(CHARACTER_STATE::CS_DriveVehicle);
    return m_Owner->IsInState(CHARACTER_STATE::CS_IDLE) ||
           (isDriving && !m_Owner->AStartPath && !m_Owner->m_IsRockerControl);
}

bool LeadingScript::IsOffBalance() const {
    using enum CHARACTER_STATE;
    return m_Owner->IsInAir() || m_Owner->GetAI().IsInAnyState({CS_BE_HIT, CS_BeHitToWall, CS_STANDUP});
}

void LeadingScript::OnReplaced() {
    if (!IsGone()) GiveBackMind();
    StopSelf();
}

// Measures how long he has been trying to move without getting anywhere. A shift of 0.15 from
// m_Place still adds to the time, while one of 0.25 sets a new m_Place and starts again from 0.
// While he waits or the player steers him, the time neither grows nor goes back.
void LeadingScript::Watch(float seconds) {
    constexpr float kStep = 0.2f;  // who is pushed back trembles
    const Vec3 here = m_Owner->GetPosition();
    if (GetWay(m_Place, here) > kStep) {
        m_Place = here;
        m_HeldTime = 0;
    } else if (!IsWaiting() && !m_Owner->m_IsRockerControl &&
               m_Owner->GetAI().IsInAnyState({CHARACTER_STATE::CS_MOVE, CHARACTER_STATE::CS_DriveVehicle})) {
        m_HeldTime += seconds;
    }
}

// Somebody stands there and holds him up: nobody comes nearer than up to him.
bool LeadingScript::IsTaken(Vec3 goal) const {
    constexpr float kGap = 0.2f;  // they keep a little less
    if (!IsHeldUp()) return false;
    const Vec3 here = m_Owner->GetPosition();
    for (const Ref<Character>& other : GameEntry::Character->GetAllCharacters()) {
        if (other == m_Owner || !other->IsVisible() || other->IsInAir() ||
            other->IsInState(CHARACTER_STATE::CS_DIE) || dynamic_cast<const CharacterPet*>(other.Get()))
            continue;
        // With radii of 0.5 each this is 1.2: the other has to stand within 1.2 of the goal and
        // also within 1.2 of him, so a crowd elsewhere does not count.
        const float near = m_Owner->GetProperty().Radius + other->GetProperty().Radius + kGap;
        const Vec3 there = other->GetPosition();
        if (GetWay(there, goal) <= near && GetWay(there, here) <= near) return true;
    }
    return false;
}

// Something stands there, and his way ends beside it.
bool LeadingScript::IsAtEnd(Vec3 goal) const {
    // A path that ends 0.8 from the goal counts as arrival once he waits at its end; one that ends
    // 1.5 away does not.
    constexpr float kBeside = 1;
    return m_End && IsWaiting() && GetWay(m_Owner->GetPosition(), *m_End) <= kArrived &&
           GetWay(*m_End, goal) <= kBeside;
}

// ---- to a point ----

void ScriptMove::OnEnter() {
    const Labels::Point* point = Labels::FindPathPoint(GetInt(2));
    if (!point) return ChangeToNext();
    m_Goal = Labels::PositionOf(*point);
    Start();
}

void ScriptMove::Start() {
    m_Owner = Labels::FindLiving(GetInt(1));
    if (!m_Owner) {
        const bool isKnown = GameEntry::Character->GetCharacterDataByLabel(GetInt(1)) != nullptr;
        // Goes on only when the label was known at the last try and no longer is. A label that was
        // not known before keeps the script waiting, as somebody may still bring him.
        if (std::exchange(m_IsKnown, isKnown) && !isKnown) ChangeToNext();  // he never comes
        return;
    }
    m_HasOwner = true;
    // The errand is claimed before TakeMind, so that a script that led him until now can give back
    // his AI flag first. Otherwise its stopped state would be remembered as his own.
    BeginErrand();
    TakeMind();
    Seek();
}

void ScriptMove::Seek() { m_Owner->MoveToPoint(m_Goal, On(&ScriptMove::OnPath, this), true); }

void ScriptMove::OnPath(bool found, Vec3 end) {
    // The answer to the path may come when the script has ended or the fighter is gone.
    if (!IsEnabled() || IsGone()) return;
    m_End = end;
    // Nobody is sent walking in the middle of a blow or a fall; OnUpdate seeks again once he
    // waits.
    if (!found || IsOffBalance()) return;
    LookToward(*m_Owner, m_Goal.x);
    m_IsMoving = true;
    WalkTo(*m_Owner, m_Goal, GetInt(4));
}

void ScriptMove::OnUpdate(float seconds) {
    if (!m_HasOwner) return Start();
    if (IsGone()) return ChangeToNext();  // he never comes
    Watch(seconds);
    const bool wasVisible = std::exchange(m_IsVisible, m_Owner->IsVisible());
    if (m_IsVisible && !wasVisible) TakeMind();  // it came back with his looks
    if (IsThere() && !IsOffBalance()) {
        m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
        GiveBackMind();
        return ChangeToNext();
    }
    const bool isCharmed = m_Owner->GetCurBeHitState(CharacterHitState::HIT_CHARM);
    if (m_Owner->m_IsRockerControl || isCharmed) {  // the player has his way first
        // Forgets the own order, so that a walk of the player's choosing is not taken for another
        // script's lead afterwards.
        m_IsMoving = false;
        return;
    }
    if (IsWaiting()) return Seek();
    // Another goal in m_MovePoint means that somebody else has sent him off since. The script then
    // stops itself instead of changing to the next stages.
    const bool isLedAway = m_IsMoving && m_Owner->IsInState(CHARACTER_STATE::CS_MOVE) &&
                           m_Owner->m_MoveAppear->m_MovePoint != m_Goal;
    if (isLedAway) StopSelf();  // whoever leads him now has him alone
    else if (NeedsOtherWay()) Seek();
}

// The third parameter is the distance that counts as arrival. With 0 nothing does: no distance is
// less than 0, and the other two ways ask for more than 0.
bool ScriptMove::IsThere() const {
    const float near = GetFloat(3);
    return GetWay(m_Owner->GetPosition(), m_Goal) < near ||
           (near > 0 && (IsTaken(m_Goal) || IsAtEnd(m_Goal)));
}

// ---- a jump ----

void ScriptCharacterJump::OnEnter() {
    const Labels::Point* point = Labels::FindPathPoint(GetInt(2));
    if (!point) return ChangeToNext();
    m_Goal = Labels::PositionOf(*point);
    Start();
    GoToNext();
}

void ScriptCharacterJump::Start() {
    m_Owner = Labels::FindLiving(GetInt(1));
    if (!m_Owner) return;
    m_HasOwner = true;
    TakeTask("jump " + std::to_string(m_Owner->GetId()));
    CharacterControllerManager& body = m_Owner->GetCCManager();
    const Vec3 from = m_Owner->GetPosition();
    const auto rise = static_cast<float>(GetInt(4));
    m_Way = Normalized(Vec3{m_Goal.x - from.x, 0, m_Goal.z - from.z});
    // "-1" has the speed worked out from the rise, the gravity and both places; any other text is
    // the speed itself.
    m_Speed =
        GetText(5) == "-1" ? BattleHelper::GetFlyHoriSpeed(rise, body.Gravity, m_Goal, from) : GetFloat(5);
    m_Owner->UseFace = true;
    m_Owner->ForceSetToDir(m_Way);
    // This flag, IsInvincible_AI and UseFace hold for the flight, and Land takes them back
    // together. Whoever adds another here has to undo it there.
    m_Owner->GetAI().IsStopAI_InJump = true;
    m_Owner->GetProperty().IsInvincible_AI = true;
    m_Owner->SetLayerRecursively(m_Owner->GetObject().GetLayer());
    m_Owner->MoveToPoint(m_Goal, {}, true);
    body.CharacterGravitySpeed = rise;
    const bool isRunning = m_Speed >= m_Owner->GetProperty().GetRunSpeed();
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_JUMPUP,
                                      {m_Owner->GetCharacterDirection(), isRunning, Vec3{}});
}

// The way across comes from here: each update moves him by the same direction and speed while he
// rises or falls. Once he is in neither state and on the ground, he lands.
void ScriptCharacterJump::OnUpdate(float) {
    if (!m_HasOwner) return Start();
    if (!m_Owner || !m_Owner->IsAvailable()) return StopSelf();
    if (m_Owner->GetAI().IsInAnyState({CHARACTER_STATE::CS_JUMPUP, CHARACTER_STATE::CS_FALLDOWN}))
        return m_Owner->Move(m_Way, m_Speed);
    if (m_Owner->GetCCManager().IsGround()) Land();
}

void ScriptCharacterJump::Land() {
    CharacterAI& ai = m_Owner->GetAI();
    if (GetText(3).empty()) ai.SendStateMessage(CHARACTER_STATE::CS_IDLE);
    else ai.SendStateMessage(CHARACTER_STATE::CS_PLAYANIMATION, {GetInt(3)});
    // Asked again, because the message just sent may have changed what became of him.
    if (m_Owner && m_Owner->IsAvailable()) {
        m_Owner->GetProperty().IsInvincible_AI = false;
        ai.IsStopAI_InJump = false;
        m_Owner->UseFace = false;
        // Walls that are there for heroes still hold them.
        if (!m_Owner->IsMainPlayer()) m_Owner->GetObject().SetLayer(layers::Monster);
    }
    StopSelf();
}

// ---- from point to point ----

void ScriptLoopMove::OnEnter() {
    const std::vector<int32_t> ids = OtherTool::SplitToIntList(GetText(3), "|");
    for (size_t i = 0; i < ids.size(); ++i) {
        const Labels::Point* point = Labels::FindPathPoint(ids[i]);
        // A point that is named twice, as in "3|5|3", or that the map lacks makes the script give
        // up the whole round and move on.
        if (!point || std::find(ids.begin(), ids.begin() + static_cast<ptrdiff_t>(i), ids[i]) !=
                          ids.begin() + static_cast<ptrdiff_t>(i))
            return ChangeToNext();
        m_Points.push_back(Labels::PositionOf(*point));
    }
    if (m_Points.empty()) return ChangeToNext();
    GoToNext();
    // The stages begun by GoToNext may have ended this script.
    if (IsEnabled()) Start();
}

void ScriptLoopMove::Start() {
    m_Owner = Labels::FindLiving(GetInt(1));
    if (!m_Owner) return;
    m_HasOwner = true;
    if (GetInt(5) == Shuffled) Shuffle();
    EndTask(GetErrand());
    // The round has a task of its own beside the errand. A later errand therefore does not replace
    // it: OnUpdate pauses while the errand is taken and carries on afterwards.
    TakeTask("round " + std::to_string(m_Owner->GetId()));
    TakeMind();
    // TakeMind has just stopped the AI; this lets it run again for somebody who may fight on his
    // round.
    m_Owner->GetAI().IsStopAI = !MayFight();
    Next();
}

// Moves to the next point only if the present one is reached; otherwise it seeks a new way to the
// same one. With three points, reaching index 2 gives 3, and then a looping round starts again at
// 0 while a simple one ends.
void ScriptLoopMove::Next() {
    if (m_Goal && (IsThere() || IsAtEnd(*m_Goal))) ++m_Index;
    if (m_Index >= m_Points.size()) {
        if (GetInt(5) != Looping && GetInt(5) != Shuffled) {
            m_Owner->GetAI().IsStopAI = false;
            return StopSelf();
        }
        m_Index = 0;
        if (GetInt(5) == Shuffled) Shuffle();
    }
    m_Goal = m_Points[m_Index];
    // The end and the held time belong to the last path and would let IsAtEnd or IsTaken judge the
    // new goal by old values.
    m_End.reset();
    m_HeldTime = 0;
    m_Owner->MoveToPoint(*m_Goal, On(&ScriptLoopMove::OnPath, this), true);
}

bool ScriptLoopMove::IsThere() const {
    // Height counts here, unlike in ScriptMove, which measures on the ground.
    return Length(*m_Goal - m_Owner->GetPosition()) <= kArrived || IsTaken(*m_Goal);
}

// Whoever was first comes last, so nobody stays where he is.
void ScriptLoopMove::Shuffle() {
    std::vector<Vec3> shuffled;
    for (const Vec3 point : m_Points)
        shuffled.insert(shuffled.begin() + GameRandom.Int(0, static_cast<int>(shuffled.size())), point);
    m_Points = shuffled;
}

void ScriptLoopMove::OnPath(bool found, Vec3 end) {
    if (!IsEnabled() || !found || IsGone()) return;
    m_End = end;
    if (IsOffBalance()) return;
    LookToward(*m_Owner, m_Goal->x);
    WalkTo(*m_Owner, *m_Goal, GetInt(6));
}

void ScriptLoopMove::OnUpdate(float seconds) {
    if (!m_HasOwner) return Start();
    if (IsGone()) return StopSelf();
    if (IsTaskTaken(GetErrand())) return;
    if (MayFight() && !m_Owner->IsTargetInInvalid(m_Owner->GetMyCurrentTarget(), true, RelationType::Hostile))
        return;  // he fights
    Watch(seconds);
    CharacterAI& ai = m_Owner->GetAI();
    if (ai.IsInState(CHARACTER_STATE::CS_MOVE) && m_Goal && IsThere())
        ai.SendStateMessage(CHARACTER_STATE::CS_IDLE);
    else if (NeedsOtherWay()) return Next();
    // From here on he stands idle, at his point or wherever something stopped him. With a fourth
    // parameter of 1.5 and updates of 0.5 seconds, the third one sends him on.
    if (!IsWaiting()) return;
    m_Waited += seconds;
    if (m_Waited < GetFloat(4)) return;
    m_Waited = 0;
    Next();
}

// ---- after somebody ----

void ScriptCharacterFollow::OnEnter() {
    m_Owner = Labels::Find(GetInt(1));
    if (!m_Owner) return ChangeToNext();
    BeginErrand();
    // Also ends a follower that was interrupted earlier and is parked under the waiting task.
    EndTask(GetWaiting());
    // A 0 here calls off the following: the errand just claimed replaces whoever led him, and
    // Finish switches his AI on.
    if (GetInt(3) == 0) {
        m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
        return Finish();
    }
    m_Target = Labels::Find(GetInt(2));
    if (!m_Target) return ChangeToNext();
    if (IsThere() && m_Owner->IsInState(CHARACTER_STATE::CS_MOVE) && !m_Owner->m_IsRockerControl)
        m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);  // or he would run on past him
    Follow();
}

// He follows one at a time.
void ScriptCharacterFollow::OnReplaced() {
    // The first time another script takes the errand, this one only parks under the waiting task.
    // If that is taken too, the exchange gives true and the script ends for good.
    if (IsGone() || std::exchange(m_IsInterrupted, true)) return LeadingScript::OnReplaced();
    TakeTask(GetWaiting());
}

// Whoever flinches or flies does so to the end.
bool ScriptCharacterFollow::MayWalk() const {
    return IsWaiting() ||
           m_Owner->GetAI().IsInAnyState({CHARACTER_STATE::CS_MOVE, CHARACTER_STATE::CS_PLAYANIMATION});
}

bool ScriptCharacterFollow::IsThere() const {
    const Vec3 goal = m_Target->GetPosition();
    return Length(goal - m_Owner->GetPosition()) <= GetFloat(4) || IsTaken(goal);
}

void ScriptCharacterFollow::Follow() {
    // Somebody already beside his target keeps his own mind. OnUpdate then does not finish but
    // waits until the target has moved off.
    if (IsThere()) return;
    // Takes the mind once, so the remembered flag stays the one from before. The next line stops
    // the AI again each time, in case something has switched it on.
    if (!HasMind()) TakeMind();
    m_Owner->GetAI().IsStopAI = true;
    if (!MayWalk()) return;
    m_Owner->MoveToPoint(m_Target->GetPosition(), On(&ScriptCharacterFollow::OnPath, this), true);
}

void ScriptCharacterFollow::OnPath(bool found, Vec3 end) {
    // Everything is asked again, as he may have been hit or led elsewhere since the path was
    // requested.
    if (!IsEnabled() || !found || IsGone() || IsTaskTaken(GetErrand()) || !MayWalk()) return;
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE,
                                      {MoveType::MT_MoveToPos, end, 1.0f, GetFloat(4),
                                       StateCallback(On(&ScriptCharacterFollow::OnArrival, this))});
}

void ScriptCharacterFollow::OnArrival(Ptr<Character> /*follower*/) {
    // An arrival while another script leads him does not end the following.
    if (IsEnabled() && !m_IsInterrupted) Finish();
}

void ScriptCharacterFollow::Finish() {
    if (!IsGone()) m_Owner->GetAI().IsStopAI = false;
    ChangeToNext();
}

void ScriptCharacterFollow::OnUpdate(float seconds) {
    if (IsGone()) return ChangeToNext();
    Watch(seconds);
    if (IsTaskTaken(GetErrand())) return;  // he is led elsewhere
    // The errand is free again, so the parked script claims it and takes up the following where it
    // was.
    if (std::exchange(m_IsInterrupted, false)) BeginErrand();
    if (!m_Target || !m_Target->IsAvailable()) {
        GiveBackMind();
        return ChangeToNext();
    }
    if (HasMind() && IsThere() && (IsWaiting() || IsHeldUp())) {  // a blow may have brought him there
        m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
        return Finish();
    }
    if (!m_Owner->IsInState(CHARACTER_STATE::CS_MOVE) || NeedsOtherWay()) Follow();
}

}  // namespace game
