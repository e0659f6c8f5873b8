#pragma once

#include "hud/controls/SkillButton.h"

namespace game {

class CharacterPet;

// Asks the player's pet for the skill that it uses by hand, and shows when it can do so again. Its first
// child is the button, which is there only while such a pet is; in a vehicle it moves closer to those that
// are left.
class PetButton final : public Component {
public:
    static const ClassOf<PetButton, Component> s_Class;

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnPress(Object& button, bool isPress);
    static Ptr<CharacterPet> FindPet();

    std::optional<SkillButton> m_Button;
    Vec3 m_Place, m_PlaceInVehicle;
};

}  // namespace game
