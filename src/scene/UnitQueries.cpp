/*
 * Finds the active breakable units that lie in an area struck by the owner. Each query decides
 * whether the blow can break things, builds an origin from the owner's offset, and hands Collect a
 * test for its own shape. Collect walks the scene's units, turns each into an upright body and
 * keeps those that pass. Nothing is stored between calls.
 */
#include "scene/UnitQueries.h"

#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "combat/BattleHelper.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "scene/SceneDataManager.h"

namespace game {

// Damage of type None or Treatment breaks nothing; every other type does.
bool UnitQuery::Breaks() const {
    using namespace Constant::DamageType;
    const int32_t type = m_Owner.GetModifiers().GetDamageType(m_Stage);
    return type != None && type != Treatment;
}

template <class F>
UnitQuery::Units UnitQuery::Collect(const F& isInside) const {
    Units found;
    for (SceneUnit_Crush* unit : GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Crush>()) {
        const auto* data = dynamic_cast<SceneUnit_CrushData*>(unit->GetData().Get());
        // The cast gives null for a unit whose data is of another type, and such a unit is passed
        // over.
        if (!data || !data->IsActive || !unit->IsTargetCanActive(const_cast<Character*>(&m_Owner))) continue;
        const Vec3 place = unit->GetObject().GetPosition();
        // A unit at y = 1 with HighPostion 0.5 and High 2 reaches from 1.5 to 3.5.
        const float low = place.y + data->HighPostion;
        if (isInside(BattleHelper::Body{place, data->Radius, low, low + data->High, nullptr}))
            found.push_back(unit);
    }
    return found;
}

UnitQuery::Units UnitQuery::InSector(const Object& from, float radius, float angle) const {
    if (!Breaks()) return {};
    const BattleHelper::AreaOrigin origin(from, BattleHelper::Mirrored(m_Offset, m_Owner), m_High,
                                          m_OffsetAngle);
    return Collect([&](const BattleHelper::Body& body) {
        return BattleHelper::IsInSector(origin, body, radius, angle);
    });
}

UnitQuery::Units UnitQuery::InRect(float width, float length, const Object* from) const {
    // Without a stage no damage type is asked for, and the rectangle takes whatever it covers.
    if (m_Stage && !Breaks()) return {};
    const BattleHelper::AreaOrigin origin(from ? *from : m_Owner.GetObject(),
                                          BattleHelper::Mirrored(m_Offset, m_Owner), m_High, m_OffsetAngle);
    return Collect([&](const BattleHelper::Body& body) {
        // The width counts from the middle line, and the radius lets a unit in whose edge alone
        // reaches the area: width 2 and radius 0.5 allow 1.5 to each side.
        return BattleHelper::IsInRect(origin, body, width * 0.5f + body.m_Radius, length + body.m_Radius);
    });
}

UnitQuery::Units UnitQuery::InCircle(Vec3 center, float radius) const {
    if (!Breaks()) return {};
    // Only the height of the offset is used, so there is nothing to mirror.
    const BattleHelper::AreaOrigin origin(center + Vec3{0, m_Offset.y, 0}, m_High);
    return Collect(
        [&](const BattleHelper::Body& body) { return BattleHelper::IsInCircle(origin, body, radius); });
}

}  // namespace game
