-- The title: the fighters in the evening court, and the way into the first level.

local Forms = require "UI.Forms"
local Progress = require "Progress"

local TITLE_MUSIC = 1
local ESCAPE = GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE

ProcedureLogin = {}

function ProcedureLogin.Quit() GameEntry.Base:Quit() end

function ProcedureLogin:OnEnter()
    require("UI.Loading").Close()
    self.place = World:Spawn("Scenes/Title.scene")
    self.title = require("UI.Title").Open()
    -- The levels can be chosen once the first one is won.
    self.title.OnStart = function()
        if Progress.GetWon() == 0 then ProcedureLevel.Start(Progress.LEVELS[1].id)
        else Forms.Show("UILevelPanel", ProcedureLevel.Start) end
    end
    BGEvent.RegistEvent(ESCAPE, ProcedureLogin.Quit)
    for _, name in ipairs({"Hero", "Monk", "Imp"}) do
        self.place:FindChild(name):GetBelow("Animation"):Play("idle")
    end
    SoundExtension.PlayMusic(GameEntry.Sound, TITLE_MUSIC)
    require("Online").OnTitle()
end

-- Also called when the title has never come.
function ProcedureLogin:OnLeave()
    if not self.title then return end
    BGEvent.UnRegistEvent(ESCAPE, ProcedureLogin.Quit)
    Forms.HideAll()
    self.title:Close()
    self.place:Destroy()
    self.title = nil
end
