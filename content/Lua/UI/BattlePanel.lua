-- The battle screen. The game itself fills it; a level opens it, and hears the pause.
--
--     local panel = require("UI.BattlePanel").Open()
--     function panel.OnPause() ... end
--     panel:ShowClock(75)
--     panel:ShowChat(2)            -- so many lines are new; its button calls panel.OnChat()
--     panel:GetButton("skill1")    -- an Object to point at: stick, fist, skill1 to skill6, jump, roll, weapon, bell
--     panel:HoldBack({"jump"})     -- not there until panel:Reveal("jump")
--     panel.pair = "201|202"       -- these two have the bars of bosses, by their labels, whoever else is there

local Clock = require "UI.Clock"
local Progress = require "Progress"
local Sound = require "Sound"
local Tap = require "UI.Tap"

local Fighting = GameEvent.FightingEvent

local Panel = {}
Panel.__index = Panel

local LOOK = 0.25  -- seconds from one look for bosses to the next
local FALLEN = 1.5  -- seconds in which a beaten boss keeps his bar
local OWN_RUN = 1  -- seconds after which a runner plays himself again

local LIFE = 1  -- of the kinds of change that a fighter tells

local COMBO = {x = 85, y = -25, width = 170, height = 130}  -- its middle, from its object, and its size
local FAINT = 0.2

local BUTTONS = {
    stick = "BottomLeftAnchor/MovePanel",
    fist = "BottomRightAnchor/Skills/NormalPart/Fist",
    skill1 = "BottomRightAnchor/Skills/NormalPart/Skill_A",
    skill2 = "BottomRightAnchor/Skills/NormalPart/Skill_B",
    skill3 = "BottomRightAnchor/Skills/NormalPart/Skill_C",
    skill4 = "BottomRightAnchor/Skills/NormalPart/Skill_Power",
    skill5 = "BottomRightAnchor/Skills/NormalPart/Skill_Finisher",
    skill6 = "BottomRightAnchor/Skills/NormalPart/Skill_Friend",
    jump = "BottomRightAnchor/Skills/NormalPart/Jump",
    roll = "BottomRightAnchor/Skills/NormalPart/Roll",
    weapon = "BottomRightAnchor/WeaponPanel/WeaponFire/point1",
    bell = "BottomRightAnchor/Skills/VehiclePart/Vehicle_A",
}

function Panel:GetButton(name) return self.screen:FindChild(BUTTONS[name] or name) end

function Panel:HoldBack(names)
    for _, name in ipairs(names) do
        local button = self:GetButton(name)
        self.heldBack[name] = button.Scale
        button.Scale = self.heldBack[name] * 0.001  -- whether it is active is the fight's affair
    end
end

function Panel:Reveal(name)
    local size = self.heldBack[name]
    if not size then return end
    self.heldBack[name] = nil
    local button = self:GetButton(name)
    button.Scale = size
    local pop = button:Add("TweenScale")
    pop.From, pop.To, pop.Duration = size * 0.2, size, 0.2
    pop:Reset()
    pop:PlayForward()
end

-- Who knows a key before its lesson sees the button as soon as he presses it.
function Panel:RevealPressed()
    for name in pairs(self.heldBack) do
        if self:GetButton(name):FindChild("KeyCap"):Get("KeyCap").Pressed then self:Reveal(name) end
    end
end

function Panel:ShowClock(seconds) self.clock.Text = Clock(seconds) end

-- In the clock's place, as far from the pause however many they are.
function Panel:ShowBeaten(count)
    self.clock.Pivot = 5  -- at its right end
    self.clock.Object.LocalPosition = Vec3(-104, -52, 0)
    self.clock.Text = OtherTool.GetFormatStringText(UILanguage.GetText("ONLINE_BEATEN"), {count})
end

-- Who lies there sees how long. Gives the sign, for who is up earlier.
function Panel:CountDown(seconds, key)
    local sign = World:Spawn("UI/UIPrefab/UIHUD/CountDown.template", self.screen)
    sign:SetTreeLayer(self.screen.Layer)
    sign:FindChild("Word"):Get("Label").Text = UILanguage.GetText(key)
    StartRoutine(sign, function()
        for left = seconds, 1, -1 do
            sign:FindChild("Number"):Get("Label").Text = tostring(left)
            Seconds(1)
        end
        sign:Destroy()
    end)
    return sign
end

function Panel:ShowChat(unread)
    local button = self.screen:FindChild("TopRightAnchor/Chat")
    button.Active = true
    button:FindChild("Unread").Active = unread > 0
    button:FindChild("Unread/Number"):Get("Label").Text = tostring(unread)
end

function Panel:ShowCombo(shown)
    self.combo:FindChild("Animation").Active = shown
end

-- Whether somebody's words lie below the number, which begins at its object.
local function IsBelow(combo, bubble)
    local at, sprite = combo:ToLocal(bubble.Position), bubble:Get("Sprite")
    local x, y = at.x - COMBO.x, at.y - COMBO.y
    return math.abs(x) < (sprite.Width + COMBO.width) / 2 and math.abs(y) < (sprite.Height + COMBO.height) / 2
end

-- It shines through where somebody speaks.
function Panel:LightenCombo()
    if not self.combo.Active then return end
    local number, isBelow = self.combo:FindChild("Animation"), false
    for _, unit in ipairs(UIHUDManager.Singleton().m_DamageRoot.Children) do
        local bubble = unit:Get("UITalkHud") and unit:FindChild("Main/Bubble")
        isBelow = isBelow or bubble and bubble.Active and IsBelow(number, bubble)
    end
    self.combo:Get("Panel").Alpha = isBelow and FAINT or 1
end

-- Without it nobody counts what still hits.
function Panel:SetActive(active)
    self.screen.Active = active
    self:ShowCombo(active)
end

local function IsBoss(one, data, player)
    return one and one.Visible and one.Object:Get("CharacterMonster") and data.Label ~= 0 and
        data.CampType ~= player.CampType and data.MonsterInfo.BLOODLINEANDNAMEPLATE_SHOW:match("^1") and
        not one.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE)
end

-- Living foes that want a bar of their own, by their labels.
local function FindBosses()
    local bosses, characters = {}, GameEntry.Character
    local player = characters:GetMainPlayerData()
    for _, data in pairs(player and characters:GetAllCharacterDatas() or {}) do
        local one = characters:GetCharacterByCharacterID(data.CharacterID)
        if IsBoss(one, data, player) then table.insert(bosses, data) end
    end
    table.sort(bosses, function(one, other) return one.Label < other.Label end)
    return bosses
end

-- The dead still lie there for a while.
local function FindLiving(label)
    for _, one in ipairs(GameEntry.Character:GetCharactersByLabel(label)) do
        if not one.m_CharacterAI:IsInState(CHARACTER_STATE.CS_DIE) then return one end
    end
end

-- Whether somebody new bears one of these labels: he may have come in a fallen one's place.
function Panel:HasNewcomer(labels)
    local hasNew = false
    for label in labels:gmatch("%d+") do
        local one = FindLiving(tonumber(label))
        local id = one and one.CharacterData.CharacterID or self.bearers[label]
        hasNew = hasNew or id ~= self.bearers[label]
        self.bearers[label] = id
    end
    return hasNew
end

-- Two great foes at once have a bar each, where the level tells them apart by their labels. Nobody tells who comes, so it
-- looks for them, a few times a second, while the bars are there to hear of it. Who is left alone has his bar at once.
function Panel:ShowBosses()
    if not self.screen.Active or World.GameTime < self.nextLook then return end
    self.nextLook = World.GameTime + LOOK
    local bosses = FindBosses()
    local one, other = bosses[1], bosses[2]
    local pair = self.pair or #bosses == 2 and one.Label ~= other.Label and one.Label .. "|" .. other.Label or nil
    if pair then self.pairEnds = World.GameTime + FALLEN end
    local hasNew = pair and self:HasNewcomer(pair)
    if pair == self.bosses and not hasNew or not pair and World.GameTime < self.pairEnds then return end
    self.bosses = pair
    self.screen:FindChild("TopAnchor/EnemyHPPanel").Active = pair == nil
    if not one then self.screen:FindChild("TopAnchor/EnemyHPPanel/EnemyBossStatusBar").Active = false end
    if pair then BGEvent.SendEvent(Fighting.EVENT_DOUBLE_MONSTER_LAB, pair) end
    BGEvent.SendEvent(Fighting.EVENT_SHOW_DOUBLE_HP, pair ~= nil)
    if one and not pair then BGEvent.SendEvent(Fighting.EVENT_FIGHT_CHARACTER_UNIT_CHANGE + LIFE, one.EntityId) end
end

-- Where the fight's buttons are faint one would see the vehicle's below them.
function Panel:ShowVehicle()
    self.vehicle.Active = not self.normal.ActiveSelf
end

-- Who has won a level may let his fighter play by himself, where the level allows it. It ends when he runs himself.
function Panel:ShowAuto()
    local isOn, player = GameEntry.SceneData.AutoFight, GameEntry.Character:GetMainPlayer()
    self.auto.Active = self.mayRest and GameEntry.SceneData.ShowAutoFightButton
    self.autoOn.Active = isOn
    if not isOn or not player or not player.m_IsRockerControl then
        self.runsSince = World.GameTime
    elseif World.GameTime - self.runsSince > OWN_RUN then
        BGEvent.SendEvent(Fighting.EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false)
    end
end

function Panel:SwitchAuto()
    local isOn = not GameEntry.SceneData.AutoFight
    Sound.Play("click")
    BGEvent.SendEvent(Fighting.EVENT_FIGHT_UIINPUT_AUTO_BATTLE, isOn)
    if isOn then UITipManager.Singleton():ShowUITip(UILanguage.GetText("AUTO_ON")) end
end

-- What is not drawn still has its touches: who holds a button holds it on.
function Panel:SetDrawn(drawn) self.screen:Get("Panel").Alpha = drawn and 1 or 0 end

-- The last numbers of the fight go with it.
function Panel:Close()
    for _, number in ipairs(UIHUDManager.Singleton().m_DamageRoot.Children) do number:Destroy() end
    self.screen:Destroy()
    self:ShowCombo(true)
    self.module.Current = nil
end

-- Where a thing flies that was picked up: "x|y|z" in the fight to the player's corner, both as its camera has them.
function Panel:GetFlight(place)
    local x, y, z = place:match("^(.-)|(.-)|(.-)$")
    local from = UIHUDManager.Singleton():WorldToUI(Vec3(tonumber(x), tonumber(y), tonumber(z)))
    local to = self.screen:FindChild("TopLeftAnchor/Player/PlayerICon").Position
    local others = GameEntry.UI.Object:FindChild("UI Root/UICamera_6"):Get("Camera")
    local height = others.Height / self.screen:Get("Camera").Height
    return table.concat({from.x * height, from.y * height, 0, to.x * height, to.y * height, 0}, "|")
end

local module = {}  -- its field Current is the screen that is open

local function Open()
    local screen = World:Spawn("UI/UIPrefab/UIHUD/UIMainBattlePanel.template")
    local panel = setmetatable({screen = screen, heldBack = {}, nextLook = 0, pairEnds = 0, bearers = {}}, Panel)
    panel.normal = screen:FindChild("BottomRightAnchor/Skills/NormalPart")
    panel.vehicle = screen:FindChild("BottomRightAnchor/Skills/VehiclePart")
    panel.combo = GameEntry.UI.Object:FindChild("UI Root/Tips/UICamera/Anchor/UIFightCombo")
    panel.clock = screen:FindChild("TopRightAnchor/Clock"):Get("Label")
    screen:FindChild("TopRightAnchor/Pause"):Get("Button").Click = function()
        if panel.OnPause then panel.OnPause() end
    end
    Tap(screen:FindChild("TopRightAnchor/Chat"), function() panel.OnChat() end)
    panel.auto, panel.mayRest = screen:FindChild("TopRightAnchor/Auto"), Progress.GetWon() > 0
    panel.autoOn = panel.auto:FindChild("On")
    panel.auto:Get("Button").Click = function() panel:SwitchAuto() end
    panel.module, module.Current = module, panel
    return panel
end

module.Open = Open
return module
