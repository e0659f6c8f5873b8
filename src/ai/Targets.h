#pragma once

#include <array>
#include <optional>
#include <vector>

#include "character/CharacterManager.h"
#include "schema/ConfigModel/Names.h"

namespace game {

Ptr<Character> FindMaster(const Character& character);  // of a pet or somebody summoned; others have none

// Whom a fighter attacks: now and then the rules of his stage (SWITCH_TARGET) look for somebody better. Each
// rule is a row of AISwitchTarget.
class TargetSwitch {
public:
    void Init(const Character& owner, const ConfigModel::CharacterStageAIInfo& stage);
    void Restart() { m_Clock = 0; }
    void Wait(float seconds) { m_Clock += seconds; }
    bool IsDue();

    // Sets the owner's target. True: it is another one now.
    bool Choose(Character& owner, bool mayReplace, float seconds);
    RelationType GetRelation() const {
        return m_IsAboutFriends ? RelationType::Friendly : RelationType::Hostile;
    }

private:
    using Characters = CharacterManager::Characters;
    using Row = ConfigModel::AISwitchTargetInfo;
    struct Rule {
        const Row* m_Row;
        int32_t m_Seconds, m_Percent;
        float m_Clock = 0;
        bool IsAboutFriends() const;
    };

    Ptr<Character> FindBetter(Character& owner, float seconds);
    bool MayKeep(const Character& target) const;

    std::optional<std::array<float, 2>>
        m_Pause;  // after a change, between these seconds; none: he never looks
    std::vector<Rule> m_Rules;
    float m_FirstDelay = 0, m_Clock = 0, m_Interval = 0;
    bool m_HasBegun = false, m_IsAboutFriends = false;
};

}  // namespace game
