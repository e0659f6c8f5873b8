-- A finger shows how a button is used: "fist|tap|3" = that button, what the finger does (tap, hold or drag), seconds.
-- It goes as soon as the player has done it, or lets his fighter play by himself. What is shown for long must be learnt: the
-- finger comes back until it is. Who has won the level needs no lessons there.

local Progress = require "Progress"

local Finger = {}

local CASTS = GameEvent.FightingEvent.EVENT_FIGHT_UIINPUT_ATTACK_SKILL
local LONG, RESTS = 10, 5  -- seconds
local HAND = 90            -- how far it reaches below what it points at

-- Where a press is not enough: it may come while he lies on the ground, a thumb may run the wrong way, and a button that was
-- held through a film does nothing any more.
local function IsInState(player, name) return player.m_CharacterAI:IsInState(CHARACTER_STATE[name]) end
local DONE = {
    stick = function(player, from)
        return player.Object.Position.x > from + 1 and (player.IsInVehicle or IsInState(player, "CS_MOVE"))
    end,
    fist = function(player, _, isPressed) return isPressed and IsInState(player, "CS_SKILL") end,
    jump = function(player) return IsInState(player, "CS_JUMPUP") end,
    roll = function(player) return IsInState(player, "CS_Dodge") end,
}

function Finger:OnOpen(parameter)
    self:Forget()
    local name, motion, seconds = parameter:match("^(.-)|(.-)|(.-)$")
    local panel = require("UI.BattlePanel").Current
    local button = panel and panel:GetButton(name)
    if button then panel:Reveal(name) end
    local skill = tonumber(name:match("^skill(%d)$"))
    local isLans = skill and motion ~= "tap"  -- Dou's buttons are used in other ways
    local fight = ProcedureLevel.current
    local isKnown = fight and Progress.GetStars(fight.level)
    local player = GameEntry.Character:GetMainPlayer()
    if not button or not button.Active or not player or isKnown or GlobalCacheValueManager.IsCloseGuide or
        (isLans and Progress.GetFighter() ~= 1) then return self:Close() end
    self.target, self.floor = button, panel:GetButton("BottomRightAnchor")
    self.motion, self.seconds = motion, tonumber(seconds) or 3
    self.isDone, self.from = DONE[name], player.Object.Position.x
    self.icon = skill and button:FindChild("Texture"):Get("TextureView")
    self:Follow()
    self:Point(true)
    if skill then self:AwaitSkill(skill) end
    self.button, self.keys = button:Get("Button"), button:GetAllBelow("KeyCap")
    UpdateBeat:Add(Finger.Update, self)
end

-- His first skill is the fist.
function Finger:AwaitSkill(number)
    self.onCast = function(skill)
        local player = GameEntry.Character:GetMainPlayerData()
        local isHis = skill.m_SkillOwner.CharacterData.CharacterID == player.CharacterID
        if isHis and skill.m_SkillID == player.Skills[number + 1].nSkillID then self:Close() end
    end
    BGEvent.RegistEvent(CASTS, self.onCast)
end

-- A hand from below would be out of the picture, unless it draws the way to go.
function Finger:Follow()
    self.screen.Position = self.floor.Position
    local floor = self.screen.LocalPosition.y
    self.screen.Position = self.target.Position
    local isLow = self.motion ~= "drag" and self.screen.LocalPosition.y < floor + HAND
    self.screen.LocalEuler = Vec3(0, 0, isLow and -90 or 0)
end

function Finger:Point(isSeen)
    self.isSeen, self.left = isSeen, isSeen and self.seconds or RESTS
    self:Part("Finger").Active = isSeen
    if isSeen then self:Part("Finger", "Animation"):Play(self.motion) end
end

function Finger:IsPressed()
    for _, key in pairs(self.keys) do
        if key.Pressed then return true end
    end
    return self.button and self.button.Pressed
end

function Finger:IsLearnt()
    if GameEntry.SceneData.AutoFight then return true end
    local player = GameEntry.Character:GetMainPlayer()
    if self.isDone then return player and self.isDone(player, self.from, self:IsPressed()) end
    return not self.onCast and self:IsPressed()
end

function Finger:Update(seconds, unscaledSeconds)  -- a lesson may slow the world down
    if seconds == 0 then return end
    if self:IsLearnt() then return self:Close() end
    local isGrey = self.icon and self.icon.Grey > 0  -- what lacks power is shown when there is enough
    local isThere = self.target.Active and not isGrey  -- a film has no buttons
    self:Part("Finger").Active = self.isSeen and isThere
    if not isThere then return end
    self:Follow()  -- the window may change
    self.left = self.left - unscaledSeconds
    if self.left > 0 then return end
    if self.isSeen and self.seconds < LONG then return self:Close() end
    self:Point(not self.isSeen)
end

function Finger:Forget()
    UpdateBeat:Remove(Finger.Update, self)
    if self.onCast then BGEvent.UnRegistEvent(CASTS, self.onCast) end
    self.onCast = nil
end

Finger.OnClose = Finger.Forget

return Finger
