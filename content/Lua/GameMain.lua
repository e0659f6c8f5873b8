-- Where the game's scripts begin. The game runs this file once and calls GameMain.Start().

for _, events in pairs(GameEvent) do  -- a misspelt one would be told as something else
    setmetatable(events, {__index = function(_, name) error("there is no event " .. tostring(name), 2) end})
end

require "LuaUtil"
require "ProcedureLogin"
require "ProcedureLevel"
require "ProcedureOnline"
require "ProcedureTown"
require "ProcedureTower"

GameMain = {}

function GameMain.Start()
    for _, name in ipairs({"Properties", "Monsters", "Roles", "Clips"}) do require("Config." .. name) end
    BGEvent.RegistEvent(GameEvent.SysEvent.EVENT_SYS_GM_TRIGGER, LuaUtil.CallSendGMMsg)
    LuaUtil.AwaitVersionChecks()
    require("UI.Options").Begin()
end

function GameMain.Close() end  -- when the game ends

function GameMain.OnLevelWasLoaded() end  -- now and then, when memory has been freed
