-- A finger shows how a button is used: "fist|tap|3" = that button, what the finger does (tap, hold or drag), seconds.
-- It goes as soon as the player does it.

local Finger = {}

function Finger:OnOpen(parameter)
    local name, motion, seconds = parameter:match("^(.-)|(.-)|(.-)$")
    local panel = require("UI.BattlePanel").Current
    local button = panel and panel:GetButton(name)
    if not button then return self:Close() end
    self.screen.Position = button.Position
    self:Part("Finger", "Animation"):Play(motion)
    self.turn = (self.turn or 0) + 1
    local turn = self.turn
    self:After(tonumber(seconds) or 3, function()
        if self.turn == turn then self:Close() end
    end)
    StartRoutine(self.screen, function()
        while self.turn == turn and button.Object ~= nil and not self:IsDone(button) do NextFrame() end
        if self.turn == turn then self:Close() end
    end)
end

function Finger:IsDone(button)
    local touched = button:Get("Button")
    return touched ~= nil and touched.Pressed
end

return Finger
