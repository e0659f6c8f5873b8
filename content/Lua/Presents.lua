-- What victories bring, and how much of it a card has told the player: he may leave a level before its card.

local Progress = require "Progress"
local Weapons = require "Weapons"

local Presents = {}

local VICTORIES, STARS = "Progress.Told", "Progress.ToldStars"

-- What the victories after so many bring, up to so many: {name = "NAME", icon = "ic.fist"}, or with a face.
local function Find(before, now)
    local presents, isKnown = {}, {}
    local function Add(present)
        if not isKnown[present.name] then table.insert(presents, present) end
        isKnown[present.name] = true
    end
    for fighter = 1, now >= Progress.SECOND_FIGHTER and 2 or 1 do
        for _, art in ipairs(Roles.GetArts(fighter)) do
            if art.after > before and art.after <= now then Add(art) end
        end
    end
    if before < Progress.SECOND_FIGHTER and now >= Progress.SECOND_FIGHTER then
        Add({name = Roles[2].name, face = Roles[2].face})
    end
    for _, piece in ipairs(Clothes.FindPresents(before, now)) do Add(piece) end
    return presents
end

-- Before a victory counts: who has never seen a card that kept count has been told of all until then.
function Presents.Remember()
    for key, count in pairs({[VICTORIES] = Progress.GetWon(), [STARS] = Weapons.GetStars()}) do
        GameEntry.Setting:SetInt(key, GameEntry.Setting:GetInt(key, count))
    end
end

-- For a card that shows them.
function Presents.Take()
    local won, stars = Progress.GetWon(), Weapons.GetStars()
    local presents = Find(GameEntry.Setting:GetInt(VICTORIES, won), won)
    if stars > GameEntry.Setting:GetInt(STARS, stars) then
        table.insert(presents, {name = "WEAPON_STAR", icon = "ic.star"})
    end
    GameEntry.Setting:SetInt(VICTORIES, won)
    GameEntry.Setting:SetInt(STARS, stars)
    GameEntry.Setting:Save()
    return presents
end

return Presents
