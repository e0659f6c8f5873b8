-- A level: the player's fighter comes, the level's script runs, and the fight ends with a victory or with "Again?".

local Forms = require "UI.Forms"
local People = require "Town.People"
local Presents = require "Presents"
local Progress = require "Progress"
local Rival = require "Rival"
local Sound = require "Sound"

local Fighting, Scene, Sys = GameEvent.FightingEvent, GameEvent.SceneEvent, GameEvent.SysEvent

local BOSS = 3  -- Monster_Type
local SHELL = 4011  -- a buff
local LAST_REVIVE = 0.8  -- seconds until he gets up who falls when it is won

ProcedureLevel = {LOST = "UIBattleEndLosePanel"}

-- The window may lose the focus while a level loads, when nobody can pause it yet.
local wentAway = false
BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_HOME, function() wentAway = true end)

function ProcedureLevel.Start(level)
    local row = DataConfigLevelConfigInfoList.Singleton():GetInfoById(level)
    wentAway = false
    BGEvent.SendEvent(Scene.EVENT_SCENE_LOADNEXTLEVEL, row.PROCEDURE_NAME .. "|" .. level .. "|0")
end

-- The street stays where it is when he jumps, or one would not see how high he is.
local function SetSteady(steady)
    local camera = GameEntry.Camera
    camera.ScriptLockY, camera.LockY = steady, steady
end

-- He gets up where he fell, or, where the picture no longer goes, as near to the level's point for that as it does.
local function BringBack()
    local player = GameEntry.Character:GetMainPlayer()
    if not player then return end
    local lives = player.CharacterData.m_CharacterProperty:GetCurHP() > 0
    if lives and not player.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE) then return end
    local camera, place = GameEntry.Camera, GameEntry.SceneData.RelivePoint
    local x = player.Object.Position.x
    if place and (x < camera.MaxLeft or x > camera.MaxRight) then
        x = math.max(camera.MaxLeft + 1, math.min(place.Postion_X, camera.MaxRight - 1))
        player.Object.Position = Vec3(x, place.Postion_Y, place.Postion_Z)
    end
    player:ReLive(true)
end

-- Nothing that still burns or bites takes anything from him behind the card.
local function KeepLife()
    local data = GameEntry.Character:GetMainPlayerData()
    if not data then return end
    local property = data.m_CharacterProperty
    data:SetLockHP(true, property:GetCurHP() / property:GetMaxHP())
end

-- One would not see him in it when he lights the lamps.
local function DropShell()
    local player = GameEntry.Character:GetMainPlayer()
    if not player then return end
    local buffs = player.CharacterData.BuffManager
    buffs:RemoveBuff(SHELL)
    table.insert(buffs.ImmuneBuffIDs, SHELL)  -- his koi heals him, which counts as a hit and would bring it back
end

function ProcedureLevel:OnEnter()
    self.level = GameEntry.Procedure:GetData("NextLevelId")
    self.result = {seconds = 0, combo = 0, falls = 0}
    self.isAlone, self.isDecided = false, false
    ProcedureLevel.current = self  -- this table, or one that derives from it
    People.ChooseLines()
    GameEntry.SceneData:InitData(self.level)
    self.row = GameEntry.SceneData:GetCurrentLevelData()
    GameEntry.Camera:SetCameraEnable(true)
    SetSteady(true)
    self.panel = require("UI.BattlePanel").Open()
    self.panel.OnPause = function() self:Pause() end
    self.guide = require("UI.Guide").Open(self.panel.screen)
    if Progress.GetWon() == 0 and self.level == Progress.LEVELS[1].id then  -- its finger brings them, one after the other
        self.panel:HoldBack({"jump", "roll", "skill1", "skill5"})
    end
    Roles.Enter(Progress.GetFighter(), Progress.GetRank(), Progress.GetWon())

    self.OnDie = function(who) self:HearDeath(who) end
    self.OnGroupEnd = function(group)
        if group ~= 0 then return end  -- the level's own script says that it is won
        self:Decide()
        UITipManager.Singleton().CanShowTips = false  -- of power that lacks, say: they would lie across the card
        BringBack()  -- nobody lies there in the closing film
        DropShell()
    end
    self.OnCloseUp = function(begins)
        if begins and not self.isAlone and not self.isOver then self:ShowAlone(true) end
    end
    self.OnHome = function()  -- he has gone to another window
        wentAway = false
        self:Pause()
    end
    self.OnEscape = function() self:Escape() end
    BGEvent.RegistEvent(Fighting.EVENT_FIGHT_CHARACTER_DIE, self.OnDie)
    BGEvent.RegistEvent(Fighting.EVENT_FIGHT_ScriptGroupFinish, self.OnGroupEnd)
    BGEvent.RegistEvent(Fighting.EVENT_CHANGE_BATTLE_MASK_STATE, self.OnCloseUp)
    BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_HOME, self.OnHome)
    UpdateBeat:Add(ProcedureLevel.Update, self)
    Rival.Await()
    if wentAway then self.OnHome() end
end

function ProcedureLevel:Update(seconds)
    self.panel:ShowAuto()
    self.panel:ShowVehicle()
    self.panel:ShowBosses()
    self.panel:LightenCombo()
    self.panel:RevealPressed()
    self.guide:Update()
    if self.isAlone then
        if GameEntry.Camera.IsInCloseUP then self:HideOthers() else self:ShowAlone(false) end
    end
    if self.isOver or self.isDecided then return end
    self.result.seconds = self.result.seconds + seconds
    self.panel:ShowClock(self.result.seconds)
end

-- Bosses leave a chest: the power that beating them has given.
local function ShowLoot(who)
    local characters = GameEntry.Character
    local player, fallen = characters:GetMainPlayer(), characters:GetCharacterByCharacterID(who.CharacterID)
    if not player or not fallen or not fallen.Object:Get("CharacterMonster") then return end
    local row = who.MonsterInfo
    if not row or row.Monster_Type ~= BOSS or who.CampType == player.CharacterData.CampType then return end
    GameEntry.Effect:ShowDropRewardEffect(fallen.Object.Position, player, "CommonEffect/Effect_Common_Loot", "LootHud",
        "+" .. row.Kill_GetMP, "7dfff2")
end

-- It is won: nothing takes the victory away any more, not even leaving before its card. That shows the result as it is now.
function ProcedureLevel:Decide()
    if self.isDecided then return end
    self.isDecided = true
    local player, result = GameEntry.Character:GetMainPlayer(), self.result
    result.combo = player and player.MaxComboCount or 0  -- the fighter's own memory
    result.stars = Progress.Rate(self.level, result)
    Presents.Remember()
    Progress.Win(self.level, result.stars)
end

function ProcedureLevel:HearDeath(who)
    local player, result = GameEntry.Character:GetMainPlayerData(), self.result
    if self.isOver or not player then return end
    if who.CharacterID ~= player.CharacterID then return ShowLoot(who) end
    if not self.isDecided then result.falls = result.falls + 1 end
    StartRoutine(GameEntry.UI.Object, function()
        Seconds(self.isDecided and LAST_REVIVE or self.row.Revive_Time)
        if self.isOver or self.result ~= result then return end  -- another round has begun
        if result.falls > self.row.Revive_Count and not self.isDecided then return self:Lose() end
        BringBack()
    end)
end

-- "Go", pointing fingers and stories, which would show through the pause and the close-ups.
local function ShowSigns(shown)
    for _, path in ipairs({"UI Root/UICamera_0", "UI Root/Tips/UICamera"}) do
        GameEntry.UI.Object:FindChild(path):Get("Camera").Enabled = shown
    end
end

-- Names and numbers stay sharp before the blurred fight.
function ProcedureLevel:ShowNames()
    BGEvent.SendEvent(GameEvent.UIEvent.EVENT_UI_HUD_STATE_CHANGE, not self.isAlone and not self.look)
end

-- The mark below his target was refused while that was hidden.
local function MarkTarget()
    local hero = GameEntry.Character:GetMainPlayer()
    if not hero then return end
    local target = hero.MyCurrentTarget
    hero.MyCurrentTarget = nil
    hero.MyCurrentTarget = target
end

-- In the close-up of a great skill a boss would stand before its hero, and so would numbers and buttons.
function ProcedureLevel:ShowAlone(isAlone)
    self.isAlone = isAlone
    self.panel:SetDrawn(not isAlone)
    self:ShowNames()
    ShowSigns(not isAlone and not self.menu)
    if isAlone then
        self.hidden = {}
        return self:HideOthers()
    end
    for _, id in ipairs(self.hidden) do
        local one = GameEntry.Character:GetCharacterByCharacterID(id)
        if one then one:SetMeshState(true) end
    end
    MarkTarget()
end

-- Also those who come meanwhile.
function ProcedureLevel:HideOthers()
    local characters = GameEntry.Character
    local hero = characters:GetMainPlayerData().CharacterID
    for _, data in pairs(characters:GetAllCharacterDatas()) do
        local one = data.CanShowEffect and data.CharacterID ~= hero and characters:GetCharacterByCharacterID(data.CharacterID)
        if one then
            table.insert(self.hidden, data.CharacterID)
            one:SetMeshState(false)
        end
    end
end

-- Behind a form the fight is blurred and has no buttons; in a film it has none anyway.
function ProcedureLevel:SetVeiled(veiled)
    local filter = GameEntry.Camera.Object:Find("Main Camera"):Get("ScreenFilter")
    if veiled then
        self.look = self.look or {filter.Enabled, filter.Blur, filter.BlurAmount, filter.NumberOfPasses}
        filter.Enabled, filter.Blur, filter.BlurAmount, filter.NumberOfPasses = true, true, 1, 1
    elseif self.look then
        filter.Enabled, filter.Blur, filter.BlurAmount, filter.NumberOfPasses = table.unpack(self.look)
        self.look = nil
    end
    self.panel:SetActive(not veiled and not Forms.Get("UICloseFightPanel"))
    self:ShowNames()
end

-- The player has changed the filter behind the veil, which needs it too.
function ProcedureLevel:KeepVeil(isFiltered)
    if not self.menu then return end
    self.look[1] = isFiltered
    GameEntry.Camera.Object:Find("Main Camera"):Get("ScreenFilter").Enabled = true
end

function ProcedureLevel:End()
    self:GoOn()  -- it may end in the very frame of a pause
    ShowSigns(true)  -- or nobody would see its card in a close-up
    self.isOver = true
    KeepLife()
    Sound.HushFight(true)
    self:SetVeiled(true)
    Forms.Hide("UITargetIndicatorPanel")  -- there is nothing left to learn, or to say
    Forms.Hide("UIStoryPanel")
    UITipManager.Singleton():HideAllTips()
    UITipManager.Singleton().CanShowTips = true  -- that his victory cannot be saved, say
end

function ProcedureLevel:Lose()
    GameEntry.SceneData:ClearScripts()  -- or they might still call it won
    self:End()
    Forms.Show(self.LOST)
end

-- What leaving costs, as a text; nil when it costs nothing.
function ProcedureLevel:GetCost()
    return not self.isDecided and self.level ~= Progress.TRAINING.id and "PAUSE_TEXT" or nil
end

function ProcedureLevel:Pause()
    if self.menu or self.isOver then return end
    Forms.Hold(self)
    self:SetVeiled(true)
    ShowSigns(false)
    Sound.Play("dialog")
    self.menu = require("UI.Pause").Open()
    self.menu.OnStay = function() self:GoOn() end
    self.menu.question = self:GetCost()
    self.menu.OnLeave = function()
        self:GoOn()
        Town.GoHome()
    end
end

-- On the card that ends the fight it leads home. It may have been meant for the pause, a moment before that came.
function ProcedureLevel:Escape()
    if self.menu then
        Sound.Play("click")
        if not self.menu:Back() then self:GoOn() end
    elseif not UITipManager.Singleton():CloseDialog() then
        local card = Forms.Get(self.LOST) or Forms.Get("UIBattleEndWinPanel")
        if not card then self:Pause() elseif not card.rests then Town.GoHome() end
    end
end

function ProcedureLevel:GoOn()
    if not self.menu then return end
    self.menu:Close()
    self.menu = nil
    ShowSigns(not self.isAlone)
    self:SetVeiled(false)
    Forms.Release(self)
end

-- Also called when the level has never begun.
function ProcedureLevel:OnLeave()
    if not self.panel or LuaUtil.Stays(self) then return end
    self:GoOn()
    if self.isOver then
        Sound.HushFight(false)
        self:SetVeiled(false)
    end
    if self.isAlone then self:ShowAlone(false) end
    UpdateBeat:Remove(ProcedureLevel.Update, self)
    Rival.Forget()
    BGEvent.UnRegistEvent(Fighting.EVENT_FIGHT_CHARACTER_DIE, self.OnDie)
    BGEvent.UnRegistEvent(Fighting.EVENT_FIGHT_ScriptGroupFinish, self.OnGroupEnd)
    BGEvent.UnRegistEvent(Fighting.EVENT_CHANGE_BATTLE_MASK_STATE, self.OnCloseUp)
    BGEvent.UnRegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    BGEvent.UnRegistEvent(Sys.EVENT_SYS_KEYCODE_HOME, self.OnHome)
    Forms.HideAll()
    SetSteady(false)
    GameEntry.Camera:SetCameraEnable(false)  -- the title has a camera of its own
    self.panel:Close()
    self.panel, self.isOver, self.result, ProcedureLevel.current = nil, nil, nil, nil
end
