-- The pause: volume, keys and language, and the way on or out.
--
--     local menu = require("UI.Pause").Open()
--     function menu.OnLeave() ... end    -- and OnStay
--     Open("ONLINE_MENU")                -- with another title

local Language = require "UI.Language"
local Tap = require "UI.Tap"

local Pause = {}
Pause.__index = Pause

-- The groups of sounds that a slider leads.
local SLIDERS = {Music = {"Music"}, Sound = {"Sound", "UISound"}}

function Pause:Write()
    for path, key in pairs({["Title"] = self.title, ["Music/Word"] = "MUSIC", ["Sound/Word"] = "SOUND",
            ["Keys/Run/Word"] = "KEY_RUN", ["Keys/Fist/Word"] = "KEY_FIST", ["Keys/Jump/Word"] = "KEY_JUMP",
            ["Keys/Roll/Word"] = "KEY_ROLL", ["Keys/Skills/Word"] = "KEY_SKILLS", ["Keys/Weapon/Word"] = "KEY_WEAPON", ["Keys/Pet/Word"] = "KEY_PET",
            ["Language/Text"] = "LANGUAGE", ["Leave/Text"] = "PAUSE_LEAVE", ["Stay/Text"] = "PAUSE_ON"}) do
        self.panel:FindChild(path):Get("Label").Text = UILanguage.GetText(key)
    end
end

function Pause:Close() self.screen:Destroy() end

local function Open(title)
    local screen = World:Spawn("UI/UIPrefab/UILoading/UIPausePanel.template")
    local self = setmetatable({screen = screen, panel = screen:FindChild("Panel")}, Pause)
    self.title = title or "PAUSE_TITLE"
    self:Write()
    for path, groups in pairs(SLIDERS) do
        local slider = self.panel:FindChild(path .. "/Slider"):Get("ProgressBar")
        slider.Value = SoundExtension.GetVolume(GameEntry.Sound, groups[1])
        slider.Changed = function()
            for _, group in ipairs(groups) do SoundExtension.SetVolume(GameEntry.Sound, group, slider.Value) end
        end
    end
    Tap(self.panel:FindChild("Language"), function()
        Language.Change()
        self:Write()
    end)
    Tap(self.panel:FindChild("Leave"), function() self.OnLeave() end)
    Tap(self.panel:FindChild("Stay"), function() self.OnStay() end)
    return self
end

return {Open = Open}
