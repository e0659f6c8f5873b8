#pragma once

#include "engine/Component.h"

namespace game {

// The ears. The first that runs is used; without one, all sounds are heard as if they were near.
class AudioListener final : public Component {
public:
    static const ClassOf<AudioListener, Component> s_Class;
};

}  // namespace game
