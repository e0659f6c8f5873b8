#pragma once

#include "core/Callback.h"
#include "engine/Object.h"
#include "engine/Routine.h"

namespace game {

class Button;
class Label;
class PictureCarousel;
class ProgressBar;
class Tween;
class TweenScale;

// The start-up screen: a bar with two lines, pictures to leaf through, and a dialog that asks the player. It
// makes the scripts' state, fills the bar, and lets the start go on with EVENT_UI_CHECKVERSION. It lives
// until the game's scripts run.
class InitForm final : public Component {
public:
    static const ClassOf<InitForm, Component> s_Class;
    static Ptr<InitForm> Instance() { return m_Instance.Get(); }

    // `value` in percent.
    void SetProgress(const std::string& title, const std::string& content, int32_t value);
    static void ShowProgress(const std::string& title, int32_t value);  // if there is such a screen

    // A button is seen for each action that is set. One click answers the dialog, and an action may open the
    // next one.
    void OpenDialog(const std::string& title, const std::string& text, const Callback<>& confirm,
                    const Callback<>& cancel);
    void CloseUIDialog();
    void DestroySelf() { GetObject().Destroy(); }

    // For every step of the start that fails: "try again" or "quit".
    static void AskToRetry(const std::string& problem, const Callback<>& retry);

private:
    void OnCreated() override;
    void OnStart() override { StartRoutine(Begin()); }
    void OnUpdate() override;
    Routine Begin();

    void NameButtons(const std::string& confirm, const std::string& cancel);
    void OnClickConfirm() { Answer(m_Confirm); }
    void OnClickCancel() { Answer(m_Cancel); }
    void Answer(const Callback<>& action);
    void OnTweenDialogTipsFinished(Tween& tween);
    void OnQuit();

    static Ref<InitForm> m_Instance;
    bool m_InitLuaComplete = false;
    int32_t progressValue = 0;

    Ref<game::Object> m_DialogPanel, m_ConfirmBtn, m_CancelBtn;
    Ref<Label> m_TitleLabel, m_IntroLabel;
    Ref<TweenScale> m_UIDialogTweenScale;
    Callback<> m_Confirm, m_Cancel;

    Ref<ProgressBar> m_ProgressBar;
    Ref<game::Object> m_Thumb;
    Ref<Label> m_ProgressIntroLabel, m_ProgressContentLabel, m_VersionLabel;
    Ref<PictureCarousel> m_Carousel;
};

}  // namespace game
