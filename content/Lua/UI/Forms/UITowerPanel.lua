-- A floor is won. Which of three blessings goes on with him?

local Page = require "UI.Page"
local Sound = require "Sound"

local Blessings = {}

function Blessings:OnOpen()
    self:Rest()
    Sound.PlayEnd(self.screen, true)
    local isTop = Tower.IsTop()
    if isTop then Sound.Play("bell") end
    self:Part("Panel/Bell").Active = isTop
    self:Write("Panel/Title", isTop and "TOWER_TOP" or "TOWER_WON", Tower.GetFloor())

    -- The middle one, which Enter takes, is the last to be missing.
    local offer = Tower.Offer()
    local aside = #offer == 2 and Vec3(136, 0, 0) or Vec3(0, 0, 0)
    for index, place in ipairs({2, 1, 3}) do
        local path, blessing = "Panel/Card" .. place, offer[index]
        local card = self:Part(path)
        card.Active = blessing ~= nil
        if blessing then
            card.LocalPosition = card.LocalPosition + aside
            card:FindChild("Icon"):Get("Sprite").Name = blessing.icon
            card:FindChild("Name"):Get("Label").Text = UILanguage.GetText(blessing.name)
            card:FindChild("Text"):Get("Label").Text = UILanguage.GetText(blessing.name .. "_TEXT")
            self:Tap(path, function() self:Choose(blessing) end)
        end
    end

    local hasAll = #offer == 0
    self:Write("Panel/Text", hasAll and "TOWER_ALL" or isTop and "TOWER_ANEW" or "TOWER_CHOOSE")
    self:Part("Panel/Next").Active = hasAll
    self:Write("Panel/Next/Text", "NEXT")
    self:Tap("Panel/Next", function() self:Choose() end)
    self:Write("Panel/Leave/Text", "PAUSE_LEAVE")
    self:Tap("Panel/Leave", function() self:Leave() end)
end

-- Also for Escape, which always asks, and takes the question away again.
function Blessings:Leave(always)
    if self.question and self.question:Close() then return end
    self.question = Page.AskToLeave(self.screen, ProcedureTower:GetCost(), Town.GoHome, always)
end

function Blessings:Choose(blessing)
    if self.isChosen then return end
    self.isChosen = true
    Sound.Play("coin")
    ProcedureTower:GoOnTo(Tower.GoOn, blessing)
end

return Blessings
