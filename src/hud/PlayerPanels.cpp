/*
 * Fills two displays of the local player, one with life, power and buffs, the other with
 * ammunition. Both find their parts and sign up for events in OnCreated. An event says that
 * something changed, and the handlers then read the present values from the player himself. Being
 * enabled refreshes both in the same way. The life panel also works in each frame: it lets the bar
 * of lost life run down to the present one and redraws buffs while they move.
 */
#include "hud/PlayerPanels.h"

#include "character/Character.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "ui/Texture2DComponent.h"

namespace game {

const ClassOf<UIPlayerHPPanel, Component> UIPlayerHPPanel::s_Class{
    "UIPlayerHPPanel",
    Field("BuffItem", &UIPlayerHPPanel::m_BuffItem),
};
const ClassOf<UIBulletPanel, Component> UIBulletPanel::s_Class{
    "UIBulletPanel",
    Method("InitBullet", &UIBulletPanel::InitBullet),
};

static std::string WholeNumber(double value) { return std::to_string(Truncate(value)); }

// ---- life and power ----

void UIPlayerHPPanel::OnCreated() {
    const Object& object = GetObject();
    m_HPValueLab = PartOf<Label>(object, "HealthLab");
    m_HPValueSpr = PartOf<Sprite>(object, "PlayerHealthProgress");
    m_HPLost = PartOf<Sprite>(object, "PlayerHealthLost");
    m_PowerSpr = PartOf<Sprite>(object, "PlayerPowerProgress");
    m_NameLab = PartOf<Label>(object, "NameLab");
    m_LevelLab = PartOf<Label>(object, "Level/Number");
    m_Buffs = BuffRow(PartOf<Grid>(object, "BuffGrid").Get(), m_BuffItem.Get());

    // Each of these kinds has an event number of its own, counted from the base event. All lead to
    // one handler, which redraws life, power, name and level together.
    for (const UnitModType kind :
         {UnitModType::UMT_HP, UnitModType::UMT_HPMax, UnitModType::UMT_MP, UnitModType::UMT_MPMax})
        Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + kind, &UIPlayerHPPanel::OnHandleCharacterPropertyChange);
    Hear(EVENT_FIGHT_UIINPUT_SHOW_IN, &UIPlayerHPPanel::OnHandleCharacterCreate);
    Hear(EVENT_FIGHT_BUFF_ADD, &UIPlayerHPPanel::OnHandleRefreshBuff);
    Hear(EVENT_FIGHT_BUFF_REMOVE, &UIPlayerHPPanel::OnHandleRefreshBuff);
}

// While it was hidden it heard nothing.
void UIPlayerHPPanel::OnEnabled() {
    if (const Ptr<Character> player = FindPlayer()) Show(*player);
}

// The event carries a CharacterID, while OnHandleCharacterPropertyChange compares with GetId. The
// two ids must not be mixed up. Anything but a number is passed over.
void UIPlayerHPPanel::OnHandleCharacterCreate(const Value& character) {
    const Ptr<Character> player = FindPlayer();
    if (player && character.IsNumber() && player->GetCharacterData()->CharacterID == character.ToInt())
        Show(*player);
}

void UIPlayerHPPanel::Show(Character& player) {
    OnHandleCharacterPropertyChange(player.GetId());
    m_Buffs.Show(player.GetBuffs());
    SceneObjectUtil::SetTexture(PartOf<TextureView>(GetObject(), "PlayerICon").Get(),
                                AssetUtility::UI::GetHeadIcon(player.GetRow().BOSS_HEADPORTRAIT), false);
}

void UIPlayerHPPanel::OnHandleCharacterPropertyChange(int32_t entity) {
    constexpr float kLostIsSeen = 0.4f;
    const Ptr<Character> player = FindPlayer();
    if (!player || player->GetId() != entity) return;
    const CharacterProperty& property = player->GetProperty();
    const float life = property.GetHPRatio();
    // The sprite still holds the life shown before, so this comparison must come ahead of SetFill
    // below. Only a loss starts the wait again; healing leaves it as it is.
    if (life < m_HPValueSpr->GetFill()) m_LostWaits = kLostIsSeen;
    m_HPValueSpr->SetFill(life);
    SetFill(m_PowerSpr, property.GetMPRatio());
    SetText(m_HPValueLab, WholeNumber(property.GetCurHP()) + "/" + WholeNumber(property.GetMaxHP()));
    SetText(m_NameLab, property.CharacterName);
    SetText(m_LevelLab, std::to_string(property.Level));
}

void UIPlayerHPPanel::OnHandleRefreshBuff(const Value& payload) {
    const Ptr<Character> character = payload.Find<Character>();
    // Online, fighters have buffs before they are on view.
    if (character && character == FindPlayer()) m_Buffs.Show(character->GetBuffs());
}

void UIPlayerHPPanel::OnUpdate() {
    const Ptr<Character> player = FindPlayer();
    // Add and remove events cover only the coming and going of buffs. In between, the row is drawn
    // anew in each frame for as long as it says it is moving.
    if (player && m_Buffs.IsMoving()) m_Buffs.Show(player->GetBuffs());
    if (!m_HPLost) return;
    constexpr float kRuns = 0.8f;  // of the bar, in a second
    const float seconds = GetWorld().GetClock().m_FrameTime;
    m_LostWaits -= seconds;
    // The lost part stands still while the wait lasts, then shrinks by 0.8 of the bar a second. A
    // fall from 0.9 to 0.5 is held for 0.4 seconds and then runs out in 0.5.
    const float lost = m_HPLost->GetFill() - (m_LostWaits > 0 ? 0 : kRuns * seconds);
    // The lost bar does not sink below present life, and healing past it pulls it up at once.
    m_HPLost->SetFill(std::max(lost, m_HPValueSpr->GetFill()));
}

// ---- ammunition ----

void UIBulletPanel::OnCreated() {
    const Object& object = GetObject();
    m_BulletCount = PartOf<Label>(object, "BulletCount");
    m_BulletMax = PartOf<Object>(object, "MaxPoint");
    for (size_t i = 0; i < kMarks; ++i) {
        // The layout counts its marks from 1, the arrays from 0: m_Bullets[0] is Bullet1.
        const std::string name = "/Bullet" + std::to_string(i + 1);
        m_Bullets[i] = PartOf<Object>(object, "BulletGrid" + name);
        m_BulletEffects[i] = PartOf<Object>(object, "BulletEffectGrid" + name);
        SetShown(m_BulletEffects[i], false);
    }
    Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::Ammu, &UIBulletPanel::InitBullet);
    Hear(EVENT_FIGHT_UIINPUT_SHOW_IN, &UIBulletPanel::InitBullet);
}

static void ShowMark(const Ref<Object>& mark, bool isLit) {
    if (!mark) return;
    mark->SetActive(isLit);
    // A mark that is lit gets the default colour again, whatever colour it had before.
    if (const Ptr<Sprite> sprite = isLit ? mark->Get<Sprite>() : nullptr) sprite->SetColor({});
    SetShown(PartOf<Object>(*mark, "Effect"), isLit);
}

// Takes nothing from the event, so it can serve the ammunition event, the showing of a character
// and OnEnabled alike. The clamp keeps count between 0 and 30, on which the indices below rely.
void UIBulletPanel::InitBullet() {
    const Ptr<Character> player = FindPlayer();
    if (!player) return;
    const float left = Clamp(player->GetProperty().GetAmmuRatio(), 0, 1);  // a lowered maximum may give more
    SetText(m_BulletCount, std::to_string(PercentOf(left)) + "%");
    // Marks are rounded down while the label is rounded up. A share of 0.5 gives 15 marks and 50%,
    // but 0.01 gives no mark and still 1%.
    const auto count = static_cast<int32_t>(left * kMarks);
    SetShown(m_BulletMax, count >= kMarks);
    // Plays the effect of each mark that went out since the last call. From 20 down to 17 these
    // are indices 17, 18 and 19. When the count rises, or on the first call, the loop does not
    // run.
    for (int32_t lost = count; lost < m_OldCount; ++lost)
        if (Object* effect = m_BulletEffects[static_cast<size_t>(lost)]) PlayTweens(*effect);
    // Stored after the loop, which needs the former count.
    m_OldCount = count;
    for (int32_t i = 0; i < kMarks; ++i) ShowMark(m_Bullets[static_cast<size_t>(i)], i < count);
}

}  // namespace game
