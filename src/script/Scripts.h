#pragma once

#include "engine/World.h"
#include "script/Beat.h"
#include "script/Lua.h"

namespace game {

// The game's scripts: one Lua state at a time, tied to the frame.
//     Lua& lua = world.Get<Scripts>().Open();   // libraries and classes, nothing run
//     scripts.Start();                          // from now on it hears the beats
//     scripts.Close();                          // a new one may follow at once
// Scripts hear "UpdateBeat" (frame time, unscaled frame time), "LateUpdateBeat" and "FixedUpdateBeat" (step).
// They lie in the content's folder "Lua", unless the reader is replaced.
class Scripts final : public System {
public:
    explicit Scripts(World& world);
    ~Scripts() override;

    // Done for each new state, before anything runs: names of events and enumerations, another reader.
    void Prepare(std::function<void(Lua&)> work) { m_Preparations.push_back(std::move(work)); }

    Lua& Open();  // the present state, if there is one
    void Start() { m_Started = true; }
    bool IsStarted() const { return m_Started && m_Lua; }
    void Close();  // asked for inside a script, the old state goes on until the frame ends
    Lua* GetLua() const { return m_Lua.get(); }

private:
    void Run(Phase phase) override;

    std::vector<std::function<void(Lua&)>> m_Preparations;
    std::unique_ptr<Lua> m_Lua;
    std::vector<std::unique_ptr<Lua>> m_Closing;
    bool m_Started = false;
    Beat m_UpdateBeat, m_LateUpdateBeat, m_FixedUpdateBeat;
};

}  // namespace game
