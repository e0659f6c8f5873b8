#include "common/Classes.h"

#include "ai/AIFSM.h"

namespace game {

// Two camps together, for scripts.
struct CampPair {
    static const ClassOf<CampPair> s_Class;
    static CampPair Make(CampType first, CampType second) { return {first, second}; }
    static bool Equals(const CampPair& a, const Value& b) {
        const auto* other = b.Find<const CampPair>();
        return other && a == *other;
    }
    bool operator==(const CampPair&) const = default;

    CampType First = CampType::Unknown, Second = CampType::Unknown;
};
const ClassOf<CampPair> CampPair::s_Class{
    "AIUtility.CampPair",
    Function("AIUtility.CampPair", &CampPair::Make),
    Function("Equals", &CampPair::Equals),
    Field("First", &CampPair::First),
    Field("Second", &CampPair::Second),
};

std::span<const ClassInfo* const> AIClasses() {
    static const ClassInfo* const classes[] = {
        &AIFSM::s_Class,
        &AIFSMState::s_Class,
        &AIConditionManager::s_Class,
        &CampPair::s_Class,
    };
    return classes;
}

}  // namespace game
