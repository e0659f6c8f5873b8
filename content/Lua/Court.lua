-- The first fight: a hero, three imps, and a brute, in one of the courts or on the street.
--
--     local court = require("Court").Open(place)   -- the level's scene; all that comes stands below it
--     function court.OnWon() ... end               -- the boss is beaten, and the hero goes on to the right
--     court:Close()

local Hero = require "Court.Hero"
local Imp = require "Court.Imp"
local Boss = require "Court.Boss"
local Sound = require "Sound"

local function Open(place)
    World:Load("Atlas", "Effects/Shapes.atlas")  -- now, so that the first blow need not wait for it
    local rig = World:Spawn("Scenes/BattleCamera.template", place)
    local keys = World:Find("Main"):Get("Keys")
    local hud = require("UI.BattleHud").Open(rig:Find("Main Camera"):Get("Camera"))

    local hero = Hero.New(place, Vec3(-3, 0, -0.9))
    local enemies = {
        Imp.New(place, Vec3(-0.2, 0, -0.9), hud),
        Imp.New(place, Vec3(-5.4, 0, -1.2), hud),
        Imp.New(place, Vec3(1.2, 0, -1.8), hud),
        Boss.New(place, Vec3(4.2, 0, 0.3), hud),
    }
    local boss = enemies[4]
    local combo, comboTime, clock = 0, 0, 180
    local ready = {0, 0, 0, 0}  -- when each skill cools down

    local function Length(way) return math.sqrt(way.x * way.x + way.z * way.z) end

    -- Everybody in front of the hero and near him.
    function hero:OnBlow(blow)
        local any = false
        for _, enemy in ipairs(enemies) do
            local way = self:GetFlatWay(enemy:GetPosition())
            local length = Length(way)
            local reach = (blow.reach or 1.9) + (enemy == boss and 0.7 or 0)
            local ahead = blow.around or length < 0.6 or (way.x * self.object.Forward.x + way.z * self.object.Forward.z) / length > 0.3
            if enemy:IsAlive() and length < reach and ahead then
                any = true
                enemy:Suffer(blow, self:GetPosition())
                local heavy = blow.push > 5
                -- Where the fist meets the body, on the side that is seen.
                local at = way * (-0.12 / math.max(0.2, length)) + Vec3(0, enemy.height * 0.5, -0.3)
                enemy:ShowEffect(heavy and not blow.explodes and "Common_Crit" or "Common_Hit", at)
                hud:ShowDamage(enemy:GetTop() + Vec3(0, 0.2, 0), tostring(blow.damage) .. (heavy and "!" or ""),
                    heavy and "DamageValuePlayerCri" or "DamageValuePlayerNormal")
                combo, comboTime = combo + 1, 4
            end
        end
        if any then Sound.Play(blow.sound, self.object) end
    end

    function boss.OnSlam(at, reach, damage)
        if Length(hero:GetFlatWay(at)) < reach and hero:Suffer(damage, boss:GetPosition()) then
            hud:ShowDamage(hero:GetTop(), tostring(damage), "DamageValueEnemyNormal")
            hero:ShowEffect("Common_Hit", Vec3(0, 1.1, -0.3))
            if hero.hp == 0 then
                hero.hp = hero.most
                hero:WearEffect("Common_Heal")
            end
        end
    end

    function boss.OnBeaten()
        hero:WearEffect("Common_LevelUp")
        hud:ShowGo(true)
    end

    function hud.OnAttack(down) if down then hero:Attack() end end
    function hud.OnJump() hero:Jump() end
    function hud.OnDodge() hero:Dodge() end
    function hud.OnSkill(number, down)
        if down and ready[number] <= 0 and hero:Cast(number) then ready[number] = 1 + number end
    end

    local court = {hud = hud}
    local exit = place:FindChild("Right").Position.x - 1.5
    local bounds = place:FindChild("CameraBounds")
    local function FollowHero()
        local middle, most = bounds.Position.x, bounds.Scale.x / 2
        rig.Position = Vec3(math.max(middle - most, math.min(middle + most, hero:GetPosition().x + 1.5)), 0, 0)
    end

    local function Update(seconds)
        if keys:WentDown("J") then hero:Attack() end
        if keys:WentDown("K") or keys:WentDown("Space") then hero:Jump() end
        if keys:WentDown("L") then hero:Dodge() end
        for i, key in ipairs({"U", "I", "O", "P"}) do
            if keys:WentDown(key) then hud.OnSkill(i, true) end
        end
        local way = keys.Way
        if way.x == 0 and way.y == 0 then way = hud.Move end
        hero:Update(way, seconds)
        for _, enemy in ipairs(enemies) do enemy:Update(hero, seconds) end
        if not boss:IsAlive() and hero:GetPosition().x > exit and court.OnWon then
            local won = court.OnWon
            court.OnWon = nil
            return won()  -- which closes all this
        end

        clock, comboTime = math.max(0, clock - seconds), comboTime - seconds
        if comboTime <= 0 then combo = 0 end
        for i = 1, 4 do
            ready[i] = ready[i] - seconds
            hud:ShowCoolDown(i, math.max(0, ready[i]), 1 + i)
            hud:ShowCost(i, hero:GetCost(i), hero.energy >= hero:GetCost(i))
        end
        hud:ShowHp(hero.hp, hero.most)
        hud:ShowEnergy(hero.energy, 100)
        hud:ShowCombo(combo, math.max(0, comboTime / 4))
        hud:ShowClock(clock)
        hud:Update(seconds)
    end

    hud:ShowPlayer("岚 Lan", 28, "Hero")
    hud:ShowAmmunition(24, 60)
    hud:ShowGo(false)
    FollowHero()
    Sound.PlayMusic("battle", place)

    UpdateBeat:Add(Update)
    LateUpdateBeat:Add(FollowHero)
    -- Blurred and without its screen, behind a dialog.
    function court:SetVeiled(veiled)
        local filter = rig:Find("Main Camera"):Get("ScreenFilter")
        filter.Blur, filter.Enabled = veiled, veiled
        hud.screen.Active = not veiled
    end
    function court:Close()
        UpdateBeat:Remove(Update)
        LateUpdateBeat:Remove(FollowHero)
        hud:Close()
    end
    return court
end

return {Open = Open}
