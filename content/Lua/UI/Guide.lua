-- Helps whoever does not know on: an arrow at the picture's edge toward foes that he does not see, and a finger on the fist
-- when he sees some and does not strike. Fists alone pass below who flies: there it points at the jump, too.
--
--     local guide = require("UI.Guide").Open(screen)
--     guide:Update()    -- in each frame

local Forms = require "UI.Forms"

local LOOK = 0.25  -- seconds from one look to the next
local LOST = 1.5  -- seconds; most who run out of the picture are back by then
local IDLE = 15  -- seconds
local ABOVE = 1  -- metres

local Guide = {}
Guide.__index = Guide

-- Whether one of them is seen, how far away the nearest is, to the left below 0, and whether one flies whom he sees.
local function FindFoes(player)
    local characters, x, nearest = GameEntry.Character, player.Object.Position.x, nil
    local isSeen, isAbove = false, false
    for _, data in pairs(characters:GetAllCharacterDatas()) do
        local one = data.CampType == CampType.Enemy and characters:GetCharacterByCharacterID(data.CharacterID)
        if one and one.Visible and not one.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE) then
            local place = one.Object.Position
            if GameEntry.Camera:IsInView(place + Vec3(0, 1, 0)) then
                isSeen, isAbove = true, isAbove or data.CharacterInfo.MODEL_POSTION > ABOVE
            elseif not nearest or math.abs(place.x - x) < math.abs(nearest) then
                nearest = place.x - x
            end
        end
    end
    return isSeen, nearest, isAbove
end

function Guide:Point(side)
    for _, name in ipairs({"FoesLeft", "FoesRight"}) do self.arrow:FindChild(name).Active = name == side end
end

-- "Go!" points the way already.
local function IsToldToGo() return GameEntry.UI.Object:FindChild("UI Root/Tips/UICamera/Anchor/UIFightGo").Active end

function Guide:Update()
    local now = World.GameTime
    if now < self.nextLook then return end
    self.nextLook = now + LOOK
    local player = GameEntry.Character:GetMainPlayer()
    local isSeen, way, isAbove = false, nil, false
    if player then isSeen, way, isAbove = FindFoes(player) end
    if isSeen or not way or IsToldToGo() then self.lostSince = now end
    self:Point(now - self.lostSince > LOST and (way < 0 and "FoesLeft" or "FoesRight") or nil)

    if not isSeen or now - player.m_LastHitTime < IDLE then self.idleSince = now end
    if now - self.idleSince < IDLE then return end
    self.idleSince = now
    self.isJump = isAbove and not self.isJump
    Forms.Show("UITargetIndicatorPanel", self.isJump and "jump|tap|6" or "fist|tap|6")
end

local function Open(screen)
    local arrow = World:Spawn("UI/UIPrefab/UIHUD/FoeArrow.template", screen)
    arrow:SetTreeLayer(screen.Layer)
    return setmetatable({arrow = arrow, nextLook = 0, lostSince = World.GameTime, idleSince = World.GameTime}, Guide)
end

return {Open = Open}
