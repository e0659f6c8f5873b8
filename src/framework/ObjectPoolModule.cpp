#include "framework/ObjectPoolModule.h"

#include <algorithm>
#include <stdexcept>

namespace game {

const ClassOf<ObjectPool> ObjectPool::s_Class{
    "ObjectPool",
    Property("Name", &ObjectPool::GetName),
    Property("Count", &ObjectPool::GetCount),
    Method("ReleaseUnused", &ObjectPool::ReleaseUnused),
};

const ClassOf<ObjectPoolModule, Module> ObjectPoolModule::s_Class{
    "ObjectPoolModule",
    Method("Find", &ObjectPoolModule::Find),
    Method("ReleaseUnused", &ObjectPoolModule::ReleaseUnused),
};

ObjectPool::ObjectPool(World& world, std::string name, const PoolRules& rules)
    : Counted(&s_Class),
      m_World(world),
      m_Name(std::move(name)),
      m_Rules(rules),
      m_NextLook(GetTime() + rules.m_AutoRelease) {}

Ptr<PooledObject> ObjectPool::Spawn(std::string_view name) {
    for (PooledObject* entry : m_Entries) {
        if (entry->m_Name != name) continue;
        ++entry->m_Spawns;
        return entry;
    }
    return nullptr;
}

void ObjectPool::Register(const Shared<PooledObject>& entry, bool spawned) {
    entry->m_Spawns = spawned ? 1 : 0;
    entry->m_LastUse = GetTime();
    m_Entries.push_back(entry);
    Trim();
}

void ObjectPool::Unspawn(Live* entryOrTarget) {
    for (PooledObject* entry : m_Entries) {
        if (!entryOrTarget || (entry != entryOrTarget && entry->GetTarget() != entryOrTarget)) continue;
        if (entry->m_Spawns == 0) return;
        --entry->m_Spawns;
        entry->m_LastUse = GetTime();
        return Trim();
    }
}

void ObjectPool::Update() {
    if (GetTime() < m_NextLook) return;
    m_NextLook = GetTime() + m_Rules.m_AutoRelease;
    const double oldest = GetTime() - m_Rules.m_Expiry;
    Release([&](const PooledObject& entry) { return entry.m_Spawns == 0 && entry.m_LastUse <= oldest; },
            false);
}

void ObjectPool::Trim() {
    const Shared<ObjectPool> self(this);  // a release may destroy the pool
    while (GetCount() > m_Rules.m_Capacity) {
        const PooledObject* longestUnused = nullptr;
        for (const PooledObject* entry : m_Entries)
            if (entry->m_Spawns == 0 && (!longestUnused || entry->m_LastUse < longestUnused->m_LastUse))
                longestUnused = entry;
        if (!longestUnused) return;
        Release([&](const PooledObject& entry) { return &entry == longestUnused; }, false);
    }
}

bool ObjectPool::ReleaseUnused() {
    return Release([](const PooledObject& entry) { return entry.m_Spawns == 0; }, false);
}

void ObjectPool::ReleaseAll() {
    Release([](const PooledObject&) { return true; }, true);
}

// Takes them out first, since their release may call back.
template <class F>
bool ObjectPool::Release(const F& isDue, bool isShutdown) {
    const auto firstDue = std::stable_partition(m_Entries.begin(), m_Entries.end(),
                                                [&](const auto& entry) { return !isDue(*entry); });
    const std::vector<Shared<PooledObject>> due(firstDue, m_Entries.end());
    m_Entries.erase(firstDue, m_Entries.end());
    for (PooledObject* entry : due) LogErrors(entry->m_Name, [&] { entry->Release(isShutdown); });
    return !due.empty();
}

ObjectPool& ObjectPoolModule::Create(const std::string& name, const PoolRules& rules) {
    if (Find(name)) throw std::logic_error("there is already a pool " + name);
    const auto place = std::find_if(m_Pools.begin(), m_Pools.end(), [&](const Shared<ObjectPool>& pool) {
        return pool->m_Rules.m_Priority > rules.m_Priority;
    });
    return **m_Pools.insert(place, new ObjectPool(GetWorld(), name, rules));
}

Ptr<ObjectPool> ObjectPoolModule::Find(std::string_view name) const {
    for (ObjectPool* pool : m_Pools)
        if (pool->GetName() == name) return pool;
    return nullptr;
}

void ObjectPoolModule::Destroy(std::string_view name) {
    const Shared<ObjectPool> pool(Find(name));
    if (!pool) return;
    std::erase_if(m_Pools, [&](const Shared<ObjectPool>& known) { return known.Get() == pool.Get(); });
    pool->ReleaseAll();
}

// Releases may call back and change the list.
bool ObjectPoolModule::ReleaseUnused() {
    bool wereAny = false;
    for (const Shared<ObjectPool>& pool : std::vector(m_Pools)) wereAny |= pool->ReleaseUnused();
    return wereAny;
}

void ObjectPoolModule::Update() {
    for (size_t i = 0; i < m_Pools.size(); ++i) {
        const Shared<ObjectPool> pool = m_Pools[i];
        pool->Update();
    }
}

void ObjectPoolModule::Shutdown() {
    for (const Shared<ObjectPool>& pool : std::exchange(m_Pools, {})) pool->ReleaseAll();
}

}  // namespace game
