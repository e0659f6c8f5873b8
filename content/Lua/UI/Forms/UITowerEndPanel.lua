-- He fell: so many floors, the record, and what he had with him.

local Sound = require "Sound"

local End = {}

function End:OnOpen()
    self:Rest()
    Sound.PlayEnd(self.screen, false)
    self:Write("Panel/Plate/Title", "TOWER_OVER")
    self:Part("Panel/Floors/Number", "Label").Text = tostring(Tower.GetFloor() - 1)
    self:Write("Panel/Floors/Word", "TOWER_REACHED")
    self:Part("Panel/Record/Number", "Label").Text = tostring(Tower.GetRecord())
    self:Write("Panel/Record/Word", Tower.IsRecord() and "TOWER_NEW_RECORD" or "TOWER_RECORD")
    self:Part("Panel/Record/Glow").Active = Tower.IsRecord()
    self:ShowBlessings(Tower.GetChosen())
    self:Write("Panel/Leave/Text", "PAUSE_LEAVE")
    self:Write("Panel/Again/Text", "TOWER_AGAIN")
    self:Tap("Panel/Leave", Town.GoHome)
    self:Tap("Panel/Again", function() ProcedureTower:GoOnTo(Tower.Start) end)
end

-- Side by side; many in two rows.
function End:ShowBlessings(blessings)
    if #blessings == 0 then return self:CloseGap(84, {"Leave", "Again"}) end
    local icon, row = self:Part("Panel/Blessings/Icon"), self:Part("Panel/Blessings")
    local isHigh = #blessings > 8
    local wide = isHigh and (#blessings + 1) // 2 or #blessings
    for index, blessing in ipairs(blessings) do
        local one, column, line = icon:Copy(row), (index - 1) % wide, (index - 1) // wide
        one.Active = true
        one.LocalPosition = Vec3((column - (wide - 1) / 2) * 58, isHigh and 25 - 50 * line or 0, 0)
        one.Scale = Vec3(1, 1, 1) * (isHigh and 0.85 or 1)
        one:FindChild("Sign"):Get("Sprite").Name = blessing.icon
    end
end

return End
