-- A floor of the Bell Tower: a level whose end is a blessing, and where a fall ends the climb.

require "Tower"

local Forms = require "UI.Forms"
local Progress = require "Progress"
local Sound = require "Sound"

local Fighting = GameEvent.FightingEvent
local TWINS, BOND = {201, 202}, 6029  -- labels, and the buff that each has while the other is near
local SHADOW = 341                    -- a label

-- The forms that end a floor.
ProcedureTower = setmetatable({WON = "UITowerPanel", LOST = "UITowerEndPanel"}, {__index = ProcedureLevel})

function ProcedureTower:OnEnter()
    Tower.Enter(GameEntry.Procedure:GetData("NextLevelId"))
    self.goesOn, self.hasBegun, self.hasBars, self.isBound = false, false, false, false
    ProcedureLevel.OnEnter(self)
    -- Foes have the player's level, and grow with each round of the tower.
    GameEntry.Character:GetMainPlayerData().Level = Progress.GetRank() + Tower.GetRound() - 1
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

function ProcedureTower:Watch()
    if self.isOver then return end
    if not self.hasBegun and GameEntry.SceneData.IsGameStart then self:Begin() end
    if self.row.SCRIPT_ID == "TowerTwins" then self:WatchTwins() end
end

-- Their bars, and the beam that joins them while nothing hurts them.
function ProcedureTower:WatchTwins()
    local one, other = GameEntry.Character:GetCharacterByLabel(TWINS[1]), GameEntry.Character:GetCharacterByLabel(TWINS[2])
    if one and other and not self.hasBars then
        self.hasBars = true
        BGEvent.SendEvent(Fighting.EVENT_DOUBLE_MONSTER_LAB, table.concat(TWINS, "|"))
        BGEvent.SendEvent(Fighting.EVENT_SHOW_DOUBLE_HP, true)
    end
    local isBound = one ~= nil and other ~= nil and one.BuffComponent:IsHaveBuff(BOND)
    if isBound == self.isBound then return end
    self.isBound = isBound
    if one then
        BGEvent.SendEvent(Fighting.EVENT_PLAYER_CONNET_TARGET,
            one.CharacterData.CharacterID .. "|" .. (isBound and other.CharacterData.CharacterID or 0))
    end
end

function ProcedureTower:Decide()
    self.isDecided = true
    Tower.KeepRecord()
end

function ProcedureTower:GetCost() return "TOWER_COST" end

function ProcedureTower:Escape()
    local card = Forms.Get(self.WON)
    if card then card:Leave() else ProcedureLevel.Escape(self) end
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
