-- A lever in the training court brings another player's fighter, and any of its signs sends him home.

local Forms = require "UI.Forms"
local Progress = require "Progress"

local Fighting = GameEvent.FightingEvent
local LEVER, LABEL, FIRST_SIGN, LAST_SIGN = 340, 341, 351, 362  -- labels in the court

local Rival = {}

local function SendHome()
    local rival = GameEntry.Character:GetCharacterByLabel(LABEL)
    if not rival then return end
    local property = rival.CharacterData.m_CharacterProperty
    property.IsLockHP = false  -- his second wind
    property:SetCurHP(0)
    rival:JudgeIsDie()
end

local function OnBroken(label)
    if label >= FIRST_SIGN and label <= LAST_SIGN then return SendHome() end
    if label ~= LEVER then return end
    Forms.Hide("UIStoryPanel")  -- the monk's words would stand over his first blows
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
