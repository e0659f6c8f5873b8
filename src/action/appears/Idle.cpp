#include "action/appears/Idle.h"

#include "base/Random.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/WeaponInfoInfo.h"

namespace game {

int32_t IdleAppear::ChooseClip() const {
    if (const auto* weapon = GetWeaponRow(); weapon && weapon->Idle != 0) return weapon->Idle;
    return LevelState::Get().IsMainCity() ? m_IdleMainId : m_IdleId;
}

void IdleAppear::Active() {
    SetAnimationId(ChooseClip());
    Appear::Active();
    PlayUntilChanged();
}

void IdleAppear::Update(float /*seconds*/) {
    Character& owner = GetOwner();
    const SceneCharacterFace rule = owner.UseFaceType;
    const bool isHeld = rule == SceneCharacterFace::Left || rule == SceneCharacterFace::Right;
    if (isHeld) owner.SetCharacterDirection(owner.GetCharacterDirection());  // which goes by the rule
    if (isHeld || owner.IsLockedToSides()) owner.SetFaceDir(owner.GetCharacterDirection());
}

void IdleAppear::PhysicsUpdate(float seconds) {
    Appear::PhysicsUpdate(seconds);
    if (IsActive() && ChooseClip() != GetCurrentAnimationId()) IdleAppear::Active();
}

void PlayerIdleAppear::Active() {
    IdleAppear::Active();
    m_IdleTime = 0;
    m_ChangeIdleTimeInternal = GameRandom.Float(5, 10);
}

void PlayerIdleAppear::Update(float seconds) {
    IdleAppear::Update(seconds);
    Character& owner = GetOwner();
    if (!owner.BelongsToPlayer() || GetWeaponRow() ||
        GetCurrentAnimationId() != static_cast<int32_t>(AppearState::Idle))
        return;
    m_IdleTime += seconds;
    if (m_IdleTime > m_ChangeIdleTimeInternal) owner.ChangeAppear(*owner.m_IdleSpecialAppear, false);
}

void IdleSpecialAppear::Active() {
    SetAnimationId(LevelState::Get().IsMainCity() ? AppearState::IdleMainSpecial : AppearState::IdleSpecial);
    Appear::Active();
    PlayToItsEnd();
}

void IdleSpecialAppear::OnDeActive() {
    Appear::OnDeActive();
    GetOwner().ChangeAppear(*GetOwner().m_IdleAppear, false);
}

}  // namespace game
