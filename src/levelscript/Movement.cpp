#include "levelscript/Movement.h"

#include "action/appears/Move.h"
#include "base/Random.h"
#include "combat/BattleHelper.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "engine/Layers.h"
#include "levelscript/Labels.h"

namespace game {
namespace {

constexpr int32_t kRuns = 2;  // a walking mode of the rows
constexpr float kArrived = 0.2f;

bool IsGone(const Ref<Character>& character) { return !character || !character->IsAvailable(); }

void LookToward(Character& fighter, float x) {
    fighter.SetCharacterDirection(x < fighter.GetPosition().x ? CharacterDirection::Left
                                                              : CharacterDirection::Right);
}

void WalkTo(Character& fighter, Vec3 goal, int32_t mode) {
    fighter.m_MoveAppear->SetMoveMode(mode == kRuns ? MoveMode::ForwardRun : MoveMode::Forward);
    fighter.GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE, {MoveType::MT_MoveToPos, goal, 1.0f});
}

}  // namespace

void FlashCharacters(const LevelScriptBase& script) {
    const Labels::Point* point = Labels::FindPathPoint(script.GetInt(2));
    if (!point) return;
    for (const Ref<Character>& one : Labels::GetMonsterSet(script.GetInt(1)))
        one->GetObject().SetPosition(Labels::PositionOf(*point));
}

// ---- to a point ----

void ScriptMove::OnEnter() {
    const Labels::Point* point = Labels::FindPathPoint(GetInt(2));
    if (!point) return ChangeToNext();
    m_Goal = Labels::PositionOf(*point);
    Start();
}

void ScriptMove::Start() {
    m_Owner = GameEntry::Character->GetCharacterByLabel(GetInt(1));
    if (!m_Owner) return;
    m_HasOwner = true;
    m_WasStopped = std::exchange(m_Owner->GetAI().IsStopAI, true);
    Seek();
}

void ScriptMove::Seek() { m_Owner->MoveToPoint(m_Goal, On(&ScriptMove::OnPath, this), true); }

void ScriptMove::OnPath(bool found, Vec3 /*end*/) {
    if (!IsEnabled() || !found || IsGone(m_Owner)) return;
    LookToward(*m_Owner, m_Goal.x);
    m_IsMoving = true;
    WalkTo(*m_Owner, m_Goal, GetInt(4));
}

void ScriptMove::OnUpdate(float) {
    if (!m_HasOwner) return Start();
    if (IsGone(m_Owner)) return StopSelf();
    CharacterAI& ai = m_Owner->GetAI();
    Vec3 way = m_Goal - m_Owner->GetPosition();
    way.y = 0;
    if (Length(way) < GetFloat(3)) {
        ai.SendStateMessage(CHARACTER_STATE::CS_IDLE);
        ai.IsStopAI = m_WasStopped;
        return ChangeToNext();
    }
    if (ai.IsInState(CHARACTER_STATE::CS_IDLE)) return Seek();
    // Something else leads him away.
    if (m_IsMoving && ai.IsInState(CHARACTER_STATE::CS_MOVE) && m_Owner->m_MoveAppear->m_MovePoint != m_Goal)
        StopSelf();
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
    m_Owner = GameEntry::Character->GetCharacterByLabel(GetInt(1));
    if (!m_Owner) return;
    m_HasOwner = true;
    CharacterControllerManager& body = m_Owner->GetCCManager();
    const Vec3 from = m_Owner->GetPosition();
    const auto rise = static_cast<float>(GetInt(4));
    m_Way = Normalized(Vec3{m_Goal.x - from.x, 0, m_Goal.z - from.z});
    m_Speed =
        GetText(5) == "-1" ? BattleHelper::GetFlyHoriSpeed(rise, body.Gravity, m_Goal, from) : GetFloat(5);
    m_Owner->UseFace = true;
    m_Owner->ForceSetToDir(m_Way);
    m_Owner->GetAI().IsStopAI_InJump = true;
    m_Owner->GetProperty().IsInvincible_AI = true;
    m_Owner->SetLayerRecursively(m_Owner->GetObject().GetLayer());
    m_Owner->MoveToPoint(m_Goal, {}, true);
    body.CharacterGravitySpeed = rise;
    const bool isRunning = m_Speed >= m_Owner->GetProperty().GetRunSpeed();
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_JUMPUP,
                                      {m_Owner->GetCharacterDirection(), isRunning, Vec3{}});
}

void ScriptCharacterJump::OnUpdate(float) {
    if (!m_HasOwner) return Start();
    if (IsGone(m_Owner)) return StopSelf();
    if (m_Owner->GetAI().IsInAnyState({CHARACTER_STATE::CS_JUMPUP, CHARACTER_STATE::CS_FALLDOWN}))
        return m_Owner->Move(m_Way, m_Speed);
    if (m_Owner->GetCCManager().IsGround()) Land();
}

void ScriptCharacterJump::Land() {
    CharacterAI& ai = m_Owner->GetAI();
    if (GetText(3).empty()) ai.SendStateMessage(CHARACTER_STATE::CS_IDLE);
    else ai.SendStateMessage(CHARACTER_STATE::CS_PLAYANIMATION, {GetInt(3)});
    if (!IsGone(m_Owner)) {
        m_Owner->GetProperty().IsInvincible_AI = false;
        ai.IsStopAI_InJump = false;
        m_Owner->UseFace = false;
        m_Owner->GetObject().SetLayer(layers::Monster);
    }
    StopSelf();
}

// ---- from point to point ----

void ScriptLoopMove::OnEnter() {
    const std::vector<int32_t> ids = OtherTool::SplitToIntList(GetText(3), "|");
    for (size_t i = 0; i < ids.size(); ++i) {
        const Labels::Point* point = Labels::FindPathPoint(ids[i]);
        if (!point || std::find(ids.begin(), ids.begin() + static_cast<ptrdiff_t>(i), ids[i]) !=
                          ids.begin() + static_cast<ptrdiff_t>(i))
            return ChangeToNext();
        m_Points.push_back(Labels::PositionOf(*point));
    }
    if (m_Points.empty()) return ChangeToNext();
    GoToNext();
    if (IsEnabled()) Start();
}

void ScriptLoopMove::Start() {
    m_Owner = GameEntry::Character->GetCharacterByLabel(GetInt(1));
    if (!m_Owner) return;
    m_HasOwner = true;
    if (GetInt(5) == Shuffled) Shuffle();
    m_Owner->GetAI().IsStopAI = GetInt(2) != 1;
    Next();
}

void ScriptLoopMove::Next() {
    if (m_Goal && Length(*m_Goal - m_Owner->GetPosition()) <= kArrived) ++m_Index;
    if (m_Index >= m_Points.size()) {
        if (GetInt(5) != Looping && GetInt(5) != Shuffled) {
            m_Owner->GetAI().IsStopAI = false;
            return StopSelf();
        }
        m_Index = 0;
        if (GetInt(5) == Shuffled) Shuffle();
    }
    m_Goal = m_Points[m_Index];
    m_Owner->MoveToPoint(*m_Goal, On(&ScriptLoopMove::OnPath, this), true);
}

// Whoever was first comes last, so nobody stays where he is.
void ScriptLoopMove::Shuffle() {
    std::vector<Vec3> shuffled;
    for (const Vec3 point : m_Points)
        shuffled.insert(shuffled.begin() + GameRandom.Int(0, static_cast<int>(shuffled.size())), point);
    m_Points = shuffled;
}

void ScriptLoopMove::OnPath(bool found, Vec3 /*end*/) {
    if (!IsEnabled() || !found || IsGone(m_Owner)) return;
    LookToward(*m_Owner, m_Goal->x);
    WalkTo(*m_Owner, *m_Goal, GetInt(6));
}

void ScriptLoopMove::OnUpdate(float seconds) {
    if (!m_HasOwner) return Start();
    if (IsGone(m_Owner)) return StopSelf();
    if (GetInt(2) == 1 &&
        !m_Owner->IsTargetInInvalid(m_Owner->GetMyCurrentTarget(), true, RelationType::Hostile))
        return;  // he fights
    CharacterAI& ai = m_Owner->GetAI();
    if (ai.IsInState(CHARACTER_STATE::CS_MOVE) && m_Goal &&
        Length(*m_Goal - m_Owner->GetPosition()) <= kArrived)
        ai.SendStateMessage(CHARACTER_STATE::CS_IDLE);
    if (!ai.IsInState(CHARACTER_STATE::CS_IDLE)) return;
    m_Waited += seconds;
    if (m_Waited < GetFloat(4)) return;
    m_Waited = 0;
    Next();
}

// ---- after somebody ----

void ScriptCharacterFollow::OnEnter() {
    m_Owner = GameEntry::Character->GetCharacterByLabel(GetInt(1));
    if (!m_Owner) return ChangeToNext();
    if (GetInt(3) == 0) {
        m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
        if (!IsGone(m_Owner)) m_Owner->GetAI().IsStopAI = false;
        return ChangeToNext();
    }
    m_Target = GameEntry::Character->GetCharacterByLabel(GetInt(2));
    if (!m_Target) return ChangeToNext();
    Follow();
}

bool ScriptCharacterFollow::IsThere() const {
    return Length(m_Target->GetPosition() - m_Owner->GetPosition()) <= GetFloat(4);
}

void ScriptCharacterFollow::Follow() {
    m_Time = 0;
    if (IsThere()) return;
    m_Owner->GetAI().IsStopAI = true;
    m_Owner->MoveToPoint(m_Target->GetPosition(), On(&ScriptCharacterFollow::OnPath, this), true);
}

void ScriptCharacterFollow::OnPath(bool found, Vec3 end) {
    if (!IsEnabled() || !found || IsGone(m_Owner)) return;
    m_End = end;
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE,
                                      {MoveType::MT_MoveToPos, end, 1.0f, GetFloat(4),
                                       StateCallback(On(&ScriptCharacterFollow::OnArrival, this))});
}

// Also comes when a way is cut short. Its end may still be far below him, and nearer there is none.
void ScriptCharacterFollow::OnArrival(Ptr<Character> /*follower*/) {
    constexpr float kSlack = 0.5f;
    if (!IsEnabled()) return;
    if (!IsGone(m_Owner)) {
        const Vec3 way = m_End - m_Owner->GetPosition();
        if (std::hypot(way.x, way.z) > GetFloat(4) + kSlack) return;  // the next look finds another
        m_Owner->GetAI().IsStopAI = false;
    }
    ChangeToNext();
}

void ScriptCharacterFollow::OnUpdate(float seconds) {
    constexpr float kLooksAgain = 0.5f;
    if (IsGone(m_Owner) || IsGone(m_Target)) return;
    m_Time += seconds;
    if (m_Time >= kLooksAgain || !m_Owner->IsInState(CHARACTER_STATE::CS_MOVE)) Follow();
}

}  // namespace game
