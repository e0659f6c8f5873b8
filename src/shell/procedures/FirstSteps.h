#pragma once

#include "framework/ProcedureModule.h"

// The small steps of the start: Launch, Splash, InItSDK, LoadHotFix.

namespace game {

// Applies the player's options.
class ProcedureLaunch final : public Procedure {
public:
    static const ClassOf<ProcedureLaunch, Procedure> s_Class;
    static void ApplyPictureOptions();  // also when the player has changed them

private:
    void OnEnter(ProcedureModule& machine) override;
    void OnUpdate(ProcedureModule& machine, float, float) override;
};

// Waits until the start-up screen has begun.
class ProcedureSplash final : public Procedure {
public:
    static const ClassOf<ProcedureSplash, Procedure> s_Class;

private:
    void OnInit(ProcedureModule& machine) override { m_ProcedureOwner = &machine; }
    void OnEnter(ProcedureModule&) override;
    void OnCheckVersion();

    Ref<ProcedureModule> m_ProcedureOwner;
};

// Waits for the account SDK, where one is used.
class ProcedureInItSDK final : public Procedure {
public:
    static const ClassOf<ProcedureInItSDK, Procedure> s_Class;

private:
    void OnUpdate(ProcedureModule& machine, float, float) override;
};

// Loads the code patch, if there is one that fits; the game goes on without one as well. The game's scripts
// start behind it, but only once in a run.
class ProcedureLoadHotFix final : public Procedure {
public:
    static const ClassOf<ProcedureLoadHotFix, Procedure> s_Class;

private:
    void OnEnter(ProcedureModule&) override;
    void OnUpdate(ProcedureModule& machine, float, float) override;
    void OnLoadHotFixSuccess() { m_bLoadFinished = true; }
    void OnLoadHotFixFailure(int32_t status, const std::string& errorMessage);

    bool m_bLoadFinished = false;
};

class ProcedureNone final : public Procedure {
public:
    static const ClassOf<ProcedureNone, Procedure> s_Class;
};

}  // namespace game
