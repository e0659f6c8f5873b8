#include "engine/physics/Physics.h"

namespace game {

void Physics::Run(Phase) {
    Update();
    m_Moving.Sort();
    for (std::vector<Pair>& reports : m_Reports) reports.clear();
    for (Collider* trigger : m_Triggers) FindContacts(*trigger);
    for (const Report report : {Report::Exit, Report::Enter, Report::Stay})
        for (const Pair& pair : m_Reports[static_cast<size_t>(report)]) Tell(report, pair);
}

// Two triggers touch as one pair: the one that was enabled first keeps it.
bool Physics::CanReport(const Collider& trigger, const Collider& other) {
    if (&trigger == &other || (other.IsTrigger() && other.m_Number < trigger.m_Number)) return false;
    const Object &one = trigger.GetObject(), &two = other.GetObject();
    return (layers::Mask(two.GetLayer()) & layers::Meeting(one.GetLayer())) &&
           (one.IsOfEntity() || two.IsOfEntity()) && trigger.Touches(other);
}

void Physics::FindContacts(Collider& trigger) {
    if (!trigger.m_Tree) return;
    m_Touching.clear();
    const auto add = [&](Collider& other) {
        if (CanReport(trigger, other)) m_Touching.push_back(&other);
    };
    const uint32_t layers = layers::Meeting(trigger.GetObject().GetLayer());
    for (const ColliderTree* tree : {&m_Still, &m_Moving})
        if (tree->HasAny(layers)) tree->Find(trigger.m_Bounds, add);
    std::sort(m_Touching.begin(), m_Touching.end(),
              [](const Collider* a, const Collider* b) { return a->m_Number < b->m_Number; });

    const auto note = [&](Report report, Collider* other) {
        m_Reports[static_cast<size_t>(report)].push_back({&trigger, other});
    };
    // Whoever was disabled meanwhile is forgotten without an exit, and enters anew.
    std::vector<Collider::Contact>& contacts = trigger.m_Contacts;
    std::erase_if(contacts, [](const Collider::Contact& contact) {
        return !contact.m_Other || contact.m_Other->m_Session != contact.m_Since;
    });
    auto known = contacts.begin();  // in the same order as those that touch now
    const auto forgetBefore = [&](uint32_t number) {
        for (; known != contacts.end() && known->m_Other->m_Number < number; ++known)
            note(Report::Exit, known->m_Other);
    };
    for (Collider* other : m_Touching) {
        forgetBefore(other->m_Number);
        const bool stays = known != contacts.end() && known->m_Other.Get() == other;
        if (stays) ++known;
        note(stays ? Report::Stay : Report::Enter, other);
    }
    forgetBefore(UINT32_MAX);
    contacts.clear();
    for (Collider* other : m_Touching) contacts.push_back({other, other->m_Session});
}

// Handlers may hide and destroy: who is gone hears nothing more and is not named.
void Physics::Tell(Report report, const Pair& pair) {
    constexpr struct {
        void (Component::*m_Callback)(Collider&);
        uint8_t m_Idle;  // see Component
        const char* m_Name;
    } kCallbacks[] = {
        {&Component::OnTriggerExit, Component::IdleTriggerExit, "OnTriggerExit"},
        {&Component::OnTriggerEnter, Component::IdleTriggerEnter, "OnTriggerEnter"},
        {&Component::OnTriggerStay, Component::IdleTriggerStay, "OnTriggerStay"},
    };
    const auto& [callback, idle, name] = kCallbacks[static_cast<size_t>(report)];
    const auto tell = [&](const Ref<Collider>& to, const Ref<Collider>& other) {
        if (!to) return;
        const std::vector<Component*>& components = to->GetObject().GetComponents();
        for (size_t i = 0; i < components.size(); ++i) {
            if (!to || !to->IsRunning() || !other || !other->IsRunning()) return;
            Component& component = *components[i];
            if (component.IsRunning() && !(component.m_Idle & idle))
                GetWorld().CallTrigger(component, callback, name, *other);
        }
    };
    tell(pair.m_Trigger, pair.m_Other);
    tell(pair.m_Other, pair.m_Trigger);
}

}  // namespace game
