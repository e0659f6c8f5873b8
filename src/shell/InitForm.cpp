#include "shell/InitForm.h"

#include "common/BuiltinDataComponent.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "config/UILanguage.h"
#include "engine/Preferences.h"
#include "framework/BaseModule.h"
#include "shell/PictureCarousel.h"
#include "shell/Sixtieths.h"
#include "shell/lua/LuaComponent.h"
#include "widget/Arrange.h"
#include "widget/Controls.h"
#include "widget/Label.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<InitForm, Component> InitForm::s_Class{"InitForm"};

Ref<InitForm> InitForm::m_Instance;

void InitForm::OnCreated() {
    m_Instance = this;
    const auto find = [&](const char* path) -> Object& { return *GetObject().FindChild(path); };
    m_DialogPanel = &find("UITipsDialogPanel");
    m_ConfirmBtn = &find("UITipsDialogPanel/Panel/Grid/ConfirmBtn");
    m_CancelBtn = &find("UITipsDialogPanel/Panel/Grid/CancelBtn");
    m_IntroLabel = find("UITipsDialogPanel/Panel/IntrolLabel").Get<Label>();
    m_TitleLabel = find("UITipsDialogPanel/Panel/TitlelLabel").Get<Label>();
    m_UIDialogTweenScale = find("UITipsDialogPanel/Panel").Get<TweenScale>();
    m_ProgressBar = find("BottomAnchor/Progress Bar").Get<ProgressBar>();
    m_Thumb = &find("BottomAnchor/Progress Bar/Thumb");
    m_ProgressIntroLabel = find("BottomAnchor/IntroLabel").Get<Label>();
    m_ProgressContentLabel = find("BottomAnchor/ContentLabel").Get<Label>();
    m_Carousel = find("CenterAnchor").Get<PictureCarousel>();
    m_VersionLabel = find("BottomLeftAnchor/ContentLabel").Get<Label>();

    Button::Of(*m_ConfirmBtn).m_Click.Set(On(&InitForm::OnClickConfirm, this));
    Button::Of(*m_CancelBtn).m_Click.Set(On(&InitForm::OnClickCancel, this));
    m_UIDialogTweenScale->m_Finished.Set(On(&InitForm::OnTweenDialogTipsFinished, this));

    const Preferences& preferences = GetWorld().Get<Preferences>();
    GlobalCacheValueManager::IsCloseGuide = preferences.GetInt("CustomSettingWindow_开启引导") == 1;
}

Routine InitForm::Begin() {
    co_await NextFrame();
    co_await NextFrame();
    SetProgress("正在加载中！", "", 0);
    co_await NextFrame();
    GameEntry::Lua->Init();
    m_InitLuaComplete = true;
    m_Carousel->Begin();
    m_VersionLabel->SetText(GameEntry::Builtin->GetVersionFormat());
}

// The next step goes on from a fifth of the bar.
void InitForm::OnUpdate() {
    if (!m_InitLuaComplete || progressValue >= 100) return;
    progressValue += 3 * CountSixtieths(GetWorld().GetClock().m_UnscaledFrameTime);
    SetProgress("正在检查更新中！", "", progressValue / 5);
    if (progressValue >= 100) BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
}

void InitForm::SetProgress(const std::string& title, const std::string& content, int32_t value) {
    m_ProgressIntroLabel->SetText(UILanguage::GetText(title));
    m_ProgressContentLabel->SetText(content);
    m_ProgressBar->SetValue(static_cast<float>(value) * 0.01f);
    m_Thumb->SetActive(m_ProgressBar->GetValue() < 1);
}

void InitForm::ShowProgress(const std::string& title, int32_t value) {
    if (const Ptr<InitForm> screen = Instance()) screen->SetProgress(title, "", value);
}

void InitForm::OpenDialog(const std::string& title, const std::string& text, const Callback<>& confirm,
                          const Callback<>& cancel) {
    m_DialogPanel->SetActive(true);
    m_UIDialogTweenScale->PlayForward();
    m_TitleLabel->SetText(UILanguage::GetText(title));
    m_IntroLabel->SetText(UILanguage::GetText(text));
    NameButtons("确定 OK", "取消 Cancel");
    m_Confirm = confirm;
    m_Cancel = cancel;
    m_ConfirmBtn->SetActive(static_cast<bool>(confirm));
    m_CancelBtn->SetActive(static_cast<bool>(cancel));

    Object& buttons = *m_ConfirmBtn->GetParent();
    buttons.Get<Grid>()->LayOut();
    buttons.Translate({-GetBounds(buttons, nullptr).Centre().x, 0, 0});
}

void InitForm::NameButtons(const std::string& confirm, const std::string& cancel) {
    m_ConfirmBtn->GetBelow<Label>()->SetText(confirm);
    m_CancelBtn->GetBelow<Label>()->SetText(cancel);
}

// Closing begins first, so that an action may open another dialog.
void InitForm::Answer(const Callback<>& action) {
    const Callback<> chosen = action;
    if (!chosen) return;
    CloseUIDialog();
    chosen();
}

void InitForm::CloseUIDialog() {
    m_Confirm = m_Cancel = {};
    m_UIDialogTweenScale->PlayBackward();
}

void InitForm::OnTweenDialogTipsFinished(Tween& tween) {
    if (!tween.IsForward()) m_DialogPanel->SetActive(false);
}

void InitForm::AskToRetry(const std::string& problem, const Callback<>& retry) {
    const Ptr<InitForm> screen = Instance();
    if (!screen) return GameEntry::Base->Quit();  // nobody could answer
    screen->OpenDialog("Cannot start", problem, retry, On(&InitForm::OnQuit, screen));
    screen->NameButtons(UILanguage::GetText("Retry"), UILanguage::GetText("Quit"));
}

void InitForm::OnQuit() { GameEntry::Base->Quit(); }

}  // namespace game
