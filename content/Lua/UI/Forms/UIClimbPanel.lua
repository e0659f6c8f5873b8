-- The monk's question: up the Bell Tower?

local Climb = {}

function Climb:OnOpen()
    self:Rest()
    self:Write("Panel/Title", "LEVEL_TOWER")
    self:Write("Panel/Text", "TOWER_DOOR")
    self:Part("Panel/Record").Active = Tower.GetRecord() > 0
    self:Part("Panel/Record/Number", "Label").Text = tostring(Tower.GetRecord())
    self:Write("Panel/Record/Word", "TOWER_RECORD")
    self:Part("Panel/Record/Goal").Active = false
    self:Write("Panel/Climb/Text", "TOWER_CLIMB")
    self:Tap("Panel/Climb", Tower.Start)
    self:Tap("Panel/Close", function() self:Close() end)
end

function Climb:OnClickMaskRoot() self:Close() end

return Climb
