#pragma once

#include "framework/ProcedureModule.h"

// The start up to the updates: Launch, Splash, InItSDK, CheckVersion, UpdateResource, LoadHotFix.

namespace game {

// Applies the player's options.
class ProcedureLaunch final : public Procedure {
public:
    static const ClassOf<ProcedureLaunch, Procedure> s_Class;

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
    void OnLeave(ProcedureModule&, bool) override;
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

// Will fetch the lists of the newest version.
class ProcedureCheckVersion final : public Procedure {
public:
    static const ClassOf<ProcedureCheckVersion, Procedure> s_Class;

private:
    void OnUpdate(ProcedureModule& machine, float, float) override;
};

// Will fetch what has changed.
class ProcedureUpdateResource final : public Procedure {
public:
    static const ClassOf<ProcedureUpdateResource, Procedure> s_Class;

private:
    void OnUpdate(ProcedureModule& machine, float, float) override;
};

// Will load the code patch. The game's scripts start behind it, but only once in a run.
class ProcedureLoadHotFix final : public Procedure {
public:
    static const ClassOf<ProcedureLoadHotFix, Procedure> s_Class;

private:
    void OnUpdate(ProcedureModule& machine, float, float) override;
};

class ProcedureNone final : public Procedure {
public:
    static const ClassOf<ProcedureNone, Procedure> s_Class;
};

}  // namespace game
