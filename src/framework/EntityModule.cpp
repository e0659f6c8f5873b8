#include "framework/EntityModule.h"

#include <algorithm>
#include <stdexcept>

#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ResourceModule.h"

namespace game {
namespace {

// Followers come after those they follow.
constexpr const char* kGroups[] = {"SceneUnit", "Role", "Weapon", "Bullet", "Effect"};

template <class F>
void Call(const EntityLogic& entity, const char* callback, const F& run) {
    try {
        run();
    } catch (const std::exception& error) {
        LogError(std::string(entity.GetClass()->m_Name) + "::" + callback + ": " + error.what());
    }
}

}  // namespace

const ClassOf<EntityLogic, Component> EntityLogic::s_Class{
    "EntityLogic",
    Property("Id", &EntityLogic::GetId),
    Property("Available", &EntityLogic::IsAvailable),
    Property("Visible", &EntityLogic::IsVisible, &EntityLogic::SetVisible),
};

const ClassOf<EntityModule, Module> EntityModule::s_Class{
    "EntityModule",
    Method("Find", &EntityModule::Find),
    Method("IsLoading", &EntityModule::IsLoading),
    Method("Hide", Overload<int, const Value&>(&EntityModule::Hide)),
    Method("HideAllLoading", &EntityModule::HideAllLoading),
    Method("HideAllShown", &EntityModule::HideAllShown),
};

void EntityLogic::OnDisabled() {
    if (IsEnding() && IsAvailable()) FindModule<EntityModule>(GetWorld())->End(*this, {});
}

void EntityLogic::SetVisible(bool visible) {
    if (!IsAvailable() || m_Visible == visible) return;
    m_Visible = visible;
    InternalSetVisible(visible);
}

void EntityModule::OnCreated() {
    for (const char* name : kGroups) FindGroup(name);
    m_Nursery = &GetObject().AddChild("Loading");
    m_Nursery->SetActive(false);
}

size_t EntityModule::FindGroup(const std::string& name) {
    for (size_t i = 0; i < m_Groups.size(); ++i)
        if (m_Groups[i].m_Name == name) return i;
    m_Groups.push_back({name, &GetObject().AddChild(name)});
    return m_Groups.size() - 1;
}

void EntityModule::Show(int id, const ClassInfo& logic, const std::string& asset, const std::string& group,
                        int priority, bool, const Value& userData) {
    if (IsLoading(id) || Find(id)) throw std::logic_error("there is already an entity " + std::to_string(id));
    if (!logic.m_Create || !logic.Is(EntityLogic::s_Class))
        throw std::invalid_argument(std::string(logic.m_Name) + " is no entity logic");
    if (m_IsShutdown) return;
    const Ticket ticket{id, ++m_LastSerial};
    m_Loading[id] = {ticket.m_Serial, &logic, FindGroup(group), userData};
    GetModule<ResourceModule>()->Load<Object>(
        asset, priority,
        {On(&EntityModule::OnTemplateLoaded, this), On(&EntityModule::OnTemplateFailed, this)}, ticket);
}

bool EntityModule::IsWanted(const Ticket& ticket) const {
    const auto request = m_Loading.find(ticket.m_Id);
    return request != m_Loading.end() && request->second.m_Serial == ticket.m_Serial;
}

void EntityModule::OnTemplateFailed(const std::string& key, LoadStatus, const std::string& message,
                                    const Ticket& ticket) {
    if (!IsWanted(ticket)) return;
    const Request request = m_Loading.at(ticket.m_Id);
    m_Loading.erase(ticket.m_Id);
    Fail(ticket.m_Id, key + ": " + message, request.m_UserData);
}

void EntityModule::OnTemplateLoaded(const std::string&, Object& original, float, const Ticket& ticket) {
    if (IsWanted(ticket))
        LogErrors("entity " + std::to_string(ticket.m_Id), [&] { Begin(ticket, original); });
    if (IsWanted(ticket)) m_Loading.erase(ticket.m_Id);  // it failed on the way
    GetModule<ResourceModule>()->Unload(&original);
}

// Each step may call out to code that hides this entity again: then it ends at once, and no OnHide comes
// unless OnShow has begun.
void EntityModule::Begin(const Ticket& ticket, Object& original) {
    const Request request = m_Loading.at(ticket.m_Id);
    Object& instance = original.Copy(*m_Nursery);
    instance.MarkAsEntity();
    EntityLogic& entity = static_cast<EntityLogic&>(instance.Add(*request.m_Logic));
    entity.m_Id = ticket.m_Id;
    entity.m_Group = request.m_Group;
    instance.SetActive(true);
    instance.SetParent(*m_Groups[request.m_Group].m_Root, Object::Keep::Local);  // its components wake
    if (IsWanted(ticket) && entity.IsAlive())
        Call(entity, "OnInit", [&] { entity.OnInit(request.m_UserData); });
    const bool isWanted = IsWanted(ticket);
    if (isWanted) m_Loading.erase(ticket.m_Id);
    if (!isWanted || !entity.IsAlive()) return instance.Destroy();

    entity.m_State = State::Shown;
    m_Entities[ticket.m_Id] = &entity;
    m_Groups[request.m_Group].m_Entities.push_back(&entity);
    try {
        entity.OnShow(request.m_UserData);
    } catch (const std::exception& error) {
        End(entity, {});
        return Fail(ticket.m_Id, error.what(), request.m_UserData);
    }
    if (entity.IsAvailable())
        Call(entity, "shown", [&] { GetModule<EventModule>()->FireNow(kEntityShown, &entity); });
}

// Who lacks a row or a model is often asked for again and again, under a new id each time: one line is
// enough.
void EntityModule::Fail(int id, const std::string& message, const Value& userData) {
    if (m_Problems.insert(message).second) LogError("entity " + std::to_string(id) + ": " + message);
    GetModule<EventModule>()->FireNow(kEntityShowFailed, {id, message, userData});
}

Ptr<EntityLogic> EntityModule::Find(int id) const {
    const auto found = m_Entities.find(id);
    return found == m_Entities.end() ? nullptr : found->second.Get();
}

Ptr<EntityLogic> EntityModule::FindAvailable(int id) const {
    const Ptr<EntityLogic> entity = Find(id);
    return entity && entity->IsAvailable() ? entity : nullptr;
}

void EntityModule::Hide(int id, const Value& userData) {
    if (m_Loading.erase(id)) return;
    if (const Ptr<EntityLogic> entity = FindAvailable(id)) End(*entity, userData);
}

void EntityModule::End(EntityLogic& entity, const Value& userData) {
    if (!entity.IsAvailable()) return;
    entity.m_State = State::Hiding;
    for (const Ref<EntityLogic>& attached : std::vector(entity.m_Attached))
        if (attached) End(*attached, {});
    for (EntityLogic* below : entity.GetObject().GetAllBelow<EntityLogic>()) End(*below, {});
    if (entity.IsAlive()) Unlink(entity, userData);
    if (entity.IsAlive()) Call(entity, "OnHide", [&] { entity.OnHide(m_IsShutdown, userData); });
    entity.m_State = State::Hidden;
    m_Entities.erase(entity.m_Id);
    // Those below that are in the middle of their own hide outlive this one.
    for (EntityLogic* below : entity.GetObject().GetAllBelow<EntityLogic>())
        if (below != &entity) MoveHome(*below);
    entity.GetObject().Destroy();
}

void EntityModule::HideAllLoading() { m_Loading.clear(); }

void EntityModule::HideAllShown() {
    for (size_t group = 0; group < m_Groups.size(); ++group)
        for (const Ref<EntityLogic>& entity : std::vector(m_Groups[group].m_Entities))
            if (entity) End(*entity, {});
}

void EntityModule::Attach(int childId, int parentId, Ptr<Object> parentTransform, const Value& userData) {
    const Ptr<EntityLogic> child = FindAvailable(childId), parent = FindAvailable(parentId);
    if (!child || !parent) return;
    const Ref<Object> place = parentTransform ? parentTransform : Ptr<Object>(&parent->GetObject());
    if (place->IsBelow(child->GetObject()))
        throw std::logic_error("cannot attach entity " + std::to_string(childId) + " below itself");

    Unlink(*child, userData);
    if (!child->IsAvailable() || !parent->IsAvailable() || child->m_Parent || !place) return;
    child->m_Parent = parent;
    parent->m_Attached.push_back(child);
    child->GetObject().SetParent(*place);
    const auto isAttached = [&] {
        return child->IsAvailable() && parent->IsAvailable() && child->m_Parent == parent && place;
    };
    if (isAttached()) Call(*child, "OnAttachTo", [&] { child->OnAttachTo(*parent, *place, userData); });
    if (isAttached()) Call(*parent, "OnAttached", [&] { parent->OnAttached(*child, *place, userData); });
}

void EntityModule::Detach(int childId, const Value& userData) {
    const Ptr<EntityLogic> child = FindAvailable(childId);
    if (!child || !child->m_Parent) return;
    MoveHome(*child);
    Unlink(*child, userData);
}

void EntityModule::DetachChildren(int parentId, const Value& userData) {
    const Ptr<EntityLogic> parent = FindAvailable(parentId);
    if (!parent) return;
    for (const Ref<EntityLogic>& child : std::vector(parent->m_Attached))
        if (child && child->m_Parent == parent) Detach(child->GetId(), userData);
}

// Ends the bond and tells both. Where the child hangs is up to the caller.
void EntityModule::Unlink(EntityLogic& child, const Value& userData) {
    const Ref<EntityLogic> parent = std::exchange(child.m_Parent, nullptr);
    if (!parent) return;
    std::erase_if(parent->m_Attached,
                  [&](const Ref<EntityLogic>& known) { return !known || known == &child; });
    Call(child, "OnDetachFrom", [&] { child.OnDetachFrom(*parent, userData); });
    if (parent) Call(*parent, "OnDetached", [&] { parent->OnDetached(child, userData); });
}

void EntityModule::MoveHome(EntityLogic& entity) {
    if (Object* root = m_Groups[entity.m_Group].m_Root) entity.GetObject().SetParent(*root);
}

void EntityModule::Update() {
    const Clock& clock = GetWorld().GetClock();
    for (size_t group = 0; group < m_Groups.size(); ++group) {
        std::erase_if(m_Groups[group].m_Entities, [](const Ref<EntityLogic>& entity) { return !entity; });
        for (size_t i = 0; i < m_Groups[group].m_Entities.size(); ++i) {
            EntityLogic* entity = m_Groups[group].m_Entities[i];
            if (entity && entity->IsAvailable())
                Call(*entity, "OnUpdate",
                     [&] { entity->OnUpdate(clock.m_FrameTime, clock.m_UnscaledFrameTime); });
        }
    }
}

void EntityModule::Shutdown() {
    m_IsShutdown = true;
    HideAllLoading();
    HideAllShown();
}

}  // namespace game
