#include "action/appears/Move.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/MadeByScripts.h"
#include "common/GameEntry.h"
#include "core/PlainMembers.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/WeaponInfoInfo.h"

namespace game {

using Side = CharacterDirection;
using Face = SceneCharacterFace;

const ClassOf<MoveAppear, Appear> MoveAppear::s_Class{
    "MoveAppear",
    Field("m_MovePoint", &MoveAppear::m_MovePoint),
    Field("m_MoveDir", &MoveAppear::m_MoveDir),
    Property("m_MoveMode", &MoveAppear::GetMoveMode, &MoveAppear::SetMoveMode),
    Method("GetMoveID", &MoveAppear::GetMoveID),
    Method(
        "SetMovePosition",
        +[](MoveAppear& self, MoveType type, Vec3 point, float /*speed*/, float stopDis,
            const ScriptRef& reached, Ptr<Character> target) {
            self.SetMovePosition(type, point, stopDis, target,
                                 reached ? StateCallback(On(reached), true) : StateCallback());
        }),
    Method("SetMoveDirection", &MoveAppear::SetMoveDirection),
    Function(
        "MoveAppear",
        +[](int32_t moveAnimation, int32_t runAnimation, bool isBackMove) -> MoveAppear& {
            return GameEntry::Character->GetObject().GetOrAdd<MadeByScripts>().Keep(
                new PlayerMoveAppear(moveAnimation, runAnimation, isBackMove));
        }),
};

MoveAppear::MoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove)
    : Appear(&s_Class, moveAnimation),
      m_MoveID(moveAnimation ? moveAnimation : static_cast<int32_t>(AppearState::Move)),
      m_RunID(runAnimation ? runAnimation : static_cast<int32_t>(AppearState::Run)),
      m_IsBackMove(isBackMove) {}

void MoveAppear::SetMovePosition(MoveType type, Vec3 point, float stopDis, Ptr<Character> target,
                                 const StateCallback& reached) {
    m_Reached = reached;
    m_MoveType = type;
    m_MovePoint = point;
    m_StopDis = stopDis;
    m_Target = target;
    m_MoveSpeed = 1;
    if (type != MoveType::MT_TransToPos) return;
    GetOwner().m_Velocity.y = 0;
    m_MoveDir = Normalized(GetOwner().m_Velocity);
}

void MoveAppear::SetMoveDirection(MoveType type, Vec3 direction, float speed) {
    m_Reached = {};
    m_MoveType = type;
    m_MoveDir = direction;
    m_MoveSpeed = speed;
    m_StopDis = 0;
    m_Target = nullptr;
    if (!GetOwner().GetCharacterData()->GetAutoControl()) m_MovePoint = {};
}

void MoveAppear::SetMoveMode(MoveMode mode) {
    if (m_MoveMode == mode) return;
    m_MoveMode = mode;
    if (!m_Owner || !m_Owner->BelongsToPlayer()) return;
    m_Owner->m_Velocity = Normalized(m_MoveDir) * GetRealMoveSpeed();
    m_Owner->SyncCharacterInfo();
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

void MoveAppear::ShowSpeed(MoveMode mode) {
    GetOwner().SetAnimationSpeed(animationName, GetAnimSpeed(mode));  // below 0: backwards
}

void MoveAppear::ChooseClips() {
    const bool isBack = m_MoveMode == MoveMode::Back;
    const auto back = static_cast<int32_t>(AppearState::MoveBack);
    int32_t move = isBack ? back : m_MoveID, run = isBack ? back : m_RunID;
    if (const auto* weapon = GetWeaponRow()) {  // it may leave the fighter his own
        const auto choose = [](int32_t own, int32_t otherwise) { return own != 0 ? own : otherwise; };
        move = choose(isBack ? weapon->MoveBack : weapon->Move, move);
        run = choose(isBack ? weapon->MoveBack : weapon->Run, run);
    }
    SetAnimationId(move);
    m_MoveName = GetName(move);
    m_RunName = GetName(run);
}

void MoveAppear::PlayClipByMode() {
    const std::string& clip = m_MoveMode == MoveMode::ForwardRun ? m_RunName : m_MoveName;
    if (animationName == clip) return;
    animationName = clip;
    GetOwner().PlayAnimation(clip, crossAnimation, 0.1f);
}

void MoveAppear::Active() {
    Appear::Active();
    ChooseClips();
    animationName = m_MoveMode == MoveMode::ForwardRun ? m_RunName : m_MoveName;
    PlayUntilChanged();
    m_IsActive = true;    // who has no clip for it walks all the same
    m_MovePathIndex = 1;  // the first point is the start
    if (m_MoveType == MoveType::MT_TransToPos) m_MoveDir = Normalized(GetOwner().m_Velocity);
}

void MoveAppear::Update(float seconds) {
    if (IsOver()) End();
    if (!m_IsActive || !GetOwner().IsAvailable()) return;
    switch (m_MoveType) {
        case MoveType::MT_TransToPos: return FollowServer(seconds);
        case MoveType::MT_MoveToDir:
            if (GetOwner().BelongsToPlayer()) m_MoveDir = GetOwner().m_JoyStickDirection;
            return MoveToDir();
        default: return FollowPath(seconds);
    }
}

bool MoveAppear::IsOver() {
    Character& owner = GetOwner();
    const LevelState& scene = LevelState::Get();
    switch (m_MoveType) {
        case MoveType::MT_MoveToPos:
        case MoveType::MT_MoveToTarget: {
            const Vec3 here = owner.GetPosition();
            const bool isAtTarget = m_MoveType == MoveType::MT_MoveToTarget && m_Target;
            const Vec3 goal =
                isAtTarget ? m_Target->GetPosition() : Vec3{m_MovePoint.x, here.y, m_MovePoint.z};
            if (owner.AStartPath && m_MovePathIndex < owner.AStartPath->m_Points.size() &&
                game::Distance(here, goal) > m_StopDis)
                return false;
            owner.AStartPath.reset();
            return true;
        }
        case MoveType::MT_MoveToDir:
            if (owner.BelongsToPlayer() && !owner.m_IsRockerControl) return true;
            return m_MoveDir == Vec3{} || scene.IsStopInput || !scene.IsGameStart;
        default: return false;
    }
}

void MoveAppear::End() {
    OnDeActive();
    m_Reached.Tell(GetOwner());
}

// In the picture's directions: along x it looks where it goes, unless the level holds it to one side.
void MoveAppear::MoveToDir() {
    Character& owner = GetOwner();
    Vec3 face = m_MoveDir;
    if (m_MoveDir.x != 0) {
        const Side side = m_MoveDir.x > 0 ? Side::Right : Side::Left;
        const bool isBackwards = (side == Side::Right && owner.UseFaceType == Face::Left) ||
                                 (side == Side::Left && owner.UseFaceType == Face::Right);
        const Side look = !isBackwards ? side : side == Side::Right ? Side::Left : Side::Right;
        if (isBackwards) {
            SetMoveMode(MoveMode::Back);
            face = VectorOf(look);
        }
        owner.SetCharacterDirection(look);
    }
    ChooseClips();
    ShowSpeed();
    owner.Move(m_MoveDir, GetRealMoveSpeed());
    PlayClipByMode();
    owner.SetFaceDir(face);
}

void MoveAppear::FollowPath(float seconds) {
    Character& owner = GetOwner();
    if (!owner.AStartPath || m_MovePathIndex >= owner.AStartPath->m_Points.size()) {
        owner.AStartPath.reset();
        return OnDeActive();
    }
    const Vec3 way = owner.AStartPath->m_Points[m_MovePathIndex] - owner.GetPosition(), flat{way.x, 0, way.z};
    m_MoveDir = Normalized(flat);
    const float speed = GetPathSpeed(), step = speed * seconds, left = Length(flat);
    if (step > left || left <= m_Slack) ++m_MovePathIndex;
    owner.GetCCManager().Move(m_MoveDir * std::min(step, left));
    ShowPathStep(speed);
}

bool MoveAppear::StartFollowingServer() {
    if (GetOwner().m_Velocity == Vec3{}) {
        m_IsActive = false;
        return false;
    }
    ChooseClips();
    ShowSpeed();
    return true;
}

// ---- players and pets ----

void PlayerMoveAppear::Update(float seconds) {
    Character& owner = GetOwner();
    const Vec3 before = m_MoveDir;
    MoveAppear::Update(seconds);
    if (!m_IsActive || !owner.IsAvailable() || m_MoveType == MoveType::MT_TransToPos) return;
    owner.SyncCharacterPosInfo(GetMoveMode(), m_MoveSpeed);
    if (m_MoveType == MoveType::MT_MoveToDir && owner.BelongsToPlayer() && before != m_MoveDir)
        owner.SyncCharacterInfo();
}

void PlayerMoveAppear::OnDeActive() {
    MoveAppear::OnDeActive();
    GetOwner().SyncCharacterPosInfo(MoveMode::Forward, 1);
}

void PlayerMoveAppear::FollowServer(float seconds) {
    if (!StartFollowingServer()) return;
    PlayClipByMode();
    GetOwner().MoveToPos(seconds);
}

void PlayerMoveAppear::ShowPathStep(float speed) {
    Character& owner = GetOwner();
    ChooseClips();
    PlayClipByMode();
    ShowSpeed();
    owner.m_Velocity = m_MoveDir * speed;
    if (m_MoveDir.x != 0) owner.SetCharacterDirection(m_MoveDir.x > 0 ? Side::Right : Side::Left);
    owner.SetFaceDir(m_MoveDir);
}

// ---- monsters: they may walk backwards while they look at their target ----

constexpr float kWaySlack = 0.1f;

MonsterMoveAppear::MonsterMoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove)
    : MoveAppear(moveAnimation, runAnimation, isBackMove) {
    m_Slack = kWaySlack;
}

void MonsterMoveAppear::Active() {
    SetAnimationId(m_MoveID);
    m_IsRun = GetMoveMode() == MoveMode::ForwardRun;
    MoveAppear::Active();
}

void MonsterMoveAppear::FollowServer(float seconds) {
    if (!StartFollowingServer()) return;
    const MoveMode mode = GetMoveMode();
    const bool isBack = mode == MoveMode::Back || mode == MoveMode::BackRun;
    ShowClip(isBack                         ? static_cast<int32_t>(AppearState::MoveBack)
             : mode == MoveMode::ForwardRun ? m_RunID
                                            : m_MoveID);
    GetOwner().MoveToPos(seconds);
}

float MonsterMoveAppear::GetPathSpeed() {
    const MoveMode mode = CheckChangeAppear() ? MoveMode::Back
                          : m_IsRun           ? MoveMode::ForwardRun
                                              : MoveMode::Forward;
    ShowSpeed(mode);
    return GetRealMoveSpeed(mode);
}

void MonsterMoveAppear::ShowPathStep(float /*speed*/) {
    Character& owner = GetOwner();
    if (!owner.IsLockedToSides()) return;
    const Face rule = owner.UseFaceType;
    if (rule == Face::Right || rule == Face::Left)
        owner.SetCharacterDirection(rule == Face::Right ? Side::Right : Side::Left);
    else if (!m_IsBackMove) owner.SetCharacterDirection(m_MoveDir.x < 0 ? Side::Left : Side::Right);
    owner.SetFaceDir(VectorOf(owner.GetCharacterDirection()));
}

// Whether it walks backwards now; shows the clip for it.
bool MonsterMoveAppear::CheckChangeAppear() {
    const Character& owner = GetOwner();
    const Side side = owner.GetCharacterDirection();
    const float x = m_MoveDir.x, z = m_MoveDir.z;
    const float ahead = side == Side::Right     ? x
                        : side == Side::Left    ? -x
                        : side == Side::Forward ? z
                        : side == Side::Back    ? -z
                                                : 0;
    const bool isAgainstRule =
        (x < 0 && owner.UseFaceType == Face::Right) || (x > 0 && owner.UseFaceType == Face::Left);
    if (!isAgainstRule && (ahead > 0 || !m_IsBackMove)) {
        ShowClip(m_IsRun ? m_RunID : m_MoveID);
        return false;
    }
    if (!isAgainstRule && ahead == 0) return false;
    ShowClip(static_cast<int32_t>(AppearState::MoveBack));
    return true;
}

void MonsterMoveAppear::ShowClip(int32_t id) {
    const std::string clip = GetName(id);
    SetAnimationId(id);
    if (animationName == clip) return;
    animationName = clip;
    crossAnimation = true;
    PlayUntilChanged();
    m_IsActive = true;
}

// ---- townspeople ----

NpcMoveAppear::NpcMoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove)
    : MoveAppear(moveAnimation, runAnimation, isBackMove) {
    m_Slack = kWaySlack;
}

void NpcMoveAppear::ShowPathStep(float /*speed*/) {
    ShowSpeed();
    if (m_MoveDir.x != 0) GetOwner().SetCharacterDirection(m_MoveDir.x > 0 ? Side::Right : Side::Left);
    GetOwner().SetFaceDir(m_MoveDir);
}

// ---- the end of a run ----

void StopMoveAppear::Active() {
    const auto* weapon = GetWeaponRow();
    const AppearState own = LevelState::Get().IsMainCity() ? AppearState::RunStopMain : AppearState::RunStop;
    SetAnimationId(weapon && weapon->RunStop != 0 ? weapon->RunStop : static_cast<int32_t>(own));
    m_IsReset = false;
    Appear::Active();
    PlayToItsEnd();
    m_MoveDir = Normalized(GetOwner().m_MoveAppear->m_MoveDir);
}

void StopMoveAppear::Update(float seconds) {
    if (AdvanceDeActive(1)) OnDeActive();
    AutoMove(seconds);
}

void StopMoveAppear::SetAutoMove(const AutoMotion& motion) {
    Appear::SetAutoMove(motion);
    m_AutoMoveDir = m_MoveDir * std::abs(m_AutoMoveDir.x);
    const Character& owner = GetOwner();
    if (m_IsReset || motion.m_Time == 0 || !owner.IsNetCharacter()) return;
    m_IsReset = true;
    m_NetPosOffset = (owner.m_NetPos - owner.GetPosition()) * (1 / motion.m_Time);
}

void StopMoveAppear::AutoMoveStep(float seconds) {
    GetOwner().GetCCManager().Move((m_AutoMoveDir + m_NetPosOffset) * seconds);
    if (m_AutoMoveTime > 0 && m_AutoMoveTime <= m_CurAutoMoveStarTime) m_NetPosOffset = {};
}

}  // namespace game
