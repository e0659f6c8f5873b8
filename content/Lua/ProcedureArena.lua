-- A level: the fight in its place, until the player leaves it.

ProcedureArena = {}

function ProcedureArena:OnEnter()
    -- A level's first map bears its number.
    local map = DataConfigMapConfigInfoList.Singleton():GetInfoById(GameEntry.Procedure:GetData("NextLevelId"))
    self.court = require("Court").Open(World:Find(map.SCENE_ID))
    self.court.hud.OnPause = function() self:Pause() end
end

function ProcedureArena:Pause()
    if self.menu then return end
    GameEntry.Base.GameSpeed = 0
    self.court:SetVeiled(true)
    self.menu = require("UI.Pause").Open()
    self.menu.OnStay = function() self:GoOn() end
    self.menu.OnLeave = function() BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin) end
end

function ProcedureArena:GoOn()
    if not self.menu then return end
    self.menu:Close()
    self.menu = nil
    self.court:SetVeiled(false)
    GameEntry.Base:ResetGameSpeed()
end

-- Also called when the fight has never begun.
function ProcedureArena:OnLeave()
    if not self.court then return end
    self:GoOn()
    self.court:Close()
    self.court = nil
end
