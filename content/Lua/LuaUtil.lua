-- What the game calls by name, besides the procedures.

local Forms = require "UI.Forms"
local Loading = require "UI.Loading"
local Progress = require "Progress"

LuaUtil = {}

LuaUtil.ProcessAfterFinishLoadAssetSuccess = Forms.OnLoaded
LuaUtil.ProcessAfterFinishLoadAssetFailed = Forms.OnFailed

LuaUtil.CallLuaShowUI = Forms.Show
LuaUtil.CallLuaShowUITip = Forms.Show
LuaUtil.CallLuaHideUITip = Forms.Hide

function LuaUtil.CallLuaHideUI(panel)
    if panel == "UILoadingPanel" then Loading.Close() else Forms.Hide(panel) end
end

-- A level change begins. Once the loading screen covers all, the game may take the old level away.
function LuaUtil.OnHandleUIProcBeforeChangeScene(levelId)
    Forms.HideAll()
    if not levelId then return end
    Loading.Open(levelId)
    StartRoutine(World.Root, function()  -- one of its own: what fails in it does not keep the level from loading
        Roles.Announce(Progress.GetFighter(), Progress.GetRank(), Progress.GetWon())
    end)
    StartRoutine(World.Root, function()
        NextFrame()
        Forms.HideAll()  -- the old level's scripts have run once more
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_STARTLOADED)
    end)
end

function LuaUtil.CallLuaSetLoadingProgressValue(progress) Loading.Show(progress) end

local touchBlock

function LuaUtil.AllUICannotTouch()
    touchBlock = touchBlock or World:Spawn("UI/UIMask/UITouchBlock.template")
end

function LuaUtil.AllUICanTouch()
    if touchBlock then touchBlock:Destroy() end
    touchBlock = nil
end

-- Where things that were picked up fly: from where they lie to the player's corner, both in the interface's units.
function LuaUtil.CallLuaGetUIMainBattleNodePos(place)
    local panel = require("UI.BattlePanel").Current
    return panel and panel:GetFlight(place) or ""
end

function LuaUtil.ApplyPickUpObj(id) require("Online").Take(id) end

-- Looking for updates leaves the present procedure, whose table hears OnLeave, and enters the title's without a word: all
-- goes on as it was, but the title's table hears the next OnLeave. So every OnLeave asks first whether its procedure stays.
local isLooking, staying = false, nil

function LuaUtil.AwaitVersionChecks()
    BGEvent.RegistEvent(GameEvent.UIEvent.EVENT_UI_CHECKVERSION, function()  -- the procedure hears it later
        isLooking = true
        StartRoutine(World.Root, function()
            NextFrame()
            isLooking = false
        end)
    end)
end

function LuaUtil.Stays(procedure)
    if isLooking then
        staying = staying or procedure
        return true
    end
    local left = staying or procedure
    staying = nil
    if left ~= procedure then left:OnLeave() end
    return left ~= procedure
end

LuaUtil.CallSendGMMsg = require "Commands"
