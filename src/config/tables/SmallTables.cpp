#include "config/tables/SmallTables.h"

#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/StringUtil.h"
#include "scene/CameraComponent.h"
#include "ui/DeveloperWindows.h"

namespace game {

void DataConfigSystemConstantInfoList::Index() {
    KeyedConfig::Index();
    if (!IsWhole()) return;
    using StringUtil::ToFloat, StringUtil::ToInt;
    if (const Row* row = GetInfoById("JoySticks")) GlobalCacheValueManager::JoyRun = ToFloat(row->VALUE1);
    if (const Row* row = GetInfoById("Fight_SkillPower_Value"))
        GlobalCacheValueManager::MPValue = ToInt(row->VALUE1);
    if (const Row* row = GetInfoById("Gravity")) GlobalConst::Gravity = ToInt(row->VALUE1);
    if (const Row* row = GetInfoById("Gravity_Skill")) {
        GlobalConst::Gravity_Fly = ToInt(row->VALUE1);
        GlobalConst::Gravity_Down = ToInt(row->VALUE2);
    }
    CameraComponent* camera = GameEntry::Camera;
    if (const Row* row = GetInfoById("Camera_Offset_Backtime"); row && camera)
        camera->CameraOffsetReturnTime = ToFloat(row->VALUE1);
}

void DataConfigUIStoryInfoList::Index() { m_Stories.Fill(GetRows(), &Row::STORY_ID); }

auto DataConfigUIStoryInfoList::GetConfigByIDAndStage(int32_t story, int32_t stage) const -> Row* {
    if (const Group* rows = m_Stories.Find(story))
        for (Row* row : *rows)
            if (row->STORY_STAGE == stage) return row;
    return nullptr;
}

void DataConfigForbiddenStrList::Index() {
    m_Patterns.clear();
    if (const List<Row>* rows = GetRows())
        for (const Row& row : *rows)
            m_Patterns.push_back(StringUtil::Contains(row.STR, "*") ? std::optional<Regex>(row.STR)
                                                                    : std::nullopt);
}

std::tuple<bool, std::string> DataConfigForbiddenStrList::ContainForbiddenWords(
    const std::string& text) const {
    std::string masked = text;
    bool found = false;
    const List<Row>* rows = GetRows();
    for (size_t i = 0; rows && i < rows->size() && i < m_Patterns.size(); ++i) {
        const Row& row = (*rows)[i];
        if (row.STR.empty()) continue;
        if (m_Patterns[i]) {
            found |= m_Patterns[i]->Replace(masked, row.STRREPLACE);
        } else if (StringUtil::Contains(text, row.STR)) {
            masked = StringUtil::Replace(std::move(masked), row.STR, row.STRREPLACE);
            found = true;
        }
    }
    return {found, masked};
}

void DataConfigGMTableInfo::Index() {
    KeyedConfig::Index();
    DebuggerModule* debugger = GameEntry::Debugger;
    if (!debugger) return;
    debugger->GetNetWindow().SetHelper(std::make_shared<NetWindow>());
    debugger->GetCustomSettingWindow().SetHelper(std::make_shared<CustomSettingWindow>());
    debugger->GetProtocolWindow().SetHelper(std::make_shared<ProtocolWindow>());
}

auto DataConfigGMTableInfo::GetGMConfigList() const -> std::vector<Row*> {
    std::vector<Row*> commands;
    if (List<Row>* rows = GetRows())
        for (Row& row : *rows)
            if (GetInfoById(row.ID) == &row) commands.push_back(&row);
    return commands;
}

}  // namespace game
