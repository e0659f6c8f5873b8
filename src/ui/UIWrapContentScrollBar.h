#pragma once

#include "ui/UIKnapsackWrapContent.h"
#include "widget/Controls.h"

namespace game {

// Shows and moves the place in such a list. Its scroll view starts at its local origin.
class UIWrapContentScrollBar : public Component {
public:
    static const ClassOf<UIWrapContentScrollBar, Component> s_Class;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnRelease(Object& background, bool down);
    void MoveList();
    void OnSpringEnded(ScrollView& view) { view.RestrictWithinBounds(); }
    bool HasParts() const { return m_ScrollView && m_WrapContent && m_ScrollViewPanel && m_ScrollBar; }
    float GetLength() const;  // of all items
    float GetRange() const;   // how far the view can go
    bool IsHorizontal() const { return m_ScrollView->GetMovement() == Movement::Horizontal; }

    Ref<ScrollView> m_ScrollView;
    Ref<UIKnapsackWrapContent> m_WrapContent;
    Ref<Panel> m_ScrollViewPanel;
    Ref<ScrollBar> m_ScrollBar;
    int m_ItemNum = 30, m_RowNum = 5;
};

}  // namespace game
