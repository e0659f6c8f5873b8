/*
 * Exposes to the scripts a form's rules of opening and closing, and the helper object that stands
 * for the form. The rules are mere stored fields here and nothing in this code acts on them. The
 * helper keeps its own two flags and passes each change on to the form below it, while UIProperty
 * looks at the helper's object to tell whether the form is hidden for a while.
 */
#include "ui/UIProperty.h"

#include "common/GameEntry.h"
#include "engine/World.h"
#include "engine/picture/Camera.h"
#include "ui/UIBase.h"
#include "ui/UIPanelComponent.h"

namespace game {

const ClassOf<UIAction> UIAction::s_Class{
    "UIAction",
    Field("TargetObject", &UIAction::TargetObject),
    Field("eAction", &UIAction::eAction),
    Field("ActionSpeed", &UIAction::ActionSpeed),
    Field("OriginPos", &UIAction::OriginPos),
    Field("TargetPos", &UIAction::TargetPos),
};

// The keys are what scripts use, so they must stay when a member is renamed: "UIBaseHelper", for
// one, leads to the member Helper.
const ClassOf<UIProperty, Component> UIProperty::s_Class{
    "UIProperty",
    Field("IsHideAllActiveUIWithShow", &UIProperty::IsHideAllActiveUIWithShow),
    Field("IsCloseBrotherUIWithShow", &UIProperty::IsCloseBrotherUIWithShow),
    Field("IsCloseFatherUIType", &UIProperty::IsCloseFatherUIType),
    Field("IsCloseChildUIWithShow", &UIProperty::IsCloseChildUIWithShow),
    Field("IsCloseChildUIWithHide", &UIProperty::IsCloseChildUIWithHide),
    Field("IsShowFatherUIWithHide", &UIProperty::IsShowFatherUIWithHide),
    Field("IsFatherUITouchEnable", &UIProperty::IsFatherUITouchEnable),
    Field("CameraLayer", &UIProperty::CameraLayer),
    Field("TargetUI", &UIProperty::TargetUI),
    Field("m_PrefabPath", &UIProperty::m_PrefabPath),
    Field("m_NeedBlackMask", &UIProperty::m_NeedBlackMask),
    Field("m_NeedTransMask", &UIProperty::m_NeedTransMask),
    Field("IsShowUIScene", &UIProperty::IsShowUIScene),
    Field("eLoadingType", &UIProperty::eLoadingType),
    Field("IsNeedSceneBack", &UIProperty::IsNeedSceneBack),
    Field("MainCameraEnable", &UIProperty::MainCameraEnable),
    Field("IsCloseShowLastUI", &UIProperty::IsCloseShowLastUI),
    Field("TargetUIGameObj", &UIProperty::TargetUIGameObj),
    Field("isTempHide", &UIProperty::isTempHide),
    Field("IsNotRender", &UIProperty::IsNotRender),
    Field("UIBaseHelper", &UIProperty::Helper),
    Field("UIPanelName", &UIProperty::UIPanelName),
    Method("GetCloseUIType", &UIProperty::GetCloseUIType),
    Method("GetMainCameraState", &UIProperty::GetMainCameraState),
    Method("GetCameraLayer", &UIProperty::GetCameraLayer),
    Method("IsHideTemporary", &UIProperty::IsHideTemporary),
    Method("SetCurrentUI", &UIProperty::SetCurrentUI),
};

// Goes by the helper object's own active flag, not by the field isTempHide. Without a helper the
// answer is false.
bool UIProperty::IsHideTemporary() const { return Helper && !Helper->GetObject().IsActiveSelf(); }

void UIProperty::SetCurrentUI(Ptr<UIBase> form) {
    // Both references change together, so passing null clears both.
    TargetUI = form;
    TargetUIGameObj = form ? &form->GetObject() : nullptr;
}

const ClassOf<UIBaseHelper, Component> UIBaseHelper::s_Class{
    "UIBaseHelper",
    Function("Create", &UIBaseHelper::Create),
    Field("LuaTableUIProperty", &UIBaseHelper::LuaTableUIProperty),
    Field("LuaTableUIPanel", &UIBaseHelper::LuaTableUIPanel),
    Field("IsInvalid", &UIBaseHelper::IsInvalid),
    Field("UIPanelName", &UIBaseHelper::UIPanelName),
    Property("IsNotRender", &UIBaseHelper::IsNotRender, &UIBaseHelper::SetNotRender),
    Property("IsHide", &UIBaseHelper::IsHide, &UIBaseHelper::SetHide),
    Method("HideUI", &UIBaseHelper::HideUI),
};

Ptr<UIBaseHelper> UIBaseHelper::Create(const std::string& panelName) {
    // Each call adds a child under the root without looking for a helper that already has this
    // name.
    UIBaseHelper& helper = GameEntry::UI->GetWorld().GetRoot().AddChild(panelName).Add<UIBaseHelper>();
    helper.UIPanelName = panelName;
    return &helper;
}

void UIBaseHelper::SetNotRender(bool isNotRender) {
    m_IsNotRender = isNotRender;
    for (Camera* camera : GetObject().GetAllBelow<Camera>()) camera->SetEnabled(isNotRender);
    // All cameras below get the flag, but just one form does. The flag is kept even when there is
    // no form yet, and a form added later is not told of it.
    if (const Ptr<UIBase> form = GetObject().GetBelow<UIBase>()) form->IsNotRender = isNotRender;
}

void UIBaseHelper::SetHide(bool isHidden) {
    m_IsHide = isHidden;
    // The object's active flag is left alone, so UIProperty::IsHideTemporary does not change with
    // this.
    if (const Ptr<UIBase> form = GetObject().GetBelow<UIBase>()) form->IsHide = isHidden;
}

}  // namespace game
