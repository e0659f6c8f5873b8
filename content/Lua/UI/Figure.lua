-- A fighter who stands in a form, in his clothes. A thumb turns him.
--
--     local figure = require("UI.Figure").Show(form:Part("Panel/Lan"), 1)    -- a copy of Figure.template
--     figure:Dress()      -- he has changed his clothes
--     figure:Cheer()
--     figure:Hide()       -- with the form
--     function figure.OnTap() ... end

local Figure = {}
Figure.__index = Figure

local IDLE, WIN = 10101, 11201  -- rows of CharacterAnimation
local FRONT = 170  -- degrees
local TURN = 0.7   -- for each pixel of the thumb's way

function Figure:Dress() Clothes.Dress(self.id, true, self.fighter) end

function Figure:Cheer()
    local model = GameEntry.Character:GetUIModel(self.id)
    if model then UIModelPlayAnimationHelper.Play(model, WIN, IDLE) end
end

function Figure:Hide() GameEntry.Character:HideUIModel(self.id) end

function Figure:Turn(way)
    self.yaw = self.yaw - way * TURN
    self.place.LocalEuler = Vec3(0, self.yaw, 0)
end

local function Show(stand, fighter)
    local self = setmetatable({fighter = fighter, yaw = FRONT, place = stand:FindChild("Place")}, Figure)
    self.id = Clothes.ShowFigure(fighter, self.place)
    self:Turn(0)
    local button, isTurned = stand:Get("Button"), false
    button.Press = function(_, down) if down then isTurned = false end end
    button.Drag = function(_, way)
        isTurned = isTurned or math.abs(way.x) > 2
        self:Turn(way.x)
    end
    button.Click = function() if self.OnTap and not isTurned then self.OnTap() end end
    return self
end

return {Show = Show}
