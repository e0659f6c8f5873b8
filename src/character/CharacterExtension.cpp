/*
 * Offers CharacterManager's searches for characters as free functions with plain arguments, listed
 * by name in kCharacterExtension for scripts. Each function packs its arguments into the manager's
 * own request structure, passes it on and returns the result unchanged. A missing list of types
 * becomes a null pointer, and a given one is lent by address for the length of the call.
 */
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/MadeByScripts.h"

// The queries about who is near, in the form in which scripts ask them.

namespace game {
namespace {

using Characters = CharacterManager::Characters;
using Types = std::optional<std::vector<int32_t>>;  // none: all

// The result points into types instead of copying it, so types must outlive it. The callers pass
// their own by-value parameter, which lives until their search has returned.
CharacterManager::Area AreaOf(RelationType relation, const Types& types, Vec3 offset, float high,
                              float offsetAngle, int32_t most) {
    // A negative limit becomes 0 before the cast; -1 would otherwise turn into a huge unsigned
    // number.
    return {relation,    types ? &*types : nullptr,
            offset,      high,
            offsetAngle, static_cast<size_t>(std::max(most, 0))};
}

// The search is centred on from, which need not be the owner. A sphere needs no offset, height or
// angle, so these are 0.
Characters GetCharacterInSphere(CharacterManager& all, RelationType relation, Types types,
                                const Character& owner, const Object& from, float radius, int32_t most) {
    return all.GetCharacterInSphere(AreaOf(relation, types, {}, 0, 0, most), owner, from.GetPosition(),
                                    radius);
}

Characters GetCharacterInSectorArea(CharacterManager& all, RelationType relation, Types types,
                                    const Character& owner, const Object& from, Vec3 offset, float radius,
                                    float angle, float high, float offsetAngle, int32_t most) {
    // Hands over the object itself, where the sphere above hands over its position alone.
    return all.GetCharacterInSectorArea(AreaOf(relation, types, offset, high, offsetAngle, most), owner, from,
                                        radius, angle);
}

Characters GetCharacterInRectArea(CharacterManager& all, RelationType relation, Types types,
                                  const Character& owner, const Object& from, Vec3 offset, float width,
                                  float length, float high, float offsetAngle, int32_t most) {
    return all.GetCharacterInRectArea(AreaOf(relation, types, offset, high, offsetAngle, most), owner, from,
                                      width, length);
}

Characters GetCharacterInCircleArea(CharacterManager& all, RelationType relation, Types types,
                                    const Character& owner, Vec3 center, Vec3 offset, float radius,
                                    float high, int32_t most) {
    // The centre is a bare point instead of an object, and the offset angle is fixed at 0.
    return all.GetCharacterInCircleArea(AreaOf(relation, types, offset, high, 0, most), owner, center,
                                        radius);
}

Characters GetRivalCampCharacterInAlert(CharacterManager& all, const Character& owner, RelationType relation,
                                        bool useAlertDistance, float distance, float width, int32_t type,
                                        float offsetAngle, Types types) {
    // The braces fill the request by position, so their order follows its members and not the
    // parameters above: relation comes after offsetAngle here.
    return all.GetRivalCampCharacterInAlert(
        owner, {useAlertDistance, distance, width, type, offsetAngle, relation, types ? &*types : nullptr});
}

Ptr<Character> GetNearestRivalCampCharacterInAlert(CharacterManager& all, const Character& owner,
                                                   bool useAlertDistance, float distance, float width,
                                                   int32_t type, float offsetAngle, RelationType relation,
                                                   std::optional<Characters> passed) {
    // No types are given, so that last member keeps its default. A missing list of passed
    // characters counts as an empty one, which excludes nobody.
    return all.GetNearestRivalCampCharacterInAlert(
        owner, {useAlertDistance, distance, width, type, offsetAngle, relation},
        passed.value_or(Characters()));
}

}  // namespace

const ClassOf<MadeByScripts, Component> MadeByScripts::s_Class{"MadeByScripts"};

// Scripts find the functions by these names, so a C++ function may be renamed but its quoted name
// may not.
const ClassInfo kCharacterExtension{
    "CharacterExtension",
    nullptr,
    {
        Function("GetCharacterInSphere", &GetCharacterInSphere),
        Function("GetCharacterInSectorArea", &GetCharacterInSectorArea),
        Function("GetCharacterInRectArea", &GetCharacterInRectArea),
        Function("GetCharacterInCircleArea", &GetCharacterInCircleArea),
        Function("GetRivalCampCharacterInAlert", &GetRivalCampCharacterInAlert),
        Function("GetNearestRivalCampCharacterInAlert", &GetNearestRivalCampCharacterInAlert),
    }};

}  // namespace game
