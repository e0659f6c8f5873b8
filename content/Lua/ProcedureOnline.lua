-- The level in which players of several games meet. It goes on while somebody looks at the menu.

local Chat = require "OnlineChat"
local Online = require "Online"
local Sound = require "Sound"

local Sys = GameEvent.SysEvent
local ABOVE_SIGNS = 92  -- "The server is silent" covers the fight, but not the way out

ProcedureOnline = {}

function ProcedureOnline:OnEnter()
    if not Online.IsLetIn() then return Online.GoAndFind() end
    GameEntry.SceneData:InitData(GameEntry.Procedure:GetData("NextLevelId"))
    GameEntry.SceneData.IsGameStart = true
    GameEntry.Camera:SetCameraEnable(true)
    self.panel = require("UI.BattlePanel").Open()
    self.panel.OnPause = function() self:OpenMenu() end
    self.panel.OnChat = Chat.Open
    Chat.OnUnread = function(count) self.panel:ShowChat(count) end
    Chat.OnShown = function(isOpen) self.panel:ShowCombo(not isOpen) end  -- it would cover the lines
    self.panel:ShowChat(0)
    self.panel:ShowBeaten(0)
    Online.OnBeaten = function(count) self.panel:ShowBeaten(count) end
    self.panel.screen:FindChild("TopLeftAnchor/Player/Level").Active = false  -- here all are equally strong
    local sign
    Online.OnFall = function(seconds) sign = self.panel:CountDown(seconds, "ONLINE_UP") end
    Online.OnRise = function() if sign then sign:Destroy() end end
    self.OnEscape = function()
        if not self.menu then
            return UITipManager.Singleton():CloseDialog() or Chat.Close() or self:OpenMenu()
        end
        Sound.Play("click")
        if not self.menu:Back() then self:CloseMenu() end
    end
    self.OnReturn = function() if not self.menu then Chat.Open() end end
    BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    BGEvent.RegistEvent(Sys.EVENT_SYS_KEYCODE_RETURN, self.OnReturn)
    self.guide = require("UI.Guide").Open(self.panel.screen)
    UpdateBeat:Add(self.guide.Update, self.guide)
    Online.OnLevel()
end

function ProcedureOnline:OpenMenu()
    if self.menu then return end
    self.menu = require("UI.Pause").Open("ONLINE_MENU", Online.GetFighter())
    self.menu.screen:Get("Camera").Depth = ABOVE_SIGNS
    self.menu.OnStay = function() self:CloseMenu() end
    self.menu.OnLeave = Town.GoHome
end

function ProcedureOnline:CloseMenu()
    if not self.menu then return end
    self.menu:Close()
    self.menu = nil
end

-- Also called when the level has never begun.
function ProcedureOnline:OnLeave()
    if LuaUtil.Stays(self) then return end
    Online.Leave()
    self:CloseMenu()
    if not self.panel then return end
    UpdateBeat:Remove(self.guide.Update, self.guide)
    BGEvent.UnRegistEvent(Sys.EVENT_SYS_KEYCODE_ESCAPE, self.OnEscape)
    BGEvent.UnRegistEvent(Sys.EVENT_SYS_KEYCODE_RETURN, self.OnReturn)
    GameEntry.Camera:SetCameraEnable(false)  -- the title has a camera of its own
    self.panel:Close()
    self.panel = nil
end
