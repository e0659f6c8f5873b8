/*
 * Three stages fight, dodge and run about for an arena opponent. The attacking one finds a target,
 * may spend part of its ammunition in a burst, and otherwise takes skill after skill from a chain,
 * walking up when the target is out of reach. Evasions in all three go through BattleHelper, and
 * the drawn move is remembered so that later updates can strike out of a jump. Two of the stages
 * listen to fight events between OnEnter and OnLeave, and both ends must name the same event and
 * handler.
 */
#include "action/State.h"
#include "action/appears/Move.h"
#include "ai/stages/Fight.h"
#include "ai/stages/Players.h"
#include "ai/stages/Stages.h"
#include "base/Random.h"
#include "combat/BattleHelper.h"
#include "combat/RowNumbers.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/Constant.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/AITables.h"
#include "engine/Layers.h"

// Opponents in the arena, who fight as players do.

namespace game {
namespace {

using CS = CHARACTER_STATE;

// Opens with a burst of fire or a skill that is drawn, and goes on with a chain of skills.
class ArenaAttackStage final : public ApproachStage {
    // Any other mode that is drawn skips the burst and goes straight to the skills.
    enum { kFires = 1 };  // RANDOM_COMBAT_MODE

    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageArenaAttackInfoList::Singleton().GetInfoById(id);
        if (!m_Own) return;
        m_Modes = ReadWeights(m_Own->RANDOM_COMBAT_MODE);
        m_Moves = ReadWeights(m_Own->PROBABILITY);
        m_Chain = OtherTool::SplitToInt(m_Own->FOLLOW_SKILL, "|");
    }

    // m_Next is left as it is, so the chain goes on where the last visit stopped.
    void OnEnter() override {
        ApproachStage::OnEnter();
        EndBurst();
        m_HasOpened = false;  // it may have to wait until somebody allows it to act
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::Ammu,
                            On(&ArenaAttackStage::OnAmmuChange, this));
        m_Charge.Begin(GetOwner());
    }

    void OnLeave() override {
        ApproachStage::OnLeave();
        BGEvent.UnRegistEvent(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::Ammu,
                              On(&ArenaAttackStage::OnAmmuChange, this));
        EndBurst();
        m_Charge.End();
    }

    // The order sets what comes first: opening, then the burst, then a blow out of a jump, then
    // skills, and evading last. IsEntered is asked again after calls that may have led out of the
    // stage.
    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        m_Charge.Update(seconds);
        if (!m_Own || !IsEntered()) return;
        if (!m_HasOpened) Open(seconds);
        const Ptr<Character> target = GetTarget();
        if (!target) return;
        if (m_Burst > 0) return FireAt(*target, seconds);
        if (BattleHelper::AttackInJumpState(m_Move, GetOwner())) return;
        TryAutoAttackBySkill();
        if (IsEntered() && !m_Skill && IsIn({CS::CS_MOVE})) Evade(seconds);
    }

    void Open(float seconds) {
        const Ptr<Character> target = GetTarget();
        // A target that is landing, getting up or not to be attacked is given up for another. If
        // nobody is found, m_HasOpened stays false and the next update tries again.
        if (!target || target->GetAI().IsInAnyState({CS::CS_LAND, CS::CS_STANDUP}) ||
            !target->GetProperty().GetBeAttack()) {
            GetOwner().SetMyCurrentTarget(nullptr);
            FindAndChangeCurrentTarget(seconds);
            if (!GetOwner().GetMyCurrentTarget()) return;
        }
        m_HasOpened = true;
        if (m_Modes.GetRandom() == kFires) PlanBurst();
    }

    // ---- a burst: a part of its ammunition, drawn anew each time ----

    void PlanBurst() {
        const Ptr<SkillController> skills = GetOwner().GetSkills();
        const Ptr<Skill> skill = skills ? skills->GetSkill(GetMainWeaponSkill(GetOwner())) : nullptr;
        if (!skill || !HasPower(*skill)) return;
        // RELEASE_SECTION holds the least and the greatest percentage. With "30|60", 50 rounds and
        // a draw of 40, the burst is 50 * 40 / 100 = 20. Without exactly two numbers there is no
        // burst.
        const std::vector<int32_t> percent =
            OtherTool::SplitToInt(skill->m_SkillConfigInfo->RELEASE_SECTION, "|");
        if (percent.size() != 2) return;
        m_Ammunition = GetOwner().GetProperty().GetCurAmmu();
        m_Burst = m_Ammunition * GameRandom.Int(percent[0], percent[1]) / 100;
        // While m_Burst is above 0, m_Skill must be set, as FireAt uses it unchecked. So both are
        // set here together, and EndBurst clears them together.
        if (m_Burst > 0) m_Skill = skill;
    }

    bool HasPower(const Skill& skill) const {
        return GetOwner().GetProperty().GetAmmuRatio() >= skill.m_SkillConfigInfo->CASTING_POWER;
    }

    void EndBurst() {
        m_Burst = 0;
        m_RunTime = 0;
        m_Skill = nullptr;
    }

    void OnAmmuChange(int32_t entity) {
        if (!IsEntered() || m_Burst <= 0 || entity != GetOwner().GetId()) return;
        // Only what was spent counts. From 50 to 47 takes 3 off the burst; from 10 to 30, a
        // refill, would be -20 and is taken as 0, while m_Ammunition still follows. The event
        // tells of other fighters too, hence the check of the id above.
        const double before = std::exchange(m_Ammunition, GetOwner().GetProperty().GetCurAmmu());
        m_Burst -= std::max(before - m_Ammunition, 0.0);
        if (m_Burst <= 0) EndBurst();
    }

    // It keeps level with the target in depth while it fires. A thing may stand in its way there.
    void FireAt(const Character& target, float seconds) {
        constexpr float kRunsFor = 2;  // seconds
        const bool canFire = GetOwner().GetSkills()->GetBulletIsCanFire(m_Skill.Get());
        // Any of these ends the burst, and the next update goes on with the skills. The limit on
        // running keeps him from chasing a depth that he cannot reach.
        if (!canFire || !m_Skill->IsPointEnough() || m_RunTime >= kRunsFor) return EndBurst();
        if (!CanUseSkill()) return;
        Character& owner = GetOwner();
        const float depth = target.GetPosition().z - owner.GetPosition().z;
        const bool isLevel = std::abs(depth) <= m_Skill->GetCastDisZForAI();
        // Only depth matters here: a target 3 deeper with a reach of 1 gives z +1, and once level
        // the way is zero.
        const Vec3 way = isLevel ? Vec3{} : Vec3{0, 0, depth > 0 ? 1.0f : -1.0f};
        const auto firing = IsIn({CS::CS_SKILL}) ? owner.GetCurAppear().As<MagicSkillAppear>() : nullptr;
        // A weapon skill that is already active is steered instead of being sent a move, so he
        // shifts in depth while he shoots.
        if (firing && firing->IsActive()) firing->SetWeaponAnimationMoveDir(way);
        if (isLevel) Rest();
        if (isLevel || (firing && firing->IsActive())) return Fire();
        // The skill is there but not active: he neither fires nor runs until that changes.
        if (firing) return;
        Run(way);
        m_RunTime += seconds;
    }

    void Fire() {
        if (!CanUseSkill() || m_Skill->m_SkillConfigInfo->Skill_Type != Constant::SkillType::MainWeapon)
            return;
        // Held here because releasing it changes the ammunition, and OnAmmuChange may then end the
        // burst and clear m_Skill while the skill is still used below.
        const Shared<Skill> skill = m_Skill.Get();
        Character& owner = GetOwner();
        m_RunTime = 0;
        owner.GetSkills()->ReleaseSkill(skill.Get());
        if (!IsEntered()) return;
        // Slot 0 means that there is none to switch to.
        if (const int32_t slot = PlaceMainWeapons(owner, *skill); slot != 0)
            owner.GetCharacterData()->SetCurrUseMainWeapon(slot);
        // Too little power for another shot ends the burst, even if some of it is unspent.
        if (!HasPower(*skill)) EndBurst();
    }

    void Run(Vec3 way) {
        if (!IsFree()) return;
        GetOwner().m_MoveAppear->SetMoveMode(MoveMode::ForwardRun);
        GetOwner().GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, way, 1.0f});
    }

    // ---- skills ----

    bool CanUseSkill() {
        // During a skill nothing new is chosen: only the one in hand may follow, and only when a
        // combo is allowed.
        if (IsIn({CS::CS_SKILL})) return m_Skill && GetOwner().IsCanCombo;
        if (!m_Skill) m_Skill = GetSkillByIndex();
        if (!m_Skill) return false;
        if (!MustWait(*m_Skill)) return CheckCast(m_Skill.Get());
        // Dropping it moves things on, as GetSkillByIndex has already stepped to the next number:
        // the next call tries the following skill instead of waiting for this one.
        if (m_Burst <= 0) m_Skill = nullptr;  // a weapon is not dropped because it has to wait
        return false;
    }

    // The first one of its life is drawn; from there it follows the chain, round and round.
    Ptr<Skill> GetSkillByIndex() {
        // With the chain 7, 8, 9 and a first draw of 8 come 8, 9, 7, 8. A first draw of 5, which
        // is not in the chain, is followed by 7. Without a chain the drawn one is repeated. The
        // step is taken even if the skill is not found, so a missing one does not stop the round.
        if (!m_Next) m_Next = ReadWeights(m_Own->FIRST_COMBAT_SKILL).GetRandom();
        const Ptr<Skill> skill = FindSkill(*m_Next);
        if (m_Chain.empty()) return skill;
        const auto place = std::ranges::find(m_Chain, *m_Next);
        m_Next = place == m_Chain.end() || place + 1 == m_Chain.end() ? m_Chain.front() : *(place + 1);
        return skill;
    }

    void TryAutoAttackBySkill() {
        if (!CanUseSkill()) return;
        const Shared<Skill> skill = m_Skill.Get();
        const Character& target = *GetOwner().GetMyCurrentTarget();
        // Out of reach, m_Skill is kept, so he walks up for this very skill and tries it again in
        // the next update.
        if (!IsInReach(target, skill->GetCastDisMin(), skill->GetCastDisForAI(), skill->GetCastDisZForAI()))
            return TryMoveToTarget(false);
        // Worked out before the release, which may change the skill's stage. A common skill at
        // stage 2 of 3 stays in hand for its next blow; at 3 of 3 it is let go. m_Skill is cleared
        // first because the release may lead out of this stage.
        const bool goesOn =
            skill->IsCurSkillCommon() && skill->GetSkillStage() != skill->GetSkillStageCount();
        if (!goesOn) m_Skill = nullptr;
        GetOwner().GetSkills()->ReleaseSkill(skill.Get());
    }

    float GetFollowGap() const override { return 0; }

    void Evade(float seconds) {
        // Counts only time spent walking with no skill in hand, since OnUpdate calls this in no
        // other case.
        m_WalkTime += seconds;
        if (m_WalkTime < static_cast<float>(m_Own->DETECTION_TIME)) return;
        m_WalkTime = 0;
        m_Move = m_Moves.GetRandom();
        BattleHelper::PlayerAIMoveAppear(m_Move, &GetOwner(), Normalized(m_Goal - GetOwner().GetPosition()));
    }

    const ConfigModel::AIStageArenaAttackInfo* m_Own = nullptr;
    Probability<int32_t> m_Modes, m_Moves;
    std::vector<int32_t> m_Chain;
    // Empty until the first skill is drawn, and never emptied again.
    std::optional<int32_t> m_Next;
    bool m_HasOpened = false;
    double m_Burst = 0, m_Ammunition = 0;  // still to be spent, and what it has
    float m_RunTime = 0;                   // since its last shot, to be level with its target
    float m_WalkTime = 0;
    int32_t m_Move = 0;  // the last one by which it evaded
    ChargeRelease m_Charge;
};

// Evades once, and may strike out of the jump.
class ArenaDodgeStage final : public AIFSMState {
    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageArenaDodgeInfoList::Singleton().GetInfoById(id);
        if (!m_Own) return;
        m_Moves = ReadWeights(m_Own->PROBABILITY);
        m_OtherMoves = ReadWeights(m_Own->PROBABILITY_1);
    }

    void OnEnter() override {
        AIFSMState::OnEnter();
        m_HasMoved = false;
        // One move is drawn for the whole visit. OnUpdate takes 0 as doing nothing.
        m_Move = m_Moves.GetRandom();
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, On(&ArenaDodgeStage::OnStateChange, this));
    }

    void OnLeave() override {
        AIFSMState::OnLeave();
        BGEvent.UnRegistEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, On(&ArenaDodgeStage::OnStateChange, this));
    }

    void OnStateChange(Ptr<Character> whose) {
        // The change of state, not the call that asked for the move, proves that he has left the
        // ground or dodged. Until then OnUpdate asks again whenever he is free.
        if (IsEntered() && whose == &GetOwner() && IsIn({CS::CS_JUMPUP, CS::CS_Dodge})) m_HasMoved = true;
    }

    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        if (m_Move == 0) return;
        if (m_HasMoved) BattleHelper::AttackInJumpState(m_Move, GetOwner());
        else if (IsFree()) Evade();
    }

    void Evade() {
        // PROBABILITY_1 does two things: it gives the second choice of moves, and its presence
        // makes the search for a way heed walls.
        const bool hasOther = !m_Own->PROBABILITY_1.empty();
        const Vec3 way = BattleHelper::GetCharacterMoveDir(GetOwner(), hasOther ? layers::kWalls : 0,
                                                           static_cast<float>(m_Own->DISTANCE_DETECTION));
        if (BattleHelper::PlayerAIMoveAppear(m_Move, &GetOwner(), way)) return;
        // The replacement is stored in m_Move, so the later strike out of the jump fits the move
        // that was made. The way stays the same.
        if (hasOther) m_Move = m_OtherMoves.GetRandom();
        BattleHelper::PlayerAIMoveAppear(m_Move, &GetOwner(), way);
    }

    const ConfigModel::AIStageArenaDodgeInfo* m_Own = nullptr;
    Probability<int32_t> m_Moves, m_OtherMoves;
    int32_t m_Move = 0;  // of this visit
    bool m_HasMoved = false;
};

// Runs left and right, and evades now and then.
class ArenaPathStage final : public AIFSMState {
    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageArenaPathInfoList::Singleton().GetInfoById(id);
        if (!m_Own) return;
        m_Moves = ReadWeights(m_Own->PROBABILITY);
        const auto read = [](std::string_view times) {  // half a range is none: it never does it
            const bool isRange = StringUtil::Split(times, "|").size() == 2;
            return isRange ? ReadNumbers<2>(times) : std::array<float, 2>();
        };
        m_TurnsAfter = read(m_Own->MOVE_TIME);
        m_EvadesAfter = read(m_Own->DETECTION_TIME);
    }

    void OnEnter() override {
        AIFSMState::OnEnter();
        // Must be 0 before TurnAround. A missing range is 0 to 0, so m_NextTurn becomes 0 + 0,
        // which OnUpdate reads as never; any other start time would make it a real moment.
        m_Time = 0;
        // Who enters in another state, such as a fall, does not run yet. m_Way is still empty from
        // OnLeave, so OnUpdate draws one as soon as he is free.
        if (!m_Own || !IsIn({CS::CS_IDLE, CS::CS_MOVE, CS::CS_SKILL})) return;
        TurnAround();
        m_NextEvasion = GameRandom.Float(m_EvadesAfter[0], m_EvadesAfter[1]);
    }

    void OnLeave() override {
        AIFSMState::OnLeave();
        m_Way = {};
        Rest();
    }

    void OnUpdate(float seconds) override {
        AIFSMState::OnUpdate(seconds);
        if (!m_Own || BattleHelper::AttackInJumpState(m_Move, GetOwner()) || !IsEntered() || !IsFree())
            return;
        // Time counts only while he is free, so both moments are put off by whatever holds him up.
        m_Time += seconds;
        if (m_NextTurn > 0 && m_Time >= m_NextTurn) TurnAround();
        if (m_NextEvasion > 0 && m_Time >= m_NextEvasion) {
            // Counted from now: at 4.1 a draw of 2.5 sets the next one at 6.6.
            m_NextEvasion = m_Time + GameRandom.Float(m_EvadesAfter[0], m_EvadesAfter[1]);
            m_Move = m_Moves.GetRandom();
            // The evasion has a way of its own; m_Way is kept for the run after it.
            BattleHelper::PlayerAIMoveAppear(m_Move, &GetOwner(), DrawWay());
        }
        if (m_Way == Vec3{}) {
            m_Way = DrawWay();
            return;
        }
        // Once he is idle again the run is taken up in the same way. The side is set in each such
        // update, as an evasion may have turned him.
        if (IsIn({CS::CS_IDLE})) Run();
        GetOwner().SetCharacterDirection(GetSide());
        GetOwner().SetFaceDir(GetSide());
    }

    void TurnAround() {
        m_Way = DrawWay();
        Run();
        m_NextTurn = m_Time + GameRandom.Float(m_TurnsAfter[0], m_TurnsAfter[1]);
    }

    Vec3 DrawWay() const {
        // Walls are heeded only if the row lists moves by which to evade.
        return BattleHelper::GetCharacterMoveDir(GetOwner(), m_Own->PROBABILITY.empty() ? 0 : layers::kWalls,
                                                 static_cast<float>(m_Own->DISTANCE_DETECTION));
    }
    CharacterDirection GetSide() const {
        // A way straight into depth, with x 0, counts as left.
        return m_Way.x > 0 ? CharacterDirection::Right : CharacterDirection::Left;
    }

    void Run() {
        if (!IsFree()) return;
        GetOwner().m_MoveAppear->SetMoveMode(MoveMode::ForwardRun);
        GetOwner().SetCharacterDirection(GetSide());
        GetOwner().GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, m_Way, 1.0f});
    }

    const ConfigModel::AIStageArenaPathInfo* m_Own = nullptr;
    Probability<int32_t> m_Moves;
    std::array<float, 2> m_TurnsAfter{}, m_EvadesAfter{};
    // The two moments are measured on m_Time, not as time left.
    float m_Time = 0, m_NextTurn = 0, m_NextEvasion = 0;  // of this visit; 0: never
    Vec3 m_Way;
    int32_t m_Move = 0;
};

}  // namespace

Shared<AIFSMState> MakeArenaAttackStage() { return new ArenaAttackStage; }
Shared<AIFSMState> MakeArenaDodgeStage() { return new ArenaDodgeStage; }
Shared<AIFSMState> MakeArenaPathStage() { return new ArenaPathStage; }

}  // namespace game
