#include "engine/Object.h"

#include <unordered_map>

#include "engine/World.h"

namespace game {
namespace {

using Copies = std::unordered_map<const Live*, Live*>;

bool MayRefer(const Type& type) {
    if (type.m_Kind == Kind::List) return MayRefer(*type.m_List->m_Item);
    if (type.m_Kind == Kind::Map) return MayRefer(*type.m_Map->m_Item);
    return type.m_Kind == Kind::Object || (type.m_Kind == Kind::Record && type.m_Class);
}

// References to something inside of what is copied come to mean its copy. Tells whether there were any.
bool Redirect(Value& value, const Copies& copies) {
    if (!value || !MayRefer(*value.GetType())) return false;
    const Type& type = *value.GetType();
    if (type.m_Kind == Kind::Object) {
        const auto inner = copies.find(value.ToObject());
        if (inner != copies.end()) value = inner->second;
        return inner != copies.end();
    }
    void* data = value.ToOwnData();
    bool changed = false;
    const auto redirect = [&](Value part, const auto& store) {
        if (!Redirect(part, copies)) return;
        store(part);
        changed = true;
    };
    if (type.m_Kind == Kind::List) {
        for (size_t i = 0; i < type.m_List->m_Size(data); ++i)
            redirect(type.m_List->m_Get(data, i), [&](const Value& v) { type.m_List->m_Set(data, i, v); });
    } else if (type.m_Kind == Kind::Map) {
        for (const Value& key : type.m_Map->m_Keys(data))
            redirect(type.m_Map->m_Get(data, key), [&](const Value& v) { type.m_Map->m_Set(data, key, v); });
    } else {
        for (const Member& member : type.m_Class->m_Members)
            if (member.IsWritable() && MayRefer(*member.m_Type))
                redirect(member.Get(data), [&](const Value& v) { member.Set(data, v); });
    }
    return changed;
}

}  // namespace

// Builds the copy below an object that is not active yet, so that no callback sees it half made.
Object& Object::Copy(Object& parent) {
    std::vector<std::pair<Component*, Component*>> components;
    Copies copies;
    Object& copy = parent.AddChild(m_Name);
    const auto copyTree = [&](const auto& self, const Object& from, Object& to) -> void {
        copies[&from] = &to;
        to.m_Layer = from.m_Layer;
        to.m_ActiveSelf = from.m_ActiveSelf;
        to.m_EulerHolds = from.m_EulerHolds;
        to.m_Position = from.m_Position;
        to.m_Euler = from.m_Euler;
        to.m_Scale = from.m_Scale;
        to.m_Rotation = from.m_Rotation;
        for (Component* component : from.m_Components)
            if (component->IsAlive()) components.emplace_back(component, &to.Add(*component->GetClass()));
        for (const Object* child : from.m_Children)
            if (child != &copy) self(self, *child, to.AddChild(child->m_Name));  // it may lie inside
    };

    copy.m_Active = false;
    copyTree(copyTree, *this, copy);

    copies.insert(components.begin(), components.end());
    for (const auto& [from, to] : components) {
        to->m_Enabled = from->m_Enabled;
        for (const ClassInfo* c = from->GetClass(); c != &Component::s_Class; c = c->m_Parent)
            for (const Member& member : c->m_Members) {
                if (!member.IsWritable()) continue;
                Value value = member.Get(from);
                Redirect(value, copies);
                member.Set(to, value);
            }
    }
    copy.RefreshTree();
    return copy;
}

}  // namespace game
