#include "ui/Texture2DComponent.h"

#include "framework/ResourceModule.h"
#include "widget/Sprite.h"

namespace game {

void Texture2DComponent::SetImage(TextureView& widget, const std::string& key, bool nativeSize) {
    constexpr std::string_view kFolder = "Assets/Asset/";
    const std::string name = key.starts_with(kFolder) ? key.substr(kFolder.size()) : key;
    widget.SetTexture(GetWorld().GetAssets().Load<Texture>(name).Get());
    if (nativeSize) widget.TakePictureSize();
}

void Texture2DComponent::SetTargetImageEmpty(TextureView& widget) { widget.SetTexture(nullptr); }

}  // namespace game
