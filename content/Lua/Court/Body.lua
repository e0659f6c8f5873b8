-- A fighter's body on the court: it walks, falls, turns, plays clips and is heard.

local Sound = require "Sound"

local GRAVITY = 26
local TURN = 900  -- degrees a second

local Body = {}
Body.__index = Body

-- `height`: where its name and numbers float.
function Body.New(place, template, position, yaw, height)
    local object = World:Spawn("Prefabs/CharacterPrefab/" .. template .. ".template", place)
    object.Position = position
    object.Euler = Vec3(0, yaw, 0)
    local animation = object:GetBelow("Animation")
    local walker = animation.Object:Add("Walker")
    local self = setmetatable({place = place, object = object, walker = walker, height = height, yaw = yaw, wantedYaw = yaw,
        controller = object:Get("CharacterController"), animation = animation,
        fall = 0, push = Vec3(0, 0, 0)}, Body)
    walker.OnEvent = function(text) self:Hear(text) end
    self.turn = object:Find("Turn")
    self.half = self.turn.LocalEuler.y  -- so far it turns to the viewer
    return self
end

function Body:GetPosition() return self.object.Position end

function Body:GetTop() return self.object.Position + Vec3(0, self.height, 0) end

function Body:GetFlatWay(to)
    local way = to - self.object.Position
    return Vec3(way.x, 0, way.z)
end

-- Starts a clip anew, even when it plays already.
function Body:Play(clip, fade)
    if self.clip == clip then
        if self.animation:GetClip(clip).Loops then return end
        self.animation:Stop(clip)
    end
    self.clip = clip
    self.animation:GetClip(clip).Time = 0
    self.animation:CrossFade(clip, fade or 0.1)
end

function Body:IsOver() return not self.animation:IsPlaying(self.clip) end

function Body:GetTime() return self.animation:GetClip(self.clip).Time end

function Body:Face(way)
    if way.x ~= 0 or way.z ~= 0 then self.wantedYaw = math.deg(math.atan(way.x, way.z)) end
end

-- Moves by a speed in the world. What pushes it fades away, and the ground holds it.
function Body:Move(speed, seconds)
    local turn = (self.wantedYaw - self.yaw + 180) % 360 - 180
    local most = TURN * seconds
    self.yaw = self.yaw + math.max(-most, math.min(most, turn))
    self.object.Euler = Vec3(0, self.yaw, 0)
    self.turn.LocalEuler = Vec3(0, self.half * math.sin(math.rad(self.yaw)), 0)

    self.fall = self.fall + GRAVITY * seconds
    local way = speed + self.push + self:GetLunge()
    self.push = self.push * math.max(0, 1 - 7 * seconds)
    self.controller:Move(Vec3(way.x, -self.fall, way.z) * seconds)
    self.grounded = self.controller.Grounded
    if self.grounded and self.fall > 0 then self.fall = 0 end
end

-- How far a clip carries the fighter ahead, and between which of its moments.
local LUNGES = {
    punch1 = {0.05, 0.10, 0.15}, punch2 = {0.07, 0.12, 0.2}, punch3 = {0.22, 0.30, 0.4}, punch4 = {0.22, 0.28, 0.25},
    roll = {0.02, 0.30, 3}, dash = {0.08, 0.32, 2.8},
}

function Body:GetLunge()
    local lunge = LUNGES[self.clip]
    local time = lunge and self:GetTime() or 0
    if not lunge or time < lunge[1] or time > lunge[2] then return Vec3(0, 0, 0) end
    return self.object.Forward * (lunge[3] / (lunge[2] - lunge[1]))
end

local EFFECTS = "Prefabs/EffectPrefab/CommonEffect/Effect_"

-- Beside the fighter, at `from` his feet; it stays there. `yaw`: where it looks, for effects with a front.
function Body:ShowEffect(name, from, yaw)
    local effect = World:Spawn(EFFECTS .. name .. ".template", self.place)
    effect.Position = self.object.Position + from
    effect.Euler = Vec3(0, yaw or 0, 0)
    effect:DestroyAfter(1.3)
    return effect
end

-- On him, or on a part of his body.
function Body:WearEffect(name, part, seconds)
    World:Spawn(EFFECTS .. name .. ".template", part or self.object):DestroyAfter(seconds or 1.3)
end

-- Behind the feet, when they push off or land.
function Body:RaiseDust() self:ShowEffect("Common_Dust", Vec3(0, 0, -0.1), self.yaw) end

local HEARD = {step = "step", jump = "jump", land = "land", thud = "land", dash = "dodge", roar = "roar", slam = "slam"}

function Body:Hear(text)
    if HEARD[text] then Sound.Play(HEARD[text], self.object) end
    local handler = self["On" .. text]
    if handler then handler(self) end
end

return Body
