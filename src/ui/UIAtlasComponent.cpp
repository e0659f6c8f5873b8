#include "ui/UIAtlasComponent.h"

namespace game {

const ClassOf<UIAtlasComponent, Module> UIAtlasComponent::s_Class{
    "UIAtlasComponent",
    Method("SetImage", &UIAtlasComponent::SetImage),
    Method("SetImage", &UIAtlasComponent::SetImageOnly),
    Method("SetTargetImageEmpty", &UIAtlasComponent::SetTargetImageEmpty),
    Property("AutoClearInetrval", &UIAtlasComponent::GetAutoClearInterval,
             &UIAtlasComponent::SetAutoClearInterval),
};

void UIAtlasComponent::Show(Sprite& widget, Live* asset, bool nativeSize) {
    widget.SetAtlas(dynamic_cast<Atlas*>(asset));
    if (nativeSize) widget.TakePictureSize();
}

}  // namespace game
