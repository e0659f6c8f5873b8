-- The title screen, in the player's language.
--
--     local title = require("UI.Title").Open()
--     function title.OnStart() ... end

local Language = require "UI.Language"
local Tap = require "UI.Tap"

local Title = {}
Title.__index = Title

local function Part(object, path, class) return object:FindChild(path):Get(class) end

function Title:Write()
    Part(self.screen, "LeftAnchor/Start/Text", "Label").Text = UILanguage.GetText("START")
    Part(self.screen, "LeftAnchor/Language/Text", "Label").Text = UILanguage.GetText("LANGUAGE")
end

function Title:ChangeLanguage()
    Language.Change()
    self:Write()
end

function Title:Close() self.screen:Destroy() end

local function Open()
    local self = setmetatable({screen = World:Spawn("UI/UIPrefab/UILogin/UITitlePanel.template")}, Title)
    Tap(self.screen:FindChild("LeftAnchor/Start"), function() self.OnStart() end)
    Tap(self.screen:FindChild("LeftAnchor/Language"), function() self:ChangeLanguage() end)
    Part(self.screen, "BottomLeftAnchor/Version", "Label").Text = GameEntry.Builtin:GetVersionFormat()
    self:Write()
    return self
end

return {Open = Open}
