-- Who practises: the player alone, or with others.

local Progress = require "Progress"

local Court = {}

function Court:OnOpen()
    self:Rest()
    self:Write("Panel/Title", "MAP_COURT")
    self:Write("Panel/Alone/Text", Progress.TRAINING.name)
    self:Write("Panel/Together/Text", "TOGETHER")
    self:Tap("Panel/Alone", function() ProcedureLevel.Start(Progress.TRAINING.id) end)
    self:Tap("Panel/Together", function()
        self:Close()
        require("Online").Meet()
    end)
    self:Tap("Panel/Close", function() self:Close() end)
end

function Court:OnClickMaskRoot() self:Close() end

return Court
