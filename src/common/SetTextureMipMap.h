#pragma once

#include "engine/Component.h"

namespace game {

// Makes all textures of its object's mesh sharper (below 0) or softer.
class SetTextureMipMap final : public Component {
public:
    static const ClassOf<SetTextureMipMap, Component> s_Class;

private:
    void OnStart() override;

    float m_mipMapBias = 0;
};

}  // namespace game
