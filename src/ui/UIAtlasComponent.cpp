/*
 * Gives a sprite its atlas from a loaded asset, which may be the atlas itself or a layout object
 * that refers to one through LayoutAtlas.
 */
#include "ui/UIAtlasComponent.h"

namespace game {

const ClassOf<LayoutAtlas, Component> LayoutAtlas::s_Class{
    "LayoutAtlas",
    Field("Atlas", &LayoutAtlas::m_Atlas),
};
const ClassOf<UIAtlasComponent, Module> UIAtlasComponent::s_Class{
    "UIAtlasComponent",
    Method("SetImage", &UIAtlasComponent::SetImage),
    Method("SetImage", &UIAtlasComponent::SetImageOnly),
    Method("SetTargetImageEmpty", &UIAtlasComponent::SetTargetImageEmpty),
    Property("AutoClearInetrval", &UIAtlasComponent::GetAutoClearInterval,
             &UIAtlasComponent::SetAutoClearInterval),
};

void UIAtlasComponent::Show(Sprite& widget, Live* asset, bool nativeSize) {
    const auto* layout = dynamic_cast<const Object*>(asset);
    const Ptr<LayoutAtlas> own = layout ? layout->Get<LayoutAtlas>() : nullptr;
    // Without a LayoutAtlas the asset is tried as an atlas; if it is null or something else, the
    // sprite gets null.
    widget.SetAtlas(own ? own->m_Atlas.Get() : dynamic_cast<Atlas*>(asset));
    if (nativeSize) widget.TakePictureSize();
}

}  // namespace game
