-- Where the game's scripts begin. The game runs this file once and calls GameMain.Start().

require "LuaUtil"
require "ProcedureLogin"
require "ProcedureArena"

GameMain = {}

function GameMain.Start()
    UILanguage.m_LanguageType = GameEntry.Setting:GetInt(Constant.Setting.Language, 2)
end

function GameMain.Close() end  -- when the game ends

function GameMain.OnLevelWasLoaded() end  -- now and then, when memory has been freed
