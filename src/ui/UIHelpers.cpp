#include "ui/UIHelpers.h"

#include "base/Log.h"
#include "character/AnimationExtension.h"
#include "common/GameEntry.h"
#include "common/ObjectTools.h"
#include "common/ResourcesExtension.h"
#include "config/UILanguage.h"
#include "effect/sound/SoundExtension.h"
#include "framework/ResourceModule.h"
#include "widget/Label.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<UILableLangeage, Component> UILableLangeage::s_Class{
    "UILableLangeage",
    Field("m_LanguageKey", &UILableLangeage::m_LanguageKey),
};
const ClassOf<UIModelPlayAnimationHelper, Component> UIModelPlayAnimationHelper::s_Class{
    "UIModelPlayAnimationHelper",
    Function("Play", &UIModelPlayAnimationHelper::Play),
    Function("Play", &UIModelPlayAnimationHelper::PlayBoth),
    Function("IsAnimPlay", &UIModelPlayAnimationHelper::IsAnimPlay),
    Method("PlayAnimation", &UIModelPlayAnimationHelper::PlayAnimation),
};
const ClassOf<UIPlayUISoundHelper, Component> UIPlayUISoundHelper::s_Class{
    "UIPlayUISoundHelper",
    Field("DelayTime", &UIPlayUISoundHelper::DelayTime),
    Field("IgnoreTimeScale", &UIPlayUISoundHelper::IgnoreTimeScale),
    Field("m_UISoundId", &UIPlayUISoundHelper::m_UISoundId),
};
const ClassOf<UIEffectAutoLoad, Component> UIEffectAutoLoad::s_Class{
    "UIEffectAutoLoad",
    Field("m_UIEffectAssetcName", &UIEffectAutoLoad::m_UIEffectAssetcName),
    Field("m_delayTime", &UIEffectAutoLoad::m_delayTime),
};
const ClassOf<UIRelationship, Component> UIRelationship::s_Class{"UIRelationship"};
const ClassOf<EnterButton, Component> EnterButton::s_Class{
    "EnterButton",
    Field("OnlySpace", &EnterButton::m_OnlySpace),
    Field("Key", &EnterButton::m_Key),
};

bool EnterButton::IsAsked() const {
    const Input& input = GetWorld().GetInput();
    if (!m_Key.empty()) return input.WentDown(KeyOf(m_Key));
    const bool isEnter = input.WentDown(Key::Enter) || input.WentDown(Key::KeypadEnter);
    return input.WentDown(Key::Space) || (isEnter && !m_OnlySpace);
}

void EnterButton::OnUpdate() {
    constexpr int kFinger = -1;  // none that a hand has
    if (!IsAsked()) return;
    Screen& screen = GetWorld().Get<Screen>();
    const Vec2 at = screen.PlaceOf(GetObject()) * Vec2{};
    if (screen.HitTest(at) != &GetObject()) return;
    screen.Press(kFinger, at);
    screen.Release(kFinger, at);
}

void UILableLangeage::OnCreated() {
    if (const Ptr<Label> label = GetObject().Get<Label>()) label->SetText(UILanguage::GetText(m_LanguageKey));
}

void UIPlayUISoundHelper::OnCreated() {
    if (DelayTime <= 0) Play();
}

void UIPlayUISoundHelper::OnUpdate() {
    if (m_IsDone) return;
    const Clock& clock = GetWorld().GetClock();
    m_Time += IgnoreTimeScale ? clock.m_UnscaledFrameTime : clock.m_FrameTime;
    if (m_Time > DelayTime) Play();
}

void UIPlayUISoundHelper::Play() {
    m_IsDone = true;
    if (TarnSoundComponent* sound = GameEntry::Sound) SoundExtension::PlayUISound(*sound, m_UISoundId);
}

void UIEffectAutoLoad::OnCreated() {
    const bool isThere = !m_UIEffectAssetcName.empty() && GameEntry::Resource->Has(m_UIEffectAssetcName);
    if (!isThere && !m_UIEffectAssetcName.empty())
        LogWarning("UIEffectAutoLoad: there is no " + m_UIEffectAssetcName);
    if (!isThere) m_delayTime = 0;
    else if (m_delayTime == 0) Load();
}

void UIEffectAutoLoad::OnUpdate() {
    if (m_delayTime <= 0) return;
    m_timer += GetWorld().GetClock().m_FrameTime;
    if (m_timer < m_delayTime) return;
    m_delayTime = 0;
    Load();
}

void UIEffectAutoLoad::Load() {
    ResourcesExtension::LoadAsset(m_UIEffectAssetcName, On(&UIEffectAutoLoad::OnLoaded, this));
}

void UIEffectAutoLoad::OnLoaded(const std::string&, const Value& effect) {
    m_Effect = effect.Find<Object>();
    if (m_Effect) OtherTool::InstantSceneObject(m_Effect.Get(), GetObject(), "");
}

void UIEffectAutoLoad::OnDestroyed() {
    if (m_Effect && !GameEntry::IsShutdown()) GameEntry::Resource->Unload(m_Effect);
}

void UIModelPlayAnimationHelper::PlayBoth(Object& form, int32_t first, int32_t second) {
    form.GetOrAdd<UIModelPlayAnimationHelper>().PlayAnimation(first, second);
}

bool UIModelPlayAnimationHelper::IsAnimPlay(Object& form) {
    return form.GetOrAdd<UIModelPlayAnimationHelper>().m_Playing.IsRunning();
}

void UIModelPlayAnimationHelper::OnCreated() {
    Ptr<Object> model = GetObject().FindChild("Model");
    if (!model) model = GetObject().FindChild("Position/Model");
    if (model) m_Animation = model->Get<Animation>();
}

void UIModelPlayAnimationHelper::PlayAnimation(int32_t first, int32_t second) {
    if (!m_Animation) return;
    m_Playing.Stop();
    m_Playing = StartRoutine(PlayClips(first, second));
}

Routine UIModelPlayAnimationHelper::PlayClips(int32_t first, int32_t second) {
    for (const int32_t clip : {first, second}) {
        if (clip == kNone) co_return;
        AnimationExtension::CrossFade(*m_Animation, clip, 0.3f);
        co_await Seconds(AnimationExtension::GetLength(*m_Animation, clip));
    }
}

}  // namespace game
