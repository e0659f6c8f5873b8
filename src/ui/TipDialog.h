#pragma once

#include "engine/Routine.h"
#include "ui/UITipShowInfo.h"
#include "widget/Arrange.h"
#include "widget/Controls.h"
#include "widget/Label.h"
#include "widget/Tween.h"

namespace game {

// The dialog above all forms. A new one takes the place of the one on view, whose buttons are then never
// answered. Each is answered at most once.
class TipDialog final : public Component {
public:
    static const ClassOf<TipDialog, Component> s_Class;

    void Open(const UITipShowInfo& info);
    void Hide();  // without an answer

    bool IsOpen() const { return m_IsOpen; }  // and not answered yet
    bool IsToggled() const { return m_Toggle && m_Toggle->IsActive() && m_Ticked->IsActive(); }

    Ptr<Object> GetPanel() const { return m_Panel.Get(); }
    void SetPanel(Ptr<Object> panel) { m_Panel = panel; }

private:
    void OnCreated() override;
    void ShowTexts();
    void ShowToggle();
    void PlaceMessage();
    void ShowButtons();
    void ShowButton(Object& button, size_t index);

    void BeginToCount();
    void ShowSecondsLeft();
    Routine CloseAfter(float seconds);
    void StopToCount();

    void OnButton(Object& button);
    void OnToggle();
    void Answer(int32_t button);
    void OnScaled(Tween& tween);

    Ref<Object> m_Panel, m_Buttons, m_Toggle, m_Ticked, m_Unticked;
    Ref<Label> m_Title, m_Message, m_ToggleText, m_FirstButton;
    Ref<TweenScale> m_Scale;
    Ref<GrowingPanel> m_Growing;

    UITipShowInfo m_Info;
    bool m_IsOpen = false;
    float m_Height = 0;      // of the message's middle
    double m_StartTime = 0;  // real
    RoutineRef m_Counting, m_Closing;
};

}  // namespace game
