#include "framework/BaseModule.h"
#include "framework/DebuggerModule.h"
#include "framework/DownloadModule.h"
#include "framework/EntityModule.h"
#include "framework/EventModule.h"
#include "framework/ObjectPoolModule.h"
#include "framework/PlainModules.h"
#include "framework/ProcedureModule.h"
#include "framework/ResourceModule.h"
#include "framework/SceneModule.h"
#include "framework/SettingModule.h"
#include "framework/Sound.h"
#include "framework/WebRequestModule.h"

namespace game {

const ClassOf<Module, Component> Module::s_Class{"Module"};

Module::Module() { GetWorld().Get<Framework>().m_Modules.push_back(this); }

Framework::Framework(World& world)
    : System(world, {Phase::Modules, Phase::Procedures, Phase::DeveloperWindows, Phase::End, Phase::Quit}) {}

Ptr<Module> Framework::Find(const ClassInfo& exactClass) const {
    for (const Ref<Module>& known : m_Modules)
        if (Module* module = known; module && module->IsRunning() && module->GetClass() == &exactClass)
            return module;
    return nullptr;
}

template <class T>
void Framework::Run(void (T::*step)()) {
    if (const Ptr<T> module = FindModule<T>(GetWorld()))
        LogErrors(T::s_Class.m_Name, [&] { (module->*step)(); });
}

void Framework::Run(Phase phase) {
    switch (phase) {
        case Phase::Modules:
            Run(&EventModule::Deliver);
            Run(&DownloadModule::Update);
            Run(&WebRequestModule::Update);
            Run(&ResourceModule::Complete);
            Run(&SceneModule::Complete);
            Run(&EntityModule::Update);
            break;
        case Phase::Procedures:
            Run(&ProcedureModule::Update);
            Run(&ObjectPoolModule::Update);
            break;
        case Phase::DeveloperWindows: Run(&DebuggerModule::Draw); break;
        case Phase::End: Run(&ProcedureModule::Begin); break;
        case Phase::Quit:
            Run(&BaseModule::Shutdown);
            Run(&ProcedureModule::Shutdown);
            Run(&EntityModule::Shutdown);
            Run(&ObjectPoolModule::Shutdown);
            break;
        default: break;
    }
}

std::span<const ClassInfo* const> FrameworkClasses() {
    static const ClassInfo* const classes[] = {
        &BaseModule::s_Class,          &DebuggerModule::s_Class,
        &DownloadModule::s_Class,      &EntityLogic::s_Class,
        &EntityModule::s_Class,        &EventModule::s_Class,
        &FsmModule::s_Class,           &NetworkModule::s_Class,
        &ObjectPool::s_Class,          &ObjectPoolModule::s_Class,
        &PlaySoundDependency::s_Class, &PlaySoundFailure::s_Class,
        &PlaySoundParams::s_Class,     &PlaySoundSuccess::s_Class,
        &PlaySoundUpdate::s_Class,     &Preferences::s_Class,
        &Procedure::s_Class,           &ProcedureModule::s_Class,
        &ResourceModule::s_Class,      &SceneModule::s_Class,
        &SettingModule::s_Class,       &TarnDebuggerSettingChangeEventArgs::s_Class,
        &TextAsset::s_Class,           &WebRequestModule::s_Class,
    };
    return classes;
}

}  // namespace game
