/*
 * Adds armour, camp colour and a head text to the display that CharacterHud keeps over a monster.
 * FindParts collects the widgets by their paths in the layout and starts hearing the shield event.
 * ShowAll redraws text and armour together, while a later shield event redraws the armour alone.
 * Armour and text are read from m_Owner at each redraw and not stored here.
 */
#include "hud/UIMonsterHud.h"

#include "ai/Camps.h"
#include "character/kinds/Kinds.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "hud/Parts.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "widget/Controls.h"

namespace game {

const ClassOf<UIMonsterHud, CharacterHud> UIMonsterHud::s_Class{"UIMonsterHud"};

void UIMonsterHud::FindParts() {
    CharacterHud::FindParts();
    const Object& object = GetObject();
    m_Residual = PartOf<ProgressBar>(object, "Point/ForHPBar/OverlayResidual");
    m_HPColor = PartOf<Sprite>(object, "Point/ForHPBar/Overlay");
    m_HeadTextLabel = PartOf<Label>(object, "Point/HeadLabel");
    m_HeadBg = PartOf<Sprite>(object, "Point/HeadLabel/QuaBg");
    m_ArmorSpr = PartOf<Sprite>(object, "Point/ArmorPart");
    m_ArmorBar = PartOf<ProgressBar>(object, "Point/ArmorPart/ArmorBar");
    m_ArmorRenew = PartOf<ProgressBar>(object, "Point/ArmorPart/ArmorRenew");
    Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_Shield, &UIMonsterHud::OnHandleArmorChange);
}

void UIMonsterHud::ShowAll() {
    CharacterHud::ShowAll();
    SetHeadTextLabShow();  // the language may have changed
    SetArmor();
}

void UIMonsterHud::OnLateUpdate() {
    constexpr float kScale = 0.6f;  // monsters' bars are drawn large, and shown small
    if (Follow()) GetObject().SetScale({kScale, kScale, kScale});
}

// A friendly monster gets part_xt_r02, the sprite that UIPlayerHUDPanel gives the player's own
// bar.
void UIMonsterHud::ShowCamp() {
    const bool isFriend =
        AIUtility::CheckCamp(CampType::Player, m_Owner->GetCharacterData()->CampType, RelationType::Friendly);
    if (m_HPColor) m_HPColor->SetName(isFriend ? "part_xt_r02" : "part_xt_r03");
}

// The event names an entity, and a change of another one's shield must not redraw this bar.
void UIMonsterHud::OnHandleArmorChange(int32_t entity) {
    if (IsOwner(entity)) SetArmor();
}

void UIMonsterHud::SetArmor() {
    if (!m_ArmorSpr) return;
    const CharacterProperty& armor = m_Owner->GetProperty();
    // A layout with an ArmorPart needs both bars inside it, since only the sprite was tested
    // above.
    m_ArmorSpr->GetObject().SetActive(ShowArmor(armor, *m_ArmorBar, *m_ArmorRenew));
    // An ARMOR_ICON of 2 gives "icon_armor02_being", and "icon_armor02_broken" while the armour is
    // breaking.
    m_ArmorSpr->SetName("icon_armor0" + std::to_string(m_Owner->GetRow().ARMOR_ICON) +
                        (armor.IsArmorBreaking ? "_broken" : "_being"));
}

void UIMonsterHud::SetHeadTextLabShow() {
    const auto* monster = dynamic_cast<const CharacterMonster*>(m_Owner.Get());
    if (!monster || !m_HeadTextLabel) return;
    // The first part numbers the background, the second is the key of the text: 3 in front selects
    // "bg_jybs_03". With fewer than two parts label and background stay as they are.
    const std::vector<std::string> parts =
        OtherTool::SplitToStringList(monster->GetMonsterData()->MonsterInfo->Head_Text);
    if (parts.size() < 2) return;
    m_HeadTextLabel->GetObject().SetActive(true);
    m_HeadTextLabel->SetText(UILanguage::GetText(parts[1]));
    if (m_HeadBg) m_HeadBg->SetName("bg_jybs_0" + std::to_string(StringUtil::ToInt(parts[0])));
}

}  // namespace game
