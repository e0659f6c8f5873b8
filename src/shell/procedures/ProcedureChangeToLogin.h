#pragma once

#include "framework/ProcedureModule.h"

namespace game {

// Takes the present level away and returns to the scripts' "ProcedureLogin" at once.
class ProcedureChangeToLogin final : public Procedure {
public:
    static const ClassOf<ProcedureChangeToLogin, Procedure> s_Class;

    // For whoever cannot go on: back to the login, where the player reads why.
    static void GoBack(ProcedureModule& machine, const std::string& why);

private:
    void OnEnter(ProcedureModule& machine) override;
};

}  // namespace game
