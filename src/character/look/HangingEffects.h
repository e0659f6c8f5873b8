#pragma once

#include <map>
#include <set>

#include "core/Live.h"

namespace game {

// The effects that hang on a fighter, by their entities, and the lines from him to others.
class HangingEffects final : public Live {
public:
    void AddEffect(int32_t effect, int32_t destroyType);  // not 0: it goes when the character dies
    void AddBuffEffect(int32_t effect) { m_OfBuffs.insert(effect); }
    void RemoveEffect(int32_t effect);
    void AddSkillWarnEffect(int32_t effect) { m_Warning = effect; }
    void RemoveSkillWarnEffect();
    void StopAllSkillEffect(bool isDying);

    // Lines of skills, and those by which monsters are joined.
    void AddLineEffect(int32_t target, int32_t effect) { m_Lines[target] = effect; }
    bool HaveLineEffect(int32_t target) const { return m_Lines.count(target) > 0; }
    void ClearLineEffect(int32_t target, bool hides);
    void ClearAllLineEffect();
    void AddConnetTargetLineEffect(int32_t target, int32_t effect) { m_Bonds.emplace(target, effect); }
    bool HaveConnetLineEffect(int32_t target) const { return m_Bonds.count(target) > 0; }
    void ClearConnetTargetLineEffect(int32_t target, bool hides);
    void ClearAllConnetTargetLineEffect();

private:
    std::set<int32_t> m_OfSkills, m_OfSkillsUntilDeath, m_OfBuffs;
    int32_t m_Warning = 0;
    std::map<int32_t, int32_t> m_Lines, m_Bonds;  // by the other's entity
};

}  // namespace game
