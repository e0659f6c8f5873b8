#include "common/Classes.h"

#include "effect/CombatEffects.h"
#include "effect/CommonEffect.h"
#include "effect/DropRewardEffect.h"
#include "effect/EffectManager.h"
#include "effect/FireCtrl.h"
#include "effect/GroundMarks.h"
#include "effect/LineEffect.h"
#include "effect/MobileBloom.h"
#include "effect/ParticleScaler.h"
#include "effect/SceneUnitCreateEffect.h"
#include "effect/WeaponFireEffect.h"
#include "effect/sound/SoundExtension.h"

namespace game {

std::span<const ClassInfo* const> EffectClasses() {
    static const ClassInfo* const classes[] = {
        &AIAnimationEffectData::s_Class,
        &AnimationEffectData::s_Class,
        &BeHitEffectData::s_Class,
        &BuffEffectData::s_Class,
        &CommonEffectData::s_Class,
        &CommonFollowEffectData::s_Class,
        &DieEffectData::s_Class,
        &DropRewardEffectData::s_Class,
        &DurationEffectData::s_Class,
        &EffectData::s_Class,
        &EffectManager::s_Class,
        &FireCtrl::s_Class,
        &IndicatorEffectData::s_Class,
        &LightingEffectData::s_Class,
        &LineEffectData::s_Class,
        &MobileBloom::s_Class,
        &ParticleIgnoreTime::s_Class,
        &ParticleScaler::s_Class,
        &SceneUnitCreateEffect::s_Class,
        &SkillEffectData::s_Class,
        &SkillWarningEffectData::s_Class,
        &SoundAgent::s_Class,
        &SoundGroup::s_Class,
        &SoundGroupSettings::s_Class,
        &SpeicalFollowEffectData::s_Class,
        &TarnSoundComponent::s_Class,
        &WallEffectData::s_Class,
        &WeaponEffect::s_Class,
        &WeaponFireEffectData::s_Class,
        &kSoundExtension,
    };
    return classes;
}

}  // namespace game
