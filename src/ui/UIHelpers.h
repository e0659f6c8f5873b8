#pragma once

#include "engine/Routine.h"
#include "engine/motion/Animation.h"

// Small things that layouts carry and that work by themselves.
namespace game {

// Writes the label beside it in the player's language, once:
//     - UILableLangeage: {m_LanguageKey: START}
class UILableLangeage final : public Component {
public:
    static const ClassOf<UILableLangeage, Component> s_Class;

private:
    void OnCreated() override;
    std::string m_LanguageKey;
};

// Plays a sound of the interface once, some time after its object has come:
//     - UIPlayUISoundHelper: {m_UISoundId: 4, DelayTime: 0.4}
class UIPlayUISoundHelper final : public Component {
public:
    static const ClassOf<UIPlayUISoundHelper, Component> s_Class;

private:
    void OnCreated() override;
    void OnUpdate() override;
    void Play();

    float DelayTime = 1;          // seconds; 0 = at once
    bool IgnoreTimeScale = true;  // else they are the game's
    int32_t m_UISoundId = 0;      // a row of the table Sound
    float m_Time = 0;
    bool m_IsDone = false;
};

// Loads an effect and puts it below its object, at once or some game time later:
//     - UIEffectAutoLoad: {m_UIEffectAssetcName: Assets/Asset/Effect/Spark.template, m_delayTime: 0.5}
class UIEffectAutoLoad final : public Component {
public:
    static const ClassOf<UIEffectAutoLoad, Component> s_Class;

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;
    void Load();
    void OnLoaded(const std::string& key, const Value& effect);

    std::string m_UIEffectAssetcName;
    float m_delayTime = 0, m_timer = 0;
    Ref<Object> m_Effect;  // the template, which stays loaded as long as this
};

// Makes the button beside it the one that Enter and Space tap, unless something covers it. For the one that
// most players want; each form has one at most. From there the arrows lead to whatever else can be touched,
// so that keys alone are enough.
class EnterButton final : public Component {
public:
    static const ClassOf<EnterButton, Component> s_Class;

private:
    void OnUpdate() override;
    void OnDisabled() override { Choose(nullptr); }
    void Go(Object& from, Vec2 way);
    void Choose(Ptr<Object> next);
    bool CanTouch(const Object& object) const;
    bool IsAsked() const;

    Ref<Object> m_Chosen, m_Mark;  // by arrows
    bool m_OnlySpace = false;      // Enter may open the chat there
    std::string m_Key;             // one more that taps it
};

// Plays one clip, or one after another, on a figure that a form shows: its child "Model" or "Position/Model".
// Clips go by their ids in the table of character animations.
class UIModelPlayAnimationHelper final : public Component {
public:
    static const ClassOf<UIModelPlayAnimationHelper, Component> s_Class;
    static constexpr int32_t kNone = -1;

    static void Play(Object& form, int32_t clip) { PlayBoth(form, clip, kNone); }
    static void PlayBoth(Object& form, int32_t first, int32_t second);
    static bool IsAnimPlay(Object& form);

    void PlayAnimation(int32_t first, int32_t second);

private:
    void OnCreated() override;
    Routine PlayClips(int32_t first, int32_t second);

    Ref<Animation> m_Animation;
    RoutineRef m_Playing;
};

// Marks the object that tells how forms depend on each other.
class UIRelationship final : public Component {
public:
    static const ClassOf<UIRelationship, Component> s_Class;
};

}  // namespace game
