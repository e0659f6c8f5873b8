-- Who fights? Both stand there in their clothes, and thumbs may turn them.

local Figure = require "UI.Figure"
local Progress = require "Progress"

local Fighters = {}

function Fighters:OnOpen()
    if self.figures then return end
    self:Rest()
    self.figures = {}
    self:Write("Panel/Title", "FIGHTERS")
    for fighter = 1, 2 do
        local figure = Figure.Show(self:Part("Panel/Figure" .. fighter), fighter)
        figure.OnTap = function() self:Choose(fighter) end
        self.figures[fighter] = figure
        self:Write("Panel/Choose" .. fighter .. "/Text", Roles[fighter].name)
        self:Tap("Panel/Choose" .. fighter, function() self:Choose(fighter) end)
    end
    self:Tap("Panel/Close", function() self:Close() end)
    self:ShowChosen()
end

function Fighters:Choose(fighter)
    Progress.SetFighter(fighter)
    self.figures[fighter]:Cheer()
    self:ShowChosen()
end

function Fighters:ShowChosen()
    for fighter = 1, 2 do
        local isHe = fighter == Progress.GetFighter()
        self:Part("Panel/Figure" .. fighter .. "/Floor", "Sprite").Name = isHe and "disc.gold" or "disc.plum"
        self:Part("Panel/Choose" .. fighter, "Sprite").Name = isHe and "btn.gold" or "btn.plum"
    end
end

function Fighters:OnClickMaskRoot() self:Close() end

function Fighters:OnClose()
    for _, figure in ipairs(self.figures) do figure:Hide() end
end

return Fighters
