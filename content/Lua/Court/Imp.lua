-- An imp wanders about, keeps near the hero, flinches, and comes back when it was beaten.

local Body = require "Court.Body"
local Sound = require "Sound"

local Imp = setmetatable({}, {__index = Body})
Imp.__index = Imp

function Imp.New(place, position, hud)
    local self = setmetatable(Body.New(place, "Imp", position, 180, 1.35), Imp)
    self.home, self.hud, self.most = position, hud, 900
    self.walker.OnPath = function(path)
        if path.Error or #path.Points < 2 then return end
        self.points, self.next = path.Points, 2
    end
    self:Return()
    return self
end

function Imp:Return()
    self.hp, self.state, self.rest = self.most, "born", 0
    self.object.Position = self.home
    self.head = self.hud:AddHead("小恶鬼 Imp")
    self.head:ShowHp(self.hp, self.most)
    self:Play("born", 0)
end

function Imp:IsAlive() return self.hp > 0 end

function Imp:Suffer(blow, from)
    self.hp = math.max(0, self.hp - blow.damage)
    self.head:ShowHp(self.hp, self.most)
    local way = self:GetFlatWay(from)
    self:Face(way)
    self.points = nil
    self.push = way * (-blow.push / math.max(0.3, math.sqrt(way.x * way.x + way.z * way.z)))
    if self.hp == 0 then
        self.state = "dead"
        self:Play("death", 0.05)
        self.head:Remove()
    else
        self.state = "hit"
        self:Play("hit1", 0.04)
    end
    Sound.Play("squeak", self.object)
end

function Imp:Wander(hero, seconds)
    self.rest = self.rest - seconds
    local goal = self.points and self.points[self.next]
    if goal then
        local way = self:GetFlatWay(goal)
        local length = math.sqrt(way.x * way.x + way.z * way.z)
        if length < 0.15 then
            self.next = self.next + 1
            if self.next > #self.points then self.points, self.rest = nil, 0.6 + math.random() * 1.6 end
            return Vec3(0, 0, 0)
        end
        self:Face(way)
        self:Play("walk", 0.12)
        return way * (1.5 / length)
    end
    self:Play("idle", 0.15)
    self:Face(self:GetFlatWay(hero:GetPosition()))
    if self.rest <= 0 then
        -- Beside him or behind, never between him and the player's eyes.
        local side = math.random(2) * 2 - 3
        self.rest = 1
        self.walker:Seek(hero:GetPosition() + Vec3(side * (1.3 + math.random() * 2), 0, math.random() * 1.6 - 0.3))
    end
    return Vec3(0, 0, 0)
end

function Imp:Update(hero, seconds)
    local speed = Vec3(0, 0, 0)
    if self.state == nil then
        speed = self:Wander(hero, seconds)
    elseif self:IsOver() then
        if self.state == "dead" then return self:Return() end
        self.state = nil
    end
    self:Move(speed, seconds)
    if self.hp > 0 then self.head:Place(self:GetTop()) end
end

return Imp
