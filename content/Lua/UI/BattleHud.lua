-- The battle screen: shows the numbers of a fight and hears the player's thumbs.
--
--     local hud = require("UI.BattleHud").Open(camera)    -- the camera that shows the fighters
--     hud:ShowHp(1860, 2900)
--     function hud.OnAttack(down) ... end
--     hud:Update(seconds)                                 -- each frame, after the fighters have moved
--     hero:Walk(hud.Move)                                 -- Vec2, at most 1 long
--
-- Handlers, all optional: OnAttack(down), OnSkill(number, down), OnJump(), OnDodge(), OnWeapon(), OnPause().

local Hud = {}
Hud.__index = Hud

local FOLDER = "UI/UIPrefab/"
local STICK_REACH = 62     -- pixels from the middle of the joystick
local TRAIL_WAIT, TRAIL_TIME = 0.4, 0.3

local function Part(object, path, class)
    local found = object:FindChild(path)
    return class and found:Get(class) or found
end

local function WithCommas(number)
    local text = string.format("%d", math.floor(number + 0.5))
    return (text:reverse():gsub("(%d%d%d)", "%1,"):reverse():gsub("^,", ""))
end

local function Ratio(value, most)
    return most > 0 and math.max(0, math.min(1, value / most)) or 0
end

-- A bar drops at once; a pale trail shows for a moment what was lost.
local Bar = {}
Bar.__index = Bar

local function NewBar(object)
    return setmetatable({fill = Part(object, "Fill", "Sprite"), trail = Part(object, "Trail", "Sprite"),
        value = 0, speed = 0, wait = 0}, Bar)
end

function Bar:Show(value)
    if value < self.value then
        self.wait = TRAIL_WAIT
        self.speed = (self.trail.Fill - value) / TRAIL_TIME
    else
        self.trail.Fill = math.max(self.wait > 0 and self.trail.Fill or 0, value)
    end
    self.value = value
    self.fill.Fill = value
end

function Bar:Update(seconds)
    self.wait = self.wait - seconds
    if self.wait > 0 or self.trail.Fill <= self.value then return end
    self.trail.Fill = math.max(self.value, self.trail.Fill - self.speed * seconds)
end

-- ---- the player

function Hud:ShowPlayer(name, level, face)
    Part(self.player, "Name", "Label").Text = name
    Part(self.player, "Level/Number", "Label").Text = tostring(level)
    if face then Part(self.player, "Face", "TextureView").Texture = World:Load("Texture", "UI/IconNew/" .. face .. ".png") end
end

function Hud:ShowHp(hp, most)
    self.hp:Show(Ratio(hp, most))
    self.hpNumber.Text = WithCommas(hp) .. " / " .. WithCommas(most)
end

function Hud:ShowEnergy(energy, most) self.energy.Fill = Ratio(energy, most) end

-- A list of {icon, number}: {{"buff.atk", 12}, {"buff.def", 8}}
function Hud:ShowBuffs(buffs)
    for i = #self.buffs + 1, #buffs do
        self.buffs[i] = World:Spawn(FOLDER .. "UIHUD/BuffIcon.template", self.buffGrid.Object)
    end
    for i, icon in ipairs(self.buffs) do
        local buff = buffs[i]
        icon.Active = buff ~= nil
        if buff then
            icon:Get("Sprite").Name = buff[1]
            Part(icon, "Number", "Label").Text = tostring(buff[2])
        end
    end
    self.buffGrid:LayOut()
end

-- `rest` is the part of the time that is left to go on; a count of 0 hides it.
function Hud:ShowCombo(count, rest)
    self.combo.Active = count > 0
    if count == 0 then return end
    Part(self.combo, "Time/Fill", "Sprite").Fill = rest
    local number = Part(self.combo, "Number")
    if number:Get("Label").Text == tostring(count) then return end
    number:Get("Label").Text = tostring(count)
    number:Get("TweenScale"):Reset()
    number:Get("TweenScale"):PlayForward()
end

-- ---- the skills, 1 to 4 round the attack button

function Hud:ShowCoolDown(number, left, total)
    local skill = self.skills[number]
    Part(skill, "Veil", "Sprite").Fill = Ratio(left, total)
    Part(skill, "Seconds", "Label").Text = left > 0 and tostring(math.ceil(left)) or ""
end

function Hud:ShowCharges(number, count, rest)
    local skill = self.skills[number]
    Part(skill, "Charge").Active = true
    Part(skill, "Charge/Ring", "Sprite").Fill = rest
    Part(skill, "Disc").Scale = Vec3(0.93, 0.93, 1)
    Part(skill, "Charges").Active = true
    Part(skill, "Charges/Number", "Label").Text = tostring(count)
end

-- The cost is seen while there is too little energy for it.
function Hud:ShowCost(number, cost, canPay)
    local skill = self.skills[number]
    local icon = Part(skill, "Icon", "Sprite")
    Part(skill, "Disc", "Sprite").Grey = canPay and 0 or 0.9
    icon.Grey = canPay and 0 or 0.8
    icon.Alpha = canPay and 1 or 0.55
    Part(skill, "Cost").Active = not canPay
    Part(skill, "Cost/Number", "Label").Text = tostring(cost)
end

-- ---- the fight

function Hud:ShowClock(seconds)
    self.clock.Text = string.format("%02d:%02d", seconds // 60, math.floor(seconds % 60))
end

function Hud:ShowAmmunition(loaded, left) self.ammunition.Text = loaded .. "/" .. left end

function Hud:ShowGo(shown) self.go.Active = shown end

local BAR_COLOURS = {"fill.amber", "fill.violet", "fill.red"}

-- A boss has several bars, one below the other. Without a name it is hidden.
function Hud:ShowBoss(name, hp, most, bars, face)
    self.boss.Active = name ~= nil
    if not name then return end
    local size = most / bars
    local left = math.max(1, math.ceil(hp / size))
    local function Colour(number) return BAR_COLOURS[(number - 1) % #BAR_COLOURS + 1] end
    if left ~= self.bossBars then
        self.bossBars = left
        self.bossBar.value, self.bossBar.wait = 0, 0
        self.bossBar.fill.Name = Colour(left)
        Part(self.boss, "Next").Active = left > 1
        Part(self.boss, "Next", "Sprite").Name = Colour(math.max(left - 1, 1))
    end
    self.bossBar:Show(Ratio(hp - (left - 1) * size, size))
    Part(self.boss, "Name", "Label").Text = name
    Part(self.boss, "Bars", "Label").Text = left > 1 and "x" .. left or ""
    if face then Part(self.boss, "Face", "TextureView").Texture = World:Load("Texture", "UI/IconNew/" .. face .. ".png") end
end

-- ---- over the fighters' heads; points are places in the world

-- Puts a widget over a point. False when that lies behind the camera.
function Hud:Place(object, point)
    if not self.camera then return true end
    local pixel = self.camera:WorldToScreen(point)
    object.Active = pixel.z > 0
    local place = self.ownCamera:ScreenToWorld(Vec3(pixel.x, pixel.y, 0))
    object.Position = Vec3(place.x, place.y, 0)
    return pixel.z > 0
end

-- Name and HP of a monster: bar:Place(point), bar:ShowHp(hp, most), bar:Remove().
local Head = {}
Head.__index = Head

function Hud:AddHead(name, isFriend)
    local file = isFriend and "UIHUD/CourtPlayer.template" or "UIHUD/CourtMonster.template"
    local object = World:Spawn(FOLDER .. file, self.heads)
    Part(object, "Name", "Label").Text = name
    local head = setmetatable({hud = self, object = object}, Head)
    head.bar = object:FindChild("Bar") and NewBar(Part(object, "Bar"))
    self.allHeads[head] = true
    return head
end

function Head:Place(point) self.hud:Place(self.object, point) end

function Head:ShowHp(hp, most)
    if self.bar then self.bar:Show(Ratio(hp, most)) end
end

function Head:Remove()
    self.hud.allHeads[self] = nil
    self.object:Destroy()
end

-- Where numbers stand beside their point, in turn, so that quick blows do not cover each other.
local SCATTER = {Vec3(0, 0, 0), Vec3(46, 22, 0), Vec3(-44, 12, 0), Vec3(20, 44, 0), Vec3(-30, 38, 0)}

local HIGHEST_NUMBER = 200  -- from the middle of the screen; above lie the bars

-- A number that rises and fades. `kind` is a template of DamagePrefab, such as "DamageValuePlayerCri".
function Hud:ShowDamage(point, text, kind)
    local object = World:Spawn(FOLDER .. "UIUnit/DamagePrefab/" .. kind .. ".template", self.heads)
    if not object then return end
    Part(object, "Way/Number", "Label").Text = text
    Part(object, "Way", "TweenAlpha").Finished = function() object:Destroy() end
    self:Place(object, point)
    self.shown = self.shown % #SCATTER + 1
    local place = object.LocalPosition + SCATTER[self.shown]
    object.LocalPosition = Vec3(place.x, math.min(place.y, HIGHEST_NUMBER), 0)
    return object
end

-- A bubble over a point; the caller places it anew and destroys it.
function Hud:Talk(point, text)
    local object = World:Spawn(FOLDER .. "UIUnit/UIFightUnit/TalkPrefabs.template", self.heads)
    local line, lines = Part(object, "Main/LabelLess", "Label"), Part(object, "Main/LabelMore", "Label")
    local label = line:MeasureLine(text) > lines.Wrap and lines or line
    label.Text = text
    local size, bubble = label:GetPrintedSize(), Part(object, "Main/Bubble", "Sprite")
    bubble.Width, bubble.Height = math.max(size.x + 40, 90), size.y + 32
    self:Place(object, point)
    return object
end

-- ---- touch

local function Tell(handler, ...)
    if handler then handler(...) end
end

-- Buttons give way under the thumb. They act when they are pressed: a fight cannot wait for the release.
function Hud:Hear(object, handler)
    local size = object.Scale
    object:Get("Button").Press = function(_, down)
        object.Scale = down and size * 0.92 or size
        handler(down)
    end
end

function Hud:UpdateStick()
    local button = self.stick:Get("Button")
    local way = button.Pressed and button.Finger or Vec2(0, 0)
    local length = math.sqrt(way.x * way.x + way.y * way.y)
    if length > STICK_REACH then way = way * (STICK_REACH / length) end
    self.knob.LocalPosition = Vec3(way.x, way.y, 0)
    self.Move = way / STICK_REACH
end

-- In a narrow window the boss has no room beside the player's bars.
function Hud:PlaceBoss()
    local narrow = self.corner.LocalPosition.x < 575
    if narrow == self.narrow then return end
    self.narrow = narrow
    self.boss.LocalPosition = narrow and Vec3(0, -138, 0) or self.bossPlace
end

function Hud:Update(seconds)
    self:UpdateStick()
    self:PlaceBoss()
    self.hp:Update(seconds)
    self.bossBar:Update(seconds)
    for head in pairs(self.allHeads) do
        if head.bar then head.bar:Update(seconds) end
    end
end

function Hud:Close() self.screen:Destroy() end

local function Open(camera)
    local screen = World:Spawn(FOLDER .. "UIHUD/UIBattlePanel.template")
    local hud = setmetatable({screen = screen, camera = camera, Move = Vec2(0, 0), shown = 0,
        buffs = {}, allHeads = {}}, Hud)
    hud.ownCamera = screen:Get("Camera")
    hud.heads = Part(screen, "Heads")

    hud.player = Part(screen, "TopLeftAnchor/Player")
    hud.hp = NewBar(Part(hud.player, "Hp"))
    hud.hpNumber = Part(hud.player, "Hp/Number", "Label")
    hud.energy = Part(hud.player, "Energy/Fill", "Sprite")
    hud.buffGrid = Part(screen, "TopLeftAnchor/Buffs", "Grid")
    hud.combo = Part(screen, "TopLeftAnchor/Combo")
    hud.boss = Part(screen, "TopAnchor/Boss")
    hud.bossBar = NewBar(hud.boss)
    hud.corner = Part(screen, "TopRightAnchor")
    hud.bossPlace = hud.boss.LocalPosition
    hud.clock = Part(screen, "TopRightAnchor/Clock", "Label")
    hud.go = Part(screen, "TopRightAnchor/Go")
    hud.ammunition = Part(screen, "TopRightAnchor/Ammunition/Number", "Label")

    hud.stick = Part(screen, "BottomLeftAnchor/Stick")
    hud.knob = Part(hud.stick, "Knob")
    local thumb = Part(screen, "BottomRightAnchor")
    hud.skills = {}
    for i, name in ipairs({"Blast", "Dash", "Launcher", "Quake"}) do
        hud.skills[i] = Part(thumb, "Skills/" .. name)
        hud:Hear(hud.skills[i], function(down) Tell(hud.OnSkill, i, down) end)
    end
    hud:Hear(Part(thumb, "Attack"), function(down) Tell(hud.OnAttack, down) end)
    hud:Hear(Part(thumb, "Jump"), function(down) if down then Tell(hud.OnJump) end end)
    hud:Hear(Part(thumb, "Dodge"), function(down) if down then Tell(hud.OnDodge) end end)
    hud:Hear(Part(screen, "TopRightAnchor/Weapon"), function(down) if down then Tell(hud.OnWeapon) end end)
    Part(screen, "TopRightAnchor/Pause", "Button").Click = function() Tell(hud.OnPause) end
    return hud
end

return {Open = Open}
