/*
 * Gives a character who enters the box an effect, and switches it off and on as he leaves and
 * returns. The trigger methods keep the set of who is inside, and Refresh makes the effect's
 * object match it. An effect may still be loading when he enters or leaves, so OnEntityShown calls
 * Refresh once more when it arrives.
 */
#include "effect/SceneUnitCreateEffect.h"

#include "character/Character.h"
#include "common/GameEntry.h"
#include "effect/EffectManager.h"
#include "engine/physics/Collider.h"
#include "framework/EventModule.h"
#include "framework/Events.h"

namespace game {

const ClassOf<SceneUnitCreateEffect, Component> SceneUnitCreateEffect::s_Class{
    "SceneUnitCreateEffect",
    Field("Height", &SceneUnitCreateEffect::m_Height),
    Field("EffectPath", &SceneUnitCreateEffect::m_EffectPath),
};

void SceneUnitCreateEffect::OnStart() {
    GetObject().Get<BoxCollider>()->SetTrigger(true);
    GameEntry::Event->Subscribe(kEntityShown, On(&SceneUnitCreateEffect::OnEntityShown, this));
}

void SceneUnitCreateEffect::OnTriggerEnter(Collider& other) {
    // The collider may sit on a part of the character, so he is looked for from there upward.
    const Ptr<Character> character = other.GetObject().GetAbove<Character>();
    if (!character) return;
    const int32_t id = character->GetId();
    m_Characters.insert(id);
    // Asked for once for each character; on a later visit his id is found and Refresh wakes the
    // same effect.
    if (!m_Effects.count(id) && !m_EffectPath.empty()) {
        const int32_t effect = GameEntry::Effect->ShowSpeicalFollowEffect(m_EffectPath, *character, m_Height);
        // Who hides his effects gets none now, but may the next time.
        if (GameEntry::Entity->IsLoading(effect) || GameEntry::Entity->Find(effect)) m_Effects[id] = effect;
    }
    Refresh(id);
}

void SceneUnitCreateEffect::OnTriggerExit(Collider& other) {
    const Ptr<Character> character = other.GetObject().GetAbove<Character>();
    if (!character) return;
    m_Characters.erase(character->GetId());
    Refresh(character->GetId());
}

// He may have left before it came.
void SceneUnitCreateEffect::OnEntityShown(Ptr<EntityLogic> entity) {
    // The event tells of other entities as well, so the effect is looked up by its id.
    for (const auto& [character, effect] : m_Effects)
        if (effect == entity->GetId()) return Refresh(character);
}

void SceneUnitCreateEffect::Refresh(int32_t character) {
    const auto effect = m_Effects.find(character);
    if (effect == m_Effects.end()) return;
    // Finds nothing while the effect is still loading; OnEntityShown then makes up for it.
    if (const Ptr<EntityLogic> shown = GameEntry::Entity->Find(effect->second))
        shown->GetObject().SetActive(m_Characters.count(character) > 0);
}

}  // namespace game
