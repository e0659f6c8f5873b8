/*
 * Puts the local player's skills on the buttons of the panel and turns touches and keys into the
 * events that the fight listens to. RefreshSkillPenel() fills the buttons, again whenever his
 * skill controller turns out to be another one; vehicles and combos then exchange single skills.
 * Touches, keys and presses that came a little early meet in OnPressSkillButton(), which sends by
 * the button's type and leaves skills to PressSkill(). What a press leaves behind, in m_InputInfo,
 * m_Aimed, m_LatePress and the button's m_Pressed, decides what its release does, so the two have
 * to come in pairs. OnUpdate() shows cooldowns, power and points.
 */
#include "hud/controls/UISkillPanel.h"

#include "action/states/Vehicles.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "engine/World.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "hud/controls/FightKeys.h"
#include "scene/LevelState.h"
#include "widget/Button.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<UISkillPanel, Component> UISkillPanel::s_Class{
    "UISkillPanel",
    Method("RefreshSkillPenel", &UISkillPanel::RefreshSkillPenel),
    Method("OnPressSkillButton", &UISkillPanel::OnPressSkillButton),
    Method("OnClickJumpButton", &UISkillPanel::OnClickJumpButton),
    Method("OnClickDodgeButton", &UISkillPanel::OnClickDodgeButton),
    Method("OnClickDiscardButton", &UISkillPanel::OnClickDiscardButton),
    Method("PlaySkillClickEffect", &UISkillPanel::PlaySkillClickEffect),
    Method("PlaySkillCDEffect", &UISkillPanel::PlaySkillCDEffect),
};

namespace {

// The buttons by their place in the layout; behind them come those of vehicles.
enum Number : size_t { kFist, kLastSkill = 6, kUnused, kWeapon5, kWeapon6, kJump, kDodge };
constexpr size_t kNormalGroup = 0;
constexpr Key kKeys[] = {Key::U, Key::I, Key::O, Key::P};  // of the first skills
constexpr int32_t kFirstItemSlot = 5;                      // of main weapons, whose skill lies on kWeapon5

constexpr double kPressLasts = 0.2;  // seconds; people tap a little before a button is ready
constexpr float kEffectLife = 1;

}  // namespace

void UISkillPanel::OnCreated() {
    m_NormalPart = PartOf<Object>(GetObject(), "NormalPart");
    SetShown(PartOf<Object>(GetObject(), "OtherPart"), false);
    // The order of the layout's children gives the buttons their numbers, on which SetUp() and the
    // keys rely. FindButton() hands out pointers into this list, so nothing may be added once it
    // is in use.
    for (size_t group = 0; group < GetObject().GetChildCount(); ++group)
        for (Object* button : GetObject().GetChild(group)->GetChildren())
            m_Buttons.emplace_back(*button, group);
    FindPlayer();
}

void UISkillPanel::OnStart() {
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_NEXTSKILLCHANGE, On(&UISkillPanel::OnNextSkillChange, this));
    BGEvent.RegistEvent(EVENT_FIGHT_ENTERVEHICLE, On(&UISkillPanel::OnChangeVehicleSkill, this));
    BGEvent.RegistEvent(EVENT_FIGHT_LEVELVEHICLE, On(&UISkillPanel::OnResumeBaseSkill, this));
    BGEvent.RegistEvent(EVENT_UI_COMBO_CHANGE_SKILL, On(&UISkillPanel::OnComboChangeSkill, this));
    BGEvent.RegistEvent(EVENT_UI_COMBO_EXITCOMBO, On(&UISkillPanel::OnHandleExitCombo, this));
    BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_SHOW_IN, On(&UISkillPanel::OnHandleCharacterCreate, this));
    BGEvent.RegistEvent(EVENT_WEAPON_CHANGE_TEMP, On(&UISkillPanel::RefreshTacticalItems, this));
    // Last, for it sends the vehicle events, and this panel hears them only through the handlers
    // above.
    RefreshSkillPenel();
}

void UISkillPanel::FindPlayer() { m_Player = game::FindPlayer().As<CharacterPlayer>(); }

// ---- what lies on which button ----

void UISkillPanel::RefreshSkillPenel() {
    FindPlayer();
    m_Skills = m_Player ? m_Player->GetSkills() : nullptr;
    if (const Ptr<CharacterData> data = FindPlayerData())
        for (size_t number = 0; number < m_Buttons.size(); ++number) SetUp(number, *data);
    if (m_Player) {
        const std::string& vehicle = m_Player->GetAI().Get<GoIntoVehicleState>().m_SkillType;  // or the last
        if (vehicle.empty() || !m_Player->IsInVehicle) BGEvent.SendEvent(EVENT_FIGHT_LEVELVEHICLE);
        else BGEvent.SendEvent(EVENT_FIGHT_ENTERVEHICLE, vehicle);
    }
    SetBaseSkillSpr();
}

void UISkillPanel::SetUp(size_t number, CharacterData& player) {
    SkillButton& button = m_Buttons[number];
    Button::Of(*button.m_Object).m_Press.Set(On(&UISkillPanel::OnPressSkillButton, this));
    if (number <= kLastSkill) {
        SetSkill(button, number < player.Skills.size() ? player.Skills[number].nSkillID : 0);
        button.m_Type = number == kFist ? SkillBtnType::Normal : SkillBtnType::BaseSkill;
    } else if (number == kUnused) {
        button.m_Object->SetActive(false);
    } else if (number == kWeapon5 || number == kWeapon6) {
        RefreshTacticalItems(static_cast<int32_t>(number - kWeapon5) + kFirstItemSlot);
    } else if (number == kJump) {
        button.m_Type = SkillBtnType::Jump;
    } else if (number == kDodge) {
        button.m_Type = SkillBtnType::Dodge;
    }
}

void UISkillPanel::SetSkill(SkillButton& button, int32_t skill) {
    button.SetSkill(skill, FindPlayerData(), m_Player ? m_Player->GetSkills() : nullptr);
}

void UISkillPanel::RefreshTacticalItems(int32_t slot) {
    const size_t number = static_cast<size_t>(slot - kFirstItemSlot) + kWeapon5;
    // A slot below 5 needs its own test: for 4 the unsigned sum comes to 7, which would pass as a
    // button's number. Slot 7 gives 10 and is refused.
    if (slot < kFirstItemSlot || number > kWeapon6 || number >= m_Buttons.size()) return;
    const Ptr<CharacterData> player = FindPlayerData();
    const Ptr<ServerWeaponData> weapon = player ? player->GetHaveWeaponDataFitByPos(slot) : nullptr;
    m_Buttons[number].m_Type = SkillBtnType::BaseSkill;
    SetSkill(m_Buttons[number], weapon ? weapon->GetSkillId() : 0);
}

// Each profession has its own ground below its skills.
void UISkillPanel::SetBaseSkillSpr() {
    const Ptr<CharacterData> player = FindPlayerData();
    if (!player) return;
    const std::string ground = "icon_skill_bg_" + std::to_string(player->ProfressionId);
    for (const SkillButton& button : m_Buttons)
        for (const char* name : {"Skill_A", "Skill_B", "Skill_Power", "Skill_C"})
            if (button.m_Frame && button.m_Object->GetName() == name) button.m_Frame->SetName(ground);
}

void UISkillPanel::OnHandleCharacterCreate(const Value& character) {
    const Ptr<CharacterData> player = FindPlayerData();
    if (player && character.IsNumber() && player->CharacterID == character.ToInt()) RefreshSkillPenel();
}

// 0 means that no skill is next; without the test for it each empty button, which also bears 0,
// would glow.
void UISkillPanel::OnNextSkillChange(int32_t skill) {
    for (const SkillButton& button : m_Buttons)
        SetShown(button.m_NextGlow, skill != 0 && button.m_SkillID == skill);
}

void UISkillPanel::OnChangeVehicleSkill(const std::string& type) {
    const int32_t number = StringUtil::ToInt(type);
    if (number <= 0) return;
    // PressKey() reads from this that the keys belong to the vehicle's buttons.
    SetShown(m_NormalPart, false);
    const auto player = FindPlayerData().As<CharacterPlayerData>();
    if (!player || static_cast<size_t>(number) > player->PlayerVehicleSkills.size()) return;
    const std::vector<int32_t>& skills = player->PlayerVehicleSkills[static_cast<size_t>(number - 1)];
    size_t next = 0;
    for (SkillButton& button : m_Buttons) {
        if (button.m_Group == kNormalGroup) continue;
        // One list runs on through the buttons of all vehicle groups. Those beyond its end get 0;
        // a negative entry also gives an empty button but still uses up its place.
        const int32_t skill = next < skills.size() ? skills[next] : 0;
        ++next;
        SetSkill(button, std::max(skill, 0));
        if (skill > 0) button.m_Type = SkillBtnType::BaseSkill;
    }
}

void UISkillPanel::OnResumeBaseSkill() { SetShown(m_NormalPart, true); }

// A chain's next skill takes the button of the one before, and gives it back in the end.
void UISkillPanel::OnComboChangeSkill(Ptr<Skill> skill) {
    if (!m_Player || !skill->GetOwner()->BelongsToPlayer()) return;
    SkillController& skills = *m_Player->GetSkills();
    SkillButton* button = FindButton(skill->GetSkillID());
    const bool isFollowUp = skills.IsComboChildSkill(skill->GetSkillID());  // it has none of its own
    // The first skill of a chain may no longer be on its button, as a later one has taken it; its
    // release index is then used as the number of the button.
    const int32_t number = button || isFollowUp ? -1 : skills.GetReleaseIndexBySkill(skill);
    if (number >= 0 && static_cast<size_t>(number) < m_Buttons.size())
        button = &m_Buttons[static_cast<size_t>(number)];
    if (!button) return;
    Ptr<Skill> next = skills.GetSkill(skill->m_SkillConfigInfo->Skill_Combo_Next);
    if (!next) next = skill->Combo_Skill.Get();
    if (next) SetSkill(*button, next->GetSkillID());
    SetFill(button->m_ComboTime, 0);
    SetShown(button->m_ComboGround, false);
}

void UISkillPanel::OnHandleExitCombo(Ptr<Skill> skill) {
    if (!m_Player || !skill->GetOwner()->BelongsToPlayer()) return;
    if (!skill->Combo_Skill) return;
    int32_t shown = skill->GetSkillID(), back = skill->Combo_Skill->GetSkillID();
    // The button to find is the one with the follow-up. If first skill 10 ends with Combo_Skill
    // 11, shown and back start as 10 and 11 and are exchanged, so the button with 11 gets 10 back;
    // if 11 ends with Combo_Skill 10, they are right already.
    if (!m_Player->GetSkills()->IsComboChildSkill(shown)) std::swap(shown, back);  // the first one leaves
    SkillButton* button = FindButton(shown);
    if (!button) return;
    SetSkill(*button, back);
    SetFill(button->m_ComboTime, 0);
    SetShown(button->m_ComboGround, false);
}

// Of several, the last one.
SkillButton* UISkillPanel::FindButton(int32_t skill) {
    // Searched from the end, so a skill that lies on a normal button and a vehicle's is found on
    // the vehicle's.
    const auto found = std::find_if(m_Buttons.rbegin(), m_Buttons.rend(),
                                    [&](const SkillButton& button) { return button.m_SkillID == skill; });
    return found == m_Buttons.rend() ? nullptr : &*found;
}

SkillButton* UISkillPanel::FindButton(const Object& object) {
    // Compared by name, so a button needs a name that no other button in the panel has.
    const auto found = std::find_if(m_Buttons.rbegin(), m_Buttons.rend(), [&](const SkillButton& button) {
        return button.m_Object->GetName() == object.GetName();
    });
    return found == m_Buttons.rend() ? nullptr : &*found;
}

// ---- presses ----

void UISkillPanel::OnPressSkillButton(Object& object, bool isPress) {
    if (!m_Player) {
        m_Aimed = nullptr;
        return FindPlayer();
    }
    // Done for a button of whatever type: this is what casts an aimed skill, and with no aim under
    // way the aiming panel has nothing to cast.
    if (!isPress) HideIndicator(object);
    if (!isPress && m_Aimed.Is(&object)) m_Aimed = nullptr;
    if (isPress) m_Player->SetHandleInAutoState(true, GetWorld().GetClock().m_RealTime);

    SkillButton* button = FindButton(object);
    if (!button) return;
    // One record serves all buttons. What a branch does not set stays as the last press left it,
    // which is why the normal attack sets IsIndicator back itself.
    m_InputInfo.skillType = button->m_Type;
    m_InputInfo.isPress = isPress;
    switch (button->m_Type) {
        case SkillBtnType::Normal:
            m_InputInfo.skillId = -1;
            m_InputInfo.IsIndicator = false;
            // The routine of the press before would hide the effect one second after that press:
            // with presses at 0 and 0.6 seconds, the second would show for 0.4 only.
            if (button->m_ClickEffect) m_ClickEffect.Stop();
            PlaySkillClickEffect(button->m_ClickEffect.Get(), kEffectLife);
            BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, m_InputInfo);
            break;
        case SkillBtnType::BaseSkill: PressSkill(*button); break;
        case SkillBtnType::Jump: BGEvent.SendValue(EVENT_FIGHT_UIINPUT_PLAYERJUMP.m_Id, isPress); break;
        case SkillBtnType::Dodge: BGEvent.SendValue(EVENT_FIGHT_UIINPUT_PLAYERDODGE.m_Id, isPress); break;
        case SkillBtnType::Null:
        case SkillBtnType::PetSkill: break;
    }
}

// While one thumb aims, the other may do what it likes: only the aimed button's own release casts.
void UISkillPanel::HideIndicator(Object& button) {
    if (!m_Aimed || m_Aimed.Is(&button)) BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_HIDE, m_InputInfo);
}

void UISkillPanel::PressSkill(SkillButton& button) {
    const bool isPress = m_InputInfo.isPress;
    // The release of a remembered press is noted before anything returns, so that
    // HandInLatePress() knows to let go at once.
    if (m_LatePress && !isPress && m_LatePress->m_Button.Is(button.m_Object)) m_LatePress->m_IsHeld = false;
    // A release goes to the skill whose press was sent, past the tests below. If skill 10 was
    // pressed and a chain has since put 11 on the button, 10 is released; the cooldown test would
    // otherwise swallow the release and leave 10 pressed.
    if (!isPress && button.m_Pressed != 0) {  // it may be cooling by now
        m_InputInfo.skillId = std::exchange(button.m_Pressed, 0);
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, m_InputInfo);
        return;
    }
    if (button.m_SkillID != 0) m_InputInfo.skillId = button.m_SkillID;
    const Ptr<Skill> skill = m_Player->GetSkills()->GetSkill(button.m_SkillID);
    if (!skill || skill->IsInCD() || skill->IsInPreCD() || !skill->IsPointEnough()) {
        // Only a press on a skill that cools or lacks points is kept for later; lack of power is
        // answered with a message instead.
        if (skill && isPress) m_LatePress = {button.m_Object, GetWorld().GetClock().m_RealTime, true};
        return HideIndicator(*button.m_Object);
    }
    if (!skill->IsMPEnough()) {
        HideIndicator(*button.m_Object);
        if (isPress) BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, UILanguage::GetText("SkillNeedPower"));
        return;
    }
    PlaySkillClickEffect(button.m_ClickEffect.Get(), kEffectLife);
    // Unaimed skills pass on press and release as they come. An aimed one only opens the aim here;
    // its release has already cast it through HideIndicator() before this method was reached.
    if (skill->m_SkillConfigInfo->INDICATE_TYPE == 0) {
        // A key and a finger may press it one after the other, and its chain has gone on between.
        if (isPress && button.m_Pressed != 0 && button.m_Pressed != button.m_SkillID)
            BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, {.skillId = button.m_Pressed});
        if (isPress) button.m_Pressed = button.m_SkillID;
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, m_InputInfo);
    } else if (isPress) {
        m_InputInfo.ClickSkillBtn = m_Aimed = button.m_Object;
        m_InputInfo.IsIndicator = true;
        BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, m_InputInfo);
    }
}

// Once only: each try may tell the player that something is missing.
void UISkillPanel::HandInLatePress() {
    if (!m_LatePress) return;
    // A copy, as m_LatePress is cleared before the press is handed in and may be written anew by
    // it.
    const LatePress press = *m_LatePress;
    const SkillButton* button = press.m_Button ? FindButton(*press.m_Button) : nullptr;
    // A press at 10.0 seconds is dropped once the clock is past 10.2; until then each frame tries
    // again.
    if (!button || GetWorld().GetClock().m_RealTime > press.m_Time + kPressLasts) return m_LatePress.reset();
    const Ptr<Skill> skill = m_Player->GetSkills()->GetSkill(button->m_SkillID);
    // The time is read instead of asking IsInPreCD(), which would also make it run; Refresh() sees
    // to that.
    if (!skill || skill->IsInCD() || skill->GetSkillPreCDTime() > 0 || !skill->IsPointEnough()) return;
    m_LatePress.reset();
    OnPressSkillButton(*press.m_Button, true);
    // Whoever has let go meanwhile gets the release at once; the press may have removed the
    // button, so it is tested again.
    if (!press.m_IsHeld && press.m_Button) OnPressSkillButton(*press.m_Button, false);
}

void UISkillPanel::OnClickJumpButton() { BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP); }
void UISkillPanel::OnClickDodgeButton() { BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE); }
void UISkillPanel::OnClickDiscardButton() { BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_REMOVEWEAPON); }

// In a vehicle the keys are those of its buttons.
void UISkillPanel::PressKey(size_t key) {
    size_t number = key + 1;
    // Buttons 0 to 11 are the normal ones, so a step of 11 takes key 0 from button 1 to 12, the
    // first of a vehicle, and key 3 from 4 to 15.
    if (m_NormalPart && !m_NormalPart->IsActiveSelf())
        while (number < m_Buttons.size() && m_Buttons[number].m_Group == kNormalGroup) number += kDodge;
    if (number >= m_Buttons.size() || !m_Buttons[number].m_Object) return;
    // Kept by key, so the release reaches the same button even if he has left the vehicle in
    // between.
    m_KeyButtons[key] = m_Buttons[number].m_Object;
    OnPressSkillButton(*m_KeyButtons[key], true);
}

void UISkillPanel::LetKeyGo(size_t key) {
    if (const Ref<Object> button = std::exchange(m_KeyButtons[key], nullptr))
        OnPressSkillButton(*button, false);
}

// Buttons let go of their fingers by themselves.
void UISkillPanel::OnDisabled() {
    for (size_t key = 0; key < std::size(kKeys); ++key) LetKeyGo(key);
}

// ---- how the skills stand ----

void UISkillPanel::OnUpdate() {
    if (!m_Player) {
        // Nothing is filled yet; in the next frame his controller differs from m_Skills, which
        // leads to the refresh below.
        FindPlayer();
    } else if (m_Skills != m_Player->GetSkills()) {
        RefreshSkillPenel();  // a script has exchanged them, maybe in the midst of a chain
    } else {
        HandInLatePress();
        if (!m_Buttons.empty()) {
            GetWorld().Get<Screen>().TakeUp(*m_Buttons[kFist].m_Object);
            ShowTakenUp(m_Buttons[kFist]);
        }
        for (const size_t number : {kWeapon5, kWeapon6}) {  // carried weapons come later than he does, or go
            const int32_t slot = static_cast<int32_t>(number - kWeapon5) + kFirstItemSlot;
            const bool isThere = m_Player->GetCharacterData()->GetHaveWeaponDataFitByPos(slot);
            // This sees a weapon come or go. One exchanged for another leaves both sides the same
            // and depends on EVENT_WEAPON_CHANGE_TEMP.
            if (number < m_Buttons.size() && (m_Buttons[number].m_SkillID != 0) != isThere)
                RefreshTacticalItems(slot);
        }
        for (SkillButton& button : m_Buttons) {
            if (button.m_Type == SkillBtnType::Dodge) RefreshDodge(button);
            else if (button.m_Type != SkillBtnType::Null) Refresh(button);
        }
    }
    const Input& input = GetWorld().GetInput();
    for (size_t key = 0; key < std::size(kKeys); ++key) {
        if (input.WentDown(kKeys[key]) && FightKeys::Reaches(GetWorld(), kKeys[key])) PressKey(key);
        // Not tied to FightKeys::Reaches(): a key that was pressed has to come up even if the
        // fight no longer gets the keys.
        if (input.WentUp(kKeys[key])) LetKeyGo(key);
    }
}

// With what he has taken up the fist's button strikes as often as it can be used.
void UISkillPanel::ShowTakenUp(SkillButton& fist) {
    const Ptr<Weapon> weapon = m_Player->GetWeapon();
    const Ptr<WeaponData> taken = weapon && weapon->IsAvailable() ? weapon->GetWeaponData() : nullptr;
    const std::vector<SkillData>& own = m_Player->GetCharacterData()->Skills;
    const int32_t skill = taken ? taken->GetWeaponSkillId() : own.empty() ? 0 : own[0].nSkillID;
    const bool hasTaken = taken;  // it may strike as his fist does
    // The exchange stands first so that it is done in each frame; behind the || it would be
    // skipped whenever the skill differs.
    if (std::exchange(m_HasTaken, hasTaken) != hasTaken || fist.m_SkillID != skill) SetSkill(fist, skill);
    if (taken) fist.ShowUses(taken->Durability);
}

void UISkillPanel::Refresh(SkillButton& button) {
    const Ptr<Skill> skill = button.m_SkillID ? m_Player->GetSkills()->GetSkill(button.m_SkillID) : nullptr;
    if (!skill) return;
    if (skill->Combo_Skill && skill->Combo_Skill->IsInCombo())
        button.ShowCombo(skill->Combo_Skill->GetSkillComboRatio());

    // Before its first use it waits, too. That time runs only while somebody asks IsInPreCD().
    if (LevelState::Get().PauseGame ? skill->GetSkillPreCDTime() > 0 : skill->IsInPreCD()) {
        button.ShowCoolDown(skill->GetSkillPreCDRatio(), skill->GetSkillPreCDTime());
    } else if (skill->IsInCD()) {
        button.ShowCoolDown(skill->GetSkillCDRatio(), skill->GetSkillCDTime());
    } else {
        // Read before the display is set to zero: the effect is for the one frame in which a
        // countdown ends.
        const bool hasEnded = button.IsCountingDown();
        button.ShowCoolDown(0, 0);
        if (hasEnded && button.m_CDEffect) {
            const Ptr<Weapon> weapon = m_Player->GetWeapon();
            if (weapon && weapon->IsAvailable()) return;
            PlaySkillCDEffect(button.m_CDEffect.Get(), kEffectLife);
        }
    }
    button.ShowPower(*skill);
    if (skill->MaxPoint > 0) button.ShowPoints(*skill);
}

void UISkillPanel::RefreshDodge(SkillButton& button) {
    const CharacterProperty& player = m_Player->GetProperty();
    const float now = static_cast<float>(GetWorld().GetClock().m_GameTime);
    // 0 stands for no dodge yet. With a DodgeCD of 4 and a dodge at 100, at 101 there are 3
    // seconds left and the share is 0.75.
    const float left = player.previousDodgeTime != 0 ? player.DodgeCD - (now - player.previousDodgeTime) : 0;
    if (left <= 0 && button.IsCountingDown()) PlaySkillCDEffect(button.m_CDEffect.Get(), kEffectLife);
    button.ShowCoolDown(left > 0 ? left / player.DodgeCD : 0, std::max(left, 0.0f));
}

void UISkillPanel::PlaySkillClickEffect(Ptr<Object> effect, float life) {
    if (effect) m_ClickEffect = StartRoutine(PlayEffect(effect, life));
}

void UISkillPanel::PlaySkillCDEffect(Ptr<Object> effect, float life) {
    if (effect) m_CDEffect = StartRoutine(PlayEffect(effect, life));
}

// The effect comes by value, since the routine goes on after its caller's argument is gone.
Routine UISkillPanel::PlayEffect(Ref<Object> effect, float life) {
    PlayTweens(*effect);
    co_await Seconds(life);
    SetShown(effect, false);
}

}  // namespace game
