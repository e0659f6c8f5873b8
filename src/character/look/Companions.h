#pragma once

#include <array>

#include "engine/Component.h"
#include "engine/picture/Material.h"

// Small things that models and scripts bring along. The game itself makes none of them.

namespace game {

class Renderer;

// An after-image: its rim fades, and then it goes.
class ShadowItem final : public Component {
public:
    static const ClassOf<ShadowItem, Component> s_Class;

    float duration = 0;    // seconds
    float deleteTime = 0;  // game time
    Ref<Renderer> meshRenderer;

private:
    void OnUpdate() override;
};

// The materials of a model for each quality of the picture.
class CharacterRenderMaterials final : public Component {
public:
    static const ClassOf<CharacterRenderMaterials, Component> s_Class;

    using Materials = std::vector<Shared<Material>>;
    Materials m_CharacterRenderMatails_H{1}, m_CharacterRenderMatails_M{1}, m_CharacterRenderMatails_L{1};
};

struct CharacterAsset {
    static const ClassOf<CharacterAsset> s_Class;
    int32_t Gold = 0, Diamond = 0, Honor = 0;
};

}  // namespace game
