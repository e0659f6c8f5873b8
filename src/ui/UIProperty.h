#pragma once

#include "common/NamedEnum.h"
#include "engine/Object.h"

namespace game {

class UIBase;
class UIBaseHelper;

#define CLOSE_UI_TYPES(X) X(CUT_Null, 0) X(CUT_Destroy, 1) X(CUT_Hide, 2) X(CUT_NotRender, 3)
NAMED_ENUM(CloseUIType, CLOSE_UI_TYPES)
#define SHOW_UI_SCENES(X) X(None, 0) X(Show3D, 1) X(Show2D, 2)
NAMED_ENUM(EShowUIScene, SHOW_UI_SCENES)
#define SHOW_UI_ACTIONS(X) X(eUA_None, 0) X(eUA_Block, 1)
NAMED_ENUM(EShowUIAction, SHOW_UI_ACTIONS)
#define MAIN_CAMERA_STATES(X) X(Close, 0) X(Open, 1) X(NotSet, 2)
NAMED_ENUM(MainCameraState, MAIN_CAMERA_STATES)

// How a form behaves among the others, set in its layout. Lua/UI/Forms.lua opens them, and tells which of
// these rules it keeps.
class UIProperty final : public Component {
public:
    static const ClassOf<UIProperty, Component> s_Class;

    int32_t GetCloseUIType() const { return static_cast<int32_t>(IsCloseFatherUIType); }
    int32_t GetMainCameraState() const { return static_cast<int32_t>(MainCameraEnable); }
    int32_t GetCameraLayer() const { return CameraLayer; }
    bool IsHideTemporary() const;
    void SetCurrentUI(Ptr<UIBase> form);

    bool IsHideAllActiveUIWithShow = false;
    bool IsCloseBrotherUIWithShow = false;
    CloseUIType IsCloseFatherUIType = CloseUIType::CUT_Destroy;
    bool IsCloseChildUIWithShow = false;
    bool IsCloseChildUIWithHide = true;
    bool IsShowFatherUIWithHide = true;
    bool IsFatherUITouchEnable = false;
    int32_t CameraLayer = 0;
    Ref<UIBase> TargetUI;
    std::string m_PrefabPath;
    bool m_NeedBlackMask = false;
    bool m_NeedTransMask = true;
    EShowUIScene IsShowUIScene = EShowUIScene::None;
    EShowUIAction eLoadingType = EShowUIAction::eUA_None;
    bool IsNeedSceneBack = false;
    MainCameraState MainCameraEnable = MainCameraState::Close;
    bool IsCloseShowLastUI = false;
    Ref<Object> TargetUIGameObj;
    bool isTempHide = false;
    bool IsNotRender = false;
    Ref<UIBaseHelper> Helper;
    std::string UIPanelName;

private:
    void OnCreated() override { UIPanelName = GetObject().GetName(); }
};

// What scripts note of a form that moves as it opens. Nothing in the game reads it.
struct UIAction {
    static const ClassOf<UIAction> s_Class;
    Ref<Object> TargetObject;
    EShowUIAction eAction = EShowUIAction::eUA_None;
    float ActionSpeed = 1;
    Vec3 OriginPos, TargetPos;
};

// Stands for a form in the scripts' stack, and hides or freezes it as a whole.
class UIBaseHelper final : public Component {
public:
    static const ClassOf<UIBaseHelper, Component> s_Class;
    static Ptr<UIBaseHelper> Create(const std::string& panelName);  // on an object of its own

    bool IsNotRender() const { return m_IsNotRender; }
    void SetNotRender(bool isNotRender);  // true switches the cameras below it on, as the scripts expect
    bool IsHide() const { return m_IsHide; }
    void SetHide(bool isHidden);
    void HideUI(int32_t /*closeUIType*/) {}  // the scripts close forms themselves

private:
    ScriptRef LuaTableUIProperty, LuaTableUIPanel;
    bool IsInvalid = false;
    std::string UIPanelName;
    bool m_IsNotRender = false, m_IsHide = false;
};

}  // namespace game
