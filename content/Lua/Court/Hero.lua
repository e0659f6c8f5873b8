-- The player's fighter: runs, jumps, rolls, and punches in four stages.

local Body = require "Court.Body"
local Sound = require "Sound"

local SPEED, JUMP = 5.2, 9.5
local STAGES = {  -- damage, reach, push, sound
    {damage = 90, push = 2, sound = "punch_light"},
    {damage = 110, push = 2.5, sound = "punch_light"},
    {damage = 240, push = 7, sound = "punch_heavy"},
    {damage = 320, push = 9, sound = "punch_heavy", launches = true},
}

local SKILLS = {
    {clip = "blast", cost = 25, damage = 420, reach = 3.4, push = 12, sound = "blast", explodes = true},
    {clip = "dash", cost = 10, damage = 150, reach = 1.6, push = 4, sound = "punch_light"},
    {clip = "punch4", cost = 15, damage = 320, push = 9, sound = "punch_heavy"},
    {clip = "punch3", cost = 30, damage = 280, reach = 3, push = 8, sound = "slam", around = true},
}

local Hero = setmetatable({}, {__index = Body})
Hero.__index = Hero

function Hero.New(place, position)
    local self = setmetatable(Body.New(place, "Hero", position, 90, 1.95), Hero)
    self.hp, self.most, self.energy = 2900, 2900, 100
    self.way = Vec3(0, 0, 0)
    self:Play("idle")
    return self
end

function Hero:IsFree() return self.state == nil or self.state == "run" end

function Hero:Attack()
    if self.state == "punch" then
        self.wantsNext = true
    elseif self:IsFree() and self.grounded then
        self:Punch(1)
    end
end

function Hero:Punch(stage)
    self.state, self.stage, self.wantsNext = "punch", stage, false
    self:Face(self.way)
    self:Play("punch" .. stage, stage == 1 and 0.06 or 0.04)
    Sound.Play("whoosh", self.object)
end

-- False when he cannot now, or lacks the energy.
function Hero:Cast(number)
    local skill = SKILLS[number]
    if not self:IsFree() or not self.grounded or self.energy < skill.cost then return false end
    self.energy = self.energy - skill.cost
    self.state, self.skill = "skill", skill
    self:Face(self.way)
    self:Play(skill.clip, 0.06)
    Sound.Play(number == 1 and "charge" or "whoosh", self.object)
    if skill.explodes then self:WearEffect("Common_Charge", self.object:Find("HandR"), 0.2) end
    return true
end

function Hero:GetCost(number) return SKILLS[number].cost end

function Hero:Onhit()
    if self.state == "punch" then self:OnBlow(STAGES[self.stage])
    elseif self.state == "skill" then
        self:OnBlow(self.skill)
        if self.skill.explodes then self:ShowEffect("Common_Explosion", self.object.Forward * 2.2) end
    end
end

function Hero:Ondash() self:Onhit() end

-- From here on the next stage may begin.
function Hero:Onnext()
    if self.state == "punch" then
        if self.wantsNext then self:Punch(self.stage % 4 + 1) else self.mayNext = true end
    end
end

function Hero:Jump()
    if not self:IsFree() or not self.grounded then return end
    self.state, self.fall = "air", -JUMP
    self:Play("jump")
end

function Hero:Dodge()
    if self.state == "roll" or self.state == "air" or self.state == "hit" then return end
    self.state = "roll"
    self:Face(self.way)
    self.yaw = self.wantedYaw
    self:Play("roll", 0.05)
    self:RaiseDust()
    Sound.Play("dodge", self.object)
end

function Hero:Suffer(damage, from)
    if self.state == "roll" then return false end
    self.hp = math.max(0, self.hp - damage)
    self:Face(from - self:GetPosition())
    self.state = "hit"
    self:Play(damage > 200 and "hit2" or "hit1", 0.05)
    Sound.Play("hurt", self.object)
    return true
end

function Hero:Update(way, seconds)
    self.way = Vec3(way.x, 0, way.y)
    local length = math.sqrt(way.x * way.x + way.y * way.y)
    local speed = Vec3(0, 0, 0)
    if self:IsFree() or self.state == "air" then
        speed = self.way * SPEED
        self:Face(self.way)
    end
    self:Move(speed, seconds)

    if self.state == "air" then
        if self.grounded then
            self.state = nil
            self:Play("land")
            self:RaiseDust()
            Sound.Play("land", self.object)
        elseif self.fall > 0 then
            self:Play("fall", 0.2)
        end
    elseif self:IsFree() then
        if not self.grounded and self.fall > 4 then
            self.state = "air"
        elseif length > 0.1 then
            if self.state ~= "run" then self:RaiseDust() end
            self.state = "run"
            self:Play("run", 0.12)
            self.animation:GetClip("run").Speed = math.max(0.5, length)
        elseif self.state == "run" or self:IsOver() then
            self.state = nil
            self:Play("idle", 0.15)
        end
    elseif self:IsOver() or (self.state == "punch" and self.mayNext and length > 0.1) then
        self.state, self.mayNext = nil, false
        self:Play("idle", 0.12)
    end
    self.energy = math.min(100, self.energy + 4 * seconds)
end

return Hero
