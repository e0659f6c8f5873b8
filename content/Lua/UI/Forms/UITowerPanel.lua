-- A floor is won. Which of three blessings goes on with him?

local Sound = require "Sound"

local MUSIC = 4

local Blessings = {}

function Blessings:OnOpen()
    Sound.PlayEnd(self.screen, MUSIC)
    self:Write("Panel/Title", "TOWER_WON", Tower.GetFloor())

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
    self:After(0.8, function() self.isReady = true end)  -- his thumb may still be fighting

    local hasAll = #offer == 0
    self:Write("Panel/Text", hasAll and "TOWER_ALL" or "TOWER_CHOOSE")
    self:Part("Panel/Next").Active = hasAll
    self:Write("Panel/Next/Text", "NEXT")
    self:Tap("Panel/Next", function() self:Choose() end)
end

function Blessings:Choose(blessing)
    if not self.isReady or self.isChosen then return end
    self.isChosen = true
    Sound.Play("coin")
    ProcedureTower:GoOnTo(Tower.GoOn, blessing)
end

return Blessings
