/*
 * Puts loaded textures on widgets, with helpers that pass null widgets over and hand the rest to
 * the module in GameEntry::Texture.
 */
#include "ui/Texture2DComponent.h"

#include "common/GameEntry.h"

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
    // An asset that is null or no texture comes out of the cast as null, and that is what the
    // widget is given.
    widget.SetTexture(dynamic_cast<Texture*>(asset));
    if (nativeSize) widget.TakePictureSize();
}

void SceneObjectUtil::SetTexture(Ptr<TextureView> widget, const std::string& texture, bool nativeSize) {
    if (widget) GameEntry::Texture->SetImage(*widget, texture, nativeSize);
}

void SceneObjectUtil::SetNull(Ptr<TextureView> widget) {
    if (widget) GameEntry::Texture->SetTargetImageEmpty(*widget);
}

}  // namespace game
