-- The title: the fighters in the evening court, and the way into the first level.

local Sound = require "Sound"

local FIRST_LEVEL = 1001

ProcedureLogin = {}

function ProcedureLogin:OnEnter()
    require("UI.Loading").Close()
    self.place = World:Spawn("Scenes/Title.scene")
    self.title = require("UI.Title").Open()
    self.title.OnStart = function()
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureArena|" .. FIRST_LEVEL .. "|0")
    end
    for _, name in ipairs({"Hero", "Monk", "Imp"}) do
        self.place:FindChild(name):GetBelow("Animation"):Play("idle")
    end
    Sound.PlayMusic("title", self.place)
    require("Online").OnTitle()
end

-- Also called when the title has never come.
function ProcedureLogin:OnLeave()
    if not self.title then return end
    self.title:Close()
    self.place:Destroy()
    self.title = nil
end
