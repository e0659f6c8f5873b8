#include "character/look/HangingEffects.h"

#include "common/GameEntry.h"
#include "effect/EffectManager.h"

namespace game {

// Hiding an effect takes it off the fighter's lists, so these are emptied first.
static void HideAll(const std::set<int32_t>& effects) {
    for (const int32_t effect : effects) GameEntry::Effect->HideEffect(effect);
}
static void HideAll(const std::map<int32_t, int32_t>& effects) {
    for (const auto& [target, effect] : effects) GameEntry::Effect->HideEffect(effect);
}
static void Clear(std::map<int32_t, int32_t>& effects, int32_t target, bool hides) {
    const auto found = effects.find(target);
    if (found == effects.end()) return;
    const int32_t effect = found->second;
    effects.erase(found);
    if (hides) GameEntry::Effect->HideEffect(effect);
}

void HangingEffects::AddEffect(int32_t effect, int32_t destroyType) {
    (destroyType != 0 ? m_OfSkillsUntilDeath : m_OfSkills).insert(effect);
}

void HangingEffects::RemoveEffect(int32_t effect) {
    m_OfSkills.erase(effect);
    m_OfSkillsUntilDeath.erase(effect);
    m_OfBuffs.erase(effect);
}

void HangingEffects::RemoveSkillWarnEffect() {
    if (const int32_t effect = std::exchange(m_Warning, 0); effect > 0) GameEntry::Effect->HideEffect(effect);
}

// When it dies, plain skill effects run to their end, while those of buffs go.
void HangingEffects::StopAllSkillEffect(bool isDying) {
    HideAll(std::exchange(m_OfSkillsUntilDeath, {}));
    HideAll(std::exchange(isDying ? m_OfBuffs : m_OfSkills, {}));
    if (isDying) ClearAllConnetTargetLineEffect();
    RemoveSkillWarnEffect();
}

void HangingEffects::ClearLineEffect(int32_t target, bool hides) { Clear(m_Lines, target, hides); }
void HangingEffects::ClearAllLineEffect() { HideAll(std::exchange(m_Lines, {})); }
void HangingEffects::ClearConnetTargetLineEffect(int32_t target, bool hides) {
    Clear(m_Bonds, target, hides);
}
void HangingEffects::ClearAllConnetTargetLineEffect() { HideAll(std::exchange(m_Bonds, {})); }

}  // namespace game
