-- The page of options, for the title and the pause. What one changes is seen at once, and kept.
--
--     local page = require("UI.Options").Open(screen)

local Page = require "UI.Page"

local Setting, Sys = Constant.Setting, GameEvent.SysEvent

local Options = {}

-- Who throws a real shadow: 1 nobody, 2 the player, 3 everybody.
local function ShowShadows(level)
    GameEntry.Camera.ShowOtherPlayerShadow = level == 3
    BGEvent.SendEvent(Sys.EVENT_SYS_REALTIMESHADOW_TRIGGER, level + 0.0)
end

-- With several values, named OPTION_ and so on.
local STEPS = {
    Quality = {key = Setting.QualityLevel, text = "OPTION_QUALITY", most = 5, show = function()
        ProcedureLaunch.ApplyPictureOptions()
        BGEvent.SendEvent(Sys.EVENT_SYS_SceneCharacter_Mat_Change)
    end},
    Shadow = {key = Setting.Shadow, text = "OPTION_SHADOW", most = 3, show = ShowShadows},
}

-- On or off. Outlines have numbers: 2 on, 1 off.
local SWITCHES = {
    Outline = {key = Setting.OutLine, text = "OPTION_OUTLINE", on = 2, off = 1, show = function(value)
        GameEntry.Setting:SetInt(Setting.WeaponOutLine, value)
        BGEvent.SendEvent(Sys.EVENT_SYS_RoleOutLine_Trigger)
        BGEvent.SendEvent(Sys.EVENT_SYS_WeaponOutLine_Trigger)
    end},
    Glow = {key = Setting.CameraEffect, text = "OPTION_GLOW", show = function(value)
        BGEvent.SendEvent(Sys.EVENT_SYS_CameraEffect_Trigger)
        if ProcedureLevel.current then ProcedureLevel.current:KeepVeil(value == 1) end
    end},
    Effects = {key = Setting.SceneEffect, text = "OPTION_EFFECTS", show = function(value)
        BGEvent.SendEvent(Sys.EVENT_SYS_SCENEEFFECT_TRIGGER, value == 1)
    end},
    Plants = {key = Setting.Plant, text = "OPTION_PLANTS",
        show = function() BGEvent.SendEvent(Sys.EVENT_SYS_Scene_Plant) end},
    Frame = {key = Setting.Frame, text = "OPTION_FRAME",
        show = function() ProcedureLaunch.ApplyPictureOptions() end},
    Stick = {key = Setting.FreeJoystic, text = "OPTION_STICK",
        show = function() BGEvent.SendEvent(Sys.EVENT_SYS_FreeJoystic_Trigger) end},
    Turn = {key = Setting.AutoTurn, text = "OPTION_TURN", show = function() end},
}

local function Get(option) return GameEntry.Setting:GetInt(option.key, Setting.GetNormal(option.key)) end

local function Set(option, value)
    GameEntry.Setting:SetInt(option.key, value)
    GameEntry.Setting:Save()
    option.show(value)
end

-- When the scripts begin: what the game does not remember by itself.
function Options.Begin() GameEntry.Camera.ShowOtherPlayerShadow = Get(STEPS.Shadow) == 3 end

-- The lowest quality draws no real shadows, so round ones stand in for them.
local function Choose(name, value)
    local quality = Get(STEPS.Quality)
    if name == "Shadow" and quality == 1 then value = 1 end
    Set(STEPS[name], value)
    if name ~= "Quality" then return end
    if value == 1 then Set(STEPS.Shadow, 1)
    elseif quality == 1 then Set(STEPS.Shadow, Setting.GetNormal(Setting.Shadow)) end
end

local function FillStep(page, name, option)
    local path = "Panel/" .. name
    page:Write(path .. "/Word", option.text)
    local function Show() page:Write(path .. "/Value", option.text .. "_" .. Get(option)) end
    page.shows = page.shows or {}
    page.shows[name] = Show
    for side, by in pairs({Less = -1, More = 1}) do
        page:Tap(path .. "/" .. side, function()
            Choose(name, (Get(option) - 1 + by) % option.most + 1)
            for _, show in pairs(page.shows) do show() end
        end)
    end
    Show()
end

local function FillSwitch(page, name, option)
    local on, off = option.on or 1, option.off or 0
    local toggle = page:Part("Panel/" .. name, "Toggle")
    page:Write("Panel/" .. name .. "/Word", option.text)
    toggle.Value = Get(option) ~= off
    toggle:AddChanged(function() Set(option, toggle.Value and on or off) end)
end

-- ---- In a window that is higher than wide all stands in one column, as large as thumbs want it ----

local COLUMN = {"Music", "Sound", "Quality", "Shadow", "Outline", "Glow", "Effects", "Plants", "Frame", "Stick", "Turn"}
local ROW, SLIDER, ZOOM, TOP = 74, 92, 1.4, 400

-- Where everything is then, and the panel's size.
local function StandUp()
    local places, y = {Title = TOP + 118, Eave = TOP + 114}, TOP
    for index, name in ipairs(COLUMN) do
        places[name] = y
        y = y - (index < 3 and SLIDER or ROW)
    end
    places.Back, places.Ground = y - 20, (TOP + y) / 2 + 23
    for name, height in pairs(places) do places[name] = Vec3(0, height, 0) end
    return places, Vec2(480, TOP - y + 210), Vec3(ZOOM, ZOOM, 1)
end

-- Who turns his phone has the other arrangement.
local function FollowWindow(page)
    local panel, lying = page:Part("Panel"), {}
    local ground, size = page:Part("Panel/Ground", "Sprite"), panel:Get("TweenScale").To
    local lyingSize = Vec2(ground.Width, ground.Height)
    for _, part in ipairs(panel.Children) do lying[part.Name] = part.LocalPosition end
    local function IsUpright()
        local corner = page:Part("Corner").LocalPosition
        return corner.y > corner.x
    end
    while true do
        local isUpright, places, back, zoom = IsUpright(), lying, lyingSize, size
        if isUpright then places, back, zoom = StandUp() end
        for name, place in pairs(places) do panel:FindChild(name).LocalPosition = place end
        ground.Width, ground.Height = back.x, back.y
        panel:Get("TweenScale").To, panel.Scale = zoom, zoom
        while IsUpright() == isUpright do NextFrame() end
    end
end

function Options.Open(screen)
    local page = Page.Open(screen, "UI/UIPrefab/UILoading/UIOptionsPanel.template")
    page:Write("Panel/Title", "OPTIONS")
    page:Write("Panel/Music/Word", "MUSIC")
    page:Write("Panel/Sound/Word", "SOUND")
    require "UI.Volume"(page:Part("Panel"))
    for name, option in pairs(STEPS) do FillStep(page, name, option) end
    for name, option in pairs(SWITCHES) do FillSwitch(page, name, option) end
    page:Write("Panel/Back/Text", "BACK")
    page:Tap("Panel/Back", function() page:Close() end)
    StartRoutine(page.screen, function() FollowWindow(page) end)
    return page
end

return Options
