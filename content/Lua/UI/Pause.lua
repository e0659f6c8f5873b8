-- Asks a player who paused whether to leave the fight.
--
--     local menu = require("UI.Pause").Open()
--     function menu.OnLeave() ... end    -- and OnStay

local Tap = require "UI.Tap"

local Pause = {}
Pause.__index = Pause

function Pause:Close() self.screen:Destroy() end

local function Open()
    local self = setmetatable({screen = World:Spawn("UI/UIPrefab/UILoading/UIPausePanel.template")}, Pause)
    local function Write(path, key) self.screen:FindChild(path):Get("Label").Text = UILanguage.GetText(key) end
    Write("Panel/Title", "PAUSE_TITLE")
    Write("Panel/Text", "PAUSE_TEXT")
    Write("Panel/Leave/Text", "PAUSE_LEAVE")
    Write("Panel/Stay/Text", "PAUSE_STAY")
    Tap(self.screen:FindChild("Panel/Leave"), function() self.OnLeave() end)
    Tap(self.screen:FindChild("Panel/Stay"), function() self.OnStay() end)
    return self
end

return {Open = Open}
