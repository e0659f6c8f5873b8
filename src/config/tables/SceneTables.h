#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/ActionConfigInfoList.h"
#include "schema/ConfigModel/CameraConfigInfoList.h"
#include "schema/ConfigModel/LevelConfigInfoList.h"
#include "schema/ConfigModel/LevelScriptGroupInfoList.h"
#include "schema/ConfigModel/LevelScriptInfoList.h"
#include "schema/ConfigModel/MapConfigInfoList.h"
#include "schema/ConfigModel/SceneDataList.h"
#include "schema/ConfigModel/SceneUnitInfoList.h"
#include "schema/ConfigModel/SoundInfoList.h"

namespace game {

// What is played where.
class DataConfigLevelConfigInfoList final
    : public KeyedConfig<DataConfigLevelConfigInfoList, &ConfigModel::LevelConfigInfoList::listInfo,
                         &ConfigModel::LevelConfigInfo::LEVEL_ID> {
public:
    static const ClassOf<DataConfigLevelConfigInfoList, IConfig> s_Class;
    static constexpr const char* kName = "LevelConfig";
    List<Row>* GetAllLevelConfigInfo() const { return GetRows(); }
};

// Maps and their scenes.
class DataConfigMapConfigInfoList final
    : public KeyedConfig<DataConfigMapConfigInfoList, &ConfigModel::MapConfigInfoList::listInfo,
                         &ConfigModel::MapConfigInfo::MAP_ID> {
public:
    static const ClassOf<DataConfigMapConfigInfoList, IConfig> s_Class;
    static constexpr const char* kName = "MapConfig";
    List<Row>* GetAllMapConfigInfo() const { return GetRows(); }
};

// The scripts of all levels. The table itself only names them; each lies in a file of its own.
class DataConfigLevelScriptInfoList final
    : public ConfigBase<DataConfigLevelScriptInfoList, &ConfigModel::LevelScriptGroupInfoList::listInfo> {
public:
    using Script = ConfigModel::LevelScriptInfoList;
    static constexpr const char* kName = "LevelScriptGroup";
    List<Row>* GetAllLevelScriptInfo() const { return GetRows(); }

    Script* GetStageInfoById(std::string_view script) const;  // none when it has no readable file
    // The first row of a stage.
    static ConfigModel::LevelScriptInfo* GetStageInfoById(List<ConfigModel::LevelScriptInfo>& rows,
                                                          int32_t stage);

private:
    void Index() override;

    RowIndex<std::string_view, Script> m_ScriptInfos;
};

// The points and volumes of each map; LevelID is the map's id.
class DataConfigSceneDataList final
    : public KeyedConfig<DataConfigSceneDataList, &ConfigModel::SceneDataList::SceneList,
                         &ConfigModel::SceneData::LevelID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "SceneDetailData";
    Row* GetSceneData(int32_t id) const { return GetInfoById(id); }
};

// Things that stand or lie about: barrels, levers, weapons, traps.
class DataConfigSceneUnitInfoList final
    : public KeyedConfig<DataConfigSceneUnitInfoList, &ConfigModel::SceneUnitInfoList::listInfo,
                         &ConfigModel::SceneUnitInfo::ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "SceneUnit";
    List<Row>* GetAllSceneUnitInfo() const { return GetRows(); }
};

// What can be done with such a thing.
class DataConfigActionInfoList final
    : public KeyedConfig<DataConfigActionInfoList, &ConfigModel::ActionConfigInfoList::listInfo,
                         &ConfigModel::ActionConfigInfo::ID> {
public:
    static const ClassOf<DataConfigActionInfoList, IConfig> s_Class;
    static constexpr const char* kName = "ActionConfig";
    List<Row>* GetAllActionInfo() const { return GetRows(); }
    Row* GetConfigByID(int32_t id) const { return GetInfoById(id); }
};

// How the camera filters the picture; maps name a row.
class DataConfigCameraConfigInfoList final
    : public KeyedConfig<DataConfigCameraConfigInfoList, &ConfigModel::CameraConfigInfoList::listInfo,
                         &ConfigModel::CameraConfigInfo::Camera_ID> {
public:
    static constexpr const char* kName = "CameraConfig";
    List<Row>* GetAllCameraConfigInfo() const { return GetRows(); }
};

class DataConfigSoundInfoList final
    : public KeyedConfig<DataConfigSoundInfoList, &ConfigModel::SoundInfoList::listInfo,
                         &ConfigModel::SoundInfo::SOUND_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "Sound";
    static constexpr bool kKeepsIndex = true;
    List<Row>* GetAllSoundInfo() const { return GetRows(); }
    Row* GetConfigByID(int32_t id) const { return GetInfoById(id); }
};

}  // namespace game
