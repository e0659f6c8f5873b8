-- White birds on roofs and rails. Now and then one flies to another place, and they all fly up before somebody's feet.
--
--     local birds = Birds.Enter(scene, {Vec3(0, 1, 3), ...})    -- more places than birds
--     birds:Update(seconds, feet, ears)

local Distance = require "Town.Distance"

local Birds = {}
Birds.__index = Birds

local SPEED = 3.6    -- metres a second
local NEAR = 1.3     -- to somebody's feet
local HEARD = 2.5    -- to the player
local QUIET = 8      -- seconds between two that one hears: a lamp child scares them all the time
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
    local self = setmetatable({places = places, birds = {}, quietUntil = 0}, Birds)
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
    if not isHeard or World.GameTime < self.quietUntil then return end
    self.quietUntil = World.GameTime + QUIET
    SoundExtension.PlaySound(GameEntry.Sound, FLUTTER, from)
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

-- `feet`: places of those who walk; `ears`: where the player is, if he is there.
function Birds:Update(seconds, feet, ears)
    for _, bird in ipairs(self.birds) do
        if bird.way then Fly(bird, seconds)
        else
            bird.left = bird.left - seconds
            local isScared = false
            for _, foot in ipairs(feet) do
                isScared = isScared or Distance(foot, bird.place) < NEAR and math.abs(foot.y - bird.place.y) < 1
            end
            if isScared or bird.left <= 0 then self:FlyUp(bird, ears and Distance(ears, bird.place) < HEARD) end
        end
    end
end

return Birds
