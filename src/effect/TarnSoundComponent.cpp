/*
 * Writes the mute and volume options of a sound group to the settings and saves them at once; an
 * empty group name is ignored.
 */
#include "effect/TarnSoundComponent.h"

#include "framework/SettingModule.h"

namespace game {

const ClassOf<TarnSoundComponent, Module> TarnSoundComponent::s_Class{"TarnSoundComponent"};

namespace SoundExtension {

void Mute(TarnSoundComponent& sound, const std::string& group, bool mute, bool save) {
    // Without save nothing is kept and the call has no effect.
    if (group.empty() || !save) return;
    SettingModule& settings = *FindModule<SettingModule>(sound.GetWorld());
    // The group "Music" is kept under "Setting.MusicMuted".
    settings.SetBool("Setting." + group + "Muted", mute);
    settings.Save();
}

void SetVolume(TarnSoundComponent& sound, const std::string& group, float volume) {
    if (group.empty()) return;
    SettingModule& settings = *FindModule<SettingModule>(sound.GetWorld());
    settings.SetFloat("Setting." + group + "Volume", volume);
    settings.Save();
}

}  // namespace SoundExtension
}  // namespace game
