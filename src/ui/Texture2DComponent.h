#pragma once

#include "ui/AssetBinder.h"
#include "widget/Sprite.h"

namespace game {

// Shows pictures by their keys, such as the icons of skills:
//     GameEntry::Texture->SetImage(widget, AssetUtility::UI::GetHeadIcon("Hero"), false);
class Texture2DComponent final : public AssetBinder<TextureView> {
public:
    static const ClassOf<Texture2DComponent, Module> s_Class;
    Texture2DComponent() : AssetBinder("Texture Asset Pool") {}

private:
    void Show(TextureView& widget, Live* asset, bool nativeSize) override;
};

namespace SceneObjectUtil {

void SetTexture(Ptr<TextureView> widget, const std::string& texture, bool nativeSize);
void SetNull(Ptr<TextureView> widget);

}  // namespace SceneObjectUtil
}  // namespace game
