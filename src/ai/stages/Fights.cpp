/*
 * Runs a fight as a loop over updates: the pause after the last blow runs down, the kind of stage
 * picks a skill, and the fighter walks beside the target until gap and depth fit, then releases
 * it. In between it keeps a waiting place that moves with the target. m_Skill carries the choice
 * from one update to the next until the cast clears it. Ends and hold-ups of ways come back
 * through OnWay, where m_LastWay tells a way to the target from one to the waiting place. ReadRow
 * has to reach Prepare first, for until then OnUpdate only counts time.
 */
#include "action/State.h"
#include "ai/stages/Fight.h"
#include "ai/stages/Stages.h"
#include "base/Log.h"
#include "base/Random.h"
#include "combat/RowNumbers.h"
#include "combat/SkillController.h"
#include "common/OtherTool.h"
#include "config/tables/AITables.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

// Monsters and those who are called: they fight by their rows.

namespace game {

using CS = CHARACTER_STATE;

// ---- to come near ----

constexpr float kGetsOn = 0.2f;  // metres; who stays within them is held up

void ApproachStage::OnEnter() {
    AIFSMState::OnEnter();
    // The choosers go on with a skill that is already set, so one left from an earlier stay would
    // be taken up again.
    m_Skill = nullptr;
}

void ApproachStage::OnLeave() {
    m_Skill = nullptr;
    AIFSMState::OnLeave();
}

// m_BarredAt stays put while this is false, so small pushes add up: four of 0.03 the same way make
// 0.12 and lift the bars.
bool ApproachStage::HasMoved(const Character& target) const {
    constexpr float kHasMoved = 0.1f;
    const Vec3 there = target.GetPosition();
    return Length({there.x - m_BarredAt.x, 0, there.z - m_BarredAt.z}) > kHasMoved;  // not by a jump
}

bool ApproachStage::IsInReach(const Character& target, float least, float most, float depth) const {
    constexpr float kBeforeHim = 0.91f;  // where nobody comes beside him; a bite just reaches so far
    constexpr float kStretch = 0.5f;     // farther, where it comes no nearer
    const Vec3 here = GetOwner().GetPosition();
    const float gap = GetGap(target);
    // With both sides closed it cannot keep a least distance, so that falls away. For most 1.5 and
    // depth 0.3 it now strikes at up to 1.5 and 0.91, and at up to 2.0 and 1.41 once it is held
    // up. Both end as soon as the target moves.
    if (m_IsEnclosed && !HasMoved(target)) {
        const float stretch = m_IsNearest && Distance(here, m_Here) < kGetsOn ? kStretch : 0;
        least = 0;
        most += stretch;
        depth = std::max(depth, kBeforeHim) + stretch;
    }
    return least <= gap && gap <= most && std::abs(here.z - target.GetPosition().z) <= depth;
}

// Entries 101 to 103 are codes, any other number is a slot. A slot with one of these numbers could
// not be reached.
static Ptr<Skill> FindSkillOf(const Character& owner, int32_t entry) {
    enum Code { kRunAttack = 101, kJumpAttack, kFalldownAttack };
    const Ptr<SkillController> skills = owner.GetSkills();
    if (!skills) return nullptr;
    switch (entry) {
        case kRunAttack: return skills->GetSkill(owner.RunAttackSkillId);
        case kJumpAttack: return skills->GetSkill(owner.JumpAttackSkillId);
        case kFalldownAttack: return skills->GetSkill(owner.FalldownAttackSkillId);
        default: return skills->GetSkillByAutoReleaseIndex(entry);
    }
}

Ptr<Skill> ApproachStage::FindSkill(int32_t entry) const {
    const Ptr<Skill> skill = FindSkillOf(GetOwner(), entry);
    if (!skill)  // he may only stand there
        LogErrorOnce("CharacterStageAI " + std::to_string(GetCharacterStageAIInfo()->ID) +
                     " strikes with skill " + std::to_string(entry) + ", which character " +
                     std::to_string(GetOwner().GetRow().CHARACTER_ID) + " lacks");
    return skill;
}

// Null is allowed here and means no, so what FindSkill returns can be passed on untested.
bool ApproachStage::CheckCast(Ptr<Skill> skill) const {
    return skill && skill->IsPointEnough() &&
           GetOwner().GetSkills()->CheckSkillCastState(skill->GetSkillID());
}

bool ApproachStage::MustWait(const Skill& skill) const {
    // A skill unfit for the present state counts against it only when the fighter stands or walks.
    // In other states, as during a blow, the mismatch alone does not throw the drawn skill away.
    const bool cannotBegin = IsIn({CS::CS_IDLE, CS::CS_MOVE}) && !GetOwner().GetSkills()->IsStateFor(skill);
    return cannotBegin || skill.IsInCD() || !skill.IsMPEnough() || !skill.IsPointEnough();
}

// Needs a chosen skill; TryMoveToTarget turns back before this when there is none.
float ApproachStage::GetFollowGap() const { return m_Skill->m_SkillConfigInfo->ATTACK_FOLLOW_POINT; }

void ApproachStage::TryMoveToTarget(bool otherSide) {
    if (!m_Skill || !IsFree() || GetOwner().IsInFinding) return;
    // The caller makes sure that there is a target.
    const Character& target = *GetOwner().GetMyCurrentTarget();
    const Vec3 there = target.GetPosition();
    if (HasMoved(target)) {
        m_BarredAt = there;
        m_IsBarred = {};
    }
    // The side that failed is still in m_Left, so it must be barred before the next line works out
    // the side anew.
    if (otherSide) m_IsBarred[m_Left] = true;
    m_Left = there.x > GetOwner().GetPosition().x;
    const auto isOpen = [&] {
        return !m_IsBarred[m_Left] && !GetPosNotCanMove(GetPlaceBeside(target, GetFollowGap()));
    };
    // isOpen reads m_Left at each call, so the second call asks about the other side. From x 2 to
    // a target at x 5, m_Left is true; if that side is barred it turns false, and if that one is
    // closed too, the target counts as enclosed.
    if (!isOpen()) m_Left = !m_Left;
    m_IsEnclosed = !isOpen();
    if (!m_IsEnclosed) WalkTo(GetPlaceBeside(target, GetFollowGap()), Way::ToTarget);
    else if (m_IsBarred[0] || m_IsBarred[1]) WalkTo(there);
}

// Who stands where the way ends reaches nobody from there, unless his last step brings the target into reach.
// Who is held up before, by a crate, a bystander, a boss or the target, tries the other side, too, though
// they push him to and fro.
void ApproachStage::OnWay(bool isFound, Vec3 end) {
    constexpr float kIsThere = 0.1f, kHeldUp = 0.5f;  // metres; seconds
    if (!IsEntered() || !isFound) return AIFSMState::OnWay(isFound, end);
    const Vec3 here = GetOwner().GetPosition();
    const float left = Distance(here, end);
    m_Held += GetOwner().GetWorld().GetClock().m_FrameTime;
    // Time adds up only while it walks and stays within 0.2 of m_Here. At 0.05 s a frame, about
    // ten such calls make it held up.
    if (m_LastWay == Way::ToWait || !IsIn({CS::CS_MOVE}) || Distance(here, m_Here) >= kGetsOn) {
        m_Here = here;
        m_Held = 0;
    }
    const bool isHeld = m_Held >= kHeldUp;
    // IsInReach stretches the reach by this, so it is set only when neither side is left to try.
    m_IsNearest = m_IsEnclosed && (isHeld || left < kIsThere);
    if (left >= kIsThere && (!isHeld || m_LastWay != Way::ToTarget)) return AIFSMState::OnWay(isFound, end);
    const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
    if (m_LastWay != Way::ToTarget || !target) return;
    // With a gap of 1.55, a cast distance of 1.5 and 0.08 still to go, 0.05 is missing and the
    // last step covers it. With a gap of 1.65 it would not, and the side is given up.
    const float missing = m_Skill ? GetGap(*target) - m_Skill->GetCastDis() : 0;
    if (!isHeld && 0 < missing && missing < left) return AIFSMState::OnWay(isFound, end);
    // The new way gets its own half second; otherwise it could be given up at the next call.
    m_Held = 0;
    TryMoveToTarget(true);
}

// ---- to strike ----

void FightStage::Prepare(std::string_view cooling, std::string_view firstWait, const Waiting& waiting) {
    m_Cooling = ReadNumbers<2>(cooling);
    m_FirstWait = firstWait;
    m_Waiting = waiting;
    // Without a row this stays false, and the stage neither strikes nor walks to a place.
    m_IsReady = true;
}

void FightStage::OnEnter() {
    ApproachStage::OnEnter();
    WaitBeforeFirstSkill(m_FirstWait);
}

void FightStage::OnUpdate(float seconds) {
    AIFSMState::OnUpdate(seconds);
    // The pause stands still during a blow: with 2 s drawn at the cast and a blow of 1 s, the next
    // comes after 3 s at the earliest.
    if (!IsIn({CS::CS_SKILL})) m_Cool -= seconds;
    m_SinceLook += seconds;
    if (!m_IsReady || GoBack()) return;
    if (GetTarget()) TryAutoAttackBySkill();
}

void FightStage::TryAutoAttackBySkill() {
    const bool isRested = GetCanFirstSkill() && m_Cool <= 0;
    const bool isReady = isRested && (IsIn({CS::CS_SKILL}) ? GetOwner().IsCanCombo : ChooseSkill());
    // Holds the skill until ReleaseSkill, as m_Skill is cleared before.
    const Shared<Skill> skill = m_Skill.Get();
    const Character& target = *GetOwner().GetMyCurrentTarget();  // the choice may have found a nearer one
    if (!isReady || !skill) return TryMoveToPoint(target, false);
    OnChosen();
    // Out of reach, m_Skill is kept, so the following updates go on with the same skill while it
    // walks.
    if (!IsInReach(target, skill->GetCastDisMin(), skill->GetCastDis(), skill->GetCastDisZ()))
        return TryMoveToTarget(false);
    m_Skill = nullptr;
    m_Cool = GameRandom.Float(m_Cooling[0], m_Cooling[1]);
    OnCast();
    GetOwner().GetSkills()->ReleaseSkill(skill.Get());
}

// ---- to wait ----

void FightStage::TryMoveToPoint(const Character& target, bool otherSide) {
    if (!IsFree() || GetOwner().IsInFinding) return;
    if (m_Offset == Vec3{}) {
        ChoosePlace(target, otherSide);
    } else {
        if (m_SinceLook < m_Manner.m_LooksEvery) return;
        m_SinceLook = 0;
        const float distance = Distance(GetOwner().GetPosition(), target.GetPosition() + m_Offset);
        // Who gets nearer is left to walk. At 3.0 before and 2.6 now nothing happens; pushed back
        // to 2.8, it is measured against m_Leave and m_Arrive. With m_RemembersNearest 2.6 stays
        // the measure, so a target who walks off does not draw it along. Between the two limits it
        // goes on as it was.
        const bool comesNearer = distance < m_PlaceDistance;
        if (comesNearer || !m_Manner.m_RemembersNearest) m_PlaceDistance = distance;
        if (comesNearer) return;
    }
    if (m_PlaceDistance > m_Waiting.m_Leave) {
        WalkTo(target.GetPosition() + m_Offset, Way::ToWait);
    } else if (m_PlaceDistance < m_Waiting.m_Arrive) {
        Rest();
    }
}

void FightStage::ChoosePlace(const Character& target, bool otherSide) {
    m_Left = otherSide ? !m_Left : GameRandom.Float(0, 1) < 0.5f;
    const Vec3 place = PutOnGround(GetPlaceBeside(target, m_Waiting.m_Aside) + Scatter(m_Waiting.m_Scatter));
    // Kept relative to the target: a place at x 13 beside a target at x 10 becomes 15 when he goes
    // to 12.
    m_Offset = place - target.GetPosition();
    m_PlaceDistance = Distance(GetOwner().GetPosition(), place);
}

void FightStage::OnWay(bool isFound, Vec3 end) {
    if (!IsEntered() || (!isFound && m_Manner.m_SkipsFailedWays)) return;
    const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
    const bool isMissed = m_LastWay == Way::ToWait && target && target->IsAvailable() &&
                          IsMissed(target->GetPosition() + m_Offset, end);
    if (!isMissed) return ApproachStage::OnWay(isFound, end);
    // Without this TryMoveToPoint would keep to the missed place instead of choosing one on the
    // other side.
    ForgetPlace();
    if (IsAsking() || m_Skill) return;  // who can strike by now searches no further
    TryMoveToPoint(*target, true);
}

// ---- the kinds ----

namespace {

// Uses its skills one after the other, and begins again.
class AttackStage final : public FightStage {
public:
    AttackStage() : FightStage({.m_Tolerance = 0.2f}) {}

private:
    void ReadRow(int32_t id) override {
        const auto* row = DataConfigAIStageAttackInfoList::Singleton().GetInfoById(id);
        if (!row) return;
        m_Sequence = OtherTool::SplitToInt(row->SKILL, "|");
        Prepare(row->SKILL_COOLING, row->SKILL_FIRST,
                {row->DISTANC_POSITION, row->DISTANC_RADIUS, row->DISTANC_BACK, row->DISTANC_MIN});
    }

    void OnEnter() override {
        FightStage::OnEnter();
        m_Next = 0;
    }

    bool ChooseSkill() override {
        if (CheckCast(m_Skill.Get())) return true;
        // A null m_Skill means that m_Next is still to be tried; a set one has just failed, so the
        // search starts behind it. Past the end it gives up for this update and starts from the
        // first entry at the next, also after the last skill was cast.
        for (size_t next = m_Skill ? m_Next + 1 : m_Next; next < m_Sequence.size(); ++next) {
            m_Skill = FindSkill(m_Sequence[next]);
            if (!CheckCast(m_Skill.Get())) continue;
            m_Next = next;
            return true;
        }
        m_Skill = nullptr;
        m_Next = 0;
        return false;
    }

    // Works together with the cleared m_Skill: the next search begins at the following entry.
    void OnCast() override { ++m_Next; }

    std::vector<int32_t> m_Sequence;
    size_t m_Next = 0;
};

// Draws each skill.
class DrawingStage : public FightStage {
protected:
    using FightStage::FightStage;

    bool ChooseSkill() override {
        if (!m_Skill) m_Skill = FindSkill(m_Skills.GetRandom());
        if (!m_Skill) return false;
        // One that must wait is dropped, and the next update draws again. One that merely cannot
        // be cast at this moment is kept.
        if (!MustWait(*m_Skill)) return CheckCast(m_Skill.Get());
        m_Skill = nullptr;
        return false;
    }

    Probability<int32_t> m_Skills;
};

class AttackRandomStage final : public DrawingStage {
public:
    AttackRandomStage() : DrawingStage({.m_SkipsFailedWays = true}) {}

private:
    void ReadRow(int32_t id) override {
        const auto* row = DataConfigAIStageAttackRandomInfoList::Singleton().GetInfoById(id);
        if (!row) return;
        m_Skills = ReadWeights(row->SKILL);
        Prepare(row->SKILL_COOLING, row->SKILL_FIRST,
                {row->DISTANC_POSITION, row->DISTANC_RADIUS, row->DISTANC_BACK, row->DISTANC_MIN});
    }
    // After each blow it waits somewhere else.
    void OnCast() override { ForgetPlace(); }
};

// Who was called never goes far from his master.
class AttackSummonStage final : public DrawingStage {
public:
    AttackSummonStage() : DrawingStage({.m_LooksEvery = 1, .m_RemembersNearest = true}) {}

private:
    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageAttackSummInfoList::Singleton().GetInfoById(id);
        if (!m_Own) return;
        m_Skills = ReadWeights(m_Own->SKILL);
        // DISTANC_BACK serves twice, as the distance beside the target and as the one from which
        // it sets out.
        Prepare(m_Own->SKILL_COOLING, m_Own->SKILL_FIRST,
                {m_Own->DISTANC_BACK, m_Own->DISTANC_RADIUS, m_Own->DISTANC_BACK, m_Own->DISTANC_MIN});
    }
    // The nearest distance remembered would stay small after it has run to the target, and it
    // would not set out for its place again.
    void OnChosen() override { ForgetPlace(); }

    bool GoBack() override {
        const Ptr<Character> master = FindMaster(GetOwner());
        // TryMoveToPoint sets m_SinceLook back, but OnUpdate asks here first, so the master comes
        // before the waiting place.
        if (GetOwner().IsInFinding || m_SinceLook <= 1) return false;
        if (!master || !IsTooFar(*master)) return false;
        const Vec3 place =
            PutOnGround(GetPlaceBeside(*master, m_Waiting.m_Scatter) + Scatter(m_Waiting.m_Scatter));
        const float distance = Distance(GetOwner().GetPosition(), place);
        if (distance > m_Waiting.m_Leave) WalkTo(place);
        else if (distance < m_Waiting.m_Arrive) Rest();
        // True even when it only rests: as long as the master is too far, it does not strike.
        return true;
    }

    bool IsTooFar(const Character& master) const {
        const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
        const bool isFighting = target && target->IsAvailable();
        // m_Own is set here, as OnUpdate asks for m_IsReady before GoBack. With limits of 3 and 8
        // in a fight, a gap of 5 lets it fight on, but calls it back once the target is gone.
        return GetGap(master) > (isFighting ? m_Own->DISTANC_BACK_ATTACK : m_Own->DISTANC_BACK);
    }

    const ConfigModel::AIStageAttackSummonInfo* m_Own = nullptr;
};

}  // namespace

Shared<AIFSMState> MakeAttackStage() { return new AttackStage; }
Shared<AIFSMState> MakeAttackRandomStage() { return new AttackRandomStage; }
Shared<AIFSMState> MakeAttackSummonStage() { return new AttackSummonStage; }

}  // namespace game
