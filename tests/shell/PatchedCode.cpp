// What CodePatch.cpp loads into the test: other bodies for functions of the game, and a variable that the
// test has too.
#include "common/BuiltinDataComponent.h"
#include "shell/procedures/ProcedureUpdateResource.h"

extern "C" __attribute__((visibility("hidden"))) int __cxa_atexit(void (*)(void*), void*, void*) { return 0; }

namespace game {

std::string PatchedState = "as at the start";  // longer than what a text holds without memory of its own

std::string BuiltinDataComponent::GetVersionFormat() { return MainVersion + " patched, " + PatchedState; }

// A virtual one. It goes on where the old one went.
void ProcedureUpdateResource::OnEnter(ProcedureModule&) {
    PatchedState = "entered";
    m_UpdateConfigComplete = m_UpdateAllComplete = true;
}

}  // namespace game
