-- A finger shows how a button is used: "fist|tap|3" = that button, what the finger does (tap, hold or drag), seconds.
-- It goes as soon as the player does it, or lets his fighter play by himself.

local Finger = {}

local MOVES = GameEvent.FightingEvent.EVENT_FIGHT_UIINPUT_MOVE_DIRECTION

function Finger:OnOpen(parameter)
    local name, motion, seconds = parameter:match("^(.-)|(.-)|(.-)$")
    local panel = require("UI.BattlePanel").Current
    local button = panel and panel:GetButton(name)
    if not button then return self:Close() end
    self.screen.Position = button.Position
    local isLow = self.screen.LocalPosition.y < -270  -- a hand from below would be out of the picture
    self.screen.LocalEuler = Vec3(0, 0, isLow and -90 or 0)
    self:Part("Finger", "Animation"):Play(motion)
    self:Forget()
    if name == "stick" then
        self.onMove = function() self:Close() end
        BGEvent.RegistEvent(MOVES, self.onMove)
    end
    self.button, self.left = button:Get("Button"), tonumber(seconds) or 3
    self.keys = (name == "stick" and button.Parent or button):GetAllBelow("KeyCap")
    UpdateBeat:Add(Finger.Update, self)
end

function Finger:Update(seconds, unscaledSeconds)  -- a lesson may slow the world down
    self.left = self.left - unscaledSeconds
    if self.left <= 0 or GameEntry.SceneData.AutoFight or (self.button and self.button.Pressed) then return self:Close() end
    for _, key in pairs(self.keys) do
        if key.Pressed then return self:Close() end
    end
end

function Finger:Forget()
    UpdateBeat:Remove(Finger.Update, self)
    if self.onMove then BGEvent.UnRegistEvent(MOVES, self.onMove) end
    self.onMove = nil
end

Finger.OnClose = Finger.Forget

return Finger
