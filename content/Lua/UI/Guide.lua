-- Helps whoever does not know on: an arrow at the picture's edge toward foes that he does not see, and a finger on the fist
-- when he sees some and does not strike. Fists alone pass below who flies: there it points at the jump, too. And the
-- buttons let a foe shine through who stands below them.
--
--     local guide = require("UI.Guide").Open(screen)
--     guide:Update()    -- in each frame

local Forms = require "UI.Forms"

local LOOK = 0.25  -- seconds from one look to the next
local LOST = 1.5  -- seconds; most who run out of the picture are back by then
local IDLE = 15  -- seconds
local ABOVE = 1  -- metres
local NEAR = 85  -- from the middle of a button to that of who stands below it
local FAINT, FADE = 0.45, 0.2  -- how they are then, and how soon
local SURE = 0.7  -- seconds for which the looks have to agree, or the buttons would flicker

local Guide = {}
Guide.__index = Guide

-- Where the buttons are that one sees, from their corner.
local function FindButtons(corner)
    local places = {}
    for _, box in ipairs(corner:GetAllBelow("BoxCollider")) do
        if box.Object.Active then table.insert(places, corner:ToLocal(box.Object.Position)) end
    end
    return places
end

local function IsBelow(corner, buttons, place)
    local at = corner:ToLocal(UIHUDManager.Singleton():WorldToUI(place))
    for _, button in ipairs(buttons) do
        if (at.x - button.x) ^ 2 + (at.y - button.y) ^ 2 < NEAR ^ 2 then return true end
    end
    return false
end

-- Whether one of them is seen, how far away the nearest is, to the left below 0, whether one flies whom he sees, and whether
-- one stands below the buttons.
local function FindFoes(player, corner)
    local characters, x, nearest = GameEntry.Character, player.Object.Position.x, nil
    local isSeen, isAbove, isBelow, buttons = false, false, false, FindButtons(corner)
    for _, data in pairs(characters:GetAllCharacterDatas()) do
        local one = data.CampType == CampType.Enemy and characters:GetCharacterByCharacterID(data.CharacterID)
        if one and one.Visible and not one.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE) then
            local place = one.Object.Position
            if GameEntry.Camera:IsInView(place + Vec3(0, 1, 0)) then
                isSeen, isAbove = true, isAbove or data.CharacterInfo.MODEL_POSTION > ABOVE
                isBelow = isBelow or IsBelow(corner, buttons, place + Vec3(0, 0.8, 0))
            elseif not nearest or math.abs(place.x - x) < math.abs(nearest) then
                nearest = place.x - x
            end
        end
    end
    return isSeen, nearest, isAbove, isBelow
end

function Guide:Point(side)
    for _, name in ipairs({"FoesLeft", "FoesRight"}) do self.arrow:FindChild(name).Active = name == side end
end

function Guide:Fade(isFaint)
    if isFaint == self.isFaint then return end
    self.isFaint = isFaint
    local alpha = self.corner:Get("Panel").Alpha  -- a new motion shows its own beginning at once
    local fade = self.corner:Get("TweenAlpha") or self.corner:Add("TweenAlpha")
    fade.From, fade.To, fade.Duration = alpha, isFaint and FAINT or 1, FADE
    fade:Reset()
    fade:PlayForward()
end

-- Whoever aims or is shown a button sees them as they are.
function Guide:FadeBefore(isBelow, isNeeded, now)
    if isNeeded or isBelow ~= self.isBelow then self.isBelow, self.belowSince = isBelow, now end
    if isNeeded then self:Fade(false) elseif now - self.belowSince > SURE then self:Fade(isBelow) end
end

-- "Go!" points the way already.
local function IsToldToGo() return GameEntry.UI.Object:FindChild("UI Root/Tips/UICamera/Anchor/UIFightGo").Active end

function Guide:Update()
    local now = World.GameTime
    self:Point(not self.cross.Active and self.side or nil)  -- which would lie before it
    if now < self.nextLook then return end
    self.nextLook = now + LOOK
    local player = GameEntry.Character:GetMainPlayer()
    local isSeen, way, isAbove, isBelow = false, nil, false, false
    if player then isSeen, way, isAbove, isBelow = FindFoes(player, self.corner) end
    local lesson = Forms.Get("UITargetIndicatorPanel")
    local isShownOne = lesson and not lesson.parameter:match("^stick")
    self:FadeBefore(isBelow, isShownOne or self.aim.Active, now)
    if isSeen or not way or IsToldToGo() then self.lostSince = now end
    self.side = now - self.lostSince > LOST and (way < 0 and "FoesLeft" or "FoesRight") or nil

    if not isSeen or now - player.m_LastHitTime < IDLE then self.idleSince = now end
    if lesson or IsToldToGo() then self.idleSince = now end  -- a lesson, or the way, comes first
    if now - self.idleSince < IDLE then return end
    self.idleSince = now
    self.isJump = isAbove and not self.isJump
    Forms.Show("UITargetIndicatorPanel", self.isJump and "jump|tap|6" or "fist|tap|6")
end

local function Open(screen)
    local arrow = World:Spawn("UI/UIPrefab/UIHUD/FoeArrow.template", screen)
    arrow:SetTreeLayer(screen.Layer)
    local now, corner = World.GameTime, screen:FindChild("BottomRightAnchor")
    return setmetatable({arrow = arrow, corner = corner, aim = corner:FindChild("Aim/IndicatorPanel"),
        cross = corner:FindChild("Aim/CancelBtn"), isFaint = false, isBelow = false, nextLook = 0, belowSince = now,
        lostSince = now, idleSince = now}, Guide)
end

return {Open = Open}
