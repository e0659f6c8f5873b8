#pragma once

#include "hud/CharacterHud.h"

namespace game {

class Label;

// Over a monster: besides its life its armour, and a word when its row has one. Its layout lets it fade some
// time after the last blow.
class UIMonsterHud final : public CharacterHud {
public:
    static const ClassOf<UIMonsterHud, CharacterHud> s_Class;

private:
    void FindParts() override;
    void ShowAll() override;
    void ShowCamp() override;
    void OnLateUpdate() override;
    void OnHandleArmorChange(int32_t entity);
    void SetArmor();
    void SetHeadTextLabShow();

    Ref<Label> m_HeadTextLabel;
    Ref<Sprite> m_HeadBg, m_ArmorSpr;
    Ref<ProgressBar> m_ArmorBar, m_ArmorRenew;
};

}  // namespace game
