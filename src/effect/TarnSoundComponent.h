#pragma once

#include "framework/Module.h"

namespace game {

// Plays sounds by group. A stand-in until there is such a thing: it answers as in an empty world.
class TarnSoundComponent final : public Module {
public:
    static const ClassOf<TarnSoundComponent, Module> s_Class;

    void StopAllLoadingSounds() {}
    void StopAllLoadedSounds() {}
    bool IsUseStreamingAssetsPath() const { return false; }
};

}  // namespace game
