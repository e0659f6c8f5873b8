-- The forge brute stands his ground, and brings his fist down on whoever comes near.

local Body = require "Court.Body"
local Sound = require "Sound"

local REACH = 1.5
local WARNING = 0.5  -- seconds before he lifts his fists, so that the circle is full when they land

local Boss = setmetatable({}, {__index = Body})
Boss.__index = Boss

function Boss.New(place, position, hud)
    local self = setmetatable(Body.New(place, "Boss", position, -142, 3.1), Boss)
    self.hud, self.most, self.hp, self.rest = hud, 9000, 7300, 3
    self:Play("idle", 0)
    return self
end

function Boss:IsAlive() return self.hp > 0 end

function Boss:Suffer(blow, from)
    self.hp = math.max(0, self.hp - blow.damage)
    if self.hp == 0 then
        self.state = "dead"
        self:Play("death", 0.1)
        self.OnBeaten()
    elseif blow.push > 5 and self.state == nil then
        self.state = "hit"
        self:Play("hit1", 0.06)
    end
end

function Boss:Onhit()
    Sound.Play("slam", self.object)
    self:ShowEffect("Common_Hit_Wall", self.target + Vec3(0, 0.3, -0.4))
    self:ShowEffect("Common_Dust", self.target + Vec3(-0.5, 0, -0.4), 90)
    self:ShowEffect("Common_Dust", self.target + Vec3(0.5, 0, -0.4), -90)
    self.OnSlam(self:GetPosition() + self.target, REACH, 260)
end

function Boss:Update(hero, seconds)
    local way = self:GetFlatWay(hero:GetPosition())
    if self.state == nil then
        self.rest = self.rest - seconds
        self:Face(way)
        if self.rest <= 0 and way.x * way.x + way.z * way.z < 6 then
            self.state, self.rest, self.wait = "warn", 2.5, WARNING
            self.target = self.object.Forward * 1.7
            self:ShowEffect("Area_Warning03", self.target).Scale = Vec3(2 * REACH, 2 * REACH, 2 * REACH)
        end
    elseif self.state == "warn" then
        self.wait = self.wait - seconds
        if self.wait <= 0 then
            self.state = "slam"
            self:Play("slam", 0.15)
        end
    elseif self.state ~= "dead" and self:IsOver() then
        self.state = nil
        self:Play("idle", 0.2)
    end
    self:Move(Vec3(0, 0, 0), seconds)
    if self.hp > 0 then self.hud:ShowBoss("熔炉魔像 Forge Brute", self.hp, self.most, 4, "Boss")
    else self.hud:ShowBoss(nil) end
end

return Boss
