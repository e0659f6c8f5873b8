/*
 * Lets characters collect things lying in the level. Trigger contacts offer an active unit to the
 * character standing in it, while the self-moving kind waits, finds a target and flies to him or
 * to a spot in the interface. Taking it goes through PickUp, which runs the activation, hands over
 * a weapon when offline and hides the unit. IsActive in the shared data guards all this: it is off
 * during a fall and from the start of a flight.
 */
#include "scene/units/Pickup.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/WeaponComponent.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "engine/Layers.h"
#include "engine/Tweens.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"

namespace game {

const ClassOf<SceneUnit_PickupData, SceneUnitData> SceneUnit_PickupData::s_Class{
    "SceneUnit_PickupData",
    MadeFromRow<SceneUnit_PickupData>("SceneUnit_PickupData"),
    Field("Durability", &SceneUnit_PickupData::Durability),
    Field("IsDrop", &SceneUnit_PickupData::IsDrop),
};
const ClassOf<SceneUnit_Pickup, SceneUnit> SceneUnit_Pickup::s_Class{
    "SceneUnit_Pickup",
    Method("PickUp", &SceneUnit_Pickup::PickUp),
};
const ClassOf<SceneUnit_AutoPickup, SceneUnit_Pickup> SceneUnit_AutoPickup::s_Class{"SceneUnit_AutoPickup"};

// A durability of 0 or less counts as not given: with 30 in the row, 0 becomes 30 while 12 stays
// 12.
SceneUnit_PickupData::SceneUnit_PickupData(const SceneUnitRow& row, int32_t label, bool isDropped,
                                           int32_t durability)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Pickup, row, label),
      Durability(durability > 0 ? durability : row.Durability),
      IsDrop(isDropped) {}

// ---- taken by hand ----

void SceneUnit_Pickup::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    const auto* data = userData.Find<SceneUnit_PickupData>();
    if (!data) return;
    // It counts as falling when its clip really started. A dropped unit without one is active at
    // once, since nothing would switch it on later.
    m_IsFalling = data->IsDrop && m_Animation && m_Animation->PlayDefault();
    m_SceneUnitData->IsActive = !m_IsFalling;
}

void SceneUnit_Pickup::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
    if (!m_IsFalling || !IsAvailable() || m_Animation->IsPlaying()) return;
    m_IsFalling = false;
    m_SceneUnitData->IsActive = true;
}

// Stay, not enter: a unit that turns active around somebody, as after a fall, is still offered to
// him.
void SceneUnit_Pickup::OnTriggerStay(Collider& other) {
    const Ptr<Character> character = CharacterOf(other);
    if (character && m_SceneUnitData && m_SceneUnitData->IsActive) character->AddSceneUnit_Pickup(*this);
}

void SceneUnit_Pickup::OnTriggerExit(Collider& other) {
    if (const Ptr<Character> character = CharacterOf(other)) character->RemoveSceneUnit_Pickup(*this);
}

void SceneUnit_Pickup::PickUp(Character& character) {
    // The activation may hide the unit, so the data is held across it and gives the id for hiding
    // afterwards.
    const Ref<Character> collector = &character;
    const Shared<SceneUnitData> data = m_SceneUnitData;
    OnActivation(&character);
    if (collector && data->SceneUnitInfo.WEAPON_ID != 0 && !IsOnline())
        GameEntry::Weapon->AddPickUpWeapon(collector->GetCharacterData()->CharacterID, data->SceneUnitInfo,
                                           static_cast<SceneUnit_PickupData&>(*data).Durability);
    GameEntry::SceneData->HideSceneUnit(data->EntityId, collector.Get());
}

void SceneUnit_Pickup::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
    // Switched off before the characters let go of it, so that a late OnTriggerStay does not offer
    // it again.
    if (m_SceneUnitData) m_SceneUnitData->IsActive = false;
    if (isShutdown) return;
    for (const Ref<Character>& character : GameEntry::Character->GetAllCharacters())
        if (character) character->RemoveSceneUnit_Pickup(*this);
}

// ---- taken by itself ----

void SceneUnit_AutoPickup::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit_Pickup::OnUpdate(seconds, unscaledSeconds);
    if (!m_SceneUnitData || !IsAvailable()) return;
    if (m_IsFly && !m_FlyToTarget) {  // he has gone on the way: it looks for another one
        // m_Timer keeps its value, so Wait searches again in this same update.
        m_IsFly = false;
        m_SceneUnitData->IsActive = true;
    }
    if (!m_IsFly) Wait(seconds);
    else if (GetFlyTarget() == FlyTarget::MainPlayer) FlyToCollector(seconds);
    else if (!m_IsFlyToScore) FlyToScore();
}

void SceneUnit_AutoPickup::Wait(float seconds) {
    if (!m_SceneUnitData->IsActive) return;
    m_Timer += seconds;
    const bool canFly = GetFlyTarget() == FlyTarget::MainPlayer || GetFlyTarget() == FlyTarget::RightTopScore;
    // With Param3 at 1.5 and updates of 0.5 s the search starts in the third. A search that finds
    // nobody is repeated at the next update.
    if (m_Timer < GetRow().Param3 || !canFly) return;
    m_FlyToTarget = FindUser(GetRow().Param2);
    if (!m_FlyToTarget) return;
    m_IsFly = true;
    // Nobody may take it by hand during the flight, and the target may already have it on offer
    // from standing in it.
    m_SceneUnitData->IsActive = false;
    m_FlyToTarget->RemoveSceneUnit_Pickup(*this);
    HideOverhead();
    // Ends the unit's own drift, which would pull against the flight. The drift does not resume if
    // the flight breaks off.
    BGEvent.SendEvent(EVENT_STOP_SCENE_UNIT_MOVE, GetId());
}

void SceneUnit_AutoPickup::FlyToCollector(float seconds) {
    constexpr float kSpeed = 20, kNear = 0.1f;
    const Ptr<Object> centre = m_FlyToTarget->GetHitPoint(HitPoint::Point_Center);
    const Vec3 goal = centre ? centre->GetPosition() : m_FlyToTarget->GetPosition();
    GetObject().LookAt(goal);
    // The step is 20 * seconds, so 1 unit in an update of 0.05 s. PickUp hides the unit and
    // therefore comes last.
    GetObject().SetPosition(MoveToward(GetPosition(), goal, kSpeed * seconds));
    if (Distance(GetPosition(), goal) <= kNear) PickUp(*m_FlyToTarget);
}

// The scripts name the way: "x|y|z|x|y|z", in the space of the interface.
void SceneUnit_AutoPickup::FlyToScore() {
    constexpr float kTime = 0.5f;
    const Results answer = GameEntry::UI->CallLuaGetUIMainBattleNodePos(GetPosition());
    const auto way = OtherTool::SplitToString(answer.empty() ? "" : answer[0].As<std::string>(), "|");
    // Too short an answer leaves m_IsFlyToScore unset, so the scripts are asked again at the next
    // update.
    if (way.size() < 6) return;
    const auto point = [&](size_t first) {
        return Vec3{StringUtil::ToFloat(way[first]), StringUtil::ToFloat(way[first + 1]),
                    StringUtil::ToFloat(way[first + 2])};
    };
    // Keeps OnUpdate from starting the tweens a second time.
    m_IsFlyToScore = true;
    GetObject().SetPosition(point(0));
    GetObject().SetTreeLayer(layers::Find("Camera_6"));
    Tweens& tweens = GetWorld().Get<Tweens>();
    tweens.Scale(GetObject(), {}, kTime);
    tweens.Move(GetObject(), point(3), kTime, On(&SceneUnit_AutoPickup::OnScoreReached, this));
}

void SceneUnit_AutoPickup::OnScoreReached() {
    GetObject().SetTreeLayer(layers::SceneUnit);
    if (m_FlyToTarget) PickUp(*m_FlyToTarget);
    else GameEntry::SceneData->HideSceneUnit(GetId());  // nobody is there to have it
}

}  // namespace game
