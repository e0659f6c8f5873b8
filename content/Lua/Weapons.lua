-- The weapons of the player's fighters: which lies in which hand, and how many stars it has. Kept from run to run.

local Progress = require "Progress"

local Weapons = {}

Weapons.HANDS = 2

Weapons.STARS = 5  -- at most
-- What they bring while they are in use, and from how many stars on; UPGRADE_PROP in the table WeaponInfo does it.
Weapons.PASSIVES = {
    [5101] = {name = "BLESS_EYE", stars = 3},
    [5102] = {name = "BLESS_POCKETS", stars = 3},
    [5103] = {name = "BLESS_COLD", stars = 3},
}

local STARRY = {[5101] = 1, [5102] = 2, [5103] = 3}  -- rows of WeaponSkin for those with all their stars
local STEP = 4  -- so many stars of levels are one for all weapons

local function GetKey(fighter, hand) return "Progress.Hand" .. fighter .. "." .. hand end

-- Items that he has, of Roles[fighter].weapons.
function Weapons.GetOwn(fighter, won)
    local own = {}
    for _, weapon in ipairs(Roles[fighter].weapons) do
        if (won or Progress.GetWon()) >= (weapon.after or 0) then table.insert(own, weapon[1]) end
    end
    return own
end

-- The item of each hand. What he has not chosen yet is filled up in the order in which he got it.
function Weapons.GetHands(fighter, won)
    local hands, rest = {}, Weapons.GetOwn(fighter, won)
    local function Take(item)
        for index, own in ipairs(rest) do
            if own == item then return table.remove(rest, index) end
        end
    end
    for hand = 1, Weapons.HANDS do hands[hand] = Take(GameEntry.Setting:GetInt(GetKey(fighter, hand), 0)) end
    for hand = 1, Weapons.HANDS do hands[hand] = hands[hand] or table.remove(rest, 1) end
    return hands
end

-- What lay there goes to where the new one comes from.
function Weapons.Take(fighter, hand, item)
    local hands = Weapons.GetHands(fighter)
    for other = 1, Weapons.HANDS do
        if hands[other] == item then hands[other] = hands[hand] end
    end
    hands[hand] = item
    for other = 1, Weapons.HANDS do GameEntry.Setting:SetInt(GetKey(fighter, other), hands[other] or 0) end
    GameEntry.Setting:Save()
end

function Weapons.GetStars() return math.min(1 + Progress.CountStars() // STEP, Weapons.STARS) end

-- How many stars of levels bring the next one; all there are, once they have all.
function Weapons.GetGoal()
    local stars = Weapons.GetStars()
    return stars < Weapons.STARS and stars * STEP or 3 * #Progress.LEVELS
end

-- Puts them into a fighter's request.
function Weapons.Fill(infos, hands, stars)
    for hand, item in pairs(hands) do
        infos:SetMainWeaponInfo(hand, item, stars, 1, stars == Weapons.STARS and STARRY[item] or 0)
    end
end

-- The player himself, where he has just chosen.
function Weapons.ArmPlayer()
    local player, fighter = GameEntry.Character:GetMainPlayerData(), Progress.GetFighter()
    if not player then return end
    Weapons.Fill(player.WeaponInfos, Weapons.GetHands(fighter), Weapons.GetStars())
    for hand = 1, Weapons.HANDS do GameEntry.Weapon:ChangeWeapon(player.CharacterID, hand, 0) end
end

return Weapons
