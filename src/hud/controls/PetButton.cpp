/*
 * Ties a SkillButton to the manual skill of the player's pet. OnUpdate looks for the pet anew,
 * hands a changed skill to the button and keeps place and cool-down current. OnPress looks again
 * for itself and passes both press and release to the pet.
 */
#include "hud/controls/PetButton.h"

#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "hud/LocalPlayer.h"
#include "widget/Button.h"

namespace game {

const ClassOf<PetButton, Component> PetButton::s_Class{
    "PetButton",
    Field("PlaceInVehicle", &PetButton::m_PlaceInVehicle),
};

void PetButton::OnCreated() {
    m_Button.emplace(*GetObject().GetChild(0), 0);
    Button::Of(*m_Button->m_Object).m_Press.Set(On(&PetButton::OnPress, this));
    m_Button->m_Object->SetActive(false);
    // Remembered before anything moves the button, as the place to return to outside a vehicle.
    m_Place = m_Button->m_Object->GetLocalPosition();
}

Ptr<CharacterPet> PetButton::FindPet() {
    const Ptr<Character> player = FindPlayer();
    const Ptr<CharacterPet> pet = player ? player->GetPet() : nullptr;
    return pet && pet->IsVisible() && !pet->GetPetData().IsHide() ? pet : nullptr;
}

void PetButton::OnUpdate() {
    const Ptr<CharacterPet> pet = FindPet();
    const std::optional<PetSkillData> manual = pet ? pet->GetPetData().GetManualSkill() : std::nullopt;
    const int32_t id = manual ? manual->skillId : 0;
    // No usable pet or no manual skill gives 0, and SetSkill(0) hides the button. Comparing first
    // saves loading the same icon each frame.
    if (m_Button->m_SkillID != id) m_Button->SetSkill(id, FindPlayerData(), pet ? pet->GetSkills() : nullptr);
    if (id == 0) return;
    m_Button->m_Object->SetLocalPosition(FindPlayer()->IsInVehicle ? m_PlaceInVehicle : m_Place);
    if (const Ptr<Skill> skill = pet->GetSkills()->GetSkill(id))
        m_Button->ShowCoolDown(skill->GetSkillCDRatio(), skill->GetSkillCDTime());
}

void PetButton::OnPress(Object& /*button*/, bool isPress) {
    if (const Ptr<CharacterPet> pet = FindPet()) pet->PressManualSkill(isPress);
}

}  // namespace game
