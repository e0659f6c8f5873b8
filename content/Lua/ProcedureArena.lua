-- A level: the fight in its place, until the player leaves it.

ProcedureArena = {}

function ProcedureArena:OnEnter()
    -- A level's first map bears its number.
    local level = GameEntry.Procedure:GetData("NextLevelId")
    local map = DataConfigMapConfigInfoList.Singleton():GetInfoById(level)
    self.court = require("Court").Open(World:Find(map.SCENE_ID))
    self.court.hud.OnPause = function() self:Pause() end
    self.OnEscape = function() if self.menu then self:GoOn() else self:Pause() end end
    BGEvent.RegistEvent(GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    self.court.OnWon = function()
        -- After the last level the first one again.
        local next = DataConfigMapConfigInfoList.Singleton():GetInfoById(level + 1) and level + 1 or 1001
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureArena|" .. next .. "|0")
    end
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
    BGEvent.UnRegistEvent(GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    self.court:Close()
    self.court = nil
end
