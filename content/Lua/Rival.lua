-- A lever in the training court brings another player's fighter.

local Progress = require "Progress"

local Fighting = GameEvent.FightingEvent
local LEVER, LABEL = 340, 341  -- labels in the court

local Rival = {}

local function OnBroken(label)
    if label ~= LEVER then return end
    local other = 3 - Progress.GetFighter()  -- so that one can tell them apart
    Roles.Challenge(other, Progress.GetRank(), Progress.GetWon(), LABEL, function(rival)
        Roles.Scale(rival, {ATTACK = 0.35, WEAPON_ATTACK = 0.35})  -- made for foes, his blows would end it at once
    end)
end

local function OnDie(who)
    if who.Label ~= LABEL then return end
    StartRoutine(GameEntry.UI.Object, function()
        Seconds(2)
        GameEntry.Character:HideCharacter(who.CharacterID)
    end)
end

function Rival.Await()
    BGEvent.RegistEvent(Fighting.EVENT_FIGHT_BROKENSCENEUNIT, OnBroken)
    BGEvent.RegistEvent(Fighting.EVENT_FIGHT_CHARACTER_DIE, OnDie)
end

function Rival.Forget()
    BGEvent.UnRegistEvent(Fighting.EVENT_FIGHT_BROKENSCENEUNIT, OnBroken)
    BGEvent.UnRegistEvent(Fighting.EVENT_FIGHT_CHARACTER_DIE, OnDie)
end

return Rival
