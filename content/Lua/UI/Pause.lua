-- The pause: volume, keys, skills, options and language, and the way on or out.
--
--     local menu = require("UI.Pause").Open()
--     function menu.OnLeave() ... end    -- and OnStay
--     Open("ONLINE_MENU", 2, 5)          -- with another title, for Dou as he is after five levels
--     menu.question = "PAUSE_TEXT"       -- what leaving costs; without it nobody asks
--     menu:Back()                        -- closes what lies above the pause; false when nothing does

local Language = require "UI.Language"
local Page = require "UI.Page"
local Progress = require "Progress"
local Tap = require "UI.Tap"
local Weapons = require "Weapons"

local KEY_HIGH = 38  -- from one key's row to the next
-- Where all is without the list of keys, which a phone lacks.
local TOUCH = {Back = Vec3(0, 34, 0), Music = Vec3(-200, 128, 0), Sound = Vec3(-200, 26, 0), Language = Vec3(200, 160, 0),
    Options = Vec3(200, 66, 0), Skills = Vec3(200, -28, 0), Leave = Vec3(-200, -136, 0), Stay = Vec3(200, -136, 0)}
local TOUCH_HIGH, TOUCH_DOWN = 472, -54

local Pause = {}
Pause.__index = Pause

function Pause:Write()
    for path, key in pairs({["Title"] = self.title, ["Music/Word"] = "MUSIC", ["Sound/Word"] = "SOUND",
            ["Keys/Run/Word"] = "KEY_RUN", ["Keys/Fist/Word"] = "KEY_FIST", ["Keys/Jump/Word"] = "KEY_JUMP",
            ["Keys/Roll/Word"] = "KEY_ROLL", ["Keys/Skills/Word"] = "KEY_SKILLS", ["Keys/Weapon/Word"] = "KEY_WEAPON",
            ["Keys/Change/Word"] = "KEY_CHANGE", ["Keys/Pet/Word"] = "KEY_PET", ["Language/Text"] = "LANGUAGE",
            ["Options/Text"] = "OPTIONS", ["Skills/Text"] = "KEY_SKILLS", ["Leave/Text"] = "PAUSE_LEAVE",
            ["Stay/Text"] = "PAUSE_ON"}) do
        self.panel:FindChild(path):Get("Label").Text = UILanguage.GetText(key)
    end
end

function Pause:ListSkillKeys()
    local keys = {}
    for _, art in ipairs(Roles.GetArts(self.fighter)) do
        if art.after <= self.won and art.key:match("^[UIOPNM]$") then table.insert(keys, art.key) end
    end
    return table.concat(keys, " ")
end

-- Keys for what the fighter does not have yet are left out, and the others close up.
function Pause:ArrangeKeys()
    self.panel:FindChild("Keys/Skills/Keys"):Get("Label").Text = self:ListSkillKeys()
    local weapons, pet, rows = #Weapons.GetOwn(self.fighter, self.won), Roles[self.fighter].pets[1], {}
    for _, row in ipairs(self.panel:FindChild("Keys").Children) do
        row.Active = (row.Name ~= "Weapon" or weapons > 0) and (row.Name ~= "Change" or weapons > 1) and
            (row.Name ~= "Pet" or self.won >= pet.after)
        if row.Active then table.insert(rows, row) end
    end
    for index, row in ipairs(rows) do row.LocalPosition = Vec3(0, ((#rows + 1) / 2 - index) * KEY_HIGH, 0) end
end

-- As soon as any key was pressed there are some, also while the menu is open.
function Pause:FollowKeys()
    local places, high = {}, self.panel:FindChild("Back"):Get("Sprite").Height
    for name in pairs(TOUCH) do places[name] = self.panel:FindChild(name).LocalPosition end
    while true do
        local hasKeys = World.HasKeys
        for name, place in pairs(hasKeys and places or TOUCH) do self.panel:FindChild(name).LocalPosition = place end
        self.panel:FindChild("Back"):Get("Sprite").Height = hasKeys and high or TOUCH_HIGH
        self.panel.LocalPosition = Vec3(0, hasKeys and 0 or TOUCH_DOWN, 0)
        self.panel:FindChild("Keys").Active, self.panel:FindChild("Inset").Active = hasKeys, hasKeys
        while World.HasKeys == hasKeys do NextFrame() end
    end
end

-- Options change the volume, too.
function Pause:Back()
    local wasOpen = self.page ~= nil and self.page:Close()
    require "UI.Volume"(self.panel)
    self.page = nil
    return wasOpen
end

function Pause:Leave()
    if not self.question then return self.OnLeave() end
    self.page = Page.AskToLeave(self.screen, self.question, function() self.OnLeave() end)
end

function Pause:Close() self.screen:Destroy() end

local function Open(title, fighter, won)
    local screen = World:Spawn("UI/UIPrefab/UILoading/UIPausePanel.template")
    local self = setmetatable({screen = screen, panel = screen:FindChild("Panel")}, Pause)
    self.title = title or "PAUSE_TITLE"
    self.fighter, self.won = fighter or Progress.GetFighter(), won or Progress.GetWon()
    self:Write()
    self:ArrangeKeys()
    StartRoutine(screen, function() self:FollowKeys() end)
    require "UI.Volume"(self.panel)
    for name, handler in pairs({
        Language = function()
            Language.Change()
            self:Write()
        end,
        Options = function()
            self.page = require("UI.Options").Open(screen)
            self.page:Tap("Panel/Back", function() self:Back() end)
        end,
        Skills = function() self.page = require("UI.Skills").Open(screen, self.fighter, self.won) end,
        Leave = function() self:Leave() end,
        Stay = function() self.OnStay() end,
    }) do Tap(self.panel:FindChild(name), handler) end
    return self
end

return {Open = Open}
