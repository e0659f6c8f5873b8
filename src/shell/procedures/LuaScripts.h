#pragma once

#include "shell/procedures/StartStep.h"

namespace game {

// Reads all scripts into the cache.
class ProcedureLoadLuaScripts final : public StartStep {
public:
    static const ClassOf<ProcedureLoadLuaScripts, Procedure> s_Class;

private:
    void Begin() override;
    void GoOn(ProcedureModule& machine) override;
    void OnLoaded(const std::string& fileName) { Finish(fileName); }
};

// Starts them, and hands the game over to their table "ProcedureLogin".
class ProcedureExecLuaScripts final : public StartStep {
public:
    static const ClassOf<ProcedureExecLuaScripts, Procedure> s_Class;

private:
    void Begin() override;
    void GoOn(ProcedureModule& machine) override;
};

}  // namespace game
