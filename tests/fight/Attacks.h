/*
 * Test helpers around the attack events of a fight. One listens from its construction on and keeps
 * the attacks in the order they arrive, to be asked afterwards which stages ran and how often
 * somebody was hit. The other sends the input event of a button, so that a test can act as the
 * player.
 */
#pragma once

#include "common/GameEvent.h"
#include "fight/Fight.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {

// Notes every attack while it lives.
class Attacks final : public Live {
public:
    Attacks() { BGEvent.RegistListen(EVENT_FIGHT_CHARACTER_ATTACK, On(&Attacks::OnAttack, this)); }

    struct Attack {
        double m_Time;
        int32_t m_Skill, m_Stage;
        float m_Radio;
        std::vector<Ref<Character>> m_Targets;
    };
    std::vector<Attack> m_All;

    std::vector<int32_t> GetStages() const {
        std::vector<int32_t> stages;
        for (const Attack& attack : m_All) stages.push_back(attack.m_Stage);
        return stages;
    }
    // Compares addresses, so two characters of one kind stay apart; a target listed twice in one
    // attack counts twice.
    int CountHits(const Character& target) const {
        int hits = 0;
        for (const Attack& attack : m_All)
            for (const Ref<Character>& one : attack.m_Targets) hits += one.Get() == &target;
        return hits;
    }

private:
    void OnAttack(const AttackInfo& attack) {
        // Skill and stage numbers come from the stage, so an attack without one is left out.
        if (!attack.SkillStage) return;
        m_All.push_back({attack.Attacker->GetWorld().GetClock().m_GameTime, attack.SkillStage->SKILL_GROUP,
                         attack.SkillStage->SKILL_STAGE_ID, attack.HitRadio, attack.Targets});
    }
};

// Presses one of the player's buttons; -1 is the fist.
inline void Press(int32_t skill, bool isPressed = true) {
    SkillInfo press;
    press.isPress = isPressed;
    press.skillId = skill;
    press.skillType = skill == -1 ? SkillBtnType::Normal : SkillBtnType::BaseSkill;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, press);
}

}  // namespace game
