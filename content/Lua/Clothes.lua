-- What the player's fighters wear, kept from run to run, and the forms in which one chooses it.

local Forms = require "UI.Forms"
local Progress = require "Progress"

Clothes = {}

local HANDS = {R = 7, L = 3}  -- slots for weapons that are worn

-- For each fighter. `after`: how many levels must be won before he has it; `face`: its picture in UI/IconNew. A coat's
-- `skin` is a file in Prefabs/CharacterFashion; a glove is an item, and has a model for each of its hands; what the table
-- WeaponInfo says of it stands here again, for those who are dressed without a weapon.
Clothes.COATS = {
    {{name = "COAT_LAN", face = "CoatHero"},
        {name = "COAT_FEAST", face = "CoatHeroFestive", skin = "HeroFestive", after = 4}},
    {{name = "COAT_DOU", face = "CoatTinker"},
        {name = "COAT_ROCKETS", face = "CoatTinkerFestive", skin = "TinkerFestive", after = 6}},
}
Clothes.GLOVES = {
    {{name = "GLOVE_LAN", face = "GloveHero"},
        {name = "GLOVE_EMBER", face = "GloveEmber", after = 1, item = 5107, model = "Ember", hands = {"R"},
            effect = "CommonEffect/Effect_Weapon_Embers"},
        {name = "GLOVE_GONG", face = "GloveGong", after = 6, item = 5108, model = "Gong", hands = {"R"}}},
    {{name = "GLOVE_DOU", face = "GloveTinker"},
        {name = "GLOVE_MITTENS", face = "GloveMitten", after = 5, item = 5109, model = "Mitten", hands = {"R", "L"}}},
}

Clothes.FIRST_GLOVE = {2, 1}  -- before he has chosen one: with Lan's one sees his Ember Fists

function Clothes.IsKnown(piece, won) return (won or Progress.GetWon()) >= (piece.after or 0) end

local function GetKey(kind, fighter) return "Progress." .. kind .. fighter end

-- Which of the rows above he wears; `won` levels, if not as many as the player has won.
local function Get(kind, rows, fighter, first, won)
    local chosen = GameEntry.Setting:GetInt(GetKey(kind, fighter), first)
    return rows[fighter][chosen] and Clothes.IsKnown(rows[fighter][chosen], won) and chosen or 1
end
function Clothes.GetCoat(fighter, won) return Get("Coat", Clothes.COATS, fighter, 1, won) end
function Clothes.GetGlove(fighter, won)
    return Get("Glove", Clothes.GLOVES, fighter, Clothes.FIRST_GLOVE[fighter], won)
end

local function Set(kind, fighter, piece)
    GameEntry.Setting:SetInt(GetKey(kind, fighter), piece)
    GameEntry.Setting:Save()
end
function Clothes.SetCoat(fighter, coat) Set("Coat", fighter, coat) end
function Clothes.SetGlove(fighter, glove) Set("Glove", fighter, glove) end

-- What the victories between so many levels and so many bring: {name = "COAT_FEAST", face = "CoatHeroFestive"}.
function Clothes.FindPresents(before, now)
    local presents = {}
    for _, rows in ipairs({Clothes.COATS, Clothes.GLOVES}) do
        for fighter = 1, 2 do
            for _, piece in ipairs(rows[fighter]) do
                local after = piece.after or 0
                if after > before and after <= now then table.insert(presents, piece) end
            end
        end
    end
    return presents
end

-- Puts them on whoever is made from this request, which has his weapons already.
function Clothes.Fill(data, fighter, outfit)
    data.strSkinAsset = Clothes.COATS[fighter][outfit.coat].skin or ""
    local glove = Clothes.GLOVES[fighter][outfit.glove]
    for _, hand in ipairs(glove.hands or {}) do data.weaponInfos:SetMainWeaponInfo(HANDS[hand], glove.item, 1, 1, 0) end
end

-- ---- On whoever is there already ----

-- `id`: an entity's, or that of a figure in a form.
function Clothes.Dress(id, isFigure, fighter)
    local characters, target, hands = GameEntry.Character, ChangeSkinData(), ChangeHandSkinData()
    target.EntityId, target.IsUIModel, hands.EntityId, hands.IsUIModel = id, isFigure, id, isFigure
    for _, slot in pairs(HANDS) do characters:CleanHandSkin(slot, hands) end
    local skin = Clothes.COATS[fighter][Clothes.GetCoat(fighter)].skin
    if skin then characters:ChangeSkin(skin, target, true) else characters:CleanSkin(target) end
    local glove = Clothes.GLOVES[fighter][Clothes.GetGlove(fighter)]
    for _, hand in ipairs(glove.hands or {}) do
        local effect = glove.effect and
            "1@Point_" .. hand .. "_Hand&" .. AssetUtility.Weapon.GetWeaponEffectAsset(glove.effect)
        characters:ChangeHandSkin("Glove_" .. hand, "", glove.model .. hand, hands, true, effect or "")
    end
end

-- Brings a figure of his that nobody fights with, below `place`. Its number is for Dress and HideUIModel.
function Clothes.ShowFigure(fighter, place)
    local row, id = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(Roles[fighter].row), nil
    local file = AssetUtility.Character.GetCharacterPath(row.MODEL_ID)
    id = GameEntry.Character:ShowUIModel(file, place, 1, nil, function(model)
        model:Get("CharacterController").Enabled = false
        model:SetTreeLayer(place.Layer)
        Clothes.Dress(id, true, fighter)
        model:FindChild("Model"):Get("Animation"):Play("idle")
    end)
    return id
end

-- The player himself, where he has just changed.
function Clothes.DressPlayer()
    local player = GameEntry.Character:GetMainPlayerData()
    if player then Clothes.Dress(player.EntityId, false, Progress.GetFighter()) end
end

-- Somebody who stands for a fighter, as soon as he has come.
function Clothes.DressFriend(label, fighter)
    StartRoutine(World:Find("UI Root"), function()
        while not GameEntry.Character:GetCharacterByLabel(label) do
            NextFrame()
            if not GameEntry.Character:GetCharacterDataByLabel(label) then return end
        end
        Clothes.Dress(GameEntry.Character:GetCharacterDataByLabel(label).EntityId, false, fighter)
    end)
end

-- ---- The forms ----

function Clothes.Open() Forms.Show("UIClothesPanel") end
function Clothes.OpenFighters() Forms.Show("UIFighterPanel") end
function Clothes.OpenBag() Forms.Show("UIWeaponsPanel") end
