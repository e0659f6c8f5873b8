#include "core/duel/HudBar.h"

#include "core/duel/Character.h"

namespace game {

const ClassOf<HudBar, Component> HudBar::s_Class{
    "HudBar",
    Field("Fill", &HudBar::m_Fill),
    Field("Width", &HudBar::m_Width),
    Method("Follow", &HudBar::Follow),
};

void HudBar::OnCreated() {
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_HP,
                        On(&HudBar::OnHpChange, this));
}

void HudBar::Follow(EntityId character) {
    m_Character = character;
    OnHpChange(character);
}

void HudBar::OnHpChange(EntityId character) {
    if (character != m_Character) return;
    const Ptr<Character> who = Character::Find(character);
    const float part = who ? who->GetHp() / who->GetHpMax() : 0;
    m_Fill->SetScale({m_Width * part, 1, 1});
}

}  // namespace game
