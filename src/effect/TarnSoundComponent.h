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

// Also a stand-in: it keeps the player's options, and nothing sounds by group yet.
namespace SoundExtension {

void Mute(TarnSoundComponent& sound, const std::string& group, bool mute, bool save);
void SetVolume(TarnSoundComponent& sound, const std::string& group, float volume);

}  // namespace SoundExtension
}  // namespace game
