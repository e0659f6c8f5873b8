#include "common/Classes.h"

#include "effect/CommonEffect.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"

namespace game {

std::span<const ClassInfo* const> EffectClasses() {
    static const ClassInfo* const classes[] = {
        &CommonEffectData::s_Class,
        &CommonFollowEffectData::s_Class,
        &DurationEffectData::s_Class,
        &EffectData::s_Class,
        &EffectManager::s_Class,
        &SoundAgent::s_Class,
        &SoundGroup::s_Class,
        &SoundGroupSettings::s_Class,
        &SpeicalFollowEffectData::s_Class,
        &TarnSoundComponent::s_Class,
        &kSoundExtension,
    };
    return classes;
}

}  // namespace game
