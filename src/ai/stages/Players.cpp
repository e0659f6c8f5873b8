#include "ai/stages/Players.h"

#include "base/Random.h"
#include "character/Character.h"
#include "combat/Skill.h"
#include "combat/SkillAppear.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEvent.h"

namespace game {

void ChargeRelease::Begin(Character& owner) {
    m_Owner = &owner;
    BGEvent.RegistEvent(EVENT_FIGHT_START_SKILLCHARGE, On(&ChargeRelease::OnCharge, this));
    BGEvent.RegistEvent(EVENT_FIGHT_STOP_SKILLCHARGE, On(&ChargeRelease::OnChargeOver, this));
}

void ChargeRelease::Update(float seconds) {
    if (m_Left <= 0) return;
    m_Left -= seconds;
    if (m_Left > 0) return;
    m_Left = 0;
    LetGo();
}

void ChargeRelease::End() {
    BGEvent.UnRegistEvent(EVENT_FIGHT_START_SKILLCHARGE, On(&ChargeRelease::OnCharge, this));
    BGEvent.UnRegistEvent(EVENT_FIGHT_STOP_SKILLCHARGE, On(&ChargeRelease::OnChargeOver, this));
    if (std::exchange(m_Left, 0) > 0) LetGo();
}

void ChargeRelease::OnCharge(const Value& payload) {
    const Ptr<SkillDamageAction> action = payload.Find<SkillDamageAction>();
    if (!m_Owner || !action || action->Owner != m_Owner || m_Owner->BelongsToPlayer()) return;
    m_Left = action->ChargeTime * static_cast<float>(GameRandom.Int(0, action->MaxChargeCount) + 1);
    if (m_Left == 0) LetGo();
}

// What follows is the blow itself.
void ChargeRelease::OnChargeOver(const Value& whose) {
    if (m_Owner && whose.Find<Character>() == m_Owner.Get()) m_Left = 0;
}

void ChargeRelease::LetGo() const {
    if (!m_Owner) return;
    const auto stage = m_Owner->GetCurAppear().As<SkillAppear>();
    if (stage && stage->IsActive()) stage->DeActive();
}

int32_t PlaceMainWeapons(const Character& owner, const Skill& skill) {
    int32_t firing = 0;
    for (const int32_t slot : {1, 2}) {
        const Ptr<ServerWeaponData> weapon = owner.GetCharacterData()->GetHaveWeaponDataFitByPos(slot);
        if (!weapon) continue;
        const bool fires = weapon->GetSkillId() == skill.GetSkillID();
        if (fires && firing == 0) firing = slot;
        weapon->SetCurrentWeaponPoint(fires ? weapon->m_FirePoint : weapon->m_Point);
    }
    return firing;
}

int32_t GetMainWeaponSkill(const Character& owner) {
    const Ptr<ServerWeaponData> weapon = owner.GetCharacterData()->GetUsedWeapon();
    return weapon ? weapon->GetSkillId() : 0;
}

}  // namespace game
