-- What the level is about, until the player taps.

local Notice = {}

function Notice:OnOpen()
    self:Rest()
    self:Write("Panel/Title", "NOTICE_TITLE")
    self:Write("Panel/Text", "NOTICE_TEXT")
    self:Write("Panel/Go/Text", "PAUSE_ON")
    self:Tap("Panel/Go", function() self:Close() end)
    self:HoldFight()
end

function Notice:OnClickMaskRoot() self:Close() end

return Notice
