/*
 * Runs a dialog whose result goes to the callback in its UITipShowInfo. Open copies the info,
 * fills the parts that OnCreated found and lets the panel grow; with buttons and a duration it
 * also counts down. A press or the end of the count goes through Answer, which shrinks the panel,
 * and OnScaled hides it once the shrinking is done. m_IsOpen goes false at the answer, while the
 * panel is still on view.
 */
#include "ui/TipDialog.h"

#include "base/Log.h"
#include "common/ObjectTools.h"
#include "common/StringUtil.h"
#include "engine/World.h"

namespace game {

const ClassOf<TipDialog, Component> TipDialog::s_Class{"TipDialog"};

static constexpr const char* kCloseButton = "CloseButton";
static constexpr int32_t kCloseAnswer = 2;

void TipDialog::OnCreated() {
    m_Panel = GetObject().FindChild("UICamera/Anchor/UITipsDialogPanel");
    if (!m_Panel) return;
    // Below the panel each path is followed without a check, so a layout that lacks one of these
    // children breaks here. Only the panel itself may be missing.
    const auto find = [&](const std::string& path) -> Object& { return *m_Panel->FindChild(path); };
    m_Buttons = &find("Panel/Grid");
    m_Title = find("Panel/TitlelLabel").Get<Label>();
    m_Message = find("Panel/IntrolLabel").Get<Label>();
    m_Toggle = &find("Panel/Toggle");
    m_ToggleText = find("Panel/Toggle/ToggleLab").Get<Label>();
    m_Ticked = &find("Panel/Toggle/ActiveSpr");
    m_Unticked = &find("Panel/Toggle/NotActiveSpr");
    m_Scale = find("Panel").Get<TweenScale>();
    m_Growing = find("Panel").Get<GrowingPanel>();
    m_Height = m_Message->GetObject().GetLocalPosition().y;

    Button::Of(find(std::string("Panel/") + kCloseButton)).m_Click.Set(On(&TipDialog::OnButton, this));
    Button::Of(*m_Toggle).m_Click.Set(On(&TipDialog::OnToggle, this));
    m_Scale->m_Finished.Set(On(&TipDialog::OnScaled, this));
    m_Panel->SetActive(false);
}

void TipDialog::Open(const UITipShowInfo& info) {
    if (!m_Panel) return LogWarning("nothing shows dialogs here: " + info.m_Title + ": " + info.m_Message);
    // The count of the dialog before must end first, or it would write on the new button and
    // answer the new dialog.
    StopToCount();
    m_Info = info;
    m_IsOpen = true;
    m_Panel->SetActive(true);
    ShowTexts();
    ShowToggle();
    // Comes after the texts and the toggle, as it needs the printed size of the one and the height
    // set by the other.
    PlaceMessage();
    ShowButtons();
    // Leaving here also skips the count, which writes its seconds on the first button and has none
    // to write on.
    if (m_Info.m_ButtonsArray.empty()) {  // it stands there at once, and stays
        m_Scale->SetEnabled(false);
        m_Scale->GetObject().SetScale({1, 1, 1});
        return;
    }
    m_Scale->PlayForward();
    if (m_Info.m_Duration > 0) BeginToCount();
}

void TipDialog::ShowTexts() {
    m_Title->SetText(m_Info.m_Title);
    // Turns a backslash followed by the letter n, as it may stand in the text, into a real line
    // break.
    m_Message->SetText((m_Info.m_UseWhiteColor ? "" : "[b]") +
                       StringUtil::Replace(m_Info.m_Message, "\\n", "\n"));
    m_Message->SetPivot(m_Info.m_Pivot);
    m_Message->SetFontSize(static_cast<float>(m_Info.m_FontSize));
}

void TipDialog::ShowToggle() {
    m_Toggle->SetActive(m_Info.m_UseToggle);
    if (!m_Info.m_UseToggle) return;
    m_Ticked->SetActive(false);
    m_Unticked->SetActive(true);
    m_ToggleText->SetText(m_Info.m_ToggleLab);
    // Box and caption stand in the middle together.
    constexpr float kBox = 36, kGap = 12;
    // A caption 100 wide gives left = -(36 + 12 + 100) / 2 = -74, so the box has its middle at -56
    // and the caption is put at -26.
    const float left = -(kBox + kGap + m_ToggleText->GetPrintedSize().x) / 2;
    for (Object* box : {m_Ticked.Get(), m_Unticked.Get()}) box->SetLocalPosition({left + kBox / 2, 0, 0});
    m_ToggleText->GetObject().SetLocalPosition({left + kBox + kGap, 0, 0});
    constexpr float kHeightAboveToggle = 30;
    m_Height = kHeightAboveToggle;
}

// A text that keeps to a side begins there: the label's point moves to that side of its room.
void TipDialog::PlaceMessage() {
    constexpr float kLines = 124, kLinesAboveToggle = 62;
    // With a wrap of 400, a column of 0 gives -200, 0.5 gives 0 and 1 gives 200. The row moves y
    // in the same way, by up to half the printed height.
    const float x = (ColumnOf(m_Info.m_Pivot) - 0.5f) * m_Message->GetWrap();
    const float y = m_Height + (0.5f - RowOf(m_Info.m_Pivot)) * m_Message->GetPrintedSize().y;
    m_Message->GetObject().SetLocalPosition({x, y, 0});
    if (m_Growing) m_Growing->SetRoom(m_Info.m_UseToggle ? kLinesAboveToggle : kLines);
}

void TipDialog::ShowButtons() {
    m_FirstButton = nullptr;
    // Uses the buttons that the grid already has and hides those left over. Texts beyond the last
    // child are not shown.
    for (size_t i = 0; const Ptr<Object> button = m_Buttons->GetChild(i); ++i) {
        button->SetActive(i < m_Info.m_ButtonsArray.size());
        if (button->IsActiveSelf()) ShowButton(*button, i);
    }
    m_Buttons->Get<Grid>()->LayOut();
}

void TipDialog::ShowButton(Object& button, size_t index) {
    // The name carries the index to OnButton, which reads the answer back from it.
    button.SetName(std::to_string(index));
    OtherTool::SetLayer(button, m_Buttons->GetLayer());
    const Ptr<Label> label = button.GetBelow<Label>();
    label->SetText(m_Info.m_ButtonsArray[index]);
    if (index == 0) m_FirstButton = label;
    Button::Of(button).m_Click.Set(On(&TipDialog::OnButton, this));
}

void TipDialog::BeginToCount() {
    m_StartTime = GetWorld().GetClock().m_RealTime;
    // Looks more often than once a second, so that a new number shows soon after it is due.
    m_Counting = Repeat(*this, 0, 0.3f, On(&TipDialog::ShowSecondsLeft, this));
    m_Closing = StartRoutine(CloseAfter(m_Info.m_Duration));
}

void TipDialog::ShowSecondsLeft() {
    const double left = m_Info.m_Duration - (GetWorld().GetClock().m_RealTime - m_StartTime);
    // The fraction is cut off: 2.9 seconds left show as 2, and a late call shows 0 instead of a
    // negative number.
    const int seconds = static_cast<int>(std::max(left, 0.0));
    m_FirstButton->SetText(m_Info.m_ButtonsArray[0] + "(" + std::to_string(seconds) + ")");
}

Routine TipDialog::CloseAfter(float seconds) {
    co_await Seconds(seconds);
    // Running out of time counts as pressing the first button.
    Answer(0);
}

void TipDialog::StopToCount() {
    m_Counting.Stop();
    m_Closing.Stop();
}

void TipDialog::OnButton(Object& button) {
    Answer(button.GetName() == kCloseButton ? kCloseAnswer : StringUtil::ToInt(button.GetName()));
}

void TipDialog::OnToggle() {
    const bool ticked = m_Ticked->IsActiveSelf();
    m_Ticked->SetActive(!ticked);
    m_Unticked->SetActive(ticked);
}

void TipDialog::Answer(int32_t button) {
    // Takes the first answer and drops the rest, such as a second press while the panel shrinks.
    if (!std::exchange(m_IsOpen, false)) return;
    StopToCount();
    m_Scale->PlayBackward();
    // Open would overwrite m_Info during the call, so the callback and its parameter are used from
    // a copy.
    const UITipShowInfo info = m_Info;  // whoever is told may open the next one
    if (info.m_OnClickCallBack) info.m_OnClickCallBack(button, info.m_Param);
}

void TipDialog::OnScaled(Tween& tween) {
    // The tween also finishes after growing, and then the dialog has to stay.
    if (!tween.IsForward()) Hide();
}

void TipDialog::Hide() {
    StopToCount();
    m_IsOpen = false;
    m_Info = {};
    if (m_Panel) m_Panel->SetActive(false);
}

}  // namespace game
