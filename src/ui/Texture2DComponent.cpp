#include "ui/Texture2DComponent.h"

#include "framework/ResourceModule.h"
#include "widget/Sprite.h"

namespace game {

const ClassOf<Texture2DComponent, Module> Texture2DComponent::s_Class{
    "Texture2DComponent",
    Method("SetImage", &Texture2DComponent::SetImage),
    Method("SetTargetImageEmpty", &Texture2DComponent::SetTargetImageEmpty),
};

void Texture2DComponent::SetImage(TextureView& widget, const std::string& key, bool nativeSize) {
    const std::string name = ResourceModule::NameInContent(key);
    widget.SetTexture(GetWorld().GetAssets().Load<Texture>(name.empty() ? key : name).Get());
    if (nativeSize) widget.TakePictureSize();
}

void Texture2DComponent::SetTargetImageEmpty(TextureView& widget) { widget.SetTexture(nullptr); }

}  // namespace game
