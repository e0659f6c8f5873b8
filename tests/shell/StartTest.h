/*
 * Runs the game from a chosen start procedure inside a temporary folder that the fixture owns. The
 * constructor fills the folder with scripts, a path list and scenes, and a test may add tables
 * before Begin builds the world from a template. From then on Step and RunTo move time on, while
 * Run and TakeScriptLog look into the scripts. Files outlive the world, so calling Begin again
 * acts as a restart on the same disk.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "Folders.h"
#include "app/Classes.h"
#include "base/Files.h"
#include "base/records/Codec.h"
#include "common/Classes.h"
#include "common/GameEntry.h"
#include "config/ConfigBase.h"
#include "framework/ProcedureModule.h"
#include "schema/ConfigModel.h"
#include "script/Scripts.h"

namespace game {

// The game from its start path on, with scripts, tables and scenes of the test's own.
struct StartTest : testing::Test {
    StartTest() {
        Put("Config/PathCollection.txt", "Assets/Asset/Lua/|Assets/Asset/Lua/GameMain.lua\r\n");
        // Each procedure notes what happens to it.
        Put("Lua/GameMain.lua", R"(log = ""
            GameMain = {Start = function() log = log .. "start " end, Close = function() closed = true end}
            LuaUtil = {
                OnHandleUIProcBeforeChangeScene = function(level)
                    log = log .. "level" .. level .. " "
                    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_STARTLOADED)
                end,
                CallLuaSetLoadingProgressValue = function(percent) progress = percent end,
                CallLuaHideUI = function(panel) log = log .. "hide " end,
            }
            local function Procedure(name)
                return {OnEnter = function(self) log = log .. name .. "+ " if self.OnIn then self.OnIn() end end,
                    OnLeave = function() log = log .. name .. "- " end}
            end
            ProcedureLogin, ProcedureLevel = Procedure("login"), Procedure("level"))");
        for (const char* scene : {"First", "Second", "Common"})
            Put(std::string("Scenes/") + scene + ".scene", std::string("name: ") + scene);
    }
    // Members die only after this body, so without the reset the world would still be alive while
    // its folder is removed.
    ~StartTest() override {
        m_World.reset();
        std::filesystem::remove_all(m_Folder);
    }

    void Put(const std::string& file, std::string_view text) { WriteFile(m_Folder / file, text); }
    template <class Table>
    void PutTable(const std::string& name, const Table& table) {
        // ASSERT_TRUE leaves this method only: a table that cannot be encoded fails the test and
        // is not written, but the caller carries on.
        std::string bytes;
        ASSERT_TRUE(EncodeRecord(table, bytes));
        Put("Config/" + name + ".ZemCfg", bytes);
    }

    // The entrance must be one of the names under Procedures below. An earlier world is destroyed
    // by emplace before the new one is made.
    void Begin(bool withScreen = false, const std::string& entrance = "ProcedureInitStartPath") {
        IConfig::SetFolder(m_Folder);
        m_World.emplace(AllClasses(), Content({m_Folder, GAME_CONTENT, MADE_CONTENT}));
        std::string main = R"(
components:
  - GameEntry: {gobjInitForm: InitForm}
  - BaseModule
  - EventModule
  - DownloadModule
  - ResourceModule
  - SceneModule
  - EntityModule
  - ObjectPoolModule
  - SettingModule
  - DebuggerModule
  - ProcedureModule:
      Entrance: )" + entrance +
                           R"(
      Procedures: [ProcedureLaunch, ProcedureSplash, ProcedureInItSDK, ProcedureCheckVersion, ProcedureUpdateResource, ProcedureLoadHotFix, ProcedureInitStartPath, ProcedurePreload,
        ProcedureLoadLuaScripts, ProcedureExecLuaScripts, ProcedureMain, ProcedureChangeScene, ProcedureChangeToLogin, ProcedureNone]
  - BuiltinDataComponent: {MainVersion: "1", ChildVersion: "0"}
  - CameraComponent
  - CharacterManager
  - ConfigComponent
  - EffectManager
  - LuaComponent
  - MovieComponent
  - SceneDataManager
  - TarnSoundComponent: {SoundGroups: [{Name: Music}, {Name: Sound}, {Name: UISound}]}
  - HotFixComponent
  - GameRealTimeComponent
  - UIPanelComponent
children:
  - {name: UI Root}
)";
        // GameEntry refers to InitForm by name, so a bare object takes its place when no screen is
        // wanted. The two leading spaces make it a sibling of UI Root.
        main += withScreen ? "  - {name: InitForm, from: UI/UIPrefab/InitForm.template, active: false}"
                           : "  - {name: InitForm}";
        m_World->ReadTemplate(main, "main")->Copy(m_World->GetRoot());
        TakeLog();
    }

    void Step(int frames = 1) {
        while (frames-- > 0) m_World->Step(0.02f);
    }
    template <class P>
    bool RunTo() {
        // Looks before it steps, so a procedure that is already current costs no frame. 400 frames
        // of 0.02 seconds give up after 8 seconds of game time.
        for (int frame = 0; frame < 400; ++frame) {
            if (GameEntry::Procedure && GameEntry::Procedure->IsCurrent<P>()) return true;
            Step();
        }
        return false;
    }
    std::string Run(std::string_view code) {  // a script; gives its result
        const Value result = m_World->Get<Scripts>().Open().Run(code, "test");
        return result ? std::string(result.ToText()) : "";
    }
    // Empties the log as it reads it, so a second call in a row gives an empty text.
    std::string TakeScriptLog() { return Run("local all = log log = '' return all"); }

    // The process id keeps test programs that run side by side out of each other's files.
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("sorvendal-start-" + std::to_string(getpid()));
    std::optional<World> m_World;
};

}  // namespace game
