-- The title: the fighters in the evening court, and the way into the first level, or into the tea house.

local Forms = require "UI.Forms"
local Progress = require "Progress"

local TITLE_MUSIC = 1
local ESCAPE = GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE

ProcedureLogin = {}

-- Escape closes what lies uppermost: a dialog, the way to the others, a page, a form. Then the game.
function ProcedureLogin.OnEscape()
    local isClosed = UITipManager.Singleton():CloseDialog() or require("Online").GiveUp() or
        ProcedureLogin.title:Back() or Forms.CloseNewest()
    if not isClosed then GameEntry.Base:Quit() end
end

function ProcedureLogin:OnEnter()
    require("UI.Loading").Close()
    self.place = World:Spawn("Scenes/Title.scene")
    self.title = require("UI.Title").Open()
    self.title.OnStart = function()
        if Town.IsOpen() then Town.Enter() else ProcedureLevel.Start(Progress.LEVELS[1].id) end
    end
    self.title.OnTogether = require("Online").Meet
    BGEvent.RegistEvent(ESCAPE, ProcedureLogin.OnEscape)
    self.figure = Clothes.ShowFigure(Progress.GetFighter(), self.place:FindChild("Fighter"))
    for _, name in ipairs({"Monk", "Imp"}) do
        self.place:FindChild(name):GetBelow("Animation"):Play("idle")
    end
    SoundExtension.PlayMusic(GameEntry.Sound, TITLE_MUSIC)
    require("Online").OnTitle()
end

-- Also called when the title has never come.
function ProcedureLogin:OnLeave()
    if LuaUtil.Stays(self) or not self.title then return end
    BGEvent.UnRegistEvent(ESCAPE, ProcedureLogin.OnEscape)
    Forms.HideAll()
    self.title:Close()
    GameEntry.Character:HideUIModel(self.figure)
    self.place:Destroy()
    self.title = nil
end
