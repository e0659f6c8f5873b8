/*
 * Couples a scroll bar with a wrapping list in both directions. Each update sizes the bar and sets
 * its value from the list's position; a release on the background or a drag of the foreground
 * springs the list to the bar's value instead.
 */
#include "ui/UIWrapContentScrollBar.h"

#include "widget/Screen.h"

namespace game {

const ClassOf<UIWrapContentScrollBar, Component> UIWrapContentScrollBar::s_Class{
    "UIWrapContentScrollBar",
    Field("ScrollView", &UIWrapContentScrollBar::m_ScrollView),
    Field("WrapContent", &UIWrapContentScrollBar::m_WrapContent),
    Field("ScrollViewPanel", &UIWrapContentScrollBar::m_ScrollViewPanel),
    Field("ScrollBar", &UIWrapContentScrollBar::m_ScrollBar),
    Field("nItemNum", &UIWrapContentScrollBar::m_ItemNum),
    Field("nRowNum", &UIWrapContentScrollBar::m_RowNum),
};

void UIWrapContentScrollBar::OnStart() {
    if (const Ptr<Widget> background = m_ScrollBar->GetBackground()) {
        Button::Of(background->GetObject()).m_Press.Set(On(&UIWrapContentScrollBar::OnRelease, this));
        if (const Ptr<Widget> foreground = m_ScrollBar->GetForeground())
            Button::Of(foreground->GetObject()).m_Drag.Set(On(&UIWrapContentScrollBar::MoveList, this));
    }
    OnUpdate();
}

float UIWrapContentScrollBar::GetLength() const {
    const int rowLength = std::max(m_RowNum, 1);
    // Rounds up to whole rows: 10 items at 3 to a row make (10 + 2) / 3 = 4, which at size 100 is
    // 400.
    return m_WrapContent->GetItemSize() * static_cast<float>((m_ItemNum + rowLength - 1) / rowLength);
}

float UIWrapContentScrollBar::GetRange() const {
    const Vec2 view = m_ScrollViewPanel->GetViewSize();
    // A length of 400 in a view of 250 leaves 150 to scroll; a list shorter than its view gives 0.
    return std::max(GetLength() - (IsHorizontal() ? view.x : view.y), 0.0f);
}

void UIWrapContentScrollBar::OnUpdate() {
    if (!HasParts()) return;
    const Vec2 view = m_ScrollViewPanel->GetViewSize();
    m_ScrollBar->SetBarSize((IsHorizontal() ? view.x : view.y) / std::max(GetLength(), 1.0f));
    const Screen& screen = GetWorld().Get<Screen>();
    for (const Ptr<Widget> part : {m_ScrollBar->GetForeground(), m_ScrollBar->GetBackground()})
        if (part && screen.IsPressed(part->GetObject())) return;  // it leads now
    const Vec3 at = m_ScrollView->GetObject().GetLocalPosition();
    const float way = IsHorizontal() ? -at.x : m_ScrollView->GetMovement() == Movement::Vertical ? at.y : 0;
    // The least divisor of 1 avoids dividing by zero when nothing scrolls. A way of 75 in a range
    // of 150 gives 0.5.
    m_ScrollBar->SetValue(way / std::max(GetRange(), 1.0f));
}

void UIWrapContentScrollBar::OnRelease(Object&, bool down) {
    if (!down) MoveList();
}

void UIWrapContentScrollBar::MoveList() {
    if (!HasParts()) return;
    Vec3 target = m_ScrollView->GetObject().GetLocalPosition();
    const float way = m_ScrollBar->GetValue() * GetRange();
    // Mirrors the signs in OnUpdate: 0.5 of 150 is x = -75 or y = 75.
    if (IsHorizontal()) target.x = -way;
    else target.y = way;
    // Set before the spring starts, so that its end is not missed.
    m_ScrollView->m_SpringEnded.Set(On(&UIWrapContentScrollBar::OnSpringEnded, this));
    m_ScrollView->SpringTo(target);
}

}  // namespace game
