#pragma once

#include "framework/Module.h"

namespace game {

// Something that a pool keeps for others, known by its name or by what it stands for.
class PooledObject : public Counted {
public:
    const std::string& GetName() const { return m_Name; }
    Live* GetTarget() const { return m_Target.ToObject(); }

protected:
    PooledObject(std::string name, const Value& target) : m_Name(std::move(name)), m_Target(target) {}

private:
    friend class ObjectPool;
    virtual void Release(bool isShutdown) = 0;  // the pool lets go of it

    std::string m_Name;
    Value m_Target;
    int m_Spawns = 0;
    double m_LastUse = 0;  // in real time
};

struct PoolRules {
    float m_AutoRelease = 60;  // seconds between two looks for what has expired
    int m_Capacity = 64;       // beyond it the longest unused goes at once
    float m_Expiry = 60;       // seconds that an unused one may wait
    int m_Priority = 0;        // pools of low priority are looked through first
};

// One entry may be spawned many times; it stays as long as one spawn is out.
class ObjectPool final : public Counted {
public:
    static const ClassOf<ObjectPool> s_Class;

    ObjectPool(World& world, std::string name, const PoolRules& rules);

    const std::string& GetName() const { return m_Name; }
    int GetCount() const { return static_cast<int>(m_Entries.size()); }

    Ptr<PooledObject> Spawn(std::string_view name);
    void Register(const Shared<PooledObject>& entry, bool spawned);
    void Unspawn(Live* entryOrTarget);  // unknown ones do nothing
    bool ReleaseUnused();               // whether there was any

private:
    friend class ObjectPoolModule;

    void Update();
    void Trim();
    void ReleaseAll();
    template <class F>
    bool Release(const F& isDue, bool isShutdown);
    double GetTime() const { return m_World.GetClock().m_RealTime; }

    World& m_World;
    std::string m_Name;
    PoolRules m_Rules;
    std::vector<Shared<PooledObject>> m_Entries;
    double m_NextLook;
};

class ObjectPoolModule final : public Module {
public:
    static const ClassOf<ObjectPoolModule, Module> s_Class;

    ObjectPool& Create(const std::string& name, const PoolRules& rules);  // throws when the name is taken
    Ptr<ObjectPool> Find(std::string_view name) const;
    void Destroy(std::string_view name);  // releases all it holds
    bool ReleaseUnused();                 // whether there was any

private:
    friend class Framework;
    void Update();
    void Shutdown();

    std::vector<Shared<ObjectPool>> m_Pools;  // by priority
};

}  // namespace game
