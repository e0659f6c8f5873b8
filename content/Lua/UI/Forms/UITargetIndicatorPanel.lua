-- A finger shows how a button is used: "fist|tap|3" = that button, what the finger does (tap, hold or drag), seconds.
-- It goes as soon as the player does it, or lets his fighter play by himself. What is shown for long must be done before
-- the level goes on: then the finger comes back. Who has won the level needs no lessons there.

local Progress = require "Progress"

local Finger = {}

local MOVES = GameEvent.FightingEvent.EVENT_FIGHT_UIINPUT_MOVE_DIRECTION
local LONG, RESTS, RETURNS = 10, 5, 3  -- seconds, seconds, times

function Finger:OnOpen(parameter)
    local name, motion, seconds = parameter:match("^(.-)|(.-)|(.-)$")
    local panel = require("UI.BattlePanel").Current
    local button = panel and panel:GetButton(name)
    if button then panel:Reveal(name) end
    local isLans = name:find("^skill") and motion ~= "tap"  -- Dou's buttons are used in other ways
    local isKnown = ProcedureLevel.level and Progress.GetStars(ProcedureLevel.level)
    if not button or not button.Active or isKnown or GlobalCacheValueManager.IsCloseGuide or
        (isLans and Progress.GetFighter() ~= 1) then return self:Close() end
    self.target = button
    self:Follow()
    self.motion, self.seconds = motion, tonumber(seconds) or 3
    self.returns = self.seconds >= LONG and RETURNS or 0
    self:Point(true)
    self:Forget()
    if name == "stick" then
        self.onMove = function() self:Close() end
        BGEvent.RegistEvent(MOVES, self.onMove)
    end
    self.button = button:Get("Button")
    self.keys = (name == "stick" and button.Parent or button):GetAllBelow("KeyCap")
    UpdateBeat:Add(Finger.Update, self)
end

function Finger:Follow()
    self.screen.Position = self.target.Position
    local isLow = self.screen.LocalPosition.y < -270  -- a hand from below would be out of the picture
    self.screen.LocalEuler = Vec3(0, 0, isLow and -90 or 0)
end

function Finger:Point(isSeen)
    self.isSeen, self.left = isSeen, isSeen and self.seconds or RESTS
    self:Part("Finger").Active = isSeen
    if isSeen then self:Part("Finger", "Animation"):Play(self.motion) end
end

function Finger:Update(seconds, unscaledSeconds)  -- a lesson may slow the world down
    if GameEntry.SceneData.AutoFight or (self.button and self.button.Pressed) then return self:Close() end
    for _, key in pairs(self.keys) do
        if key.Pressed then return self:Close() end
    end
    self:Follow()  -- the window may change
    self.left = self.left - unscaledSeconds
    if self.left > 0 then return end
    if self.isSeen and self.returns == 0 then return self:Close() end
    if self.isSeen then self.returns = self.returns - 1 end
    self:Point(not self.isSeen)
end

function Finger:Forget()
    UpdateBeat:Remove(Finger.Update, self)
    if self.onMove then BGEvent.UnRegistEvent(MOVES, self.onMove) end
    self.onMove = nil
end

Finger.OnClose = Finger.Forget

return Finger
