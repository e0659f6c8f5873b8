#include "levelscript/Flow.h"

#include "base/Random.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

// A script that was started alone works on the level's table.
Shared<LevelScriptTable> FindTable(const LevelScriptBase& script) {
    return script.GetTable() ? script.GetTable() : GameEntry::SceneData->GetLevelScriptTable();
}

}  // namespace

void ScriptGoScriptGroup::OnEnter() {
    Hear(EVENT_FIGHT_ScriptGroupFinish, &ScriptGoScriptGroup::OnGroupFinish);  // the group may end at once
    m_GroupId = GameEntry::SceneData->GetScriptGroupId();
    GameEntry::SceneData->DoLevelScriptGroup(GetText(1), m_GroupId);
}

void ScriptGoScriptGroup::OnGroupFinish(int32_t group) {
    if (group == m_GroupId) ChangeToNext();
}

void ClearOtherScripts(const LevelScriptBase&) { GameEntry::SceneData->ClearScripts(); }

void FinishGroup(const LevelScriptBase& script) {
    BGEvent.SendEvent(EVENT_FIGHT_ScriptGroupFinish, script.GetRow().ScriptGroupId);
}

void StartStages(const LevelScriptBase& script) {
    for (int number = 1; number <= 6; ++number)
        if (!script.GetText(number).empty())
            GameEntry::SceneData->DoLevelScripts(FindTable(script), script.GetInt(number));
}

void StartRandomStage(const LevelScriptBase& script) {
    struct Range {
        int32_t m_Stage;
        float m_From, m_To;
    };
    std::vector<Range> ranges;
    float total = 0;
    for (int number = 1; number <= 6; ++number) {
        const std::vector<float> pair = OtherTool::SplitToFloat(script.GetText(number), "|");
        if (pair.size() < 2) continue;
        ranges.push_back({Truncate(pair[0]), total, total + pair[1]});
        total += pair[1];
    }
    const float drawn = GameRandom.Float(0, total);
    const auto chosen = std::ranges::find_if(
        ranges, [&](const Range& range) { return range.m_From <= drawn && drawn <= range.m_To; });
    GameEntry::SceneData->DoLevelScripts(FindTable(script), chosen == ranges.end() ? 0 : chosen->m_Stage);
}

void StopStages(const LevelScriptBase& script) {
    for (int number = 1; number <= 6; ++number) {
        const std::optional<int32_t> stage = StringUtil::Find<int32_t>(script.GetText(number));
        if (!stage) continue;
        GameEntry::SceneData->StopLevelScriptStage(*stage);
        if (script.GetTable()) script.GetTable()->Remove(*stage);
    }
}

}  // namespace game
