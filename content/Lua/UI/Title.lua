-- The title screen, in the player's language.
--
--     local title = require("UI.Title").Open()
--     function title.OnStart() ... end    -- and OnTogether

local Language = require "UI.Language"
local Tap = require "UI.Tap"

local Title = {}
Title.__index = Title

local function Part(object, path, class) return object:FindChild(path):Get(class) end

function Title:Write()
    Part(self.screen, "LeftAnchor/Start/Text", "Label").Text = UILanguage.GetText("START")
    Part(self.screen, "LeftAnchor/Together/Text", "Label").Text = UILanguage.GetText("TOGETHER")
    Part(self.screen, "LeftAnchor/Language/Text", "Label").Text = UILanguage.GetText("LANGUAGE")
    Part(self.screen, "LeftAnchor/Options/Text", "Label").Text = UILanguage.GetText("OPTIONS")
end

function Title:ChangeLanguage()
    Language.Change()
    self:Write()
end

-- In a narrow window all moves left, so that it covers nobody who stands there.
function Title:MakeRoom()
    local anchor = self.screen:FindChild("LeftAnchor")
    local missing = math.max(640 + anchor.LocalPosition.x, 0)  -- against a window of 16 to 9
    if missing == self.missing then return end
    for _, part in ipairs(anchor.Children) do
        local share = part:Get("Button") and 0.7 or 0.5  -- the name would leave the window
        part.LocalPosition = part.LocalPosition - Vec3((missing - self.missing) * share, 0, 0)
    end
    self.missing = missing
end

-- Closes what lies above the title; false when nothing does.
function Title:Back() return self.page ~= nil and self.page:Close() end

function Title:Close() self.screen:Destroy() end

local function Open()
    local self = setmetatable({screen = World:Spawn("UI/UIPrefab/UILogin/UITitlePanel.template"), missing = 0}, Title)
    Tap(self.screen:FindChild("LeftAnchor/Start"), function() self.OnStart() end)
    Tap(self.screen:FindChild("LeftAnchor/Together"), function() self.OnTogether() end)
    Tap(self.screen:FindChild("LeftAnchor/Language"), function() self:ChangeLanguage() end)
    Tap(self.screen:FindChild("LeftAnchor/Options"), function()
        self.page = require("UI.Options").Open(self.screen)
    end)
    Part(self.screen, "BottomLeftAnchor/Version", "Label").Text = GameEntry.Builtin:GetVersionFormat()
    self:Write()
    StartRoutine(self.screen, function()
        while true do
            self:MakeRoom()
            NextFrame()
        end
    end)
    return self
end

return {Open = Open}
