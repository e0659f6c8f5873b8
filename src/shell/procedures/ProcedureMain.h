#pragma once

#include "framework/ProcedureModule.h"

namespace game {

// The game itself: a global table of the scripts runs it, such as "ProcedureLogin" or a level's. Its OnEnter
// and OnLeave are called with the table. Three events lead on: another level, back to the login, an update.
class ProcedureMain final : public Procedure {
public:
    static const ClassOf<ProcedureMain, Procedure> s_Class;

private:
    void OnInit(ProcedureModule& machine) override { m_ProcedureOwner = &machine; }
    void OnEnter(ProcedureModule& machine) override;
    void OnUpdate(ProcedureModule&, float, float) override { EnterModule(); }
    void OnLeave(ProcedureModule&, bool) override;
    void EnterModule();

    void OnCheckVersion();
    void OnLoadNextLevel(const Value& request);
    void OnBackToLogin();

    Ref<ProcedureModule> m_ProcedureOwner;
    std::string m_ProcedureName;
    int32_t m_LevelId = 0;
    ScriptRef m_LuaModule;
    bool m_IsEnter = false;
    int32_t m_Visits = 0;  // that have ended
};

// What EVENT_SCENE_LOADNEXTLEVEL asks for: "ProcedureLevel|20101|0", a procedure, a level, and which of its
// maps. Any other text is none.
struct LevelRequest {
    std::string m_Procedure;
    int32_t m_LevelId, m_MapId;

    static std::optional<LevelRequest> Read(const Value& request);
    void Keep(ProcedureModule& machine) const;  // for the next procedures
};

}  // namespace game
