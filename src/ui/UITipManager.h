#pragma once

#include "ui/UITipShowInfo.h"

namespace game {

class Animation;
class Label;
class TipAnimation;
class TipDialog;
class Toasts;

// The layer above all forms: toasts, dialogs, a waiting mark, black screens, "Go" and the combo counter.
// Texts come in the player's language. Its layout is UI/UIPrefab/UITips.template.
//     UITipManager::Singleton()->ShowUITip(UILanguage::GetText("BAG_FULL"));
// Operations on a black screen name it by its type: 0 closes round the middle, 1 comes from the side; others
// do nothing.
class UITipManager final : public Component {
public:
    static const ClassOf<UITipManager, Component> s_Class;
    static Ptr<UITipManager> Singleton() { return s_Singleton.Get(); }

    void ShowUITip(const std::string& content);
    void OpenDialogTips(const UITipShowInfo& info);
    void OpenDialogTips(const Value& info);   // any other payload does nothing
    void SetPlayerPrefabs(const Value& key);  // stores 1 under this text when the dialog's toggle is ticked
    bool CloseDialog();                       // without an answer; whether one was open, if only to stay
    void HideAllTips();                       // but for the waiting mark and black screens of other types
    void Clear();                             // and accepts no toasts until CanShowTips is set again
    bool CanShowTips() const { return m_CanShowTips; }
    void SetCanShowTips(bool can);
    bool ForceQuit = false;  // the dialog on view stays until a button of it is pressed, and no other opens

    void ShowBlack(int32_t type);  // at once
    void ShowBlack(Ptr<Animation> screen);
    void PlayBlackAnimationEnter(int32_t type);
    void PlayBlackAnimationOut(int32_t type);
    void CloseBlackAnimation(int32_t type);
    void CloseBlackAnimationDelay(float delay, int32_t type);
    void ShowBlackWithText(const std::string& text, int32_t lettersPerSecond, int32_t panelType);
    void CloseBlackWithText();

    void PlayTipGoAnimation();
    void CloseTipGoAnimationDelay(float delay);
    void CloseTipGo();
    static constexpr float kComboSeconds = 2;  // that a combo lasts after its last blow
    void PlayComboAnimation(int32_t combo);    // goes with it
    void CloseCombo();

    void ShowEffectCameraBG(bool isShown);
    void SetUISoundValue(float volume);
    void SetUISoundMute(bool isMuted);

private:
    void OnCreated() override;
    void OnStart() override;
    void OnLateUpdate() override;
    Ptr<TipAnimation> GetBlack(int32_t type) const;

    void OnTip(const Value& text);
    void OnWaiting(const Value& text);
    void OnWaitingOver();
    void OnHideDialog();
    void OnShowGMPanel();

    Ptr<Object> GetTipsPanel() const;
    void SetTipsPanel(Ptr<Object> panel);
    Ptr<Object> GetDialogPanel() const;
    void SetDialogPanel(Ptr<Object> panel);

    static Ref<UITipManager> s_Singleton;

    bool m_CanShowTips = true;
    Ref<Toasts> m_Toasts;
    Ref<TipDialog> m_Dialog;
    Ref<TipAnimation> m_BlackAnimation, m_BlackAnimation2, m_TipGoAnimation, m_ComboAnimation;
    Ref<Object> m_EffectCamera, m_DarkScreenTextPanel, m_GMPanel, m_WaitingPanel;
    Ref<Label> m_ComboLab, m_ComboWord, m_GoWord, m_WaitingLabel;
};

}  // namespace game
