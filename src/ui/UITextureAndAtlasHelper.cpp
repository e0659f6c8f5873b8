/*
 * Binds pictures to a layout's widgets when the component is created, sending each entry to the
 * game's texture or atlas component by its asset key. The lists are read just once, so they have
 * to be filled before OnCreated runs.
 */
#include "ui/UITextureAndAtlasHelper.h"

#include "ui/Texture2DComponent.h"
#include "ui/UIAtlasComponent.h"

namespace game {

const ClassOf<TextureInfo> TextureInfo::s_Class{
    "TextureInfo",
    Field("Widget", &TextureInfo::m_Widget),
    Field("AssetName", &TextureInfo::m_AssetName),
};
const ClassOf<UIAtlasInfo> UIAtlasInfo::s_Class{
    "UIAtlasInfo",
    Field("Widget", &UIAtlasInfo::m_Widget),
    Field("AssetName", &UIAtlasInfo::m_AssetName),
};
const ClassOf<UITextureAndAtlasHelper, Component> UITextureAndAtlasHelper::s_Class{
    "UITextureAndAtlasHelper",
    Field("m_TextureInfos", &UITextureAndAtlasHelper::m_TextureInfos),
    Field("m_UIAtlasInfos", &UITextureAndAtlasHelper::m_UIAtlasInfos),
};

void UITextureAndAtlasHelper::OnCreated() {
    // Each entry must have its widget set, since it is dereferenced here.
    for (const TextureInfo& info : m_TextureInfos)
        GameEntry::Texture->SetImage(*info.m_Widget, info.m_AssetName, false);
    for (const UIAtlasInfo& info : m_UIAtlasInfos)
        GameEntry::UIAtlas->SetImage(*info.m_Widget, info.m_AssetName, false);
}

}  // namespace game
