#include "ui/Classes.h"

#include "ui/DynamicFlexibleSizeScrollView.h"
#include "ui/UIWrapContentScrollBar.h"

namespace game {

std::span<const ClassInfo* const> UiClasses() {
    static const ClassInfo* const classes[] = {
        &DynamicFlexibleSizeScrollView::s_Class,
        &UIKnapsackWrapContent::s_Class,
        &UIWrapContentScrollBar::s_Class,
    };
    return classes;
}

}  // namespace game
