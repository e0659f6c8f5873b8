#include <set>

#include "engine/Template.h"

namespace game {
namespace {

// Calls `visit` for each object that the value refers to, also from inside of lists, maps and records.
template <class F>
void ForReferences(const Value& value, const F& visit) {
    if (!value || value.GetType()->m_Kind < Kind::Object) return;
    const Type& type = *value.GetType();
    if (type.m_Kind == Kind::Object) {
        Live* target = value.ToObject();
        if (auto* object = dynamic_cast<Object*>(target)) visit(*object);
        else if (auto* component = dynamic_cast<Component*>(target)) visit(component->GetObject());
        return;
    }
    const void* data = value.ToRecord(type);
    if (type.m_Kind == Kind::List) {
        for (size_t i = 0; i < type.m_List->m_Size(data); ++i)
            ForReferences(type.m_List->m_Get(data, i), visit);
    } else if (type.m_Kind == Kind::Map) {
        for (const Value& key : type.m_Map->m_Keys(data)) ForReferences(type.m_Map->m_Get(data, key), visit);
    } else if (type.m_Kind == Kind::Record && type.m_Class) {
        for (const Member& member : type.m_Class->m_Members)
            if (member.IsWritable()) ForReferences(member.Get(data), visit);
    }
}

}  // namespace

void World::Templates::Release(const std::vector<Component*>& components, std::span<Object* const> inUse) {
    const auto templateOf = [this](Object* object) -> Object* {  // none for what lives in the world
        while (object && object->GetParent() != &m_Root) object = object->GetParent();
        return object;
    };
    std::map<Object*, std::vector<Object*>> needs;  // by the template whose fields name the others
    for (const Component* component : components) {
        if (!component->IsAlive()) continue;
        std::vector<Object*>& own = needs[templateOf(&component->GetObject())];
        for (const ClassInfo* c = component->GetClass(); c; c = c->m_Parent)
            for (const Member& member : c->m_Members)
                if (member.IsWritable() && member.m_Type->m_Kind >= Kind::Object)
                    ForReferences(member.Get(component),
                                  [&](Object& target) { own.push_back(templateOf(&target)); });
    }

    std::set<Object*> needed{nullptr};
    std::vector<Object*> open{nullptr};
    const auto need = [&](Object* object) {
        if (needed.insert(object).second) open.push_back(object);
    };
    for (Object* object : inUse) need(templateOf(object));
    while (!open.empty()) {
        Object* next = open.back();
        open.pop_back();
        for (Object* object : needs[next]) need(object);
    }
    std::erase_if(m_Loaded, [&](const auto& loaded) {
        Object* object = loaded.second;
        if (object && needed.count(object)) return false;
        if (object) object->Destroy();
        return true;
    });
}

}  // namespace game
