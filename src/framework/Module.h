#pragma once

#include "base/Log.h"
#include "engine/World.h"

namespace game {

// What stands once in the main scene, for the whole run, and is reached by its class: the framework's modules
// and the game's managers.
//     Ptr<EntityModule> entities = FindModule<EntityModule>(world);
class Module : public Component {
public:
    static const ClassOf<Module, Component> s_Class;

protected:
    Module();

    // Another module. Ask in OnStart or later, when all of the scene stand; a missing one throws when used.
    template <class T>
    Ptr<T> GetModule() const;
};

// Runs the modules at their places in the frame; Framework.cpp tells the order.
class Framework final : public System {
public:
    explicit Framework(World& world);

    Ptr<Module> Find(const ClassInfo& exactClass) const;

private:
    friend class Module;

    void Run(Phase phase) override;
    template <class T>
    void Run(void (T::*step)());

    std::vector<Ref<Module>> m_Modules;
};

template <class T>
Ptr<T> FindModule(World& world) {
    static_assert(detail::HasTable<T>, "the class needs a table: static const ClassOf<T, Module> s_Class;");
    return static_cast<T*>(static_cast<Module*>(world.Get<Framework>().Find(T::s_Class)));
}

template <class T>
Ptr<T> Module::GetModule() const {
    return FindModule<T>(GetWorld());
}

// Every class of the framework that scenes and scripts know by name.
std::span<const ClassInfo* const> FrameworkClasses();

}  // namespace game
