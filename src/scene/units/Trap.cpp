/*
 * Puts a buff on characters who touch a trap, and lets a short-lived trap break the crushable
 * units near it. OnInit places agents on the colliders, whose calls arrive in OnTouch; there
 * m_HitTimes sets the pace for each character. Whether a trap goes by touch or by time, OnHide
 * leaves behind the broken model its row names, except on shutdown.
 */
#include "scene/units/Trap.h"

#include "buff/BuffManager.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "scene/SceneDataManager.h"

namespace game {

const ClassOf<SceneUnit_TrapData, SceneUnitData> SceneUnit_TrapData::s_Class{
    "SceneUnit_TrapData",
    MadeFromRow<SceneUnit_TrapData>("SceneUnit_TrapData"),
    Field("TriggerToDestory", &SceneUnit_TrapData::TriggerToDestory),
    Field("HitRadio", &SceneUnit_TrapData::HitRadio),
    Field("HitInternal", &SceneUnit_TrapData::HitInternal),
};
const ClassOf<SceneUnitTriggerAgent, Component> SceneUnitTriggerAgent::s_Class{"SceneUnitTriggerAgent"};
const ClassOf<SceneUnit_Trigger> SceneUnit_Trigger::s_Class{"SceneUnit_Trigger"};
const ClassOf<SceneUnit_Trap, SceneUnit> SceneUnit_Trap::s_Class{"SceneUnit_Trap"};

SceneUnit_TrapData::SceneUnit_TrapData(const SceneUnitRow& row, int32_t label)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Trap, row, label),
      TriggerToDestory(row.Param1 == 0),
      HitRadio(row.Param2),
      HitInternal(row.Param3) {}

void SceneUnit_Trap::OnInit(const Value& userData) {
    SceneUnit::OnInit(userData);
    for (const Collider* collider : GetObject().GetAllBelow<Collider>()) {
        auto& agent = collider->GetObject().GetOrAdd<SceneUnitTriggerAgent>();
        // Enter and stay lead to the same method, so somebody who remains inside is hit again once
        // the interval has passed.
        agent.TriggerEnterResult = agent.TriggerStayResult = On(&SceneUnit_Trap::OnTouch, this);
    }
}

void SceneUnit_Trap::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    constexpr float kMoment = 1;  // seconds
    if (m_SceneUnitData && m_SceneUnitData->AutoDestory && GetRow().DestroyTime < kMoment)
        StartRoutine(BreakThings());
}

Routine SceneUnit_Trap::BreakThings() {
    constexpr float kFuse = 0.1f;  // seconds: one sees that one barrel sets off the next
    co_await Seconds(kFuse);
    const Ptr<BoxCollider> box = GetObject().Get<BoxCollider>();
    // Half the scaled width of its own box: size 4 at scale 1.5 reaches 3. Without a box the reach
    // is 0.
    const float reach = box ? box->GetSize().x * GetObject().GetScale().x * 0.5f : 0;
    // Gathered before the first attack, because breaking a thing may change the units being walked
    // through.
    std::vector<Ref<SceneUnit_Crush>> near;
    for (SceneUnit_Crush* thing : GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Crush>())
        if (Distance(thing->GetObject().GetPosition(), GetPosition()) <= reach) near.push_back(thing);
    // Hits until the thing is gone or inactive, so BeAttack has to bring that about in the end or
    // the loop does not stop.
    for (const Ref<SceneUnit_Crush>& thing : near)
        while (thing && thing->IsAvailable() && thing->GetData()->IsActive) thing->BeAttack(*this);
}

void SceneUnit_Trap::OnTouch(Collider* other) {
    constexpr double kInterval = 1, kRespite = 1.5;  // seconds
    const Ptr<Character> character = CharacterOf(*other);
    if (!character || !character->IsAvailable() || !IsAvailable() || !IsTargetCanActive(character)) return;
    const double now = GetWorld().GetClock().m_GameTime;
    if (character->GetAI().IsInAnyState({CHARACTER_STATE::CS_DIE, CHARACTER_STATE::CS_BORN})) {
        // A time in the future lengthens the interval: touched at 10 while being born, he has 11.5
        // stored and can be hit after 12.5.
        m_HitTimes[character->GetId()] = now + kRespite;  // time to step out of it
        return;
    }
    if (character->GetProperty().IsInvincible_Config) return;  // pets and the people of the street
    const auto last = m_HitTimes.find(character->GetId());
    // After a hit at 10, a touch at 11 is still ignored and one at 11.02 counts.
    if (last != m_HitTimes.end() && now - last->second <= kInterval) return;
    m_HitTimes[character->GetId()] = now;
    if (GetRow().BuffID != 0)
        character->GetBuffs().AddBuff(GetRow().BuffID, nullptr, character->GetCharacterData());
    // Adding the buff may have led to the trap being hidden, so IsAvailable is asked again.
    if (IsAvailable() && static_cast<SceneUnit_TrapData&>(*m_SceneUnitData).TriggerToDestory)
        GameEntry::SceneData->HideSceneUnit(GetId());
}

void SceneUnit_Trap::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
    if (!isShutdown && m_SceneUnitData) SpawnBroken();
}

}  // namespace game
