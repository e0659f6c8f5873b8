/*
 * Runs the program as a machine of procedures, with one object for each class named in the scene.
 * OnStart creates and initializes them, Begin enters the entrance, Update passes the frame's times
 * to the current one, and Shutdown leaves it for good. Changes by name and by class meet in
 * ChangeTo, where m_Next and m_Leaving settle requests that arrive while a procedure is being
 * left.
 */
#include "framework/ProcedureModule.h"

#include <algorithm>
#include <stdexcept>

namespace game {

const ClassOf<Procedure> Procedure::s_Class{"Procedure"};

const ClassOf<ProcedureModule, Module> ProcedureModule::s_Class{
    "ProcedureModule",
    Field("Procedures", &ProcedureModule::m_Classes),
    Field("Entrance", &ProcedureModule::m_Entrance),
    Property("Current", &ProcedureModule::GetCurrent),
    Method("ChangeTo", &ProcedureModule::ChangeToNamed),
    Method("GetData", &ProcedureModule::GetData),
    Method("SetData", &ProcedureModule::SetData),
};

void Procedure::Leave(ProcedureModule& machine, bool isShutdown) {
    // Closed before OnLeave, so a procedure no longer hears events while it cleans up.
    for (const Ear& ear : std::exchange(m_Ears, {})) ear.Close();
    OnLeave(machine, isShutdown);
}

void ProcedureModule::OnStart() {
    for (const std::string& name : m_Classes) {
        const auto classes = GetWorld().GetClasses();
        const auto found = std::find_if(classes.begin(), classes.end(),
                                        [&](const ClassInfo* known) { return name == known->m_Name; });
        // The test with Is must stay ahead of the static_cast below, which checks nothing itself.
        if (found == classes.end() || !(*found)->m_Create || !(*found)->Is(Procedure::s_Class)) {
            LogError("ProcedureModule: there is no procedure " + name);
            continue;
        }
        Procedure* procedure = static_cast<Procedure*>((*found)->m_Create());
        procedure->m_Class = *found;
        m_Procedures.emplace_back(procedure);
    }
    // A loop of its own, so that all procedures exist before the first OnInit runs.
    for (const auto& procedure : m_Procedures)
        LogErrors(procedure->GetClass()->m_Name, [&] { procedure->OnInit(*this); });
    m_MayBegin = true;
}

void ProcedureModule::Begin() {
    // The flag lets this work once. If something has already changed to a procedure by then, the
    // entrance is skipped.
    if (std::exchange(m_MayBegin, false) && !m_Current && !m_Entrance.empty()) ChangeToNamed(m_Entrance);
}

Procedure& ProcedureModule::Find(const ClassInfo& wanted) const {
    for (const auto& procedure : m_Procedures)
        if (procedure->GetClass() == &wanted) return *procedure;
    throw std::invalid_argument(std::string("there is no procedure ") + wanted.m_Name);
}

void ProcedureModule::ChangeToNamed(const std::string& name) {
    for (const auto& procedure : m_Procedures)
        if (name == procedure->GetClass()->m_Name) return ChangeTo(*procedure->GetClass());
    throw std::invalid_argument("there is no procedure " + name);
}

// A change that is asked for while the old procedure is being left takes the place of the first one.
void ProcedureModule::ChangeTo(const ClassInfo& procedure) {
    // Find throws for an unknown class before anything is left, so the current procedure stays.
    m_Next = &Find(procedure);
    // If A is left for B and its OnLeave asks for C, the inner call only stores C and returns. The
    // outer call then enters C, and B is never entered.
    if (m_Leaving) return;
    if (m_Current) {
        m_Leaving = true;
        LogErrors(m_Current->GetClass()->m_Name, [&] { m_Current->Leave(*this, false); });
        m_Leaving = false;
    }
    m_Current = m_Next;
    m_Current->OnEnter(*this);  // may change again: nothing follows it here
}

void ProcedureModule::Update() {
    const Clock& clock = GetWorld().GetClock();
    if (m_Current) m_Current->OnUpdate(*this, clock.m_FrameTime, clock.m_UnscaledFrameTime);
}

void ProcedureModule::Shutdown() {
    m_Leaving = true;  // for ever: nothing is entered any more
    if (m_Current) m_Current->Leave(*this, true);
    m_Current = nullptr;
}

Value ProcedureModule::GetData(const std::string& name) const {
    const auto found = m_Data.find(name);
    return found == m_Data.end() ? Value() : found->second;
}

}  // namespace game
