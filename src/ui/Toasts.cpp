/*
 * Shows queued texts on a fixed set of items that are used in turn. Each late update offers both
 * queues a turn, and each queue keeps its own gap between texts. Show fills the next item, starts
 * its tweens and lifts the items still on view out of its way; an item is switched off when its
 * fade ends.
 */
#include "ui/Toasts.h"

#include "engine/World.h"
#include "widget/Label.h"
#include "widget/Sprite.h"

namespace game {

const ClassOf<Toasts, Component> Toasts::s_Class{"Toasts"};

void Toasts::OnCreated() {
    m_Panel = GetObject().FindChild("UICamera/Anchor/UITipsPanel");
    if (!m_Panel) return;
    m_Items = m_Panel->FindChild("Main/Grid");
    m_Panel->SetActive(false);
}

void Toasts::AddOfEvent(const std::string& text) {
    m_OfEvents.push_back(text);
    // Each new text starts the wait again for all that are queued.
    m_SinceEvent = 0;
}

void Toasts::Hide() {
    m_Queued.clear();
    m_OfEvents.clear();
    if (!m_Panel) return;
    m_Panel->SetActive(false);
    for (Object* item : m_Items->GetChildren()) item->SetActive(false);
}

void Toasts::OnLateUpdate() {
    constexpr float kLongestWait = 1;
    constexpr double kEventGap = 0.8, kGap = 0.35;
    if (!m_OfEvents.empty()) {
        m_SinceEvent += GetWorld().GetClock().m_FrameTime;
        // Of three texts added together, the first shows at once and the second after about 0.8
        // seconds; the third is dropped when the wait passes 1.
        if (m_SinceEvent > kLongestWait) m_OfEvents.clear();
    }
    ShowNext(m_OfEvents, kEventGap);
    if (m_IsAccepting) ShowNext(m_Queued, kGap);
}

void Toasts::ShowNext(Queue& queue, double gap) {
    const double now = GetWorld().GetClock().m_RealTime;
    if (queue.empty() || (queue.m_LastShown >= 0 && now - queue.m_LastShown < gap)) return;
    const std::string text = queue.front();
    queue.pop_front();
    queue.m_LastShown = now;
    // An empty text shows nothing but still uses up its turn and the gap after it.
    if (!text.empty() && m_Panel) Show(text);
}

void Toasts::Show(const std::string& text) {
    m_Panel->SetActive(true);
    // Starts over with the first item, even if that one is still fading.
    if (m_NextItem >= m_Items->GetChildCount()) m_NextItem = 0;
    Object& item = *m_Items->GetChild(m_NextItem++);
    Label& label = *item.FindChild("Label")->Get<Label>();
    label.SetText(text);
    Sprite& back = *item.FindChild("Back")->Get<Sprite>();
    constexpr float kMargin = 30, kOverAndUnder = 6;
    // A text of 200 by 20 gets a back of 260 by 32.
    back.SetSize(label.GetPrintedSize() + Vec2{2 * kMargin, 2 * kOverAndUnder});
    // Takes back what LiftOthers added when the item was last on view.
    for (Object* part : item.GetChildren()) part->SetLocalPosition({});
    item.SetActive(true);
    for (const Ptr<Tween> tween :
         {Ptr<Tween>(item.Get<TweenAlpha>()), Ptr<Tween>(item.Get<TweenPosition>())}) {
        tween->Reset();
        tween->PlayForward();
    }
    item.Get<TweenAlpha>()->m_Finished.Set(On(&Toasts::OnFaded, this));
    LiftOthers(item, item.GetLocalPosition().y + back.GetSize().y / 2);
}

// All rise at the same speed, so who makes room once is never in the way.
void Toasts::LiftOthers(const Object& item, float top) {
    float lift = 0;
    std::vector<Object*> others;
    for (Object* other : m_Items->GetChildren()) {
        if (other == &item || !other->IsActiveSelf()) continue;
        const Object& back = *other->FindChild("Back");
        const float middle = other->GetLocalPosition().y + back.GetLocalPosition().y;
        // With top at 16 and another back 32 high whose middle is at 10, the lift is 16 - 10 + 16
        // = 22, which puts its lower edge at 16. Starting from 0, it never lowers anything.
        lift = std::max(lift, top - middle + back.Get<Sprite>()->GetSize().y / 2);
        others.push_back(other);
    }
    // All get the largest lift, which keeps the distances between them. The parts are moved and
    // not the item, whose own position belongs to its TweenPosition.
    for (Object* other : others)
        for (Object* part : other->GetChildren())
            part->SetLocalPosition(part->GetLocalPosition() + Vec3{0, lift, 0});
}

}  // namespace game
