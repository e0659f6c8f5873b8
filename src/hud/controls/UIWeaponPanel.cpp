/*
 * Turns presses on two weapon buttons into fire and change events, and shows each weapon's icon,
 * lock and ammunition. A press reaches OnClickWeapon, which has Take ask for the button's weapon;
 * OnUpdate then fires for as long as m_Pressed is set. A change is first noted in m_Next and
 * carried out by Change once the weapon in use has stopped firing, so it may wait over several
 * updates. Slots count from 1, while m_Points counts from 0. The player's data can change at other
 * hands, so each update compares it with what the points hold and refreshes them if they differ.
 */
#include "hud/controls/UIWeaponPanel.h"

#include "character/Character.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"
#include "engine/Input.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "hud/controls/FightKeys.h"
#include "hud/controls/SkillInfo.h"
#include "schema/ConfigModel/WeaponInfoInfo.h"
#include "ui/Texture2DComponent.h"
#include "widget/Button.h"
#include "widget/Screen.h"

namespace game {

// The setter behind CurrentWeaponUIState writes m_Current alone. It neither tells the player's
// data nor sends the change event, as Change does.
const ClassOf<UIWeaponPanel, Component> UIWeaponPanel::s_Class{
    "UIWeaponPanel",
    Property("CurrentWeaponUIState", &UIWeaponPanel::GetCurrentWeaponUIState,
             &UIWeaponPanel::SetCurrentWeaponUIState),
    Method("OnClickWeapon", &UIWeaponPanel::OnClickWeapon),
    Method("OnClickChange", &UIWeaponPanel::OnClickChange),
    Method("RefreshWeaponShow", &UIWeaponPanel::RefreshWeaponShow),
};

// Both point objects must exist, since their parts are looked up through them and later code uses
// them unchecked. The other buttons may be missing from a layout, and hearFire passes over those.
void UIWeaponPanel::OnCreated() {
    const Object& object = GetObject();
    const auto hearFire = [&](const Ref<Object>& button) {
        if (button) Button::Of(*button).m_Press.Set(On(&UIWeaponPanel::OnClickWeapon, this));
    };
    for (size_t i = 0; i < m_Points.size(); ++i) {
        Point& point = m_Points[i];
        point.m_Object = PartOf<Object>(object, "WeaponFire/point" + std::to_string(i + 1));
        point.m_Icon = PartOf<TextureView>(*point.m_Object, "Icon");
        point.m_Frame = PartOf<Sprite>(*point.m_Object, "IconBg");
        point.m_LockMask = PartOf<Sprite>(*point.m_Object, "CDMask");
        point.m_LockTime = PartOf<Label>(*point.m_Object, "CDLab");
        point.m_Tag = PartOf<Label>(*point.m_Object, "Desc");
        point.m_NoFire = PartOf<Object>(*point.m_Object, "NoFire");
        SetFill(point.m_LockMask, 0);
        hearFire(point.m_Object);
    }
    m_FireGroup = PartOf<Object>(object, "WeaponFire");
    m_ChangeButton = PartOf<Object>(object, "WeaponChange");
    m_OneWeapon = PartOf<Object>(object, "OneWeapon");
    m_NoWeapon = PartOf<Object>(object, "NoWeapon");
    m_Ammunition = PartOf<Label>(object, "BulletCountLab");
    m_AmmunitionFill = PartOf<Sprite>(object, "BulletCountLab/fill");
    m_FullEffect = PartOf<Object>(object, "BulletCountLab/FullEffect");
    m_Cartridges = PartOf<Object>(object, "WeaponFire/Ammunition");
    SetShown(m_ChangeButton, false);
    SetShown(m_NoWeapon, false);
    if (m_ChangeButton) Button::Of(*m_ChangeButton).m_Click.Set(On(&UIWeaponPanel::OnClickChange, this));
    // These buttons fire too, but they are no points: Take finds no match and lets them fire the
    // weapon in use, without a change or a lock.
    for (const char* path : {"OneWeapon", "Grid/Weapon01", "Grid/Weapon02", "Grid/Weapon03"})
        hearFire(PartOf<Object>(object, path));
}

void UIWeaponPanel::OnStart() {
    const auto* lock = DataConfigSystemConstantInfoList::Singleton().GetInfoById("WEAPON_CHANGE");
    // Without this entry m_LockTime stays 0, and the lock that Take sets then bars nothing.
    if (lock) m_LockTime = StringUtil::ToFloat(lock->VALUE1);
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_CLICKCHANGEWEAPON, On(&UIWeaponPanel::OnClickChange, this));
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_DIE, On(&UIWeaponPanel::OnHandleDie, this));
    BGEvent.RegistEvent(EVENT_PAUSE_GAME, On(&UIWeaponPanel::OnHandlePause, this));
    BGEvent.RegistEvent(EVENT_WEAPON_CHANGE_TEMP, On(&UIWeaponPanel::OnHandleWeaponChange, this));
    RefreshWeaponShow();
}

// ---- which weapons there are ----

static Ptr<ServerWeaponData> FindWeapon(size_t point) {
    // Point 0 is slot 1. Without the player's data there is no weapon either, which
    // RefreshWeaponShow relies on.
    const Ptr<CharacterData> player = FindPlayerData();
    return player ? player->GetHaveWeaponDataFitByPos(static_cast<int32_t>(point) + 1) : nullptr;
}

// The fighter gets his weapons some time after he has come, and may get others or lose them.
bool UIWeaponPanel::HasOtherWeapons() const {
    for (size_t i = 0; i < m_Points.size(); ++i) {
        // The button's own active flag is compared as well, so a point that was shown or hidden
        // elsewhere is put right by the refresh. Driving hides m_FireGroup, not the points.
        const Ptr<ServerWeaponData> weapon = FindWeapon(i);
        if (weapon != m_Points[i].m_Weapon || m_Points[i].m_Object->IsActiveSelf() != bool(weapon))
            return true;
    }
    return false;
}

void UIWeaponPanel::OnHandleWeaponChange() {
    // Slot 0 matches no weapon, so the refresh falls back to slot 1, or to slot 2 if only that is
    // filled.
    if (const Ptr<CharacterData> player = FindPlayerData()) player->SetCurrUseMainWeapon(0);
    RefreshWeaponShow();
}

void UIWeaponPanel::RefreshWeaponShow() {
    const Ptr<CharacterData> player = FindPlayerData();
    // The weapons are stored first because ShowFireGroup reads them from the points, as does the
    // next HasOtherWeapons.
    for (size_t i = 0; i < m_Points.size(); ++i) m_Points[i].m_Weapon = FindWeapon(i);
    const bool hasFirst = m_Points[0].m_Weapon, hasSecond = m_Points[1].m_Weapon;
    const bool hasAny = hasFirst || hasSecond;
    SetShown(m_NoWeapon, !hasAny);
    ShowFireGroup();
    SetShown(m_Points[0].m_Object, hasFirst);
    SetShown(m_Points[1].m_Object, hasSecond);
    if (!hasAny) {
        SetShown(m_ChangeButton, false);
        SetShown(m_OneWeapon, false);
        if (player && m_NoWeapon)
            SceneObjectUtil::SetTexture(PartOf<TextureView>(*m_NoWeapon, "Texture").Get(),
                                        AssetUtility::UI::GetDefaultIcon(), false);
        return;
    }
    // A weapon was found, so player can't be null from here on.
    if (hasFirst) ShowPoint(1);
    if (hasSecond) ShowPoint(2);
    // A waiting change is dropped, as its slot may be empty by now. The slot in use is kept if it
    // still has a weapon; with slot 2 in use and only slot 1 filled, m_Current becomes 1.
    m_Next = 0;
    m_Current = player->GetCurrUseMainWeapon();
    if (!(m_Current == 1 && hasFirst) && !(m_Current == 2 && hasSecond)) m_Current = hasFirst ? 1 : 2;
    player->SetCurrUseMainWeapon(m_Current);
    player->GetHaveWeaponDataFitByPos(m_Current)->OnChange();
}

// Who drives does so with both hands.
void UIWeaponPanel::ShowFireGroup() {
    const bool isShown = !m_IsDriving && (m_Points[0].m_Weapon || m_Points[1].m_Weapon);
    SetShown(m_FireGroup, isShown);
    SetShown(m_Cartridges, bool(m_Points[0].m_Weapon));
    // The count lies outside the fire group and has to be switched by itself.
    if (m_Ammunition) m_Ammunition->GetObject().SetActive(isShown);
}

// The slot must hold a weapon, as its data is used unchecked; RefreshWeaponShow calls this for
// filled slots only. A Weapon_Qua of 3 picks the frame bg_zdwq_03.
void UIWeaponPanel::ShowPoint(int32_t slot) {
    Point& point = m_Points[static_cast<size_t>(slot - 1)];
    ServerWeaponData& weapon = *FindPlayerData()->GetHaveWeaponDataFitByPos(slot);
    SceneObjectUtil::SetTexture(point.m_Icon.Get(), AssetUtility::UI::GetWeaponIcon(weapon.Weapon_Icon),
                                false);
    if (point.m_Frame)
        point.m_Frame->SetName("bg_zdwq_0" + std::to_string(weapon.WeaponInfo->ConfigWeaponInfo->Weapon_Qua));
    const auto* skill = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(weapon.GetSkillId());
    SetText(point.m_Tag,
            skill && !skill->Skill_Tag.empty() ? UILanguage::GetText(std::string(skill->Skill_Tag)) : "");
}

// ---- firing and changing ----

void UIWeaponPanel::SendFire(bool isPress, bool isHeld, bool isWeapon) {
    // The event carries the skill in m_PressedSkill, so a release has to be sent before that is
    // cleared or replaced.
    SkillInfo fire;
    fire.isPress = isPress;
    fire.skillId = m_PressedSkill;
    fire.IsIndicator = isHeld;
    fire.IsWeapon = isWeapon;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, fire);
}

void UIWeaponPanel::OnClickChange() {
    if (m_Pressed || (m_Current != 1 && m_Current != 2)) return;
    // 3 - m_Current is the other slot: 1 gives 2 and 2 gives 1. A second click while the change
    // still waits calls it off.
    m_Next = m_Next == 0 ? 3 - m_Current : 0;
    Change();
}

// The skill state alone isn't enough, as another skill may be running; the current skill must be
// that of the weapon in use.
bool UIWeaponPanel::IsFiring() const {
    const Ptr<Character> player = FindPlayer();
    const Ptr<ServerWeaponData> weapon = FindWeapon(static_cast<size_t>(m_Current - 1));
    if (!player || !weapon || !player->IsInState(CHARACTER_STATE::CS_SKILL)) return false;
    const Ptr<Skill> skill = player->GetSkills()->GetCurrentSkill();
    return skill && skill->GetSkillID() == weapon->GetSkillId();
}

// The weapon that fires stays in his hand until it has done so.
void UIWeaponPanel::Change() {
    if (m_Next == 0 || IsFiring()) return;
    // The request is used up even if a weapon turns out to be missing below, so it isn't tried
    // again at each update.
    const int32_t next = std::exchange(m_Next, 0);
    const Ptr<CharacterData> player = FindPlayerData();
    const Ptr<ServerWeaponData> weapon = player ? player->GetHaveWeaponDataFitByPos(next) : nullptr;
    if (!weapon || !player->GetHaveWeaponDataFitByPos(m_Current)) return;
    m_Current = next;
    player->SetCurrUseMainWeapon(next);
    weapon->OnChange();
    // This release goes out before Fire sets m_PressedSkill anew, so it carries what was pressed
    // before the change rather than the new weapon's skill.
    SendFire(false, false, false);
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_WEAPONCHANGE, player->GetCurrUseMainWeapon());
}

// Runs at each update while a button is held, and once for a short tap. The slot comes from the
// player's data, which Change sets along with m_Current.
void UIWeaponPanel::Fire() {
    const Ptr<CharacterData> player = FindPlayerData();
    const Ptr<ServerWeaponData> weapon =
        player ? player->GetHaveWeaponDataFitByPos(player->GetCurrUseMainWeapon()) : nullptr;
    if (weapon) m_PressedSkill = weapon->GetSkillId();
    SendFire(true, true, true);
    m_HasFired = true;
}

bool UIWeaponPanel::IsHeldByKey() const {
    return GetWorld().GetInput().IsHeld(Key::H) && FightKeys::Reaches(GetWorld(), Key::H);
}

// Its weapon comes into the hand, and the other one is barred for a moment. False: it is barred itself.
bool UIWeaponPanel::Take(const Object& button) {
    for (size_t i = 0; i < m_Points.size(); ++i) {
        if (m_Points[i].m_Object != &button) continue;
        if (m_Points[i].m_Lock > 0) return false;
        const int32_t slot = static_cast<int32_t>(i) + 1;
        // Pressing the weapon that is already in use calls off a waiting change.
        m_Next = m_Current == slot ? 0 : slot;
        Change();
        // With two points, 1 - i is the other one. It is barred from the press on, even if the
        // change itself still has to wait.
        m_Points[1 - i].m_Lock = m_LockTime;
    }
    return true;
}

// The first button or key that is pressed fires; another one has to wait until that is let go.
void UIWeaponPanel::OnClickWeapon(Object& button, bool isPress) {
    if (isPress) {
        // A refused press leaves m_Pressed as it was.
        if (m_Pressed || IsHeldByKey() || !Take(button)) return;
        m_Pressed = &button;
        m_HasFired = false;
        return;  // each update fires
    }
    // It was barred as it was pressed, or a pause has come between.
    if (!m_Pressed && !IsHeldByKey() && Take(button)) SendFire(false, false, true);
    // Letting go of a second button mustn't end the fire of the first.
    if (!m_Pressed.Is(&button)) return;
    // The weapon isn't in the hand yet, so the tap is only timed here and OnUpdate makes up for it
    // after the change.
    if (m_Next != 0) m_TapTime = GetWorld().GetClock().m_GameTime;
    else if (!m_HasFired) Fire();  // a tap that was shorter than a frame
    SendFire(false, false, true);
    m_Pressed = nullptr;
    m_PressedSkill = 0;
    // This needs m_Pressed to be empty, or OnClickWeapon would turn the waiting button away.
    PressWaiting();
}

void UIWeaponPanel::PressWaiting() {
    // Slot 1 is looked at first, and the return sees to it that at most one press is started.
    for (const Point& point : m_Points)
        if (Button::Of(*point.m_Object).IsPressed()) return OnClickWeapon(*point.m_Object, true);
}

void UIWeaponPanel::OnHandleDie(Ptr<CharacterData> character) {
    // Only the local player's death counts. Neither his held button nor a waiting change may
    // outlast it, or OnUpdate would go on with them.
    if (!character || character != FindPlayerData()) return;
    m_Pressed = nullptr;
    m_PressedSkill = m_Next = 0;
}

// ---- each frame ----

void UIWeaponPanel::OnUpdate() {
    if (HasOtherWeapons()) RefreshWeaponShow();
    for (const Point& point : m_Points) GetWorld().Get<Screen>().TakeUp(*point.m_Object);
    const bool isHeldByKey = IsHeldByKey();
    // While the key was held, OnClickWeapon turned the buttons away. One that is still down when
    // the key is let go gets its turn now.
    if (std::exchange(m_WasHeldByKey, isHeldByKey) && !isHeldByKey && !m_Pressed) PressWaiting();
    constexpr double kTapLasts = 0.2;
    // Noted before Change can clear m_Next, to tell a request settled in this very update from
    // none at all.
    const bool hasWaited = m_Next != 0;
    Change();
    if (m_Pressed && m_Next == 0) {
        Fire();
    } else if (hasWaited && m_Next == 0 && GetWorld().GetClock().m_GameTime - m_TapTime < kTapLasts) {
        // The button was let go while its weapon was still to come. A tap at 10.0 seconds is made
        // up for by one shot at 10.15, but no longer at 10.3.
        Fire();
        SendFire(false, false, true);
    }
    for (Point& point : m_Points) UpdateLock(point, GetWorld().GetClock().m_FrameTime);
    const Ptr<Character> player = FindPlayer();
    const bool isDriving = player && player->IsInVehicle;
    if (std::exchange(m_IsDriving, isDriving) != isDriving) ShowFireGroup();
    ShowAmmunition();
}

void UIWeaponPanel::UpdateLock(Point& point, float seconds) {
    if (point.m_Lock <= 0) return;
    // Stopping at 0 gives the lock a last pass that empties the mask and the text; after that the
    // early return leaves both alone. With a lock time of 2, 1.5 seconds left and a step of 0.5,
    // the fill becomes 0.5 and the text 1.0.
    point.m_Lock = std::max(point.m_Lock - seconds, 0.0f);
    SetFill(point.m_LockMask, m_LockTime > 0 ? point.m_Lock / m_LockTime : 0);
    char text[16] = "";
    if (point.m_Lock > 0) std::snprintf(text, sizeof text, "%.1f", point.m_Lock);
    SetText(point.m_LockTime, text);
}

void UIWeaponPanel::ShowAmmunition() {
    const Ptr<Character> player = FindPlayer();
    if (!player) return;
    const float left = player->GetProperty().GetAmmuRatio();
    SetText(m_Ammunition, std::to_string(PercentOf(left)));
    SetFill(m_AmmunitionFill, left);
    // Below a ratio of 1 the effect goes at once, even if PlayFull is still waiting. While it is
    // active, no second one is started.
    if (left < 1) SetShown(m_FullEffect, false);
    else if (m_FullEffect && !m_FullEffect->IsActiveSelf()) StartRoutine(PlayFull());

    const Ptr<SkillController> skills = player->GetSkills();
    if (!skills) return;
    SetShown(m_Points[0].m_NoFire, !skills->GetMianWeapon1CanFire());
    SetShown(m_Points[1].m_NoFire, !skills->GetMianWeapon2CanFire());
}

// The caller has made sure that m_FullEffect exists.
Routine UIWeaponPanel::PlayFull() {
    PlayTweens(*m_FullEffect);
    co_await Seconds(1);
    SetShown(m_FullEffect, false);
}

}  // namespace game
