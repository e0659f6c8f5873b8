#include "scene/LevelScripts.h"

#include "base/Log.h"
#include "base/Temporarily.h"
#include "common/OtherTool.h"
#include "config/UnknownKind.h"
#include "config/tables/SceneTables.h"
#include "levelscript/Kinds.h"

namespace game {
namespace {

constexpr int kDeepest = 1000;  // stages without a delay, each started by the one before

}  // namespace

static const auto* FindScript(std::string_view name) {
    const auto* table = DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(name);
    if (table)
        for (const ScriptRow& row : table->listInfo)
            if (!FindScriptKind(row.Type)) LogUnknownKind(name, row.ScriptStage, "Type", row.Type);
    return table;
}

Shared<LevelScriptTable> LevelScripts::GetTable(std::string_view name) {
    const auto known = m_Tables.find(name);
    if (known != m_Tables.end()) return known->second;
    const auto* table = FindScript(name);
    if (!table || table->listInfo.empty()) return nullptr;
    return m_Tables[std::string(name)] = new LevelScriptTable(table->listInfo, 0, name);
}

void LevelScripts::StartTable(std::string_view name, int32_t group) {
    Shared<LevelScriptTable> table;
    if (group == 0) table = GetTable(name);
    else if (const auto* rows = FindScript(name))
        table = m_Groups[std::string(name)] = new LevelScriptTable(rows->listInfo, group, name);
    if (!table) LevelScriptBase::Report("there is no script \"" + std::string(name) + "\"");
    else if (!table->Find(1)) LevelScriptBase::Report("\"" + std::string(name) + "\" has no stage 1");
    else Start(table, 1);
}

Ptr<LevelScriptBase> LevelScripts::Start(const Shared<LevelScriptTable>& table, int32_t stage) {
    const ScriptRow* row = table ? table->Find(stage) : nullptr;
    const ScriptKind* kind = row ? FindScriptKind(row->Type) : nullptr;
    if (!kind || !kind->m_Make) return nullptr;
    if (m_IsInCircle) return nullptr;  // each stage of it may start several more
    if (m_Depth == kDeepest) {
        m_IsInCircle = true;
        LogError("Script stage " + std::to_string(stage) + ": stages without a delay go in a circle");
        return nullptr;
    }
    return Add(*kind, table, *row);
}

Ptr<LevelScriptBase> LevelScripts::StartKind(int32_t id, const std::array<std::string, 6>& parameters) {
    const ScriptKind* kind = FindScriptKind(id);
    if (!kind) LogError("there is no level script of kind " + std::to_string(id));
    if (!kind || !kind->m_Make) return nullptr;
    ScriptRow row;
    row.Num1 = parameters[0], row.Num2 = parameters[1], row.Num3 = parameters[2];
    row.Num4 = parameters[3], row.Num5 = parameters[4], row.Num6 = parameters[5];
    return Add(*kind, nullptr, row);
}

Ptr<LevelScriptBase> LevelScripts::Add(const ScriptKind& kind, const Shared<LevelScriptTable>& table,
                                       const ScriptRow& row) {
    if (m_IsBarred) return nullptr;
    LevelScriptBase& script = *m_Active.emplace_back(kind.m_Make());
    script.m_IsLate = m_IsClearing;
    script.m_Scripts = this;
    script.m_Kind = &kind;
    script.m_Table = table;
    script.m_Row = row;
    if (table && table->GetGroup() != 0) script.m_Row.ScriptGroupId = table->GetGroup();
    ++m_Depth;
    script.Enter();
    if (--m_Depth == 0) m_IsInCircle = false;
    return &script;
}

void LevelScripts::StartNext(LevelScriptBase& script) {
    const Shared<LevelScriptTable> table = script.m_Table;
    const int32_t own = script.m_Row.ScriptStage;
    for (const int32_t stage : OtherTool::SplitToInt(script.m_Row.NextStage, "|"))
        if (stage != own) Start(table, stage);
}

void LevelScripts::Stop(LevelScriptBase& script) {
    if (!script.m_IsEnabled) return;
    const auto place = std::ranges::find(m_Active, &script, &std::unique_ptr<LevelScriptBase>::get);
    if (place != m_Active.end()) {
        m_Ended.push_back(std::move(*place));
        m_Active.erase(place);
    }
    script.Leave();  // last: it may stop all the others
}

void LevelScripts::StopStage(int32_t stage) {
    for (const auto& script : m_Active)
        if (script->m_Row.ScriptStage == stage) return Stop(*script);
}

bool LevelScripts::Brings(int32_t label, std::initializer_list<int32_t> kinds) const {
    const auto brings = [&](const auto& table) { return table.second->Brings(label, kinds); };
    return std::ranges::any_of(m_Tables, brings) || std::ranges::any_of(m_Groups, brings);
}

Ptr<LevelScriptBase> LevelScripts::FindByTask(std::string_view task) const {
    const auto script =
        std::ranges::find(m_Active, task, [](const auto& one) { return std::string_view(one->m_Task); });
    return task.empty() || script == m_Active.end() ? nullptr : script->get();
}

// What starts while others end goes too, but as it ends nothing more starts, or that might never stop.
void LevelScripts::StopAll() {
    const Temporarily clearing(m_IsClearing, true);
    m_Walk.clear();
    while (!m_Active.empty()) {
        LevelScriptBase& script = *m_Active.front();
        const Temporarily barred(m_IsBarred, m_IsBarred || script.m_IsLate);
        Stop(script);
    }
}

void LevelScripts::Update(float seconds) {
    if (!LevelScriptBase::s_Running) m_Ended.clear();  // an event of theirs may lead here
    m_Walk.clear();
    for (const auto& script : m_Active) m_Walk.push_back(script.get());
    for (size_t i = 0; i < m_Walk.size(); ++i)
        if (LevelScriptBase* script = m_Walk[i]; script && script->m_IsEnabled) script->Update(seconds);
}

}  // namespace game
