/*
 * Builds the world in which the scene tests run and feeds it tables made by the tests. The
 * constructor copies an inline template into the root and steps once with no time, after which
 * Level() gives access to the scene data. Enter() and PutScripts() write their tables before
 * anything reads them. Tests then move time on with Step(), a tenth of a second per frame unless
 * told otherwise.
 */
#pragma once

#include "../config/TablesTest.h"
#include "Folders.h"
#include "app/Classes.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/tables/SceneTables.h"
#include "framework/EntityModule.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"

namespace game {

// A level without a scene: what the scripts, the camera and the units need, and tables of the test's own.
struct SceneTest : TablesTest {
    using Row = ConfigModel::LevelScriptInfo;

    SceneTest() {
        Ptr<Object> main = m_World.ReadTemplate(R"(
name: Main
components: [GameEntry, BaseModule, EventModule, ResourceModule, ObjectPoolModule, SettingModule, EntityModule,
  CharacterManager, EffectManager, TarnSoundComponent, UIPanelComponent, WeaponComponent]
children:
  - {name: Level, components: [SceneDataManager]}
  - {from: Scenes/BattleCamera.template, components: [CameraComponent: {Speed: 16}]}
)",
                                                "main");
        main->Copy(m_World.GetRoot());
        m_World.Step(0);
    }
    ~SceneTest() override {
        // The body of the destructor runs before m_World goes, so the level can still be cleared
        // in a living world.
        GameEntry::SceneData->ClearData();
        BGEvent.Init();
    }

    void Step(int frames = 1, float seconds = 0.1f) {
        for (; frames > 0; --frames) m_World.Step(seconds);
    }
    SceneDataManager& Level() const { return *GameEntry::SceneData; }

    // The script tables of the test.
    void PutScripts(const std::map<std::string, std::vector<Row>>& tables) {
        ConfigModel::LevelScriptGroupInfoList names;
        for (const auto& [name, rows] : tables) {
            names.listInfo.emplace_back().ScriptName = name;
            ConfigModel::LevelScriptInfoList table;
            for (const Row& row : rows) table.listInfo.push_back(row);
            Write(name, table);
        }
        // The list of names goes last, so that the tables it names are written by the time
        // LoadConfig() runs.
        Write(DataConfigLevelScriptInfoList::kName, names);
        (new DataConfigLevelScriptInfoList)->LoadConfig();
    }

    // A level with its map.
    void Enter(const ConfigModel::LevelConfigInfo& level, const ConfigModel::SceneData& map) {
        ConfigModel::LevelConfigInfo numbered = level;
        // Whatever ids the caller has set, the level becomes 1 and its map 11, because the two
        // Init calls below ask for these.
        numbered.LEVEL_ID = 1;
        Load<DataConfigLevelConfigInfoList>({numbered}, &ConfigModel::LevelConfigInfoList::listInfo);
        ConfigModel::SceneData its = map;
        its.LevelID = 11;
        Load<DataConfigSceneDataList>({its}, &ConfigModel::SceneDataList::SceneList);
        Level().InitData(1);
        Level().InitSceneData(11);
    }

    World m_World{AllClasses(), Content({CONTENT, GAME_CONTENT, MADE_CONTENT})};
};

}  // namespace game
