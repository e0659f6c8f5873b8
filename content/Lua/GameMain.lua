-- Where the game's scripts begin. The game runs this file once and calls GameMain.Start().

require "LuaUtil"
require "ProcedureLogin"
require "ProcedureLevel"
require "ProcedureOnline"

GameMain = {}

function GameMain.Start()
    for _, name in ipairs({"Properties", "Monsters", "Roles", "Clips"}) do require("Config." .. name) end
    local own = (os.getenv("LANG") or ""):find("^zh") and 2 or 1  -- of the player's computer
    UILanguage.m_LanguageType = GameEntry.Setting:GetInt(Constant.Setting.Language, own)
end

function GameMain.Close() end  -- when the game ends

function GameMain.OnLevelWasLoaded() end  -- now and then, when memory has been freed
