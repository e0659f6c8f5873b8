#include "action/states/Ground.h"

#include "character/CharacterData.h"
#include "config/tables/CharacterTables.h"
#include "engine/motion/Animation.h"

namespace game {

void ReturnToIdle(CharacterAI& ai) { ai.ChangeTo<IdleState>(); }

void IdleState::Enter(CharacterAI& ai) {
    ai.SetCharacterState(kState);
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_IdleAppear, true);
}

void MoveState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_MoveType = params.Constant<MoveType>(0);
    if (m_MoveType == MoveType::MT_MoveToTarget) m_Target = params.Get<Character>(1);
    else if (m_MoveType == MoveType::MT_MoveToDir) m_MoveDir = params.Vector(1).value_or(Vec3{});
    else m_MovePos = params.Vector(1).value_or(Vec3{});
    m_MoveSpeed = static_cast<float>(params.Number(2, m_MoveSpeed));
    m_StopDis = static_cast<float>(params.Number(3));
}

void MoveState::Enter(CharacterAI& ai) {
    if (!ai.IsInState(kState)) ai.SetCharacterState(kState);
    MoveAppear& moving = *ai.GetOwner().m_MoveAppear;
    if (m_MoveType == MoveType::MT_MoveToDir) moving.SetMoveDirection(m_MoveType, m_MoveDir, m_MoveSpeed);
    else
        moving.SetMovePosition(m_MoveType, m_Target ? m_Target->GetPosition() : m_MovePos, m_StopDis,
                               m_Target.Get());
    ai.GetOwner().ChangeAppear(moving, true);
}

void MoveState::Execute(CharacterAI& ai) {
    m_MoveTime += ai.GetOwner().GetWorld().GetClock().m_FrameTime;
    if (!ai.GetOwner().m_MoveAppear->IsActive() && ai.IsInState(kState)) ReturnToIdle(ai);
}

void MoveState::Exit(CharacterAI&) {
    m_MoveTime = 0;
    m_MovePos = m_MoveDir = {};
    m_Target = nullptr;
    m_MoveType = MoveType::MT_Null;
}

const ClassOf<MoveAppear, Appear> MoveAppear::s_Class{
    "MoveAppear",
    Field("m_MovePoint", &MoveAppear::m_MovePoint),
    Field("m_MoveDir", &MoveAppear::m_MoveDir),
    Property("m_MoveMode", &MoveAppear::GetMoveMode, &MoveAppear::SetMoveMode),
};

MoveAppear::MoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove)
    : Appear(&s_Class, moveAnimation),
      m_MoveID(moveAnimation ? moveAnimation : static_cast<int32_t>(AppearState::Move)),
      m_RunID(runAnimation ? runAnimation : static_cast<int32_t>(AppearState::Run)),
      m_IsBackMove(isBackMove) {}

void MoveAppear::SetMovePosition(MoveType type, Vec3 point, float stopDis, Ptr<Character> target) {
    m_MoveType = type;
    m_MovePoint = point;
    m_StopDis = stopDis;
    m_Target = target;
    m_MoveSpeed = 1;
    m_MovePathIndex = 1;  // the first point is the start
}

void MoveAppear::SetMoveDirection(MoveType type, Vec3 direction, float speed) {
    m_MoveType = type;
    m_MoveDir = direction;
    m_MoveSpeed = speed;
    m_StopDis = 0;
    m_Target = nullptr;
}

float MoveAppear::GetAnimSpeed(MoveMode mode) const {
    if (mode == MoveMode::Null) mode = m_MoveMode;
    const ConfigModel::CharacterInfoInfo& row = GetOwner().GetRow();
    const float addition = mode == MoveMode::Forward                             ? row.SPEED_ADDITION
                           : mode == MoveMode::ForwardRun                        ? row.SPEED_RUN_ADDITION
                           : mode == MoveMode::Back || mode == MoveMode::BackRun ? row.SPEED_BACK_ADDITION
                                                                                 : 0;
    return addition * GetOwner().GetProperty().ChangeSpeed_Buff * m_MoveSpeed;
}

float MoveAppear::GetRealMoveSpeed(MoveMode mode) const {
    if (mode == MoveMode::Null) mode = m_MoveMode;
    const CharacterProperty& property = GetOwner().GetProperty();
    const float speed = mode == MoveMode::Forward                             ? property.GetMoveSpeed()
                        : mode == MoveMode::ForwardRun                        ? property.GetRunSpeed()
                        : mode == MoveMode::Back || mode == MoveMode::BackRun ? property.GetBackMoveSpeed()
                                                                              : 0;
    return speed * GetAnimSpeed(mode) + GetOwner().SkillBackSpeed;
}

void MoveAppear::Active() {
    Appear::Active();
    animationName = GetName(m_MoveMode == MoveMode::ForwardRun ? m_RunID : m_MoveID);
    OnActive(false, 0, 0.1f, false);
}

void MoveAppear::Update(float seconds) {
    Character& owner = GetOwner();
    if (m_MoveType != MoveType::MT_MoveToDir) {
        const bool hasWay = owner.AStartPath && m_MovePathIndex < owner.AStartPath->m_Points.size();
        const Vec3 here = owner.GetPosition();
        if (!hasWay || game::Distance(here, {m_MovePoint.x, here.y, m_MovePoint.z}) <= m_StopDis) {
            owner.AStartPath.reset();
            return OnDeActive();
        }
        const Vec3 next = owner.AStartPath->m_Points[m_MovePathIndex];
        const Vec3 way{next.x - here.x, 0, next.z - here.z};
        if (Length(way) <= GetRealMoveSpeed() * seconds) ++m_MovePathIndex;
        m_MoveDir = Normalized(way);
    }
    if (m_MoveDir == Vec3{}) return OnDeActive();
    owner.SetAnimationSpeed(animationName, GetAnimSpeed());
    if (m_MoveDir.x != 0)
        owner.SetCharacterDirection(m_MoveDir.x > 0 ? CharacterDirection::Right : CharacterDirection::Left);
    owner.Move(m_MoveDir, GetRealMoveSpeed());
    owner.SetFaceDir(m_MoveDir);
}

}  // namespace game
