#include "engine/sound/Classes.h"

#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioSource.h"

namespace game {

std::span<const ClassInfo* const> SoundClasses() {
    static const ClassInfo* const classes[] = {
        &AudioBus::s_Class,   &AudioClip::s_Class,   &AudioListener::s_Class,
        &AudioMixer::s_Class, &AudioSource::s_Class,
    };
    return classes;
}

}  // namespace game
