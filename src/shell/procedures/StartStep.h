#pragma once

#include <map>

#include "framework/ProcedureModule.h"

namespace game {

class Object;
enum class LoadStatus : uint8_t;

// A step of the start that loads things. It goes on when all of them are there. When some cannot be had, the
// player is told, and may try again or quit: nobody stays before a still screen.
//     Expect("Config");    // then Finish("Config") or Fail("Config", "..."), in any order
class StartStep : public Procedure {
protected:
    bool Expect(const std::string& what) { return m_LoadFlag.emplace(what, false).second; }  // false: again
    void Finish(const std::string& what) { m_LoadFlag[what] = true; }
    void Fail(const std::string& what, const std::string& problem);

    // What loads call when they fail.
    void OnLoadFailed(const std::string& key, LoadStatus, const std::string& message) { Fail(key, message); }

private:
    virtual void Begin() = 0;
    virtual void GoOn(ProcedureModule& machine) = 0;

    void OnEnter(ProcedureModule& machine) final;
    void OnUpdate(ProcedureModule& machine, float, float) final;
    void OnRetry();

    Ref<ProcedureModule> m_ProcedureOwner;
    std::vector<Ref<Object>> m_Before;       // the scenes that stood when the step began
    std::map<std::string, bool> m_LoadFlag;  // done?
    std::string m_Problem;                   // the first one, for the player; the log has all
};

}  // namespace game
