#include "ui/Texture2DComponent.h"

namespace game {

const ClassOf<Texture2DComponent, Module> Texture2DComponent::s_Class{
    "Texture2DComponent",
    Method("SetImage", &Texture2DComponent::SetImage),
    Method("SetImage", &Texture2DComponent::SetImageOnly),
    Method("SetTargetImageEmpty", &Texture2DComponent::SetTargetImageEmpty),
    Property("AutoClearInetrval", &Texture2DComponent::GetAutoClearInterval,
             &Texture2DComponent::SetAutoClearInterval),
};

void Texture2DComponent::Show(TextureView& widget, Live* asset, bool nativeSize) {
    widget.SetTexture(dynamic_cast<Texture*>(asset));
    if (nativeSize) widget.TakePictureSize();
}

}  // namespace game
