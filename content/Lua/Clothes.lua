-- What the player's fighters wear, kept from run to run, and the forms in which one chooses it.

local Forms = require "UI.Forms"
local Progress = require "Progress"

Clothes = {}

local RIGHT_HAND, LEFT_HAND = 7, 3  -- slots for weapons that are worn

-- For each fighter. `after`: how many levels must be won before he has it. A coat's `skin` is a file in
-- Prefabs/CharacterFashion, and a glove's items are those of his hands.
Clothes.COATS = {
    {{name = "COAT_LAN", icon = "coat.teal"},
        {name = "COAT_FEAST", icon = "coat.red", skin = "HeroFestive", after = 4}},
    {{name = "COAT_DOU", icon = "coat.blue"},
        {name = "COAT_ROCKETS", icon = "coat.pink", skin = "TinkerFestive", after = 6}},
}
Clothes.GLOVES = {
    {{name = "GLOVE_LAN", icon = "glove.gold"},
        {name = "PASSIVE_EMBER", icon = "glove.ember", after = 1, items = {[RIGHT_HAND] = 5107}},
        {name = "GLOVE_GONG", icon = "glove.gong", after = 6, items = {[RIGHT_HAND] = 5108}}},
    {{name = "GLOVE_DOU", icon = "glove.brown"},
        {name = "GLOVE_MITTENS", icon = "glove.mitten", after = 4, items = {[RIGHT_HAND] = 5109, [LEFT_HAND] = 5109}}},
}

local FIRST_GLOVE = {2, 1}  -- before he has chosen one: with Lan's one sees his Ember Fists

function Clothes.IsKnown(piece) return Progress.GetWon() >= (piece.after or 0) end

local function GetKey(kind, fighter) return "Progress." .. kind .. fighter end

-- Which of the rows above he wears.
local function Get(kind, rows, fighter, first)
    local chosen = GameEntry.Setting:GetInt(GetKey(kind, fighter), first)
    return rows[fighter][chosen] and Clothes.IsKnown(rows[fighter][chosen]) and chosen or 1
end
function Clothes.GetCoat(fighter) return Get("Coat", Clothes.COATS, fighter, 1) end
function Clothes.GetGlove(fighter) return Get("Glove", Clothes.GLOVES, fighter, FIRST_GLOVE[fighter]) end

local function Set(kind, fighter, piece)
    GameEntry.Setting:SetInt(GetKey(kind, fighter), piece)
    GameEntry.Setting:Save()
end
function Clothes.SetCoat(fighter, coat) Set("Coat", fighter, coat) end
function Clothes.SetGlove(fighter, glove) Set("Glove", fighter, glove) end

-- Puts them on whoever is made from this request, which has his weapons already. No server tells what others wear.
function Clothes.Fill(data, fighter)
    local isOther = data.bIsNetCharacter
    data.strSkinAsset = Clothes.COATS[fighter][isOther and 1 or Clothes.GetCoat(fighter)].skin or ""
    local glove = Clothes.GLOVES[fighter][isOther and FIRST_GLOVE[fighter] or Clothes.GetGlove(fighter)]
    for slot, item in pairs(glove.items or {}) do data.weaponInfos:SetMainWeaponInfo(slot, item, 1, 1, 0) end
end

-- The tailor's, and the choice of who fights.
function Clothes.Open() Forms.Show("UIClothesPanel") end
function Clothes.OpenFighters() Forms.Show("UIFighterPanel") end

return Clothes
