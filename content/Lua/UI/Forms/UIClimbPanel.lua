-- The monk's question: up the Bell Tower?

local Climb = {}

function Climb:OnOpen()
    self:Rest()
    self:Write("Panel/Title", "LEVEL_TOWER")
    self:Write("Panel/Text", "TOWER_DOOR")
    local record = Tower.GetRecord()
    self:Part("Panel/Record").Active = record > 0
    if record == 0 then self:CloseGap(66, {"Climb"}) end
    self:Part("Panel/Record/Number", "Label").Text = tostring(record)
    self:Write("Panel/Record/Word", "TOWER_RECORD")
    self:Part("Panel/Record/Goal").Active = false
    self:Write("Panel/Climb/Text", "TOWER_CLIMB")
    self:Tap("Panel/Climb", Tower.Start)
    self:Tap("Panel/Close", function() self:Close() end)
end

function Climb:OnClickMaskRoot() self:Close() end

return Climb
