-- What the game calls by name, besides the procedures.

local Loading = require "UI.Loading"
local Tip = require "UI.Tip"

LuaUtil = {}

-- A level change begins. Once the loading screen covers all, the game may take the old level away.
function LuaUtil.OnHandleUIProcBeforeChangeScene(levelId)
    Loading.Open(levelId)
    StartRoutine(World.Root, function()
        NextFrame()
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_STARTLOADED)
    end)
end

function LuaUtil.CallLuaSetLoadingProgressValue(progress) Loading.Show(progress) end

function LuaUtil.CallLuaHideUI(panel)
    if panel == "UILoadingPanel" then Loading.Close() end
end

function LuaUtil.AllUICannotTouch() end
function LuaUtil.AllUICanTouch() end

BGEvent.RegistEvent(GameEvent.UIEvent.EVENT_UI_SHOW_UITIP, Tip.Show)
