#pragma once

#include "engine/Object.h"
#include "widget/Sprite.h"

namespace game {

// Pictures that a layout wants by their keys, bound when it is made.
//     - UITextureAndAtlasHelper: {m_TextureInfos: [{Widget: Face, AssetName:
//     Assets/Asset/UI/IconNew/Hero.png}]}
struct TextureInfo {
    static const ClassOf<TextureInfo> s_Class;
    Ref<TextureView> m_Widget;
    std::string m_AssetName;
};
struct UIAtlasInfo {
    static const ClassOf<UIAtlasInfo> s_Class;
    Ref<Sprite> m_Widget;
    std::string m_AssetName;
};

class UITextureAndAtlasHelper final : public Component {
public:
    static const ClassOf<UITextureAndAtlasHelper, Component> s_Class;

private:
    void OnCreated() override;

    std::vector<TextureInfo> m_TextureInfos;
    std::vector<UIAtlasInfo> m_UIAtlasInfos;
};

}  // namespace game
