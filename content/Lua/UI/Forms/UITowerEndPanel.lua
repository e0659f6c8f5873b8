-- He fell: so many floors, the record, and what he had with him.

local Sound = require "Sound"

local MUSIC = 5

local End = {}

function End:OnOpen()
    Sound.PlayEnd(self.screen, MUSIC)
    local floors = Tower.GetFloor() - 1
    self:Write("Panel/Plate/Title", "TOWER_OVER")
    self:Part("Panel/Floors/Number", "Label").Text = tostring(floors)
    self:Write("Panel/Floors/Word", "TOWER_REACHED")
    self:Part("Panel/Record/Number", "Label").Text = tostring(Tower.GetRecord())
    self:Write("Panel/Record/Word", "TOWER_RECORD")
    self:Write("Panel/Leave/Text", "PAUSE_LEAVE")
    self:Write("Panel/Again/Text", "TOWER_AGAIN")
    self:Tap("Panel/Leave", function()
        if Town then Town.Enter() else BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin) end
    end)
    self:Tap("Panel/Again", function()
        ProcedureTower.goesOn = true  -- a new climb, which leaving this one must not end
        Tower.Start()
    end)
end

return End
