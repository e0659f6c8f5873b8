#include "shell/procedures/StartStep.h"

#include <algorithm>

#include "common/GameEntry.h"
#include "framework/ResourceModule.h"
#include "shell/InitForm.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/Preload.h"

namespace game {

void StartStep::OnEnter(ProcedureModule& machine) {
    m_ProcedureOwner = &machine;
    m_LoadFlag.clear();
    m_Problem.clear();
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

// All is read anew, from the start path list on.
void StartStep::OnRetry() {
    GameEntry::Lua->ClearLuaVM();
    GameEntry::Resource->ReleaseUnused();
    m_ProcedureOwner->ChangeTo<ProcedureInitStartPath>();
}

}  // namespace game
