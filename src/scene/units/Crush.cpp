/*
 * Runs two kinds of short-lived units. One counts blows until its row's limit is reached, then
 * stops barring the way, plays a clip, tells of the break and gives what it holds. The other plays
 * its default clip when shown and vanishes after it. Both rely on the base class to show, hide and
 * activate them.
 */
#include "scene/units/Crush.h"

#include "character/Character.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/path/Paths.h"
#include "engine/physics/Collider.h"

namespace game {

const ClassOf<SceneUnit_CrushData, SceneUnitData> SceneUnit_CrushData::s_Class{
    "SceneUnit_CrushData",
    MadeFromRow<SceneUnit_CrushData>("SceneUnit_CrushData"),
    Field("Radius", &SceneUnit_CrushData::Radius),
    Field("High", &SceneUnit_CrushData::High),
    Field("HighPostion", &SceneUnit_CrushData::HighPostion),
};
const ClassOf<SceneUnit_Crush, SceneUnit> SceneUnit_Crush::s_Class{
    "SceneUnit_Crush",
    Property("SceneUnit_CrushData", &SceneUnit_Crush::GetData),
    Method("BeAttack", &SceneUnit_Crush::BeAttack),
    Method("CanActivation", &SceneUnit_Crush::CanActivation),
};
const ClassOf<SceneUnit_DropAndDestoryData, SceneUnitData> SceneUnit_DropAndDestoryData::s_Class{
    "SceneUnit_DropAndDestoryData",
    MadeFromRow<SceneUnit_DropAndDestoryData>("SceneUnit_DropAndDestoryData"),
};
const ClassOf<SceneUnit_DropAndDestory, SceneUnit> SceneUnit_DropAndDestory::s_Class{
    "SceneUnit_DropAndDestory"};

SceneUnit_CrushData::SceneUnit_CrushData(const SceneUnitRow& row, int32_t label)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Crush, row, label),
      Radius(row.MODEL_RADIUS),
      High(row.MODEL_HIGH),
      HighPostion(row.MODEL_POSTION) {
    IsActive = true;
}

SceneUnit_DropAndDestoryData::SceneUnit_DropAndDestoryData(const SceneUnitRow& row, int32_t label)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_OnlyShow, row, label) {}

// Walkers go round what stands there; what rolls by is soon gone.
void SceneUnit_Crush::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    const Ptr<BoxCollider> body = GetObject().Get<BoxCollider>();
    // Only a solid body that stands still cuts the path; a trigger can be walked through.
    if (!m_SceneUnitData || !body || body->IsTrigger() || m_SceneUnitData->ConstantSpeed != 0) return;
    const float around = GetWorld().Get<Paths>().GetRadius() + 0.5f;  // walkers keep off it
    // The collider's size is in the object's own measure, so it is scaled first. The margin is
    // added to x and z alone, as height does not matter for going round.
    GetObject().GetOrAdd<PathCut>().SetSize(body->GetSize() * GetObject().GetScale() +
                                            Vec3{around, 0, around});
}

// With Param1 at 3 the third blow breaks it. With 0 this is true from the start: the first blow
// still breaks it, but OnHide gives nothing for it.
bool SceneUnit_Crush::CanActivation() const { return m_BeAttackCount >= GetRow().Param1; }

void SceneUnit_Crush::BeAttack(Entity& attacker) {
    if (m_IsBroken) {  // scripts may make splinters active again
        m_SceneUnitData->IsActive = false;
        return;
    }
    ++m_BeAttackCount;
    if (m_SceneUnitData && CanActivation()) Break(attacker);
}

void SceneUnit_Crush::Break(Entity& attacker) {
    constexpr float kLying = 1;  // seconds before it blinks
    // Set before the events below go out, so that a blow caused by one of them is turned away in
    // BeAttack and cannot break it twice.
    m_IsBroken = true;
    m_SceneUnitData->IsActive = false;
    for (Collider* collider : GetObject().GetAllBelow<Collider>())  // splinters bar no way
        if (!collider->IsTrigger()) collider->SetEnabled(false);
    if (const Ptr<PathCut> cut = GetObject().Get<PathCut>()) cut->SetEnabled(false);
    Vanish(kLying);
    // It breaks away from the blow: an attacker at x 5 and a unit at x 3 play "Break_L". With
    // equal x it is "Break_R".
    const bool isFromRight = attacker.GetObject().GetPosition().x > GetPosition().x;
    if (m_Animation) m_Animation->CrossFade(isFromRight ? "Break_L" : "Break_R", 0.1f);
    // Kept as a Ref across the event and read again only afterwards, because a handler may remove
    // the character. A null one still activates the unit, just without a user.
    const Ref<Character> character = dynamic_cast<Character*>(&attacker);  // none: a projectile
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, m_SceneUnitData->Label);
    OnActivation(character.Get());  // though a script may have cleared it away
}

// One that is taken away unbroken may give what it holds all the same.
void SceneUnit_Crush::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
    // A broken unit has had its activation in Break, so asking for too few blows keeps it from
    // giving twice. On shutdown nothing is given.
    if (!isShutdown && m_SceneUnitData && GetRow().Auto_Active == 1 && !CanActivation())
        OnActivation(nullptr);
}

void SceneUnit_DropAndDestory::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    if (!m_SceneUnitData) return;
    const bool isFalling = m_Animation && m_Animation->PlayDefault();
    // The wait is the clip's length, so a fall of 2 seconds is seen to its end; without a default
    // clip the vanishing starts at once.
    Vanish(isFalling ? m_Animation->GetClip(m_Animation->GetDefaultClip())->GetLength() : 0);
}

}  // namespace game
