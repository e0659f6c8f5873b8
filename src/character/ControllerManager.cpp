#include "character/ControllerManager.h"

#include "character/MadeByScripts.h"
#include "character/kinds/Kinds.h"
#include "common/Geometry.h"
#include "common/GlobalConst.h"
#include "engine/physics/Physics.h"
#include "framework/EntityLogic.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/SceneTransform.h"

namespace game {

using CS = CHARACTER_STATE;

static constexpr float kFallenOut = 1000;  // below the ground
static constexpr float kProbe = 0.01f;     // how far down one feels for the ground, and how often
static constexpr uint64_t kProbeFrames = 6;

const ClassOf<CharacterControllerManager> CharacterControllerManager::s_Class{
    "CharacterControllerManager",
    Field("Gravity", &CharacterControllerManager::Gravity),
    Field("CharacterGravitySpeed", &CharacterControllerManager::CharacterGravitySpeed),
    Field("IsStopUseGravitySpeed", &CharacterControllerManager::IsStopUseGravitySpeed),
    Field("m_IsCanMove", &CharacterControllerManager::m_IsCanMove),
    Field("m_ConstantSpeed", &CharacterControllerManager::m_ConstantSpeed),
    Property("IsGround", &CharacterControllerManager::IsGround),
    Property("Controller", &CharacterControllerManager::GetController),
    Method("Update", &CharacterControllerManager::Update),
    Method("Move", &CharacterControllerManager::Move),
    Function(
        "CharacterControllerManager",
        +[](Character& owner, Ptr<CharacterController> controller) -> CharacterControllerManager& {
            return owner.GetObject().GetOrAdd<MadeByScripts>().Keep(
                new CharacterControllerManager(owner, controller));
        }),
};

CharacterControllerManager::CharacterControllerManager(Character& owner, Ptr<CharacterController> controller)
    : Live(&s_Class),
      Gravity(static_cast<float>(GlobalConst::Gravity)),
      m_ConstantSpeed(owner.GetCharacterData()->ConstantSpeed),
      m_Owner(owner),
      m_Controller(controller) {}

float CharacterControllerManager::GetRadius() const { return m_Controller ? m_Controller->GetRadius() : 0; }

void CharacterControllerManager::Update(float seconds) {
    const CharacterData& data = *m_Owner.GetCharacterData();
    if (data.SummonedBind == 1 || IsHanging()) {
        m_MoveDir = {};
        CharacterGravitySpeed = 0;  // or who is thrown up there would never come down
        return;
    }
    if (!data.StopGravity) UpdateGravity(seconds);
    m_MoveDir.x += m_ConstantSpeed * seconds;
    const bool isRooted =
        !m_IsCanMove && m_Owner.BelongsToPlayer() && m_Owner.m_BeHitTime <= 0 && m_Owner.SkillBackSpeed == 0;
    if (isRooted) m_MoveDir.x = m_MoveDir.z = 0;
    if (m_Owner.IsPauseFram()) m_MoveDir = m_MoveDir * m_Owner.PauseFrameAniPercent;
    if (m_MoveDir != Vec3{} && m_Controller) m_Controller->Move(m_MoveDir);
    m_MoveDir = {};
}

// By the mean of the speeds before and after, a jump is as high at any frame rate.
void CharacterControllerManager::UpdateGravity(float seconds) {
    if (!m_Controller || !m_Controller->IsEnabled()) return;
    const bool isGrounded = m_Controller->IsGrounded();
    if (isGrounded && !m_Owner.GetAI().IsInAnyState({CS::CS_JUMPUP, CS::CS_KNOCKFLY, CS::CS_DIE}))
        CharacterGravitySpeed = 0;
    // Who stands still would not notice that his ground has gone.
    if (isGrounded && CharacterGravitySpeed == 0 && m_MoveDir == Vec3{} && !IsStopUseGravitySpeed &&
        m_Owner.GetWorld().GetClock().m_Frame % kProbeFrames == 0)
        Move({0, -kProbe, 0});
    const float before = CharacterGravitySpeed;
    if ((!isGrounded || before > 0) && !IsStopUseGravitySpeed)
        CharacterGravitySpeed -=
            Gravity * seconds * (m_Owner.IsPauseFram() ? m_Owner.PauseFrameAniPercent : 1);
    const float speed = (before + CharacterGravitySpeed) / 2;
    if (!m_Owner.GetObject().IsActive() || speed == 0) return;
    Move({0, speed * seconds, 0});
    GetIsFallDown();
}

bool CharacterControllerManager::IsHanging() const {
    const Ptr<Object> holder = m_Owner.GetObject().GetParent();
    return holder && holder->GetAbove<EntityLogic>();
}

bool CharacterControllerManager::IsGround() const {
    return IsHanging() || (m_Controller && m_Controller->IsGrounded()) || GetCharacterIsInGround();
}

bool CharacterControllerManager::GetCharacterIsInGround() const {
    return static_cast<bool>(m_Owner.GetWorld().Get<Physics>().Cast(
        m_Owner.GetPosition() + Vec3{0, 2, 0}, {0, -1, 0}, 2.1f, layers::Mask(layers::Ground)));
}

void CharacterControllerManager::GetIsFallDown() {
    const Vec3 here = m_Owner.GetPosition();
    if (OtherTool::GetPointOnGround_Y(here.x, here.z) <= here.y + kFallenOut) return;
    const auto* pet = dynamic_cast<CharacterPet*>(&m_Owner);
    if (pet && !pet->m_Master) return;  // it joins him as soon as he is there
    CharacterGravitySpeed = 0;
    if (pet) {
        const Vec3 there = pet->m_Master->GetPosition();
        const auto [isGround, point] = OtherTool::GetPointOnGround(there.x, there.z);
        if (isGround) m_Owner.GetObject().SetPosition(point);
        return;
    }
    const auto [position, turn, scale] =
        OtherTool::GetPosAndRotationAndScale(LevelState::Get().GetBronPosition());
    m_Owner.GetObject().SetPosition(position);
}

}  // namespace game
