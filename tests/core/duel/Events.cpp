#include "core/duel/Events.h"

namespace game {

const ClassOf<AttackInfo> AttackInfo::s_Class{
    "AttackInfo",
    Field("Attacker", &AttackInfo::m_Attacker),
    Field("Target", &AttackInfo::m_Target),
    Field("Damage", &AttackInfo::m_Damage),
};

std::span<const EnumName> NamesOf(UnitModType) {
    static constexpr EnumName names[] = {{"UMT_Null", 0}, {"UMT_HP", 1}, {"UMT_HPMax", 2}};
    return names;
}

std::span<const EnumName> FightingEventNames() {
    static constexpr EnumName names[] = {
        {"EVENT_FIGHT_CHARACTER_ATTACK", EVENT_FIGHT_CHARACTER_ATTACK.m_Id},
        {"EVENT_FIGHT_CHARACTER_UNIT_CHANGE", EVENT_FIGHT_CHARACTER_UNIT_CHANGE.m_Id},
    };
    return names;
}

}  // namespace game
