/*
 * Keeps the display over a player, robot or person in step with its owner. Init settles the name's
 * colour and, for the player himself, leaves references to him and to this display in
 * UIHUDManager, which OnDestroyed takes back. After that OnLateUpdate does the steady work: it
 * ends the emoji, follows the owner, fades a covered name and shows the ammunition. Charging, new
 * buffs and emojis come as events that FindParts subscribes to, and each handler first checks that
 * the event concerns this owner. TakesSides decides whether there is more to see than a name.
 */
#include "hud/UIPlayerHUDPanel.h"

#include "buff/BuffBase.h"
#include "character/Character.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "common/ObjectTools.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "hud/DamageNumbers.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "scene/LevelState.h"
#include "ui/Texture2DComponent.h"
#include "widget/Arrange.h"
#include "widget/Controls.h"
#include "widget/Markup.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<UIPlayerHUDPanel, CharacterHud> UIPlayerHUDPanel::s_Class{
    "UIPlayerHUDPanel",
    Field("BuffText", &UIPlayerHUDPanel::m_BuffText),
    Method("OnShowEmojiPart", &UIPlayerHUDPanel::OnShowEmojiPart),
};

// Where nobody fights there are names only.
static bool IsInCity() { return GameEntry::SceneData && LevelState::Get().IsMainCity(); }

// Friend means the very same camp here. Without a player the comparison is with CampType::Unknown,
// so whoever has a known camp is no friend then.
static bool IsPlayersFriend(const CharacterData& data) {
    const Ptr<CharacterData> player = FindPlayerData();
    return data.CampType == (player ? player->CampType : CampType::Unknown);
}

void UIPlayerHUDPanel::FindParts() {
    CharacterHud::FindParts();
    const Object& object = GetObject();
    m_Residual = PartOf<ProgressBar>(object, "Point/OverlayResidual");
    m_HPColor = PartOf<Sprite>(object, "Point/ForHPBar");
    m_NameLabel = PartOf<Label>(object, "Point/NameLabel");
    m_BulletCountSpr = PartOf<Sprite>(object, "Point/BulletCountSpr");
    m_BulletSpr = PartOf<Sprite>(object, "Point/BulletSpr");
    m_ChargePart = PartOf<Object>(object, "Point/ChargeCountPart");
    m_ChargeGrid = PartOf<Grid>(object, "Point/ChargeCountPart/ChargeGrid");
    m_ChargeTweenFill = PartOf<TweenFill>(object, "Point/ChargeCountPart/ChargeCountSpr");
    m_ExpressionPart = PartOf<Object>(object, "Point/ExpressionPart");
    m_EmojiIconSpr =
        PartOf<Sprite>(object, "Point/ExpressionPart/UIExpressionItemPos/UIExpressionItem1/_spr_Icon");
    m_BuffTransText = PartOf<Object>(object, "Point/BuffText");
    // Hidden until OnShowEmojiPart turns it on, which also starts the time after which it goes
    // again.
    SetShown(m_ExpressionPart, false);

    Hear(EVENT_FIGHT_START_SKILLCHARGE, &UIPlayerHUDPanel::OnHandleStartSkillCharge);
    Hear(EVENT_FIGHT_STOP_SKILLCHARGE, &UIPlayerHUDPanel::OnHandleStopSkillCharge);
    Hear(EVENT_FIGHT_BUFF_ADD_SHOW, &UIPlayerHUDPanel::OnHandleAddRefBuff);
    Hear(EVENT_FIGHT_PLAYER_SHOW_EMOJI, &UIPlayerHUDPanel::OnHandleShowEmojiPart);
}

void UIPlayerHUDPanel::Init(Character& owner, HUDInfo& info, const Value& userData) {
    CharacterHud::Init(owner, info, userData);
    const CharacterData& data = *owner.GetCharacterData();
    // Red is for those who take a side and it is not the player's. This is the one place where the
    // colour is chosen, so a later change of camp leaves the name as it was; ShowName must come
    // after it.
    m_NameColor = IsPlayersFriend(data) || !TakesSides() ? "" : "[FF0000]";
    ShowName();
    const bool hasWeapon = TakesSides() && owner.BelongsToPlayer();
    if (m_BulletCountSpr) m_BulletCountSpr->GetObject().SetActive(hasWeapon);
    if (m_BulletSpr) m_BulletSpr->GetObject().SetActive(hasWeapon);

    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    // This only ever hides: for a visible owner with effects allowed, the state in the manager is
    // left alone.
    if (!owner.IsVisible() || !data.CanShowEffect) manager->SetHUDActive(data.CharacterID, false);
    if (!owner.BelongsToPlayer()) return;
    manager->OwnerCacheTrans = &owner.GetObject();
    manager->OwnerHUDCacheTrans = &GetObject();
}

// The player's next display may run Init before this one is destroyed. Clearing without the
// comparison would then wipe the references the new one has just set. They are cleared as a pair
// because Init sets them as a pair.
void UIPlayerHUDPanel::OnDestroyed() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    if (manager && manager->OwnerHUDCacheTrans.Is(&GetObject()))  // else another one has come already
        manager->OwnerCacheTrans = manager->OwnerHUDCacheTrans = nullptr;
}

void UIPlayerHUDPanel::ShowName() {
    // The colour mark stays outside EscapeMarks because it has to work as a mark, while brackets
    // within a character's name must be shown as text.
    SetText(m_NameLabel, m_NameColor + EscapeMarks(m_Owner->GetProperty().CharacterName));
}

void UIPlayerHUDPanel::ShowAll() {
    CharacterHud::ShowAll();
    ShowName();  // the language may have changed
    // A gauge still standing from an earlier charge is put away here, unless the owner is in the
    // middle of a skill.
    if (!m_Owner->IsInState(CHARACTER_STATE::CS_SKILL)) SetShown(m_ChargePart, false);
}

bool UIPlayerHUDPanel::TakesSides() const {
    return !IsInCity() && m_Owner->GetCharacterData()->CampType != CampType::Neutral;
}

// Who takes no side only has a name.
void UIPlayerHUDPanel::ShowCamp() {
    // Bars are switched before the return, so that someone without a side loses them even when the
    // layout has no m_HPColor. Of those in a fight another camp gets r03, the player himself r02
    // and the rest of his camp r06.
    const bool isFight = TakesSides(), isFriend = IsPlayersFriend(*m_Owner->GetCharacterData());
    m_HPBar->GetObject().SetActive(isFight);
    m_Residual->GetObject().SetActive(isFight);
    if (!isFight || !m_HPColor) return;
    m_HPColor->SetName(!isFriend                    ? "part_xt_r03"
                       : m_Owner->BelongsToPlayer() ? "part_xt_r02"
                                                    : "part_xt_r06");
}

void UIPlayerHUDPanel::OnLateUpdate() {
    // Counted before Follow() can end the update, so a face runs out even while there is nobody to
    // follow. With 0.02 seconds left and a frame of 0.03 the rest is -0.01: the face is hidden
    // once, and later frames skip this block.
    if (m_EmojiTime > 0) {
        m_EmojiTime -= GetWorld().GetClock().m_FrameTime;
        if (m_EmojiTime <= 0) SetShown(m_ExpressionPart, false);
    }
    if (!Follow()) return;
    GiveWay();
    if (m_Owner->IsAvailable()) ShowAmmunition();
}

// A name fades behind the numbers and bubbles that stand upon it.
void UIPlayerHUDPanel::GiveWay() {
    constexpr float kBehind = 0.15f;
    const Ptr<Object> numbers = UIHUDManager::Singleton()->m_DamageRoot.Get();
    if (!m_NameLabel || !numbers) return;
    const Object& name = m_NameLabel->GetObject();
    // AnyCovers of the numbers wants the place in the coordinates of their root, hence ToLocal;
    // the bubbles get the name's object itself. The alpha is set in both cases, so the name
    // returns to full strength as soon as nothing covers it.
    const bool isCovered = NumberPlace::AnyCovers(*numbers, numbers->ToLocal(name.GetPosition())) ||
                           UITalkHud::AnyCovers(*numbers, name);
    m_NameLabel->SetAlpha(isCovered ? kBehind : 1);
}

void UIPlayerHUDPanel::ShowAmmunition() {
    if (!m_BulletCountSpr || !m_BulletSpr) return;
    m_BulletCountSpr->SetFill(m_Owner->GetProperty().GetAmmuRatio());
    // In the city only the fill is kept up. Whether the sprites are seen stays as Init left it,
    // and Init hides them there because TakesSides() is false.
    if (IsInCity()) return;
    const CharacterData& data = *m_Owner->GetCharacterData();
    // From here on the weapon in the slot now in use decides, frame by frame, in place of what
    // Init chose.
    const bool hasWeapon = data.GetHaveWeaponDataFitByPos(data.GetCurrUseMainWeapon());
    m_BulletCountSpr->GetObject().SetActive(hasWeapon);
    m_BulletSpr->GetObject().SetActive(hasWeapon);
    const Ptr<SkillController> skills = m_Owner->GetSkills();  // persons have none
    // An owner without skills counts as unable to fire, so the bullet turns red.
    const bool canFire = skills && skills->GetBulletIsCanFire();
    m_BulletSpr->SetColor(canFire ? Color{} : Color{1, 0, 0});
}

// Marks cut the gauge into as many steps as the skill has.
void UIPlayerHUDPanel::OnHandleStartSkillCharge(const Value& payload) {
    const Ptr<SkillDamageAction> action = payload.Find<SkillDamageAction>();
    // A count of zero or less has to end here, because the cell width below is divided by it.
    if (!action || action->Owner != m_Owner || !m_ChargePart || action->MaxChargeCount <= 0) return;
    const auto steps = static_cast<size_t>(action->MaxChargeCount);
    Object& marks = m_ChargeGrid->GetObject();
    m_ChargePart->SetActive(true);
    // Only missing marks are copied, from child 0, so the grid needs one child in the layout.
    // Marks of an earlier skill with more steps are kept and switched off.
    for (size_t i = marks.GetChildCount(); i < steps; ++i)
        OtherTool::InstantSceneObject(marks.GetChild(0), marks, "");
    // Child 0 stays hidden, as a gauge of n steps needs n - 1 cuts. With 4 steps marks 1 to 3 are
    // on, each cell is 25 wide, and a ChargeTime of 0.5 lets the gauge fill in 2 seconds.
    for (size_t i = 0; i < marks.GetChildCount(); ++i) marks.GetChild(i)->SetActive(i > 0 && i < steps);
    m_ChargeTweenFill->SetDuration(action->ChargeTime * static_cast<float>(steps));
    m_ChargeTweenFill->Reset();
    m_ChargeTweenFill->PlayForward();
    constexpr float kWidth = 100;  // of the gauge
    m_ChargeGrid->SetCellSize({kWidth / static_cast<float>(steps), 0});
    m_ChargeGrid->LayOut();
}

void UIPlayerHUDPanel::OnHandleStopSkillCharge(const Value& payload) {
    // Without the test of m_Owner, a payload that holds no character would match an owner that is
    // gone, since both are null.
    if (m_Owner && payload.Find<Character>() == m_Owner.Get()) SetShown(m_ChargePart, false);
}

void UIPlayerHUDPanel::OnHandleAddRefBuff(Ptr<BuffBase> buff) {
    if (!m_BuffText || !m_BuffTransText || buff->GetOwner() != m_Owner) return;
    // One word at a time: a second buff replaces the word of the first.
    if (const Ptr<Object> previous = m_BuffTransText->GetChild(0)) previous->Destroy();
    const ConfigModel::BuffConfigInfo& row = buff->GetBuffInfo();
    Object& text = *OtherTool::InstantSceneObject(m_BuffText.Get(), *m_BuffTransText, "");
    SetShown(PartOf<Object>(text, "Animation1"), row.TextShow == 1);
    SetShown(PartOf<Object>(text, "Animation2"), row.TextShow == 2);
    // Any TextShow other than 1 fills Animation2, but that part is only visible when the value is
    // 2.
    const Ref<Object> shown = PartOf<Object>(text, row.TextShow == 1 ? "Animation1" : "Animation2");
    SetText(PartOf<Label>(*shown, "UIBuffText01"), UILanguage::GetText(std::string(row.Buff_Name)));
    if (!row.Icon_ID.empty())
        SceneObjectUtil::SetTexture(PartOf<TextureView>(*shown, "Icon").Get(),
                                    AssetUtility::UI::GetHeadIcon(row.Icon_ID), false);
    text.SetActive(true);
}

void UIPlayerHUDPanel::OnShowEmojiPart(bool isShow, int32_t emoji) {
    constexpr float kSeconds = 3;
    SetShown(m_ExpressionPart, isShow);
    // A new face during the 3 seconds starts them again. Hiding sets 0, so OnLateUpdate has
    // nothing left to count.
    m_EmojiTime = isShow ? kSeconds : 0;
    // The zero is put before any number: 7 becomes "07" and 12 becomes "012".
    if (m_EmojiIconSpr) m_EmojiIconSpr->SetName("0" + std::to_string(emoji));
}

void UIPlayerHUDPanel::OnHandleShowEmojiPart(const std::string& playerAndEmoji) {
    const std::vector<std::string> parts = OtherTool::SplitToStringList(playerAndEmoji);
    const auto* player = m_Owner ? dynamic_cast<const CharacterPlayerData*>(
                                       static_cast<CharacterData*>(m_Owner->GetCharacterData()))
                                 : nullptr;
    // The guid is compared as text. With "1024|7" the panel of player 1024 shows face 7; owners
    // whose data is not CharacterPlayerData ignore the event.
    if (parts.size() == 2 && player && std::to_string(player->PlayerGuid) == parts[0])
        OnShowEmojiPart(true, StringUtil::ToInt(parts[1]));
}

}  // namespace game
