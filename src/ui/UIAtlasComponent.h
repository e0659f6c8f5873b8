#pragma once

#include "ui/AssetBinder.h"
#include "widget/Sprite.h"

namespace game {

// On a layout that stands for its atlas.
class LayoutAtlas final : public Component {
public:
    static const ClassOf<LayoutAtlas, Component> s_Class;
    Shared<Atlas> m_Atlas;
};

// Gives sprites the atlas that their picture is from, by its key.
class UIAtlasComponent final : public AssetBinder<Sprite> {
public:
    static const ClassOf<UIAtlasComponent, Module> s_Class;
    UIAtlasComponent() : AssetBinder("UIAtlas Asset Pool") {}

private:
    void Show(Sprite& widget, Live* asset, bool nativeSize) override;
};

}  // namespace game
