#pragma once

#include <optional>

#include "base/Regex.h"
#include "config/ConfigBase.h"
#include "schema/ConfigModel/ForbiddenStrInfoList.h"
#include "schema/ConfigModel/GMConfigInfo.h"
#include "schema/ConfigModel/GMConfigList.h"
#include "schema/ConfigModel/ServerConfigList.h"
#include "schema/ConfigModel/SystemConstantInfoList.h"
#include "schema/ConfigModel/UIStoryInfoList.h"

namespace game {

// Numbers that tune the whole game, as texts by name. ApplyTables hands some of them out.
class DataConfigSystemConstantInfoList final
    : public KeyedConfig<DataConfigSystemConstantInfoList, &ConfigModel::SystemConstantInfoList::listInfo,
                         &ConfigModel::SystemConstantInfo::FIELD> {
public:
    static const ClassOf<DataConfigSystemConstantInfoList, IConfig> s_Class;
    static constexpr const char* kName = "SystemConstant";
    List<Row>* GetAllSystemConstantInfo() const { return GetRows(); }
};

// What characters say in bubbles, by story and stage.
class DataConfigUIStoryInfoList final
    : public ConfigBase<DataConfigUIStoryInfoList, &ConfigModel::UIStoryInfoList::listInfo> {
public:
    static const ClassOf<DataConfigUIStoryInfoList, IConfig> s_Class;
    using Group = RowGroups<Row>::Group;
    static constexpr const char* kName = "UIStory";
    List<Row>* GetAllUIStoryInfo() const { return GetRows(); }
    const Group* GetConfigByID(int32_t story) const { return m_Stories.Find(story); }
    Row* GetConfigByIDAndStage(int32_t story, int32_t stage) const;

private:
    void Index() override;

    RowGroups<Row> m_Stories;
};

// Words that players are not to write: plain ones, and patterns, which hold a "*".
class DataConfigForbiddenStrList final
    : public ConfigBase<DataConfigForbiddenStrList, &ConfigModel::ForbiddenStrInfoList::listInfo> {
public:
    static constexpr const char* kName = "ForbiddenStr";
    List<Row>* GetForbiddenStrInfoList() const { return GetRows(); }

    // Whether there was one, and the text with all of them masked.
    std::tuple<bool, std::string> ContainForbiddenWords(const std::string& text) const;

private:
    void Index() override;

    std::vector<std::optional<Regex>> m_Patterns;  // one for each row; none for plain words
};

// Commands for developers.
class DataConfigGMTableInfo final
    : public KeyedConfig<DataConfigGMTableInfo, &ConfigModel::GMConfigList::GMConfigListInfo,
                         &ConfigModel::GMConfigInfo::ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "Table";
    const std::vector<Row*>& GetGMConfigList() const { return m_Commands; }  // each id once
    Row* GetGMConfigByID(int32_t id) const { return GetInfoById(id); }

private:
    void Index() override;

    std::vector<Row*> m_Commands;
};

// The servers that a player can choose.
class DataConfigServerInfo final
    : public ConfigBase<DataConfigServerInfo, &ConfigModel::ServerConfigList::ServerDataList> {
public:
    static constexpr const char* kName = "ServerConfig";
    List<Row>* GetServerConfigList() const { return GetRows(); }
};

}  // namespace game
