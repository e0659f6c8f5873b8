/*
 * Finds the characters within an area and chooses targets among them. The area searches share
 * Collect, which walks the registry, applies the limits of the Area and asks a test for the shape,
 * mostly with the size that BodyOf takes from the target. The searches for rivals drop whoever
 * CanBeRival refuses, and then the nearest or a random one can be picked. FindInView serves the
 * turning of a blow: it looks through a rectangle for something that the camera sees.
 */
#include "base/Random.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/BattleHelper.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "scene/CameraComponent.h"
#include "scene/SceneUnits.h"
#include "scene/UnitQueries.h"

// Who is near: for blows, for the AI, and for whoever turns to a target.

namespace game {
namespace {

using Characters = CharacterManager::Characters;

// At height 1 with HighOffset 0.5 and High 2 the body fills 1.5 to 3.5. The result points at the
// character's own property, so it must not outlive the character.
BattleHelper::Body BodyOf(const Character& one) {
    const CharacterProperty& property = one.GetProperty();
    const Vec3 place = one.GetPosition();
    const float low = place.y + property.HighOffset;
    return {place, property.Radius, low, low + property.High, &property};
}

// The first ones, in the order in which they came.
template <class F>
Characters Collect(const CharacterManager::Area& area, const Character& owner, const F& isInside) {
    Characters found;
    for (const auto& [id, data] : GameEntry::Character->GetRegistry()) {
        const Ref<Character>& one = data->m_Character;
        // Tested before adding, so a limit of 0 finds nobody. The order is the registry's and not
        // by distance: a limit may leave out nearer characters.
        if (found.size() >= area.m_Most) break;
        // An entry may have no character yet or any more, so that is tested first. The shape comes
        // last and is worked out just for those who passed the rest.
        if (one && !owner.IsTargetInInvalid(one.Get(), true, area.m_Relation) &&
            AIUtility::CheckTargetType(one->GetCharacterData()->CharacterType, area.m_Types) &&
            isInside(*one))
            found.push_back(one);
    }
    return found;
}

// Landing and standing up are left alone, and so is who may not be chosen.
bool CanBeRival(const Character& owner, const Character& one, RelationType relation) {
    // The cast is there because IsTargetInInvalid takes a pointer to a Character that is not
    // const.
    return &one != &owner &&
           !owner.IsTargetInInvalid(const_cast<Character*>(&one), false, RelationType::Hostile) &&
           one.GetProperty().GetBeAttack() &&
           !one.GetAI().IsInAnyState({CHARACTER_STATE::CS_LAND, CHARACTER_STATE::CS_STANDUP}) &&
           AIUtility::GetRelation(owner.GetCharacterData()->CampType, one.GetCharacterData()->CampType) ==
               relation;
}

float Gap(const Character& owner, const Character& one) {  // between their bodies
    return BattleHelper::GetCharactersDistance(owner.GetProperty(), &one.GetProperty(), owner.GetPosition(),
                                               one.GetPosition(), true);
}

}  // namespace

Characters CharacterManager::GetCharacterInSphere(const Area& area, const Character& owner, Vec3 center,
                                                  float radius) const {
    // Of the area, its limit, relation and types count here; offset, height and angle are not
    // read.
    return Collect(area, owner, [&](const Character& one) {
        return BattleHelper::GetCharactersDistance(owner.GetProperty(), &one.GetProperty(), center,
                                                   one.GetPosition(), false) <= radius;
    });
}

Characters CharacterManager::GetCharacterInSectorArea(const Area& area, const Character& owner,
                                                      const Object& from, float radius, float angle) const {
    // Built once, as it is the same for each candidate. The area lies at from, while owner serves
    // for the mirroring and the relation.
    const BattleHelper::AreaOrigin origin(from, BattleHelper::Mirrored(area.m_Offset, owner), area.m_High,
                                          area.m_OffsetAngle);
    return Collect(area, owner, [&](const Character& one) {
        return BattleHelper::IsInSector(origin, BodyOf(one), radius, angle);
    });
}

Characters CharacterManager::GetCharacterInRectArea(const Area& area, const Character& owner,
                                                    const Object& from, float width, float length) const {
    // GetCharacterIsInRect takes its offset as it comes, so the mirroring is done here; a direct
    // caller of that method has to see to it himself.
    const Vec3 offset = BattleHelper::Mirrored(area.m_Offset, owner);
    return Collect(area, owner, [&](const Character& one) {
        return GetCharacterIsInRect(from, one, offset, width, length, area.m_High, area.m_OffsetAngle);
    });
}

Characters CharacterManager::GetCharacterInCircleArea(const Area& area, const Character& owner, Vec3 center,
                                                      float radius) const {
    // Of the offset just the height is used; a shift to the side has to be in center already.
    const BattleHelper::AreaOrigin origin(center + Vec3{0, area.m_Offset.y, 0}, area.m_High);
    return Collect(area, owner, [&](const Character& one) {
        return BattleHelper::IsInCircle(origin, BodyOf(one), radius);
    });
}

// Round models widen it by their radius, walls by their width.
bool CharacterManager::GetCharacterIsInRect(const Object& from, const Character& target, Vec3 offset,
                                            float width, float length, float high, float offsetAngle) const {
    const CharacterProperty& body = target.GetProperty();
    // A width of 2 reaches 1 to either side; a round target with radius 0.5 makes that 1.5, and a
    // length of 3 becomes 3.5. A wall adds its whole ModelWidth at the side, but its Radius ahead.
    const float side = body.ModelType == 1 ? body.Radius : body.ModelType == 2 ? body.ModelWidth : 0;
    const float ahead = body.ModelType == 1 || body.ModelType == 2 ? body.Radius : 0;
    return BattleHelper::IsInRect({from, offset, high, offsetAngle}, BodyOf(target), width * 0.5f + side,
                                  length + ahead);
}

bool CharacterManager::GetTargetIsInSkillArea(const Character& owner, Ptr<Skill> skill,
                                              Ptr<Character> target) const {
    if (!skill || !target || !target->IsAvailable()) return false;
    const Vec3 way = target->GetPosition() - owner.GetPosition();
    // Height is left out. Centres 3 apart with radii of 0.5 leave a gap of 2. Overlapping bodies
    // count as 0, since a negative gap would fail even a least distance of 0.
    const float gap =
        std::max(0.0f, std::hypot(way.x, way.z) - target->GetProperty().Radius - owner.GetProperty().Radius);
    // The limit along z is held against the distance between the centres, without the radii.
    return gap >= skill->GetCastDisMin() && gap <= skill->GetCastDis() &&
           std::abs(way.z) <= skill->GetCastDisZ();
}

Characters CharacterManager::GetRivalCampCharacterInAlert(const Character& owner, const Alert& alert) const {
    const CharacterProperty& property = owner.GetProperty();
    // A 0 in the alert stands for the owner's own setting, so an alert cannot ask for a distance
    // of 0.
    const float distance = alert.m_Distance != 0 ? alert.m_Distance : property.AlertDistance;
    const float width = alert.m_Width != 0 ? alert.m_Width : property.AlertAngle;
    const int32_t type = alert.m_Type != 0 ? alert.m_Type : property.AlertType;
    Area area;
    area.m_Relation = alert.m_Relation;
    area.m_Types = alert.m_Types;
    area.m_OffsetAngle = alert.m_OffsetAngle;
    // The width is an angle for the sector and a breadth for the rectangle, which takes it before
    // the distance; the circle, for other types, does without. If m_UseAlertDistance is not set,
    // the area and its types are not read.
    Characters found = !alert.m_UseAlertDistance ? GetAllCharacters()
                       : type == 1 ? GetCharacterInSectorArea(area, owner, owner.GetObject(), distance, width)
                       : type == 2 ? GetCharacterInRectArea(area, owner, owner.GetObject(), width, distance)
                                   : GetCharacterInCircleArea(area, owner, owner.GetPosition(), distance);
    std::erase_if(found,
                  [&](const Ref<Character>& one) { return !CanBeRival(owner, *one, alert.m_Relation); });
    return found;
}

Ptr<Character> CharacterManager::GetNearestRivalCampCharacterInAlert(const Character& owner,
                                                                     const Alert& alert,
                                                                     const Characters& passed) const {
    Ptr<Character> nearest = nullptr;
    // This is also the farthest reach: a rival at this gap or beyond is not found.
    float best = 99999;
    for (const Ref<Character>& one : GetRivalCampCharacterInAlert(owner, alert)) {
        const bool hasPassed = std::ranges::any_of(
            passed, [&](const Ref<Character>& other) { return other.Get() == one.Get(); });
        // Whoever is in passed gets a gap that the next line refuses. Of two rivals equally near
        // the first one stays.
        const float gap = hasPassed ? best : Gap(owner, *one);
        if (gap >= best) continue;
        best = gap;
        nearest = one.Get();
    }
    return nearest;
}

Ptr<Character> CharacterManager::GetRandomRivalCampCharacterInAlert(const Character& owner,
                                                                    float distance) const {
    // The owner's alert settings play no part here; the distance given is the limit.
    Characters near = GetAllCharacters();
    std::erase_if(near, [&](const Ref<Character>& one) {
        return !CanBeRival(owner, *one, RelationType::Hostile) || Gap(owner, *one) > distance;
    });
    // Has to come before the pick, as an empty list has no valid index. With three rivals the
    // bounds are 0 and 3, so the pick relies on Int leaving out the upper one.
    if (near.empty()) return nullptr;
    return near[static_cast<size_t>(GameRandom.Int(0, static_cast<int>(near.size())))].Get();
}

// ---- whom a blow turns to: enemies before things that break, what is ahead before what is behind ----

Ptr<EntityLogic> CharacterManager::FindInView(const Character& owner, const Skill& skill, float angle) const {
    // The skill's distance counts from the edge of the body, as in GetTargetIsInSkillArea, so the
    // radius is added: 3 with a radius of 0.5 gives 3.9.
    const float radius = owner.GetProperty().Radius, length = skill.GetCastDis() + radius + 0.4f;
    const float width = skill.GetCastDisZ() + radius;
    Area area;
    area.m_OffsetAngle = angle;
    // The first one in view wins, in the order of the registry, even if another is nearer.
    for (const Ref<Character>& one : GetCharacterInRectArea(area, owner, owner.GetObject(), width, length))
        if (GameEntry::Camera->IsInView(one->GetPosition())) return one.Get();
    // Reached when no character found in the rectangle is in view; size and angle are the same.
    for (const Ref<SceneUnit_Crush>& one : UnitQuery{owner, nullptr, {}, 4, angle}.InRect(width, length))
        if (GameEntry::Camera->IsInView(one->GetObject().GetPosition())) return one.Get();
    return nullptr;
}

Ptr<EntityLogic> CharacterManager::GetForwardEntity(const Character& owner, const Skill& skill) const {
    return FindInView(owner, skill, 0);
}
Ptr<EntityLogic> CharacterManager::GetBackEntity(const Character& owner, const Skill& skill) const {
    return FindInView(owner, skill, 180);
}
Ptr<EntityLogic> CharacterManager::GetAutoTurnEntity(const Character& owner, const Skill& skill) const {
    // The search behind runs when there is nothing ahead, so a thing that breaks ahead wins over
    // an enemy behind.
    const Ptr<EntityLogic> ahead = GetForwardEntity(owner, skill);
    return ahead ? ahead : GetBackEntity(owner, skill);
}

}  // namespace game
