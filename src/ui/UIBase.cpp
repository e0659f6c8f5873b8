/*
 * Holds what forms share: templates looked up by index or name, sub views made on demand, and a
 * mask that passes clicks on to a form's script. OpenSubView copies a template once and afterwards
 * only switches the copy on and off, which starts its fade through OnEnabled. A form that is
 * destroyed returns its pooled layout and destroys the copies it made. UIMask finds its owner at
 * the start and sends clicks to OnClickMaskRoot.
 */
#include "ui/UIBase.h"

#include <algorithm>

#include "common/GameEntry.h"
#include "common/ObjectTools.h"
#include "script/ScriptTable.h"
#include "ui/UIPanelComponent.h"
#include "widget/Button.h"

namespace game {

const ClassOf<FormPart, Component> FormPart::s_Class{
    "FormPart",
    Field("m_GameobjectItemTemps", &FormPart::m_GameobjectItemTemps),
    Field("m_EffectPaths", &FormPart::m_EffectPaths),
    Method("GetGameobjectItemTemp", Overload<int32_t>(&FormPart::GetGameobjectItemTemp)),
    Method("GetGameobjectItemTemp", Overload<const std::string&>(&FormPart::GetGameobjectItemTemp)),
    Method("GetEffectList", &FormPart::GetEffectList),
};
const ClassOf<UISubView, FormPart> UISubView::s_Class{"UISubView"};
const ClassOf<SubViewInfo> SubViewInfo::s_Class{
    "SubViewInfo",
    Field("SubViewParent", &SubViewInfo::m_Parent),
    Field("SubViewName", &SubViewInfo::m_Name),
    Field("SubViewTemp", &SubViewInfo::m_Template),
    Field("SubView", &SubViewInfo::m_SubView),
};
const ClassOf<UIBase, FormPart> UIBase::s_Class{
    "UIBase",
    Field("m_PropertyNode", &UIBase::m_PropertyNode),
    Field("IsHide", &UIBase::IsHide),
    Field("IsNotRender", &UIBase::IsNotRender),
    Field("m_UISubViews", &UIBase::m_UISubViews),
    Field("Handle", &UIBase::m_Asset),
    Method("IsShow", &UIBase::IsShow),
    Method("OnClickMaskRoot", &UIBase::OnClickMaskRoot),
    Method("OpenSubView", &UIBase::OpenSubView),
    Method("CloseSubView", &UIBase::CloseSubView),
};
const ClassOf<UIMask, Component> UIMask::s_Class{
    "UIMask",
    Field("m_OwnerUIBase", &UIMask::m_OwnerUIBase),
    Field("m_Button", &UIMask::m_Button),
    Field("m_BackTexture", &UIMask::m_BackTexture),
    Method("InitMaskBack", &UIMask::InitMaskBack),
    Method("OnClick", &UIMask::OnClick),
};

Ptr<Object> FormPart::GetGameobjectItemTemp(int32_t index) const {
    // A negative index turns into a huge one, so the single comparison below rejects it too.
    const auto at = static_cast<size_t>(index);
    return at < m_GameobjectItemTemps.size() ? m_GameobjectItemTemps[at].Get() : nullptr;
}

Ptr<Object> FormPart::GetGameobjectItemTemp(const std::string& name) const {
    // Empty places are skipped, and of several items with the same name the first is taken.
    for (Object* item : m_GameobjectItemTemps)
        if (item && item->GetName() == name) return item;
    return nullptr;
}

void UISubView::OnEnabled() {
    const Ptr<TweenAlpha> fade = GetObject().Get<TweenAlpha>();
    if (!fade) return;
    // Without going back to the start, a view opened a second time would already be at the end of
    // its fade.
    fade->Reset();
    fade->PlayForward();
}

void UIBase::OnClickMaskRoot() {
    const Ptr<ScriptTable> script = GetObject().Get<ScriptTable>();
    // A form without a script, or whose script has no table yet, ignores the click.
    if (script && script->GetTable()) script->GetTable()->CallOwn("OnClickMaskRoot");
}

Ptr<UISubView> UIBase::OpenSubView(const std::string& name) {
    const auto found = std::ranges::find(m_UISubViews, name, &SubViewInfo::m_Name);
    if (found == m_UISubViews.end()) return nullptr;
    SubViewInfo& view = *found;
    // Copies only at the first opening; later ones find m_SubView set and keep the state that the
    // view had. A template needs a parent, which is used unchecked.
    if (!view.m_SubView && view.m_Template) {
        Object& copy = view.m_Template->GetObject().Copy(*view.m_Parent);
        OtherTool::FixTransformParent(*view.m_Parent, copy);
        view.m_SubView = copy.Get<UISubView>();
    }
    if (view.m_SubView) view.m_SubView->GetObject().SetActive(true);
    // Null if the name is unknown, or if there is neither a view nor a template that could make
    // one.
    return view.m_SubView.Get();
}

void UIBase::CloseSubView(const std::string& name) {
    // Closing only hides, so the copy is there for the next opening. Views that were never made
    // are passed over.
    for (const SubViewInfo& view : m_UISubViews)
        if (view.m_SubView && view.m_Name == name) view.m_SubView->GetObject().SetActive(false);
}

// When the game ends, the pool may be gone already.
void UIBase::OnDestroyed() {
    if (GameEntry::IsShutdown()) return;
    if (UIPanelComponent* forms = GameEntry::UI) forms->Unspwn(m_Asset.Get());
    // The copies hang below m_Parent, which nothing here ties to this form, so they are destroyed
    // one by one.
    for (const SubViewInfo& view : m_UISubViews)
        if (view.m_SubView) view.m_SubView->GetObject().Destroy();
}

void UIMask::OnStart() {
    if (!m_Button) {
        m_Button = GetObject().FindChild("Button");
        if (m_Button) Button::Of(*m_Button).m_Click.Set(On(&UIMask::OnClick, this));
    }
    // An owner that was set beforehand is kept; otherwise the form is looked for above the mask.
    if (!m_OwnerUIBase) m_OwnerUIBase = GetObject().GetAbove<UIBase>();
}

void UIMask::InitMaskBack() { m_BackTexture->SetEnabled(true); }

}  // namespace game
