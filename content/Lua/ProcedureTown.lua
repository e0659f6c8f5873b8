-- The tea house, where nobody fights: one walks about, and talks to whoever is near.

local Birds = require "Town.Birds"
local Forms = require "UI.Forms"
local People = require "Town.People"
local Progress = require "Progress"
local Sound = require "Sound"

local Scene, Sys, UI = GameEvent.SceneEvent, GameEvent.SysEvent, GameEvent.UIEvent

local LEVEL = 1301
-- The roof, the rail, the tree's lanterns, and the floor.
local PERCHES = {Vec3(-5.9, 4.38, 4.75), Vec3(-0.4, -0.02, -2.2), Vec3(-4.4, 4.38, 4.75), Vec3(1.9, 0.94, 3.55),
    Vec3(-3.2, 4.38, 4.75), Vec3(4.6, -0.02, -2.4), Vec3(3.4, 0.94, 3.55), Vec3(0.3, -0.02, -2.6), Vec3(4.9, 0.94, 3.55),
    Vec3(-3.6, -0.02, -2.3), Vec3(0.85, 2.64, 3.45), Vec3(1.5, -0.02, 0.9), Vec3(5.6, 0.94, 3.55), Vec3(-5.1, 4.38, 4.75)}

ProcedureTown = {}
Town = {}

-- It is open once the first level is won.
function Town.IsOpen() return Progress.GetWon() > 0 end
function Town.Enter() ProcedureLevel.Start(LEVEL) end

-- Where one goes who leaves a level.
function Town.GoHome()
    if Town.IsOpen() then Town.Enter() else BGEvent.SendEvent(Scene.EVENT_SCENE_BackToLogin) end
end

function ProcedureTown:OnEnter()
    GameEntry.SceneData:InitData(LEVEL)
    GameEntry.Camera:SetCameraEnable(true)
    self.panel = require("UI.TownPanel").Open("MAP_TEAHOUSE")
    self.panel.OnPause = function() self:Pause() end
    self.panel.OnTalk = function() self:Talk() end
    self.panel.OnPerson = function(person) self:Call(person) end
    self.panel.OnEmoji = People.Greet
    self.fighter = Progress.GetFighter()
    Roles.Enter(Progress.GetFighter(), Progress.GetRank(), Progress.GetWon())
    People.Enter()
    require("Online").TellBeaten()
    local scene = World:Find("TeaHouse")
    self.birds = Birds.Enter(scene, PERCHES)
    self.anvil = scene:FindChild("Anvil")
    People.Welcome(scene)
    scene:FindChild("Festival").Active = Progress.GetWon() == #Progress.LEVELS

    self.OnStoryOver = function() self:OpenOffer() end
    self.OnEscape = function() self:Escape() end
    BGEvent.RegistEvent(UI.EVENT_UI_STORY_OVER, self.OnStoryOver)
    BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    UpdateBeat:Add(ProcedureTown.Update, self)
end

function ProcedureTown:Update(seconds)
    local player = GameEntry.Character:GetMainPlayer()
    self.birds:Update(seconds, People.GetFeet(), player and player.Object.Position)
    People.Forge(self.anvil)
    if self.fighter ~= Progress.GetFighter() and not self:IsChoosing() then
        self.fighter = Progress.GetFighter()
        return Town.Enter()  -- the two change places
    end
    if not player or self.partner then return end
    self.panel:Update()
    People.LetWalk(player)
    local person, one = People.FindNearest(player)
    self.panel:Offer(person)
    People.Mark(one and person)
    People.Follow(self.panel)
end

-- Whether a form is open in which one chooses who fights.
function ProcedureTown:IsChoosing() return Forms.Get("UIFighterPanel") or Forms.Get("UILevelPanel") end

-- ---- Talk ----

function ProcedureTown:Talk()
    local player = GameEntry.Character:GetMainPlayer()
    local person, one = People.FindNearest(player)
    if not person then return end
    if not one then return person:open() end  -- a thing
    self.partner = person
    self.panel:Offer(nil)
    People.Talk(player, person, one)
end

-- A tap on somebody: who is too far away to talk shows at once what he has.
function ProcedureTown:Call(person)
    if self.menu then return end  -- it has opened under his finger
    if person == People.FindNearest(GameEntry.Character:GetMainPlayer()) then self:Talk() else person.open() end
end

function ProcedureTown:OpenOffer()
    local partner = self.partner
    self.partner = nil
    if partner and partner.open then partner.open() end
end

-- ---- The menu ----

-- Closes what lies uppermost, and a talk with it; where nothing does, the menu opens.
function ProcedureTown:Escape()
    if self.menu then
        Sound.Play("click")
        if not self.menu:Back() then self:GoOn() end
        return
    end
    self.partner = nil
    local isClosed = UITipManager.Singleton():CloseDialog() or require("Online").GiveUp() or Forms.CloseNewest()
    if not isClosed then self:Pause() end
end

function ProcedureTown:Pause()
    if self.menu then return end
    self.partner = nil  -- a talk ends, or it would go on behind the menu
    Forms.Hide("UIStoryPanel")
    Sound.Play("dialog")
    self.language = UILanguage.m_LanguageType
    self.menu = require("UI.Pause").Open()
    self.menu.OnStay = function() self:GoOn() end
    self.menu.OnLeave = function() BGEvent.SendEvent(Scene.EVENT_SCENE_BackToLogin) end
end

function ProcedureTown:GoOn()
    self.menu:Close()
    self.menu = nil
    if UILanguage.m_LanguageType ~= self.language then Town.Enter() end  -- everybody speaks the other one now
end

-- Also called when the level has never begun.
function ProcedureTown:OnLeave()
    if not self.panel or LuaUtil.Stays(self) then return end
    if self.menu then self.menu:Close() end
    UpdateBeat:Remove(ProcedureTown.Update, self)
    BGEvent.UnRegistEvent(UI.EVENT_UI_STORY_OVER, self.OnStoryOver)
    BGEvent.UnRegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    Forms.HideAll()
    GameEntry.Camera:SetCameraEnable(false)  -- the title has a camera of its own
    self.panel:Close()
    self.panel, self.menu, self.partner = nil, nil, nil
end
