#pragma once

#include "engine/Routine.h"
#include "engine/motion/Animation.h"

// Scenery that plays its clips by itself. Each looks for an Animation on its own object.
namespace game {

// A door or curtain: opens ("Enter"), stays open ("Play") and shuts ("Leave") as somebody stands in it.
class PlayAnimationEnterPlayLeave final : public Component {
public:
    static const ClassOf<PlayAnimationEnterPlayLeave, Component> s_Class;

private:
    void OnCreated() override { m_Animation = GetObject().Get<Animation>(); }
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnUpdate() override;
    void Play(const char* clip, const char* next);
    void Open();
    void Shut();

    Ref<Animation> m_Animation;
    std::vector<Ref<Collider>> m_Inside;  // also some who have gone without leaving
    bool m_IsOpen = false;
    std::string m_NextAnim;  // after the present clip; empty: none
};

// Plays a clip and a sound when the first walker comes, and never again.
class SceneEffectPlayAnimationOnTrigger final : public Component {
public:
    static const ClassOf<SceneEffectPlayAnimationOnTrigger, Component> s_Class;

private:
    void OnTriggerEnter(Collider& other) override;
    Routine PlaySound();

    uint32_t m_TriggerLayer = 0;  // whose coming counts
    std::string m_AnimationName;
    bool m_IsDestoryWhileAnimationPlayFinish = false;
    int32_t m_SoundId = 0;
    float m_SoundIdDelay = 0;
    bool m_IsTrigger = false;
};

// Plays its clip "AniName" once, after a delay, and shows a splash ("Effect_Destroy_Water") meanwhile.
class ScenePlayObjAnimation final : public Component {
public:
    static const ClassOf<ScenePlayObjAnimation, Component> s_Class;

private:
    void OnStart() override;
    Routine Play(float length);

    float m_Delay = 0;
    Ref<Object> m_Effect;
};

// Plays the clip of its child "Anim" when scripts ask all such objects for it, and then goes.
class ScenePrefabMgr final : public Component {
public:
    static const ClassOf<ScenePrefabMgr, Component> s_Class;

private:
    void OnStart() override;
    void OnDisabled() override;
    void OnUpdate() override;
    void OnHandlePlayAnimation();

    Ref<Animation> m_Animation;
    bool m_IsPlayed = false;
};

}  // namespace game
