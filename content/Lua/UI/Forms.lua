-- Forms by their names: the layout UI/UIPrefab/UIForms/NAME.template with the script UI/Forms/NAME.lua.
--
--     Forms.Show("UIStoryPanel", "1|101")
--     Forms.Hide("UIStoryPanel")
--
-- Whoever holds the game, a form by self:HoldFight() or a menu, has it stand still until the last of them is gone:
--
--     Forms.Hold(menu)
--     Forms.Release(menu)
--
-- A form's script returns its functions: OnOpen(parameter), also when it is asked for again while it is open,
-- and OnClose(). What Form has below they can use too, and self.screen is the form's own object. OnClickMaskRoot()
-- is for taps beside it; without one they do nothing.
--
-- Of the rules in a layout's UIProperty these count: m_NeedBlackMask and m_NeedTransMask catch what is tapped beside the
-- form; IsCloseBrotherUIWithShow closes all other forms when it opens, and IsCloseShowLastUI brings the newest of them
-- back when it closes; IsHideAllActiveUIWithShow hides the others as long as it is open.

local Page = require "UI.Page"

local Forms = {}
local open, waiting, lastSerial = {}, {}, 0
local order = {}  -- the names of those that are open, the newest last
local REST = 0.8  -- seconds

local Form = {Part = Page.Part, Write = Page.Write, Tap = Page.Tap}

-- Where there is nothing to show, the panel is lower, and these parts of it move up.
function Form:CloseGap(height, parts)
    local back = self:Part("Panel/Back", "Sprite")
    back.Height = back.Height - height
    back.Object.LocalPosition = back.Object.LocalPosition + Vec3(0, height / 2, 0)
    for _, name in ipairs(parts) do
        local part = self:Part("Panel/" .. name)
        part.LocalPosition = part.LocalPosition + Vec3(0, height, 0)
    end
end

function Form:Close() Forms.Hide(self.name) end

-- "Go!" would point out of the form.
local function ShowGo(shown)
    GameEntry.UI.Object:FindChild("UI Root/Tips/UICamera/Anchor/UIFightGo/Arrow").Active = shown
end

-- The game stands still as long as anybody holds it. Then it has the speed from before, or what a script has set since.
local holders, speed = {}, 1

local function StandStill()
    if GameEntry.Base.GameSpeed == 0 then return end
    speed = GameEntry.Base.GameSpeed
    GameEntry.Base.GameSpeed = 0
end

function Forms.Hold(who)
    if next(holders) == nil then
        speed = GameEntry.Base.GameSpeed
        UpdateBeat:Add(StandStill, Forms)
        ShowGo(false)
    end
    holders[who] = true
    GameEntry.Base.GameSpeed = 0
end

function Forms.Release(who)
    if not holders[who] then return end
    StandStill()
    holders[who] = nil
    if next(holders) ~= nil then return end
    UpdateBeat:Remove(StandStill, Forms)
    GameEntry.Base.GameSpeed = speed
    ShowGo(true)
end

-- The fight waits until the form closes. Nobody sees it in a close-up, which therefore ends first.
function Form:HoldFight()
    StartRoutine(self.screen, function()
        while GameEntry.Camera.IsInCloseUP do NextFrame() end
        Forms.Hold(self)
    end)
end

-- Ends with the form.
function Form:After(seconds, work)
    StartRoutine(self.screen, function()
        Seconds(seconds)
        work()
    end)
end

-- For one that comes unasked: who still fights or talks would tap it away unseen, so the first moment does not count.
-- `screen`: where it shows itself on one of its own.
function Form:Rest(screen)
    screen = screen or self.screen
    local cover, ends = World:Spawn("UI/UIMask/UIMaskOver.template", screen), World.RealTime + REST
    cover:SetTreeLayer(screen.Layer)
    self.rests = true
    StartRoutine(self.screen, function()
        while World.RealTime < ends do NextFrame() end  -- it may have stopped the game's time
        self.rests = false
        cover:Destroy()
    end)
end

local function MakeClass(name)
    local script = require("UI.Forms." .. name)
    script.__index = script
    return setmetatable(script, {__index = Form})
end

-- Forms stand above the battle screen, tips above forms, as their panels' depths say.
local function GetRoot() return GameEntry.UI.Object:FindChild("UI Root/UICamera_0/Anchor") end

local function AddMask(screen)
    local rules = screen:Get("UIProperty")
    if not rules or not (rules.m_NeedBlackMask or rules.m_NeedTransMask) then return end
    local mask = UIPrefabLoader.Singleton():GetInstantiateMaskRoot()
    SceneObjectUtil.SetParent(mask, screen)
    mask:SetTreeLayer(screen.Layer)
    mask:MoveToFirst()
    if not rules.m_NeedBlackMask then mask:Get("Sprite").Alpha = 0 end
end

-- What opening this one means to the others. `last` is the form that it brought back before, if it comes back itself.
local function PutAside(form, last)
    local rules = form.screen:Get("UIProperty")
    if not rules then return end
    local others = {table.unpack(order)}
    if rules.IsCloseBrotherUIWithShow then
        form.last = rules.IsCloseShowLastUI and (open[others[#others]] or last)
        for _, name in ipairs(others) do Forms.Hide(name, true) end
    elseif rules.IsHideAllActiveUIWithShow then
        form.hidden = {}
        for _, name in ipairs(others) do
            local other = open[name]
            if other.screen.Active then
                other.screen.Active = false
                table.insert(form.hidden, other)
            end
        end
    end
end

-- A form that fails as it opens would stay for ever: nobody could close it.
local function Open(form, parameter)
    form.parameter = parameter
    if not form.OnOpen then return end
    local isDone, problem = xpcall(form.OnOpen, debug.traceback, form, parameter)
    if isDone then return end
    pcall(Forms.Hide, form.name)  -- OnClose may miss what is not there yet
    error(problem, 0)
end

local function Make(layout, request)
    local root, class = GetRoot(), MakeClass(request.name)  -- before there is anything that nobody could close
    local screen = layout:Copy(root)
    screen:SetTreeLayer(root.Layer)
    local form = setmetatable({name = request.name, screen = screen}, class)
    PutAside(form, request.last)
    open[request.name] = form
    table.insert(order, request.name)
    screen:Get("UIBase").Handle = layout
    AddMask(screen)
    GameEntry.Lua:AddLuaComponent(screen, form)
    Open(form, request.parameter)
end

function Forms.Get(name) return open[name] end

function Forms.Show(name, parameter, last)
    local form = open[name]
    if form then return Open(form, parameter) end
    for _, request in pairs(waiting) do  -- nobody tells whether its load was dropped: the first to come opens it
        if request.name == name then request.parameter, last = parameter, last or request.last end
    end
    lastSerial = lastSerial + 1
    waiting[lastSerial] = {name = name, parameter = parameter, last = last}  -- first: the answer may come within the call
    GameEntry.UI:LoadAssetAsync(lastSerial, "Assets/Asset/UI/UIPrefab/UIForms/" .. name .. ".template", name, nil)
end

-- Those that it has hidden come back, unless a later one hides it, too: then they wait for that.
local function Reveal(form)
    local cover
    for _, other in pairs(open) do
        for _, one in ipairs(other.hidden or {}) do
            if one == form then cover = other end
        end
    end
    for _, other in ipairs(form.hidden or {}) do
        if open[other.name] == other then
            if cover then table.insert(cover.hidden, other) else other.screen.Active = true end
        end
    end
end

function Forms.Hide(name, bringsNothingBack)
    for serial, request in pairs(waiting) do
        if request.name == name then
            waiting[serial] = nil
            GameEntry.UI:AddUIPanelToReleaseOnLoad(name)
        end
    end
    local form = open[name]
    if not form then return end
    open[name] = nil
    for index = #order, 1, -1 do
        if order[index] == name then table.remove(order, index) end
    end
    local isDone, problem = true, nil
    if form.OnClose then isDone, problem = xpcall(form.OnClose, debug.traceback, form) end
    form.screen:Destroy()
    Forms.Release(form)
    Reveal(form)
    local last = form.last
    if last and not bringsNothingBack then Forms.Show(last.name, last.parameter, last.last) end
    if not isDone then error(problem, 0) end
end

-- For keys that close the uppermost thing: the newest form goes. Whether there was one.
function Forms.CloseNewest()
    local name = order[#order]
    if name then Forms.Hide(name) end
    return name ~= nil
end

function Forms.HideAll()
    for _, name in ipairs({table.unpack(order)}) do
        StartRoutine(World.Root, function() Forms.Hide(name, true) end)  -- what fails in one keeps no other open
    end
    for _, request in pairs(waiting) do Forms.Hide(request.name) end
end

function Forms.OnLoaded(layout, serial)
    local request = waiting[serial]
    waiting[serial] = nil
    if request and not open[request.name] then Make(layout, request) else GameEntry.UI:Unspwn(layout) end
end

function Forms.OnFailed(serial)
    local request = waiting[serial]
    waiting[serial] = nil
    if request then error("there is no form " .. request.name) end
end

return Forms
