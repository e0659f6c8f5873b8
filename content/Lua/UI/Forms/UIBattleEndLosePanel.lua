-- He fell too often. Once more?

local Sound = require "Sound"

local Lose = {}

function Lose:OnOpen()
    self:Rest()
    Sound.PlayEnd(self.screen, false)
    self:Write("Panel/Plate/Title", "AGAIN_TITLE")
    self:Write("Panel/Text", "AGAIN_TEXT")
    self:Write("Panel/Leave/Text", "PAUSE_LEAVE")
    self:Write("Panel/Again/Text", "AGAIN")
    self:Tap("Panel/Leave", Town.GoHome)
    self:Tap("Panel/Again", function() ProcedureLevel.Start(ProcedureLevel.level) end)
end

return Lose
