#pragma once

#include "action/State.h"
#include "combat/Skill.h"

namespace game {

// Casts a skill: plays its stages one after the other. Who casts it again soon after goes on where he was.
// {Skill, SkillDamageInfo}
class SkillState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_SKILL;

    void ComeFrom(CharacterAI& ai);  // takes over whether a jump or fall was a run
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

    Shared<Skill> m_CurSkill;
    bool IsRun = false, IsJumpMoveToSkill = false;
    float MoveSpeed = 0;  // along x, carried over from a jump

private:
    void GoOnJumping();
    void Leave(CharacterAI& ai);

    Shared<SkillDamageInfo> m_DamageInfo;
    double m_CanComboTime = 0;  // game time until which the same skill goes on
    int32_t m_LastSkillID = 0, m_LastSkillStage = 0;
};

}  // namespace game
