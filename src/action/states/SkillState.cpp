#include "action/states/SkillState.h"

#include "action/states/PlainState.h"

namespace game {

void SkillState::ComeFrom(CharacterAI&) {}

void SkillState::SetParam(const StateParams& params) {
    m_CurSkill = params.Get<Skill>(0);
    m_DamageInfo = params.Get<SkillDamageInfo>(1);
}

void SkillState::Enter(CharacterAI& ai) { ai.SetCharacterState(kState); }
void SkillState::Execute(CharacterAI& ai) { ReturnToIdle(ai); }
void SkillState::Exit(CharacterAI&) { m_CurSkill = nullptr; }

}  // namespace game
