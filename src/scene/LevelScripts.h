#pragma once

#include <array>
#include <map>

#include "scene/LevelScriptBase.h"

namespace game {

// Runs the scripts of a level: a table begins with its stage 1, and each script names the stages that follow.
class LevelScripts {
public:
    void StartTable(std::string_view name, int32_t group);  // 0: the level's own
    Ptr<LevelScriptBase> Start(const Shared<LevelScriptTable>& table, int32_t stage);
    // A kind alone, with its parameters; nothing follows it. None for an unknown kind.
    Ptr<LevelScriptBase> StartKind(int32_t kind, const std::array<std::string, 6>& parameters = {});

    void StartNext(LevelScriptBase& script);
    void Stop(LevelScriptBase& script);
    void StopStage(int32_t stage);  // the oldest script of that stage, of whatever table
    void StopAll();
    Ptr<LevelScriptBase> FindByTask(std::string_view task) const;  // none without one

    void Update(float seconds);
    int32_t NewGroup() { return ++m_LastGroup; }

    // The level's own copy of a table: all its runs see what scripts took out. None without such a table.
    Shared<LevelScriptTable> GetTable(std::string_view name);
    void ForgetTables() {
        m_Tables.clear();
        m_Groups.clear();
    }
    bool Brings(int32_t label, std::initializer_list<int32_t> kinds) const;  // any table so far

    size_t GetCount() const { return m_Active.size(); }

private:
    using Scripts = std::vector<std::unique_ptr<LevelScriptBase>>;

    Ptr<LevelScriptBase> Add(const ScriptKind& kind, const Shared<LevelScriptTable>& table,
                             const ScriptRow& row);

    Scripts m_Active;                          // in the order of their start
    Scripts m_Ended;                           // until the next frame: their code may still run
    std::vector<Ref<LevelScriptBase>> m_Walk;  // of the present frame
    using Tables = std::map<std::string, Shared<LevelScriptTable>, std::less<>>;
    Tables m_Tables, m_Groups;  // of the latest run of each group
    int32_t m_LastGroup = 0;
    int m_Depth = 0;            // starts within starts
    bool m_IsInCircle = false;  // until the outermost start has returned
    bool m_IsClearing = false;
    bool m_IsBarred = false;  // nothing starts
};

}  // namespace game
