-- What a fighter wears and carries: {coat = 2, glove = 1, stars = 5, hands = {5102, 5101}}, rows of Clothes and items of
-- Roles. To the other players it goes as one number, with a digit for each.

local Weapons = require "Weapons"

local Outfit = {}

function Outfit.Get(fighter, won)
    return {coat = Clothes.GetCoat(fighter, won), glove = Clothes.GetGlove(fighter, won), stars = Weapons.GetStars(),
        hands = Weapons.GetHands(fighter, won)}
end

function Outfit.Write(fighter, outfit)
    local digits = {outfit.coat, outfit.glove, outfit.stars}
    for hand = 1, Weapons.HANDS do
        local number = 0
        for index, weapon in ipairs(Roles[fighter].weapons) do
            if weapon[1] == outfit.hands[hand] then number = index end
        end
        table.insert(digits, number)
    end
    return tonumber(table.concat(digits))
end

-- Who tells nothing, or what only a newer game knows, has the usual.
function Outfit.Read(fighter, number)
    local coat, glove, stars, first, second = tostring(number):match("^(%d)(%d)([1-" .. Weapons.STARS .. "])(%d)(%d)$")
    local outfit = {coat = tonumber(coat), glove = tonumber(glove), stars = tonumber(stars) or 1, hands = {}}
    if not Clothes.COATS[fighter][outfit.coat] then outfit.coat = 1 end
    if not Clothes.GLOVES[fighter][outfit.glove] then outfit.glove = Clothes.FIRST_GLOVE[fighter] end
    for hand, index in ipairs({first or 1, second or 2}) do
        local weapon = Roles[fighter].weapons[tonumber(index)]
        outfit.hands[hand] = weapon and weapon[1]
    end
    return outfit
end

return Outfit
