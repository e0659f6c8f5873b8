#pragma once

#include "framework/Module.h"

namespace game {

class TextureView;

// Pools textures for forms. A stand-in until there is such a thing: it answers as in an empty world.
class Texture2DComponent final : public Module {
public:
    static const ClassOf<Texture2DComponent, Module> s_Class;

    void SetImage(TextureView& widget, const std::string& key, bool nativeSize);
    void SetTargetImageEmpty(TextureView& widget);
};

}  // namespace game
