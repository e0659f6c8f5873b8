#include "config/tables/SmallTables.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include "scene/CameraComponent.h"
#include "shell/GameEntry.h"
#include "shell/GlobalCacheValueManager.h"
#include "shell/GlobalConst.h"
#include "shell/StringUtil.h"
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

// A regular expression over letters. What takes it too long counts as a pattern that fails.
struct DataConfigForbiddenStrList::Pattern {
    explicit Pattern(std::string_view text) {
        int error = 0;
        size_t place = 0;
        m_Code = pcre2_compile(Units(text), text.size(), PCRE2_UTF | PCRE2_MATCH_INVALID_UTF, &error, &place,
                               nullptr);
        m_Limits = pcre2_match_context_create(nullptr);
        pcre2_set_match_limit(m_Limits, 100'000);
    }
    ~Pattern() {
        pcre2_code_free(m_Code);
        pcre2_match_context_free(m_Limits);
    }
    Pattern(const Pattern&) = delete;
    Pattern& operator=(const Pattern&) = delete;

    // Whether there was something to replace.
    bool Replace(std::string& text, std::string_view by) const {
        if (!m_Code) return false;
        constexpr uint32_t kOptions =
            PCRE2_SUBSTITUTE_GLOBAL | PCRE2_SUBSTITUTE_LITERAL | PCRE2_SUBSTITUTE_OVERFLOW_LENGTH;
        std::string result(text.size() + 64, '\0');
        for (;;) {
            size_t size = result.size();
            const int count =
                pcre2_substitute(m_Code, Units(text), text.size(), 0, kOptions, nullptr, m_Limits, Units(by),
                                 by.size(), reinterpret_cast<PCRE2_UCHAR*>(result.data()), &size);
            if (count == PCRE2_ERROR_NOMEMORY && size > result.size()) {
                result.resize(size);
                continue;
            }
            if (count <= 0) return false;
            result.resize(size);
            text = std::move(result);
            return true;
        }
    }

private:
    static PCRE2_SPTR Units(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

    pcre2_code* m_Code;
    pcre2_match_context* m_Limits;
};

void DataConfigForbiddenStrList::Index() {
    m_Patterns.clear();
    if (const List<Row>* rows = GetRows())
        for (const Row& row : *rows)
            m_Patterns.push_back(StringUtil::Contains(row.STR, "*") ? std::make_shared<Pattern>(row.STR)
                                                                    : nullptr);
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
