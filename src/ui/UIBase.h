#pragma once

#include "ui/UIProperty.h"
#include "widget/Tween.h"

namespace game {

// Knows the layouts that a form copies for its lists, and the effects that it uses.
class FormPart : public Component {
public:
    static const ClassOf<FormPart, Component> s_Class;

    Ptr<Object> GetGameobjectItemTemp(int32_t index) const;
    Ptr<Object> GetGameobjectItemTemp(const std::string& name) const;
    const std::vector<std::string>& GetEffectList() const { return m_EffectPaths; }

private:
    std::vector<Ref<Object>> m_GameobjectItemTemps;
    std::vector<std::string> m_EffectPaths;
};

// A part of a form that is made when it is first opened. It fades in each time.
class UISubView final : public FormPart {
public:
    static const ClassOf<UISubView, FormPart> s_Class;

private:
    void OnEnabled() override;
};

struct SubViewInfo {
    static const ClassOf<SubViewInfo> s_Class;

    Ref<Object> m_Parent;
    std::string m_Name;
    Ref<UISubView> m_Template;
    Ref<UISubView> m_SubView;  // none until it is made
};

// The top of a form. Scripts open it (Lua/LuaUtil.lua); it knows its parts, and gives its layout back when it
// goes.
//     - UIBase: {m_UISubViews: [{SubViewParent: Body, SubViewName: Keys, SubViewTemp: Keys.template}]}
class UIBase : public FormPart {
public:
    static const ClassOf<UIBase, FormPart> s_Class;

    bool IsShow() const { return !IsHide; }
    virtual void OnClickMaskRoot();  // beside the form: runs the function of this name in its script

    Ptr<UISubView> OpenSubView(const std::string& name);
    void CloseSubView(const std::string& name);

    bool IsHide = false, IsNotRender = false;

private:
    void OnDestroyed() override;

    Ref<UIProperty> m_PropertyNode;
    std::vector<SubViewInfo> m_UISubViews;
    Ref<Object> m_Asset;  // the pooled layout that it was made from
};

// Catches the clicks beside a form.
class UIMask final : public Component {
public:
    static const ClassOf<UIMask, Component> s_Class;

    void InitMaskBack();

private:
    void OnStart() override;
    void OnClick() {
        if (m_OwnerUIBase) m_OwnerUIBase->OnClickMaskRoot();
    }

    Ref<UIBase> m_OwnerUIBase;
    Ref<Object> m_Button;
    Ref<Component> m_BackTexture;  // a renderer or a widget
};

}  // namespace game
