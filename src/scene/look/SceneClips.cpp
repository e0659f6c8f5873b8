/*
 * Plays animation clips on scenery, set off by colliders, by time or by an event. The door keeps a
 * list of who stands in it and the name of the clip to play next, which its update starts when the
 * present one is done. The other components play once: they remember that they were set off, or
 * start from OnStart, and time their sound, splash or removal by the clip.
 */
#include "scene/look/SceneClips.h"

#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/sound/SoundExtension.h"
#include "engine/Layers.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"

namespace game {

const ClassOf<PlayAnimationEnterPlayLeave, Component> PlayAnimationEnterPlayLeave::s_Class{
    "PlayAnimationEnterPlayLeave"};
const ClassOf<SceneEffectPlayAnimationOnTrigger, Component> SceneEffectPlayAnimationOnTrigger::s_Class{
    "SceneEffectPlayAnimationOnTrigger",
    Field("TriggerLayer", &SceneEffectPlayAnimationOnTrigger::m_TriggerLayer),
    Field("AnimationName", &SceneEffectPlayAnimationOnTrigger::m_AnimationName),
    Field("IsDestoryWhileAnimationPlayFinish",
          &SceneEffectPlayAnimationOnTrigger::m_IsDestoryWhileAnimationPlayFinish),
    Field("SoundId", &SceneEffectPlayAnimationOnTrigger::m_SoundId),
    Field("SoundIdDelay", &SceneEffectPlayAnimationOnTrigger::m_SoundIdDelay),
};
const ClassOf<ScenePlayObjAnimation, Component> ScenePlayObjAnimation::s_Class{
    "ScenePlayObjAnimation",
    Field("Delay", &ScenePlayObjAnimation::m_Delay),
};
const ClassOf<ScenePrefabMgr, Component> ScenePrefabMgr::s_Class{"ScenePrefabMgr"};

// Needs m_Animation, which OnUpdate checks before any path leads here. The clip starts now; `next`
// waits in m_NextAnim until nothing plays.
void PlayAnimationEnterPlayLeave::Play(const char* clip, const char* next) {
    m_Animation->Play(clip);
    m_NextAnim = next;
}

void PlayAnimationEnterPlayLeave::OnTriggerEnter(Collider& other) { m_Inside.emplace_back(&other); }

void PlayAnimationEnterPlayLeave::OnTriggerExit(Collider& other) {
    std::erase_if(m_Inside, [&](const Ref<Collider>& inside) { return inside == &other; });
}

// A running clip is not broken off, only what follows it changes. After "Leave" the door opens
// again, after "Enter" it stays open, and during "Play" a waiting "Leave" is cancelled.
void PlayAnimationEnterPlayLeave::Open() {
    if (!m_Animation->IsPlaying()) Play("Enter", "Play");
    else if (m_Animation->IsPlaying("Leave")) m_NextAnim = "Enter";
    else m_NextAnim = m_Animation->IsPlaying("Enter") ? "Play" : "";
}

// The reverse of Open: if the door is already shutting, a waiting "Enter" is dropped; otherwise
// "Leave" is put in line.
void PlayAnimationEnterPlayLeave::Shut() {
    if (!m_Animation->IsPlaying()) Play("Leave", "");
    else m_NextAnim = m_Animation->IsPlaying("Leave") ? "" : "Leave";
}

void PlayAnimationEnterPlayLeave::OnUpdate() {
    if (!m_Animation) return;
    // A collider that is destroyed or switched off inside may never report its exit, and would
    // hold the door open for good.
    std::erase_if(m_Inside, [](const Ref<Collider>& inside) { return !inside || !inside->IsRunning(); });
    // True only when the state and the list disagree: open with nobody inside, or shut with
    // somebody there. So Open and Shut run once for each change, however many stand inside.
    if (m_IsOpen == m_Inside.empty()) {
        m_IsOpen = !m_Inside.empty();
        if (m_IsOpen) Open();
        else Shut();
    }
    if (const Ptr<ClipState> playing = m_Animation->GetPlaying()) {
        // With "Leave" waiting, "Play" is cut at nine tenths, at 1.8 seconds of 2. Other clips run
        // out first.
        const bool isNearItsEnd = playing->GetTime() >= 0.9f * playing->GetLength();
        if (playing->GetName() == "Play" && isNearItsEnd && m_NextAnim == "Leave") Play("Leave", "");
    } else if (m_NextAnim == "Enter") {
        // "Enter" is apart from the rest because "Play" has to follow it.
        Play("Enter", "Play");
    } else if (!m_NextAnim.empty()) {
        // The copy keeps the name alive while Play overwrites m_NextAnim.
        Play(std::string(m_NextAnim).c_str(), "");
    }
}

void SceneEffectPlayAnimationOnTrigger::OnTriggerEnter(Collider& other) {
    // m_TriggerLayer is a mask of layers, so 0 lets nobody set it off.
    if (m_IsTrigger || !(layers::Mask(other.GetObject().GetLayer()) & m_TriggerLayer)) return;
    // Set before the clip is tried: if there is no such clip, the one chance is still used up, and
    // no sound comes either.
    m_IsTrigger = true;
    const Ptr<Animation> player = GetObject().Get<Animation>();
    if (!player || !player->Play(m_AnimationName)) return;
    if (m_IsDestoryWhileAnimationPlayFinish)
        GetObject().DestroyAfter(player->GetClip(m_AnimationName)->GetLength());
    if (m_SoundId != 0) StartRoutine(PlaySound());
}

Routine SceneEffectPlayAnimationOnTrigger::PlaySound() {
    if (m_SoundIdDelay > 0) co_await Seconds(m_SoundIdDelay);
    SoundExtension::PlaySound(*GameEntry::Sound, m_SoundId);
}

void ScenePlayObjAnimation::OnStart() {
    const Ptr<Animation> player = GetObject().Get<Animation>();
    const Ptr<ClipState> clip = player ? player->GetClip("AniName") : nullptr;
    // An Animation without this clip ends it here, and the splash is left as it is. With no
    // Animation at all the routine still runs, with length 0.
    if (player && !clip) return;
    m_Effect = GetObject().FindChild("Effect_Destroy_Water");
    if (m_Effect) m_Effect->SetActive(false);
    StartRoutine(Play(clip ? clip->GetLength() : 0));
}

Routine ScenePlayObjAnimation::Play(float length) {
    co_await Seconds(m_Delay);
    // Looked up again, since the component may have gone during the delay.
    if (const Ptr<Animation> player = GetObject().Get<Animation>()) player->PlayDefault();
    if (m_Effect) m_Effect->SetActive(true);
    co_await Seconds(length);
    if (m_Effect) m_Effect->SetActive(false);
}

void ScenePrefabMgr::OnStart() {
    if (const Ptr<Object> child = GetObject().FindChild("Anim")) m_Animation = child->Get<Animation>();
    BGEvent.RegistListen(EVENT_PLAY_ANIMATION_ON_PREFAB, On(&ScenePrefabMgr::OnHandlePlayAnimation, this));
}

void ScenePrefabMgr::OnDisabled() {
    // Needs the same method and object as in OnStart to find the entry; left registered, the event
    // would still call this object.
    BGEvent.UnRegistListen(EVENT_PLAY_ANIMATION_ON_PREFAB, On(&ScenePrefabMgr::OnHandlePlayAnimation, this));
}

void ScenePrefabMgr::OnHandlePlayAnimation() {
    // Without the child's Animation m_IsPlayed stays false, so the object is not destroyed.
    if (!m_Animation) return;
    m_Animation->PlayDefault();
    m_IsPlayed = true;
}

void ScenePrefabMgr::OnUpdate() {
    // An Animation that has vanished after the start counts as finished too.
    if (m_IsPlayed && !(m_Animation && m_Animation->IsPlaying())) GetObject().Destroy();
}

}  // namespace game
