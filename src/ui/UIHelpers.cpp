/*
 * Lets objects of a layout fill in a label, play a sound, load an effect, run model clips and
 * answer to keys on their own. Sound and effect start at creation when their delay is 0; otherwise
 * OnUpdate adds up time until they are due, and a field then stops the counting. EnterButton reads
 * the keys each frame and either taps its target through Screen or moves its mark to another
 * object. Clips run one after another in a routine, which is stopped before the next one starts.
 */
#include "ui/UIHelpers.h"

#include <algorithm>

#include "base/Log.h"
#include "character/AnimationExtension.h"
#include "common/GameEntry.h"
#include "common/ObjectTools.h"
#include "common/ResourcesExtension.h"
#include "config/UILanguage.h"
#include "effect/sound/SoundExtension.h"
#include "framework/ResourceModule.h"
#include "widget/Controls.h"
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

// m_Key adds to Space and Enter and does not replace them; it is looked up only when a layout has
// set it.
bool EnterButton::IsAsked() const {
    const Input& input = GetWorld().GetInput();
    return input.WentDown(Key::Space) || (input.WentDown(Key::Enter) && !m_OnlySpace) ||
           (!m_Key.empty() && input.WentDown(KeyOf(m_Key)));
}

// In screen space. A touch box may lie off its object's origin, so its centre is used; without a
// collider it is the origin itself.
static Vec2 MiddleOf(const Object& object) {
    const Ptr<BoxCollider> collider = object.Get<BoxCollider>();
    const Vec2 middle = collider ? GetTouchBox(*collider).Centre() : Vec2{};
    return object.GetWorld().Get<Screen>().PlaceOf(object) * middle;
}

// The hit test must find this very object at its middle. If it finds another there, even a child,
// the answer is no.
bool EnterButton::CanTouch(const Object& object) const {
    return GetWorld().Get<Screen>().HitTest(MiddleOf(object)) == &object;
}

void EnterButton::OnUpdate() {
    constexpr int kFinger = -2;  // none that a hand has; -1 means no finger at all
    constexpr std::pair<Key, Vec2> kWays[] = {
        {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
    const Input& input = GetWorld().GetInput();
    // The first match in the table wins: Left and Up in the same frame go left.
    const auto way =
        std::ranges::find_if(kWays, [&](const auto& entry) { return input.WentDown(entry.first); });
    const bool isArrow = way != std::end(kWays) && !m_OnlySpace;
    if (!IsAsked() && !isArrow) return;

    // A choice that is covered falls back to the object that carries this component. If that is
    // covered too, the keys do nothing, so they cannot reach through a form on top.
    Object& chosen = m_Chosen && CanTouch(*m_Chosen) ? *m_Chosen : GetObject();
    if (!CanTouch(chosen)) return;
    if (isArrow) return Go(chosen, way->second);
    if (chosen.Get<ProgressBar>()) return;  // a tap would set it to its middle
    Screen& screen = GetWorld().Get<Screen>();
    // Taken once, so that the release lands where the press did even if the press moves the
    // object.
    const Vec2 at = MiddleOf(chosen);
    screen.Press(kFinger, at);
    screen.Release(kFinger, at);
}

// To the nearest thing on that way; what lies beside the way counts as far.
void EnterButton::Go(Object& from, Vec2 way) {
    constexpr float kStep = 0.1f, kAside = 3, kWidest = 0.8f;  // masks are wider
    // Left and right change a slider instead of leaving it: 0.5 becomes 0.6 on Right. Up and down
    // go on to the search.
    if (const Ptr<ProgressBar> slider = from.Get<ProgressBar>(); slider && way.x != 0)
        return slider->SetValue(slider->GetValue() + way.x * kStep);

    const Screen& screen = GetWorld().Get<Screen>();
    // Climbs to the ancestor right below the root, so that the search stays within the tree this
    // object belongs to.
    const Object* tree = &GetObject();
    while (tree->GetParent() && tree->GetParent() != &GetWorld().GetRoot()) tree = tree->GetParent();
    std::vector<std::pair<float, Object*>> found;
    for (const BoxCollider* collider : tree->GetAllBelow<BoxCollider>(false)) {
        Object& object = collider->GetObject();
        if (&object == &from || (!object.Get<Button>() && !object.Get<Control>())) continue;
        const Rect box = screen.PlaceOf(object).Around(GetTouchBox(*collider));
        const Vec2 by = box.Centre() - MiddleOf(from);
        // The way is a unit vector along one axis. Going right, a thing 100 ahead and 20 aside
        // scores 100 + 3 * 20 = 160 and loses to one straight ahead at 130.
        const float along = by.x * way.x + by.y * way.y;
        const float aside = std::abs(by.x * way.y) + std::abs(by.y * way.x);
        if (along > 1 && box.Size().x < screen.GetSize().x * kWidest)
            found.emplace_back(along + aside * kAside, &object);
    }
    // Nearest first, so the hit tests end at the first one that can be touched. If there is none,
    // the old choice stays.
    std::ranges::sort(found, {}, &std::pair<float, Object*>::first);
    const auto next = std::ranges::find_if(found, [&](const auto& entry) { return CanTouch(*entry.second); });
    if (next != found.end()) Choose(next->second);
}

void EnterButton::Choose(Ptr<Object> next) {
    if (m_Mark) m_Mark->Destroy();
    m_Chosen = next;
    if (!next) return;
    constexpr float kAround = 14;
    constexpr int kAboveAll = 100;
    const Ptr<Widget> widget = next->Get<Widget>();
    // Without a widget there must be a collider; Go finds its candidates by their colliders, so
    // they have one.
    const Rect box = widget ? widget->GetBox() : GetTouchBox(*next->Get<BoxCollider>());
    Object& mark = next->AddChild("Chosen by keys");
    mark.SetLayer(next->GetLayer());
    mark.SetLocalPosition({box.Centre().x, box.Centre().y, 0});
    Sprite& frame = mark.Add<Sprite>();
    frame.SetName("select");
    frame.SetSize(box.Size() + Vec2{kAround, kAround});
    frame.SetDepth(kAboveAll);
    m_Mark = &mark;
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
    // Set before the sound component is looked up: if there is none, the sound is dropped and not
    // tried again later.
    m_IsDone = true;
    if (TarnSoundComponent* sound = GameEntry::Sound) SoundExtension::PlayUISound(*sound, m_UISoundId);
}

void UIEffectAutoLoad::OnCreated() {
    const bool isThere = !m_UIEffectAssetcName.empty() && GameEntry::Resource->Has(m_UIEffectAssetcName);
    if (!isThere && !m_UIEffectAssetcName.empty())
        LogWarning("UIEffectAutoLoad: there is no " + m_UIEffectAssetcName);
    // m_delayTime is also the state: above 0 a load is still to come, 0 leaves OnUpdate idle. A
    // missing asset therefore ends here.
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

// Asking also adds the helper to a form that has none yet.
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
    // Otherwise the old routine would go on and fade its second clip in over the new ones.
    m_Playing.Stop();
    m_Playing = StartRoutine(PlayClips(first, second));
}

Routine UIModelPlayAnimationHelper::PlayClips(int32_t first, int32_t second) {
    for (const int32_t clip : {first, second}) {
        if (clip == kNone) continue;
        AnimationExtension::CrossFade(*m_Animation, clip, 0.3f);
        // Waits for the clip's whole length, also after the last one, so IsAnimPlay stays true
        // until that has passed. With clips of 2 and 3 seconds the second starts after 2 and the
        // routine ends after 5.
        co_await Seconds(AnimationExtension::GetLength(*m_Animation, clip));
    }
}

}  // namespace game
