-- Victory: three stars, what they are for, what is new, and the way on.

local Forms = require "UI.Forms"
local Progress = require "Progress"
local Sound = require "Sound"

local MUSIC = 4

local Win = {}

local function Clock(seconds) return string.format("%02d:%02d", seconds // 60, math.floor(seconds % 60)) end

-- Without a gift the buttons move up to the numbers.
function Win:CloseGap()
    local gap = 116
    local back = self:Part("Panel/Back", "Sprite")
    back.Height = back.Height - gap
    local function Lift(path, height)
        local part = self:Part(path)
        part.LocalPosition = part.LocalPosition + Vec3(0, height, 0)
    end
    Lift("Panel/Back", gap / 2)
    Lift("Panel/Again", gap)
    Lift("Panel/House", gap)
    Lift("Panel/Next", gap)
end

-- After the last level "Next" leads there.
function Win:HideHouse()
    self:Part("Panel/House").Active = false
    for path, way in pairs({["Panel/Again"] = 42, ["Panel/Next"] = -42}) do
        local button = self:Part(path)
        button.LocalPosition = button.LocalPosition + Vec3(way, 0, 0)
        button:Get("Sprite").Width = 244
    end
end

function Win:OnOpen()
    local level = ProcedureLevel.level
    local entry, index = Progress.Find(level)
    local result = ProcedureLevel:GetResult()
    Forms.Hide("UIBattleEndLosePanel")  -- one fight, one end
    ProcedureLevel:Decide()
    local isNew = ProcedureLevel.isNew
    local stars = Progress.Rate(level, result)
    Progress.Win(level, stars)
    ProcedureLevel:End()
    Sound.PlayEnd(self.screen, MUSIC)

    self:Write("Panel/Plate/Title", "VICTORY")
    for i = 1, 3 do
        self:Part("Panel/Star" .. i .. "/On").Active = i <= stars
    end
    StartRoutine(self.screen, function()  -- each rings when it has come
        Seconds(0.25)
        for _ = 1, stars do
            Seconds(0.25)
            Sound.Play("coin")
        end
    end)
    self:Part("Panel/Time/Number", "Label").Text = Clock(result.seconds)
    self:Part("Panel/Combo/Number", "Label").Text = tostring(result.combo)
    self:Part("Panel/Falls/Number", "Label").Text = tostring(result.falls)
    for path, key in pairs({Time = "TIME", Combo = "COMBO", Falls = "FALLS"}) do self:Write("Panel/" .. path .. "/Word", key) end

    local gift = isNew and entry.gift or nil
    self:Part("Panel/Gift").Active = gift ~= nil
    if gift then
        self:Part("Panel/Gift/Icon", "Sprite").Name = gift.icon
        self:Write("Panel/Gift/Name", gift.name)
        self:Write("Panel/Gift/Word", "NEW_SKILL")
    else
        self:CloseGap()
    end

    self:Write("Panel/Again/Text", "AGAIN")
    self:Write("Panel/Next/Text", "NEXT")
    self:Tap("Panel/Again", function() ProcedureLevel.Start(level) end)
    self:Write("Panel/House/Text", "MAP_TEAHOUSE")
    self:Tap("Panel/House", Town.GoHome)
    local next = index and Progress.LEVELS[index + 1]
    self:Tap("Panel/Next", function() if next then ProcedureLevel.Start(next.id) else Town.GoHome() end end)
    if not next then self:HideHouse() end
end

return Win
