/*
 * Runs the tips layer: it finds the parts of its layout by path, listens to the UI events and
 * forwards requests to the part concerned. Toasts and dialogs are left to two components on the
 * same object, and black screens and fight signs to animations in the layout. OnCreated has to run
 * before most calls, as it fills the references they use. Two flags gate the traffic: one lets
 * toasts in, and ForceQuit holds the dialog as it is.
 */
#include "ui/UITipManager.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "config/UILanguage.h"
#include "engine/Preferences.h"
#include "engine/World.h"
#include "engine/sound/AudioSource.h"
#include "hud/Parts.h"
#include "scene/CameraComponent.h"
#include "ui/TipAnimation.h"
#include "ui/TipDialog.h"
#include "ui/Toasts.h"
#include "widget/Sprite.h"

namespace game {

// Lets scripts leave out the optional arguments: whatever is absent falls back to a default here,
// instead of each script having to know it.
static UITipShowInfo MakeInfo(const std::string& title, const std::string& message,
                              std::optional<std::string> firstButton, std::optional<std::string> secondButton,
                              const ScriptRef& onClick, const Value& param, std::optional<float> duration,
                              std::optional<Side> pivot, std::optional<bool> useWhiteColor,
                              std::optional<bool> isToggle, std::optional<std::string> toggleCaption) {
    UITipShowInfo info{title, message};
    // A missing caption is skipped and leaves no gap, so when just the second is given it lands at
    // index 0 and counts as the first button.
    for (const std::optional<std::string>& caption : {firstButton, secondButton})
        if (caption) info.m_ButtonsArray.push_back(*caption);
    info.m_OnClickCallBack = On(onClick);
    info.m_Param = param;
    // The struct's own value is the fallback, so without a duration it stays -1 and the dialog
    // does not close by itself.
    info.m_Duration = duration.value_or(info.m_Duration);
    info.m_Pivot = pivot.value_or(info.m_Pivot);
    info.m_UseWhiteColor = useWhiteColor.value_or(false);
    info.m_UseToggle = isToggle.value_or(false);
    info.m_ToggleLab = toggleCaption.value_or("");
    return info;
}

const ClassOf<UITipShowInfo> UITipShowInfo::s_Class{
    "UITipShowInfo",
    Function("UITipShowInfo", &MakeInfo),
    Field("m_Tag", &UITipShowInfo::m_Tag),
    Field("m_Title", &UITipShowInfo::m_Title),
    Field("m_Message", &UITipShowInfo::m_Message),
    Field("m_ButtonsArray", &UITipShowInfo::m_ButtonsArray),
    Field("m_Param", &UITipShowInfo::m_Param),
    Field("m_Depth", &UITipShowInfo::m_Depth),
    Field("m_FontSize", &UITipShowInfo::m_FontSize),
    Field("m_Duration", &UITipShowInfo::m_Duration),
    Field("m_UseWhiteColor", &UITipShowInfo::m_UseWhiteColor),
    Field("m_UseToggle", &UITipShowInfo::m_UseToggle),
    Field("m_ToggleLab", &UITipShowInfo::m_ToggleLab),
    Field("m_Pivot", &UITipShowInfo::m_Pivot),
    CallbackField("m_OnClickCallBack", &UITipShowInfo::m_OnClickCallBack),
};

// ShowBlack is listed twice under one name, once for a type number and once for an animation. The
// two panels are properties because they belong to the toasts and the dialog, not to this class.
const ClassOf<UITipManager, Component> UITipManager::s_Class{
    "UITipManager",
    Function("Singleton", &UITipManager::Singleton),
    Method("ShowUITip", &UITipManager::ShowUITip),
    Method("OpenDialogTips", Overload<const Value&>(&UITipManager::OpenDialogTips)),
    Method("SetPlayerPrefabs", &UITipManager::SetPlayerPrefabs),
    Method("CloseDialog", &UITipManager::CloseDialog),
    Method("HideAllTips", &UITipManager::HideAllTips),
    Method("Clear", &UITipManager::Clear),
    Property("CanShowTips", &UITipManager::CanShowTips, &UITipManager::SetCanShowTips),
    Field("ForceQuit", &UITipManager::ForceQuit),
    Method("ShowBlack", Overload<int32_t>(&UITipManager::ShowBlack)),
    Method("ShowBlack", Overload<Ptr<Animation>>(&UITipManager::ShowBlack)),
    Method("PlayBlackAnimationEnter", &UITipManager::PlayBlackAnimationEnter),
    Method("PlayBlackAnimationOut", &UITipManager::PlayBlackAnimationOut),
    Method("CloseBlackAnimation", &UITipManager::CloseBlackAnimation),
    Method("CloseBlackAnimationDelay", &UITipManager::CloseBlackAnimationDelay),
    Method("ShowBlackWithText", &UITipManager::ShowBlackWithText),
    Method("CloseBlackWithText", &UITipManager::CloseBlackWithText),
    Method("PlayTipGoAnimation", &UITipManager::PlayTipGoAnimation),
    Method("CloseTipGoAnimationDelay", &UITipManager::CloseTipGoAnimationDelay),
    Method("CloseTipGo", &UITipManager::CloseTipGo),
    Method("PlayComboAnimation", &UITipManager::PlayComboAnimation),
    Method("CloseCombo", &UITipManager::CloseCombo),
    Method("ShowEffectCameraBG", &UITipManager::ShowEffectCameraBG),
    Method("SetUISoundValue", &UITipManager::SetUISoundValue),
    Method("SetUISoundMute", &UITipManager::SetUISoundMute),
    Property("m_UITipsPanel", &UITipManager::GetTipsPanel, &UITipManager::SetTipsPanel),
    Property("m_UITipsDialogPanel", &UITipManager::GetDialogPanel, &UITipManager::SetDialogPanel),
    Field("m_WaitingPanel", &UITipManager::m_WaitingPanel),
    Field("m_WaitingLabel", &UITipManager::m_WaitingLabel),
};

// Empty until OnCreated has run, so Singleton() gives null before that. If a second manager is
// created, it takes the place of the first.
Ref<UITipManager> UITipManager::s_Singleton;

// An empty value must be ruled out first, before its type is asked for.
static bool IsText(const Value& value) { return value && value.GetType()->m_Kind == Kind::Text; }

// The layout stands already, though what is hidden in it has not begun to run.
void UITipManager::OnCreated() {
    s_Singleton = this;
    m_Toasts = &GetObject().GetOrAdd<Toasts>();
    m_Dialog = &GetObject().GetOrAdd<TipDialog>();

    const auto find = [&](const char* path) { return GetObject().FindChild(path); };
    // This finder and the next one give null both for a missing object and for one without the
    // component. A layout may therefore lack the fight signs or black screens, as their methods
    // test the reference first.
    const auto findAnimation = [&](const char* path) -> Ptr<TipAnimation> {
        const Ptr<Object> object = find(path);
        return object ? object->Get<TipAnimation>() : nullptr;
    };
    const auto findLabel = [&](const char* path) -> Ptr<Label> {
        const Ptr<Object> object = find(path);
        return object ? object->Get<Label>() : nullptr;
    };
    // A tap beside the dialog takes the same way as the hide event, so ForceQuit blocks it too.
    if (const Ptr<Object> mask = find("UICamera/Anchor/UITipsDialogPanel/Mask"))
        Button::Of(*mask).m_Click.Set(On(&UITipManager::OnHideDialog, this));
    m_EffectCamera = find("UIEffectCamera");
    m_BlackAnimation = findAnimation("UICamera/Anchor/UIFightDarkScreen");
    m_BlackAnimation2 = findAnimation("UICamera/Anchor/UIFightDarkScreen02");
    m_DarkScreenTextPanel = find("UICamera/Anchor/UIDarkScreenText");
    m_TipGoAnimation = findAnimation("UICamera/Anchor/UIFightGo");
    m_ComboAnimation = findAnimation("UICamera/Anchor/UIFightCombo");
    m_ComboLab = findLabel("UICamera/Anchor/UIFightCombo/Animation/Scale/Num");
    m_ComboWord = findLabel("UICamera/Anchor/UIFightCombo/Animation/Word");
    m_GoWord = findLabel("UICamera/Anchor/UIFightGo/Arrow/Word");
    m_GMPanel = find("UICamera/Anchor/UIGMToolsPanel");
    m_WaitingPanel = find("UICamera/Anchor/UITipsWaitingPanel");
    m_WaitingLabel = findLabel("UICamera/Anchor/UITipsWaitingPanel/Sprite/Label");

    Hear(EVENT_UI_SHOW_UITIP, &UITipManager::OnTip);
    Hear(EVENT_UI_SHOW_UITIP_WAITING, &UITipManager::OnWaiting);
    Hear(EVENT_UI_HIDE_UITIP_WAITING, &UITipManager::OnWaitingOver);
    // First the dialog, whose toggle is not ticked yet, then the toggle's keeper.
    Hear(EVENT_UI_SHOW_UITIP_DIALOG.m_Id, On(Overload<const Value&>(&UITipManager::OpenDialogTips), this));
    // The two listeners of this event want different payloads: the one above acts on a dialog's
    // info, this one on a text, and each passes over the other's kind.
    Hear(EVENT_UI_SHOW_UITIP_DIALOG, &UITipManager::SetPlayerPrefabs);
    Hear(EVENT_UI_HIDE_UITIP_DIALOG, &UITipManager::OnHideDialog);
    Hear(EVENT_UI_SHOWT_GM_PANEL, &UITipManager::OnShowGMPanel);
}

void UITipManager::OnStart() {
    const Preferences& options = GetWorld().Get<Preferences>();
    SetUISoundValue(options.GetFloat(Constant::Setting::UISoundVolume));
    // Just the stored number 1 mutes; any other number leaves the sound on.
    SetUISoundMute(options.GetInt(Constant::Setting::UISoundMuted) == 1);
}

// Toasts, the waiting mark, dialogs

void UITipManager::ShowUITip(const std::string& content) {
    // A toast that comes while tips are off is dropped, not kept for later.
    if (CanShowTips()) m_Toasts->Add(content);
}

void UITipManager::OnTip(const Value& text) {
    // Texts from events enter the toasts by a separate method from those of ShowUITip, so a change
    // to one way does not reach the other.
    if (CanShowTips() && IsText(text)) m_Toasts->AddOfEvent(text.As<std::string>());
}

void UITipManager::SetCanShowTips(bool can) {
    m_CanShowTips = can;
    // Before OnCreated there are no toasts to tell, and just the flag here changes.
    if (m_Toasts) m_Toasts->SetAccepting(can);
}

void UITipManager::OnWaiting(const Value& text) {
    // A payload that is not text still shows the mark, with no words. The label is written before
    // the panel goes on, so the words of an earlier wait are not seen.
    m_WaitingLabel->SetText(IsText(text) ? text.As<std::string>() : "");
    m_WaitingPanel->SetActive(true);
}

void UITipManager::OnWaitingOver() {
    m_WaitingLabel->SetText("");
    // Waits are not counted: a single hide event ends the mark, however many show events came
    // before it.
    m_WaitingPanel->SetActive(false);
}

void UITipManager::OpenDialogTips(const UITipShowInfo& info) {
    if (!ForceQuit) m_Dialog->Open(info);
}

void UITipManager::OpenDialogTips(const Value& info) {
    // Scripts and events come in here and go on to the other overload, so ForceQuit is tested in
    // one place for all callers.
    if (const auto* dialog = info.Find<const UITipShowInfo>()) OpenDialogTips(*dialog);
}

void UITipManager::SetPlayerPrefabs(const Value& key) {
    // An unticked toggle writes nothing, so a 1 stored earlier under this key remains.
    if (IsText(key) && m_Dialog->IsToggled()) GetWorld().Get<Preferences>().SetInt(key.As<std::string>(), 1);
}

void UITipManager::OnHideDialog() {
    if (!ForceQuit) m_Dialog->Hide();
}

bool UITipManager::CloseDialog() {
    // Asked before hiding, because afterwards the dialog could no longer tell that it had been
    // open.
    const bool isOpen = m_Dialog->IsOpen();
    OnHideDialog();
    return isOpen;
}

void UITipManager::OnShowGMPanel() { m_GMPanel->SetActive(true); }

void UITipManager::HideAllTips() {
    // ForceQuit holds back the whole method, so toasts, the black screen and the fight signs stay
    // as well, not just the dialog.
    if (ForceQuit) return;
    m_Toasts->Hide();
    m_Dialog->Hide();
    CloseBlackAnimation(0);
    CloseTipGo();
    CloseCombo();
    ShowEffectCameraBG(false);
}

void UITipManager::Clear() {
    HideAllTips();
    // Comes into force under ForceQuit too, when the call above has hidden nothing: what is on
    // view stays, but new toasts are refused.
    SetCanShowTips(false);
}

// Templates ask too, before the parts are there.
Ptr<Object> UITipManager::GetTipsPanel() const { return m_Toasts ? m_Toasts->GetPanel() : nullptr; }
void UITipManager::SetTipsPanel(Ptr<Object> panel) {
    if (m_Toasts) m_Toasts->SetPanel(panel);
}
Ptr<Object> UITipManager::GetDialogPanel() const { return m_Dialog ? m_Dialog->GetPanel() : nullptr; }
void UITipManager::SetDialogPanel(Ptr<Object> panel) {
    if (m_Dialog) m_Dialog->SetPanel(panel);
}

// Black screens

Ptr<TipAnimation> UITipManager::GetBlack(int32_t type) const {
    // Null stands both for an unknown type and for a screen the layout does not have; the callers
    // do nothing in either case.
    return type == 0 ? m_BlackAnimation.Get() : type == 1 ? m_BlackAnimation2.Get() : nullptr;
}

// Brings the parts of a sideways screen to the middle at once, without playing a clip. Just x
// changes: a part at {-900, 5, 0} goes to {0, 5, 0}.
static void CoverAll(Object& screen) {
    for (const Sprite* part : screen.GetAllBelow<Sprite>()) {
        const Vec3 at = part->GetObject().GetLocalPosition();
        part->GetObject().SetLocalPosition({0, at.y, at.z});
    }
}

// The round one closes and opens around the player's fighter, wherever the camera goes meanwhile.
static void FollowFighter(Object& hole) {
    // The hole is left where it is when there is no player, no hit point or no camera above it, or
    // when the fighter is out of view.
    const Ptr<Character> player = GameEntry::Character ? GameEntry::Character->GetMainPlayer() : nullptr;
    const Ptr<Camera> view = hole.GetAbove<Camera>(false);
    const Ptr<Object> body = player ? player->GetHitPoint(HitPoint::Point_Center) : nullptr;
    // Two cameras take part: the scene's decides whether the fighter is in view, and the one above
    // the hole serves to turn the world position into a place on the UI.
    if (body && view && GameEntry::Camera->IsInView(body->GetPosition()))
        hole.SetPosition(OtherTool::WorldToUI(*view, body->GetPosition()));
}

static void PlayIris(TipAnimation& screen, const char* clip) {
    Object& hole = *screen.GetObject().FindChild("Animation");
    // Back to the middle first, so that without a fighter to follow the clip plays there, not
    // where the hole was left last time.
    hole.SetLocalPosition({});
    FollowFighter(hole);
    screen.Play(clip);
}

void UITipManager::OnLateUpdate() {
    // Placed again at each update while the round screen is active. There is no return to the
    // middle here, so when the fighter leaves the view the hole stays at its last place.
    if (m_BlackAnimation && m_BlackAnimation->GetObject().IsActive())
        FollowFighter(*m_BlackAnimation->GetObject().FindChild("Animation"));
}

void UITipManager::ShowBlack(int32_t type) {
    const Ptr<TipAnimation> screen = GetBlack(type);
    if (!screen) return;
    screen->Show();
    // Type 1 has its parts moved over the screen; what follows is for the round one, which is shut
    // by shrinking its hole and making its lid opaque.
    if (type != 0) return CoverAll(screen->GetObject());
    // At this scale a hole 1000 units wide measures 1 unit.
    constexpr float kShut = 0.001f;
    screen->GetObject().FindChild("Animation")->SetScale({kShut, kShut, kShut});
    screen->GetObject().FindChild("Lid")->Get<Sprite>()->SetAlpha(1);
}

void UITipManager::ShowBlack(Ptr<Animation> screen) {
    screen->GetObject().SetActive(true);
    // Clips are stopped before the parts are placed, or a running one could move them away again.
    screen->StopAll();
    CoverAll(screen->GetObject());
}

void UITipManager::PlayBlackAnimationEnter(int32_t type) {
    const Ptr<TipAnimation> screen = GetBlack(type);
    // Just the round screen needs its hole placed before the clip; the sideways one simply plays.
    if (screen && type == 0) PlayIris(*screen, "UIFightDarkScreenEnter");
    else if (screen) screen->Play("UIFightDarkScreenEnter02");
}

void UITipManager::PlayBlackAnimationOut(int32_t type) {
    const Ptr<TipAnimation> screen = GetBlack(type);
    if (screen && type == 0) PlayIris(*screen, "UIFightDarkScreenOut");
    else if (screen) screen->Play("UIFightDarkScreenOut02");
}

void UITipManager::CloseBlackAnimation(int32_t type) {
    if (const Ptr<TipAnimation> screen = GetBlack(type)) screen->Close();
}

void UITipManager::CloseBlackAnimationDelay(float delay, int32_t type) {
    if (const Ptr<TipAnimation> screen = GetBlack(type)) screen->CloseLater(delay);
}

void UITipManager::ShowBlackWithText(const std::string& text, int32_t lettersPerSecond, int32_t panelType) {
    constexpr int32_t kPlain = 1;
    // With panelType 1 the effect background goes on and "Label" gets the text. Any other number,
    // such as 0 or 2, turns "BG" on and writes to "BG/Label".
    const bool isPlain = panelType == kPlain;
    const auto find = [&](const char* path) -> Object& { return *m_DarkScreenTextPanel->FindChild(path); };
    m_DarkScreenTextPanel->SetActive(true);
    find("UICommBg_Effect").SetActive(isPlain);
    find("BG").SetActive(!isPlain);
    Object &shown = find(isPlain ? "Label" : "BG/Label"), &other = find(isPlain ? "BG/Label" : "Label");
    shown.Get<Label>()->SetText(text);
    shown.Get<Typewriter>()->SetSpeed(static_cast<float>(lettersPerSecond));
    // Restarted last, when the new text and speed are both set, so that the typing begins with
    // them.
    shown.Get<Typewriter>()->Restart();
    // "Label" lies outside both backgrounds and is not switched off with either, so an old text
    // there would show beside the new one unless it is emptied.
    other.Get<Label>()->SetText("");
}

void UITipManager::CloseBlackWithText() {
    // A second close, or a layout without this panel, ends here.
    if (!m_DarkScreenTextPanel || !m_DarkScreenTextPanel->IsActive()) return;
    m_DarkScreenTextPanel->SetActive(false);
    // "BG/Label" keeps its text for now, which does no harm: ShowBlackWithText writes both labels
    // each time.
    m_DarkScreenTextPanel->FindChild("Label")->Get<Label>()->SetText("");
}

// Signs of the fight

void UITipManager::PlayTipGoAnimation() {
    if (!m_TipGoAnimation) return;
    // Looked up at each play, so the word is not tied to the language in use when the layout was
    // made.
    SetText(m_GoWord, UILanguage::GetText("GO"));
    m_TipGoAnimation->PlayDefault();
}
void UITipManager::CloseTipGoAnimationDelay(float delay) {
    if (m_TipGoAnimation) m_TipGoAnimation->CloseLater(delay);
}
void UITipManager::CloseTipGo() { CloseTipGoAnimationDelay(0); }

void UITipManager::PlayComboAnimation(int32_t combo) {
    if (!m_ComboAnimation) return;
    m_ComboAnimation->PlayDefault();
    m_ComboLab->SetText(std::to_string(combo));
    SetText(m_ComboWord, UILanguage::GetText("COMBO_SIGN"));
    // Each blow asks for the closing anew, counted from that blow: one at second 5 asks for it at
    // second 7.
    m_ComboAnimation->CloseLater(kComboSeconds);
}
void UITipManager::CloseCombo() {
    if (m_ComboAnimation) m_ComboAnimation->Close();
}

void UITipManager::ShowEffectCameraBG(bool isShown) {
    if (m_EffectCamera) m_EffectCamera->SetActive(isShown);
}

void UITipManager::SetUISoundValue(float volume) {
    // Reaches just the sources that are below at this moment, as does muting. One added later
    // keeps its own settings until the setter is called again.
    for (AudioSource* source : GetObject().GetAllBelow<AudioSource>()) source->SetVolume(volume);
}

void UITipManager::SetUISoundMute(bool isMuted) {
    for (AudioSource* source : GetObject().GetAllBelow<AudioSource>()) source->SetMuted(isMuted);
}

}  // namespace game
