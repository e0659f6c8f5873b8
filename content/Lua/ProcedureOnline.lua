-- The level in which players of several games meet. It goes on while somebody looks at the menu.

local Online = require "Online"

ProcedureOnline = {}

function ProcedureOnline:OnEnter()
    GameEntry.SceneData:InitData(GameEntry.Procedure:GetData("NextLevelId"))
    GameEntry.SceneData.IsGameStart = true
    GameEntry.Camera:SetCameraEnable(true)
    self.panel = require("UI.BattlePanel").Open()
    self.panel.OnPause = function() self:OpenMenu() end
    self.OnEscape = function() if self.menu then self:CloseMenu() else self:OpenMenu() end end
    BGEvent.RegistEvent(GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    Online.OnLevel()
end

function ProcedureOnline:OpenMenu()
    if self.menu then return end
    self.menu = require("UI.Pause").Open()
    self.menu.OnStay = function() self:CloseMenu() end
    self.menu.OnLeave = function() BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin) end
end

function ProcedureOnline:CloseMenu()
    if not self.menu then return end
    self.menu:Close()
    self.menu = nil
end

-- Also called when the level has never begun.
function ProcedureOnline:OnLeave()
    Online.Leave()
    self:CloseMenu()
    if not self.panel then return end
    BGEvent.UnRegistEvent(GameEvent.SysEvent.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    GameEntry.Camera:SetCameraEnable(false)  -- the title has a camera of its own
    self.panel:Close()
    self.panel = nil
end
