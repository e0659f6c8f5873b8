-- The screen in the town.
--
--     local panel = require("UI.TownPanel").Open("MAP_TEAHOUSE")
--     function panel.OnPause() ... end
--     function panel.OnTalk() ... end
--     function panel.OnEmoji(number) ... end
--     function panel.OnPerson(person) ... end    -- a tap on him
--     panel:Offer({icon = "ic.lamp"})    -- the button for whoever is near; nil takes it away
--     panel:Follow(person, place)        -- where he can be tapped now

local Sound = require "Sound"
local Tap = require "UI.Tap"

local EMOJIS = 4
local SHORT, STILL = 0.4, 14  -- seconds and pixels of the design: what is more is no tap

local Panel = {}
Panel.__index = Panel

function Panel:Offer(person)
    if self.offered == person then return end
    self.offered = person
    self.talk.Active = person ~= nil
    if person then self.talk:FindChild("Icon"):Get("Sprite").Name = person.icon or "ic.talk" end
end

function Panel:Follow(person, place)
    local button = self.people[person]
    if not button then
        button = World:Spawn("UI/UIPrefab/UIHUD/PersonButton.template", self.screen:FindChild("People"))
        button:SetTreeLayer(self.screen.Layer)
        Tap(button, function() self.OnPerson(person) end)
        self.people[person] = button
    end
    button.Position = UIHUDManager.Singleton():WorldToUI(place)
end

function Panel:FindPerson(place)
    local nearest, distance
    for person, button in pairs(self.people) do
        local at, box = button:ToLocal(place) - button:Get("BoxCollider").Centre, button:Get("BoxCollider").Size
        local x = math.abs(at.x)
        if x < box.x / 2 and math.abs(at.y) < box.y / 2 and (not distance or x < distance) then
            nearest, distance = person, x
        end
    end
    return nearest
end

-- The stick's ground lies over people. A thumb that is drawn there runs; a tap is for whoever stands below.
function Panel:HearTaps()
    local ground = self.screen:FindChild("BottomLeftAnchor/Background")
    local button, person, from, way, since = ground:Get("Button"), nil, nil, nil, nil
    local function EndTap()
        local tapped = person
        person = nil
        if tapped and World.GameTime - since < SHORT and way.x ^ 2 + way.y ^ 2 < STILL ^ 2 then
            Sound.Play("click")
            self.OnPerson(tapped)
        end
    end
    button.Press = function(_, down)
        if not down then return EndTap() end
        from, way, since = button.Finger, Vec2(0, 0), World.GameTime
        person = self:FindPerson(ground:ToWorld(Vec3(from.x, from.y, 0)))
    end
    button.Click = EndTap  -- a press ends only with the last finger, and the other thumb may run
    button.Drag = function() way = button.Finger - from end  -- of the last finger, whichever moves
end

-- Keys do what their buttons do.
function Panel:Update()
    for number, key in ipairs(self.keys) do
        local isPressed = key.Pressed
        if isPressed and not self.pressed[number] then self.OnEmoji(number) end
        self.pressed[number] = isPressed
    end
end

function Panel:Close() self.screen:Destroy() end

local function Open(place)
    local screen = World:Spawn("UI/UIPrefab/UIHUD/UITownPanel.template")
    local panel = setmetatable({screen = screen, people = {}}, Panel)
    panel.talk = screen:FindChild("BottomRightAnchor/Talk")
    screen:FindChild("TopLeftAnchor/Eave/Text"):Get("Label").Text = UILanguage.GetText(place)
    Tap(screen:FindChild("TopRightAnchor/Pause"), function() panel.OnPause() end)
    Tap(panel.talk, function() panel.OnTalk() end)
    panel:HearTaps()
    panel.keys, panel.pressed = {}, {true, true, true, true}  -- who still holds one from a fight greets nobody
    for number = 1, EMOJIS do
        local button = screen:FindChild("TopRightAnchor/Emoji" .. number)
        Tap(button, function() panel.OnEmoji(number) end)
        panel.keys[number] = button:GetBelow("KeyCap")
    end
    return panel
end

return {Open = Open}
