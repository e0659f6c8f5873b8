-- A floor of the Bell Tower: a level whose end is a blessing, and where a fall ends the climb.

require "Tower"

local Forms = require "UI.Forms"
local Progress = require "Progress"
local Sound = require "Sound"

local Fighting = GameEvent.FightingEvent
local TWINS, BOND, PARTED = {201, 202}, 6029, 6039  -- labels, the buff that each has near the other, and what ends it
local REMIND = 20                     -- seconds in which they stay bound, until the rule is told again
local SHADOW = 341                    -- a label
local LEVELS_A_ROUND = 4

-- The forms that end a floor.
ProcedureTower = setmetatable({WON = "UITowerPanel", LOST = "UITowerEndPanel"}, {__index = ProcedureLevel})

function ProcedureTower:OnEnter()
    Tower.Enter(GameEntry.Procedure:GetData("NextLevelId"))
    self.goesOn, self.hasBegun, self.isBound, self.bound = false, false, false, 0
    ProcedureLevel.OnEnter(self)
    -- Foes have the player's level, and grow with each round of the tower, as he does with his blessings.
    GameEntry.Character:GetMainPlayerData().Level = Progress.GetRank() + LEVELS_A_ROUND * (Tower.GetRound() - 1)
    UpdateBeat:Add(ProcedureTower.Watch, self)
end

function ProcedureTower:Begin()
    self.hasBegun = true
    if self.playsAlone then BGEvent.SendEvent(Fighting.EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true) end
    Forms.Show("UITowerRulePanel")
    Sound.Play("bell")
    if Tower.GetRound() > 1 then GameEntry.SceneData:ExecuteScript("301$TowerGuests$$$$$") end
    if self.row.SCRIPT_ID == "TowerShadow" then
        local result = self.result
        StartRoutine(GameEntry.UI.Object, function()  -- the panel is hidden in a pause
            Seconds(2)
            if self.result ~= result then return end  -- he has left
            Roles.ChallengeShadow(Progress.GetFighter(), Progress.GetRank(), Progress.GetWon(), SHADOW)
        end)
    end
end

function ProcedureTower:Watch(seconds)
    if self.isOver then return end
    if not self.hasBegun and GameEntry.SceneData.IsGameStart then self:Begin() end
    if self.row.SCRIPT_ID == "TowerTwins" then self:WatchTwins(seconds) end
end

local function IsBeaten(twin) return twin.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE) end
local function IsAlive(twin) return twin ~= nil and not IsBeaten(twin) end

local function IsBetween(player, one, other)
    local here, left, right = player.Object.Position, one.Object.Position, other.Object.Position
    return (here.x - left.x) * (here.x - right.x) < 0 and math.abs(here.z - (left.z + right.z) / 2) < 1.2
end

-- Who steps between the twins parts them, however near they stand, and so does a fall.
local function Part(one, other)
    local player = GameEntry.Character:GetMainPlayer()
    if not player or not (IsBetween(player, one, other) or IsBeaten(one) or IsBeaten(other)) then return end
    for _, twin in ipairs({one, other}) do
        twin.BuffComponent:AddBuff(PARTED, twin.CharacterData, twin.CharacterData)
    end
end

-- Their bars, and the beam that joins them while nothing hurts them.
function ProcedureTower:WatchTwins(seconds)
    local one, other = GameEntry.Character:GetCharacterByLabel(TWINS[1]), GameEntry.Character:GetCharacterByLabel(TWINS[2])
    self.panel.pair = (IsAlive(one) or IsAlive(other)) and table.concat(TWINS, "|") or nil
    if one and other then Part(one, other) end
    local isBound = one ~= nil and other ~= nil and one.BuffComponent:IsHaveBuff(BOND)
    self:Remind(isBound and seconds or 0)
    if isBound == self.isBound then return end
    self.isBound = isBound
    if one then
        BGEvent.SendEvent(Fighting.EVENT_PLAYER_CONNET_TARGET,
            one.CharacterData.CharacterID .. "|" .. (isBound and other.CharacterData.CharacterID or 0))
    end
end

function ProcedureTower:Remind(seconds)
    self.bound = seconds > 0 and self.bound + seconds or 0
    if self.bound < REMIND then return end
    self.bound = 0
    Forms.Show("UITowerRulePanel")
end

function ProcedureTower:Decide()
    self.isDecided = true
    Tower.KeepRecord()
end

function ProcedureTower:End()
    Forms.Hide("UITowerRulePanel")
    ProcedureLevel.End(self)
end

function ProcedureTower:GetCost() return "TOWER_COST" end

function ProcedureTower:Escape()
    local won = Forms.Get(self.WON)
    if not won then return ProcedureLevel.Escape(self) end
    return UITipManager.Singleton():CloseDialog() or won:Leave(true)
end

-- Another floor follows, so leaving this one does not end the climb.
function ProcedureTower:GoOnTo(start, ...)
    self.goesOn, self.playsAlone = true, GameEntry.SceneData.AutoFight
    start(...)
end

function ProcedureTower:OnLeave()
    if not self.panel or LuaUtil.Stays(self) then return end
    UpdateBeat:Remove(ProcedureTower.Watch, self)
    ProcedureLevel.OnLeave(self)
    if self.goesOn then return end
    self.playsAlone = false
    Tower.Leave()
end
