-- White birds on roofs and rails. Now and then one flies to another place, and they all fly up before somebody's feet.
--
--     local birds = Birds.Enter(scene, {Vec3(0, 1, 3), ...})    -- more places than birds
--     birds:Update(seconds)

local Birds = {}
Birds.__index = Birds

local SPEED = 3.6    -- metres a second
local NEAR = 1.3     -- to somebody's feet
local HEARD = 4      -- from there
local LONGEST = 24   -- seconds in one place
local FLUTTER = 144  -- its sound

local function Show(bird, clip) bird.object:GetBelow("Animation"):Play(clip) end

local function Sit(bird)
    bird.way = nil
    bird.left = 3 + math.random() * LONGEST
    bird.object.Position = bird.place
    bird.object.Euler = Vec3(0, math.random(0, 359), 0)
    Show(bird, "idle")
end

function Birds.Enter(scene, places)
    local self = setmetatable({places = places, birds = {}}, Birds)
    for index = 1, #places // 2 do
        local bird = {object = World:Spawn("Figures/bird.glb", scene), place = places[2 * index]}
        self.birds[index] = bird
        Sit(bird)
    end
    return self
end

function Birds:IsTaken(place)
    for _, bird in ipairs(self.birds) do
        if bird.place == place then return true end
    end
end

function Birds:FlyUp(bird, isHeard)
    local free = {}
    for _, place in ipairs(self.places) do
        if not self:IsTaken(place) then table.insert(free, place) end
    end
    local from, to = bird.place, free[math.random(#free)]
    local distance = ((to.x - from.x) ^ 2 + (to.y - from.y) ^ 2 + (to.z - from.z) ^ 2) ^ 0.5
    bird.way = {from = from, to = to, passed = 0, length = distance / SPEED + 0.6, height = 0.8 + distance * 0.22}
    bird.place = to
    Show(bird, "run")
    if isHeard then SoundExtension.PlaySound(GameEntry.Sound, FLUTTER, from) end
end

-- In an arc, quicker in its middle.
local function Fly(bird, seconds)
    local way = bird.way
    way.passed = way.passed + seconds
    if way.passed >= way.length then return Sit(bird) end
    local share = way.passed / way.length
    local done = share * share * (3 - 2 * share)
    local place = way.from + (way.to - way.from) * done + Vec3(0, math.sin(math.pi * share) * way.height, 0)
    local step = place - bird.object.Position
    if step.x ~= 0 or step.z ~= 0 then
        bird.object.Euler = Vec3(-math.deg(math.atan(step.y, (step.x ^ 2 + step.z ^ 2) ^ 0.5)) * 0.6,
            math.deg(math.atan(step.x, step.z)), 0)
    end
    bird.object.Position = place
end

-- `feet`: places of those who walk.
function Birds:Update(seconds, feet)
    for _, bird in ipairs(self.birds) do
        if bird.way then Fly(bird, seconds)
        else
            bird.left = bird.left - seconds
            local isScared, isHeard = false, false
            for _, foot in ipairs(feet) do
                local way = foot - bird.place
                local distance = (way.x ^ 2 + way.z ^ 2) ^ 0.5
                isScared = isScared or distance < NEAR and math.abs(way.y) < 1
                isHeard = isHeard or distance < HEARD
            end
            if isScared or bird.left <= 0 then self:FlyUp(bird, isHeard) end
        end
    end
end

return Birds
