#include "shell/procedures/StartStep.h"

#include <algorithm>

#include "common/GameEntry.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "shell/InitForm.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/ClearWorld.h"
#include "shell/procedures/ProcedureCheckVersion.h"

namespace game {

void StartStep::OnEnter(ProcedureModule& machine) {
    m_ProcedureOwner = &machine;
    m_LoadFlag.clear();
    m_Problem.clear();
    m_Before.clear();
    for (Object* scene : machine.GetWorld().GetRoot().GetChildren()) m_Before.emplace_back(scene);
    try {
        Begin();
    } catch (const std::exception& error) {
        Fail("Start", error.what());
    }
}

void StartStep::Fail(const std::string& what, const std::string& problem) {
    LogError(what + ": " + problem);
    if (m_Problem.empty()) m_Problem = what + ": " + problem.substr(0, problem.find('\n'));
    Finish(what);
}

// The player is asked when all answers are in, so that none of them comes after another try has begun.
void StartStep::OnUpdate(ProcedureModule& machine, float, float) {
    const auto isDone = [](const auto& load) { return load.second; };
    if (!std::all_of(m_LoadFlag.begin(), m_LoadFlag.end(), isDone)) return;
    if (m_Problem.empty()) return GoOn(machine);
    m_LoadFlag["answer"] = false;
    InitForm::AskToRetry(m_Problem, On(&StartStep::OnRetry, this));
}

// From the server's lists on: what could not be had may have been mended there. Nothing stays of what the
// scripts have made so far.
void StartStep::OnRetry() {
    GameEntry::Lua->ClearLuaVM();
    ClearWorld(ClearFor::Login);
    const std::vector<Object*> scenes = m_ProcedureOwner->GetWorld().GetRoot().GetChildren();
    for (Object* scene : scenes)
        if (std::ranges::none_of(m_Before, [&](const Ref<Object>& old) { return old.Is(scene); }))
            scene->Destroy();
    GameEntry::Resource->ReleaseUnused();
    GameEntry::Base->SetIsNeedInitStart(true);
    m_ProcedureOwner->ChangeTo<ProcedureCheckVersion>();
}

}  // namespace game
