#include "common/Classes.h"

#include "ui/AutoNum.h"
#include "ui/DFSItemCtrl.h"
#include "ui/ScrollToggle.h"
#include "ui/Texture2DComponent.h"
#include "ui/TipAnimation.h"
#include "ui/UIAtlasComponent.h"
#include "ui/UIBase.h"
#include "ui/UIDragScaleController.h"
#include "ui/UIHelpers.h"
#include "ui/UIPanelComponent.h"
#include "ui/UIPrefabLoader.h"
#include "ui/UIProperty.h"
#include "ui/UITextureAndAtlasHelper.h"
#include "ui/UITipManager.h"
#include "ui/UIWrapContentScrollBar.h"
#include "ui/devtools/UIGMToolsPanel.h"

namespace game {

std::span<const ClassInfo* const> UiClasses() {
    static const ClassInfo* const classes[] = {
        &AutoNum::s_Class,
        &DFSItemCtrl::s_Class,
        &DFSItemData::s_Class,
        &DynamicFlexibleSizeScrollView::s_Class,
        &EnterButton::s_Class,
        &FormPart::s_Class,
        &LayoutAtlas::s_Class,
        &ScrollToggle::s_Class,
        &SubViewInfo::s_Class,
        &Texture2DComponent::s_Class,
        &TextureInfo::s_Class,
        &TipAnimation::s_Class,
        &UIAtlasComponent::s_Class,
        &UIAtlasInfo::s_Class,
        &UIBase::s_Class,
        &UIBaseHelper::s_Class,
        &UIDragScaleController::s_Class,
        &UIKnapsackWrapContent::s_Class,
        &UIEffectAutoLoad::s_Class,
        &UIGMToolsPanel::s_Class,
        &UILableLangeage::s_Class,
        &UIMask::s_Class,
        &UIModelPlayAnimationHelper::s_Class,
        &UIPanelComponent::s_Class,
        &UIPlayUISoundHelper::s_Class,
        &UIPrefabLoader::s_Class,
        &UIAction::s_Class,
        &UIProperty::s_Class,
        &UIRelationship::s_Class,
        &UISubView::s_Class,
        &UITextureAndAtlasHelper::s_Class,
        &UITipManager::s_Class,
        &UITipShowInfo::s_Class,
        &UIWrapContentScrollBar::s_Class,
        &kUIExtension,
    };
    return classes;
}

}  // namespace game
