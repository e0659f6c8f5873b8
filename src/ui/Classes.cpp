#include "common/Classes.h"

#include "ui/AutoNum.h"
#include "ui/DFSItemCtrl.h"
#include "ui/ScrollToggle.h"
#include "ui/Texture2DComponent.h"
#include "ui/UIAtlasComponent.h"
#include "ui/UIDragScaleController.h"
#include "ui/UIPanelComponent.h"
#include "ui/UITipManager.h"
#include "ui/UIWrapContentScrollBar.h"

namespace game {

std::span<const ClassInfo* const> UiClasses() {
    static const ClassInfo* const classes[] = {
        &AutoNum::s_Class,
        &DFSItemCtrl::s_Class,
        &DFSItemData::s_Class,
        &DynamicFlexibleSizeScrollView::s_Class,
        &ScrollToggle::s_Class,
        &Texture2DComponent::s_Class,
        &UIAtlasComponent::s_Class,
        &UIDragScaleController::s_Class,
        &UIKnapsackWrapContent::s_Class,
        &UIPanelComponent::s_Class,
        &UITipManager::s_Class,
        &UIWrapContentScrollBar::s_Class,
    };
    return classes;
}

}  // namespace game
