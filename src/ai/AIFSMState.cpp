#include "ai/AIFSMState.h"

#include "action/State.h"
#include "action/appears/Move.h"
#include "ai/AIFSM.h"
#include "base/Log.h"
#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "combat/RowNumbers.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"

namespace game {

using CS = CHARACTER_STATE;

constexpr int32_t kOfAI = 1;  // which cause a damage reduction has
enum Invincible { kNothingHits = 1, kNothingHurts };
constexpr int32_t kRuns = 2;  // MOVE_TYPE

const ClassOf<AIFSMState> AIFSMState::s_Class{
    "AIFSMState",
    Property("StageId", &AIFSMState::GetStageId),
    Property("GetCharacterStageAIInfo", &AIFSMState::GetCharacterStageAIInfo),
};

AIFSMState::AIFSMState(float tolerance) : Counted(&s_Class), m_Tolerance(tolerance) {}

void AIFSMState::SetCharacterStageAIInfo(Character& owner, const Row& row) {
    m_Owner = &owner;
    m_Row = &row;
    m_Switch.Init(owner, row);
    ReadRow(row.AI_TYPE_ID);
}

void AIFSMState::SetMachine(AIFSM& machine) { m_Machine = &machine; }

// ---- each frame ----

void AIFSMState::Update(float seconds) {
    m_ConditionTime += seconds;
    if (m_ConditionTime > m_ConditionInterval) {
        ResetStateTime();
        if (IsCanChange() && GoToNextStage(seconds)) return;
    }
    m_Switch.Wait(seconds);
    if (!IsIn({CS::CS_SKILL}) && m_Switch.IsDue()) FindAndChangeCurrentTarget(seconds);
    if (m_IsEntered) OnUpdate(seconds);
}

void AIFSMState::ResetStateTime() {
    const auto [least, most] = ReadNumbers<2>(m_Row->CONDITION_TIME);
    m_ConditionInterval = GameRandom.Float(least, most);
    m_ConditionTime = 0;
}

bool AIFSMState::IsCanChange() {
    if (LevelState::Get().IsStopAllAI && dynamic_cast<CharacterPet*>(m_Owner.Get())) {
        if (!m_Owner->GetMyCurrentTarget()) return false;
        m_Owner->SetMyCurrentTarget(nullptr);
    }
    return GameRandom.Float(0, 1) < m_Row->CONDITION_PROBABLILITY;
}

// True: this frame belongs to the change.
bool AIFSMState::GoToNextStage(float seconds) {
    const std::optional<int32_t> next = m_Machine->GetConditions()->GotoNextStage(seconds);
    if (!next || *next == m_Machine->GetCurrentAIStageId()) return false;
    if (*next != 0 && !m_Machine->GetAIFSMState(*next)) {
        if (!std::exchange(m_HasWarned, true))
            LogError("CharacterStageAI " + std::to_string(m_Row->ID) + " leads to stage " +
                     std::to_string(*next) + ", which its group lacks");
        return false;
    }
    m_Machine->ChangeState(*next);
    return true;
}

void AIFSMState::OnUpdate(float seconds) {
    m_Switch.Wait(seconds);  // a second time: such stages look about twice as often
    if (m_FirstSkillTime > 0) m_FirstSkillTime -= seconds;
    const Ptr<Character> target = GetTarget();
    if (!target || !IsFaceTarget() || !IsFree() || GetOwner().UseFace) return;
    const float way = target->GetPosition().x - GetOwner().GetPosition().x;
    if (std::abs(way) <= GetRadius() + 0.5f) return;
    const CharacterDirection side = way < 0 ? CharacterDirection::Left : CharacterDirection::Right;
    GetOwner().SetCharacterDirection(side);
    GetOwner().ForceSetToDir(side);
}

// ---- what a stage brings with it ----

void AIFSMState::OnEnter() {
    m_IsEntered = true;
    m_Machine->GetConditions()->SetCurrentStageInfo(*m_Row);
    m_Switch.Restart();
    ResetStateTime();

    Character& owner = GetOwner();
    CharacterProperty& property = owner.GetProperty();
    if (const auto parts = StringUtil::Split(m_Row->DAMAGE_REDUCTION, "|"); parts.size() == 2) {
        property.Damage_Reduction.BodyDamageReductionChange(kOfAI, StringUtil::ToFloat(parts[0]), true);
        property.Damage_Reduction.WeaponDamageReductionChange(kOfAI, StringUtil::ToFloat(parts[1]), true);
    }
    owner.m_MoveAppear->SetMoveMode(m_Row->MOVE_TYPE == kRuns ? MoveMode::ForwardRun : MoveMode::Forward);
    if (m_Row->INVINCIBLE == kNothingHits) property.IsInvincible_AI = true;
    if (m_Row->INVINCIBLE == kNothingHurts) property.ImmunityHitDamage_AI = true;
    for (const int32_t buff : OtherTool::SplitToInt(m_Row->IN_BUFF, "|")) {
        const int32_t index = owner.GetBuffs().AddOwnBuff(buff);
        if (!m_IsEntered) return owner.GetBuffs().RemoveBuffByIndex(index);  // it has ended his mind, or him
        if (index) m_Buffs.emplace_back(buff, index);
    }
    ShowStageEffects();
    if (!m_Row->IN_STAGE_MAT.empty()) owner.GetLook().ChangeCharacterMat(std::string(m_Row->IN_STAGE_MAT));
    if (m_Row->IN_STAGE_SOUND != 0)
        SoundExtension::PlaySound(*GameEntry::Sound, m_Row->IN_STAGE_SOUND, &owner);
    GetTarget();
    ShowTargetEffect();
}

void AIFSMState::OnLeave() {
    m_IsEntered = false;
    m_Machine->GetConditions()->ClearCurrentStageInfo();
    m_Switch.Restart();
    m_FirstSkillTime = 0;
    Character& owner = GetOwner();
    CharacterProperty& property = owner.GetProperty();
    property.ImmunityHitDamage_AI = property.IsInvincible_AI = false;
    property.Damage_Reduction.BodyDamageReductionChange(kOfAI, 0, false);
    property.Damage_Reduction.WeaponDamageReductionChange(kOfAI, 0, false);
    for (const auto& [buff, index] : std::exchange(m_Buffs, {})) owner.GetBuffs().RemoveOwnBuff(buff, index);
    for (int32_t& effect : m_Effects) HideEffect(effect);
    m_Effects.clear();
    HideEffect(m_TargetEffect);
}

void AIFSMState::HideEffect(int32_t& effect) {
    if (effect != 0 && GameEntry::Effect)
        GameEntry::Effect->HideEffect(effect);  // it goes before the last fighters
    effect = 0;
}

static int32_t ShowEffect(std::string_view nameAndSeconds, Character& bearer, int32_t point) {
    const std::vector<std::string> parts = StringUtil::Split(nameAndSeconds, "&");
    if (parts.size() < 2) return 0;
    return GameEntry::Effect->ShowCommonFollowEffect(AssetUtility::Effect::GetEffectPrefabPath(parts[0]),
                                                     bearer, StringUtil::ToFloat(parts[1]),
                                                     bearer.GetHitPoint(point), 0, true);
}

void AIFSMState::ShowStageEffects() {
    const std::vector<std::string> effects = OtherTool::SplitToStringList(m_Row->IN_STAGE_EFFECT);
    const std::vector<int32_t> points = OtherTool::SplitToInt(m_Row->EFFECT_POINT, "|");
    if (effects.size() != points.size()) return;
    for (size_t i = 0; i < effects.size(); ++i)
        m_Effects.push_back(ShowEffect(effects[i], GetOwner(), points[i]));
}

void AIFSMState::ShowTargetEffect() {
    HideEffect(m_TargetEffect);
    const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
    if (target) m_TargetEffect = ShowEffect(m_Row->TARGET_EFFECT, *target, m_Row->TARGET_EFFECT_POINT);
}

// ---- targets ----

Ptr<Character> AIFSMState::GetTarget() {
    Character& owner = GetOwner();
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (target && !owner.IsTargetInInvalid(target, true, m_Switch.GetRelation())) return target;
    owner.SetMyCurrentTarget(nullptr);
    return nullptr;
}

void AIFSMState::FindAndChangeCurrentTarget(float seconds) {
    if (m_Switch.Choose(GetOwner(), m_Machine->AutoChangeTarget, seconds)) ShowTargetEffect();
}

float AIFSMState::GetGap(const Character& other) const {
    const float distance = Distance(GetOwner().GetPosition(), other.GetPosition());
    return std::max(distance - GetRadius() - other.GetProperty().Radius, 0.0f);
}

void AIFSMState::WaitBeforeFirstSkill(std::string_view seconds) {
    const std::vector<int32_t> range = OtherTool::SplitToInt(seconds, "|");
    m_FirstSkillTime = range.size() < 2 ? 0 : static_cast<float>(GameRandom.Int(range[0], range[1]));
}

// ---- walking ----

bool AIFSMState::IsIn(std::initializer_list<CS> states) const {
    return GetOwner().GetAI().IsInAnyState(states);
}
bool AIFSMState::IsFree() const { return IsIn({CS::CS_IDLE, CS::CS_MOVE, CS::CS_DriveVehicle}); }
void AIFSMState::Rest() {
    if (IsIn({CS::CS_MOVE})) GetOwner().GetAI().SendStateMessage(CS::CS_IDLE);
}

Vec3 AIFSMState::GetPlaceBeside(const Character& other, float gap) const {
    const float way = gap + GetRadius() + other.GetProperty().Radius;
    return other.GetPosition() + Vec3{m_Left ? -way : way, 0, 0};
}

Vec3 AIFSMState::Scatter(float radius) {
    return Turn({0, 1, 0}, GameRandom.Float(0, 360)) * Vec3{1, 0, 0} * radius;
}

Vec3 AIFSMState::PutOnGround(Vec3 place) {
    return {place.x, OtherTool::GetPointOnGround_Y(place.x, place.z), place.z};
}

bool AIFSMState::GetPosNotCanMove(Vec3 place) const {
    const float edge = 0.7f + GetRadius();  // as Character::MoveToPoint keeps away from it
    return place.x < GameEntry::Camera->GetMaxLeft() + edge ||
           place.x > GameEntry::Camera->GetMaxRight() - edge;
}

void AIFSMState::TryMoveToTarget(bool /*otherSide*/) {
    const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
    if (target && IsFree()) WalkTo(target->GetPosition(), Way::ToTarget);
}

// A way that misses the target is looked for again, to where he is by then.
void AIFSMState::OnWay(bool isFound, Vec3 end) {
    if (!IsEntered()) return;
    if (m_LastWay != Way::ToTarget || !IsMissed(m_Goal, end)) {
        if (isFound) WalkAlong(end);
        return;
    }
    const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
    if (target && target->IsAvailable() && !IsAsking()) TryMoveToTarget(true);  // else the next frame does
}

void AIFSMState::WalkTo(Vec3 place, Way way) {
    m_LastWay = way;
    m_Goal = place;
    m_IsAsking = true;
    GetOwner().MoveToPoint(place, On(&AIFSMState::OnWay, this), way == Way::ThroughWalls);
    m_IsAsking = false;
}

bool AIFSMState::IsMissed(Vec3 goal, Vec3 end) const {
    return Length({goal.x - end.x, 0, goal.z - end.z}) > m_Tolerance;
}

void AIFSMState::WalkAlong(Vec3 end) {
    if (m_Owner && m_Owner->IsAvailable() && IsFree())
        m_Owner->GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToPos, end, 1.0f});
}

}  // namespace game
