-- The smith's: the bag with the weapons of who fights, which lies in which hand, and what works by itself.

local Progress = require "Progress"
local Weapons = require "Weapons"

local RIMS = {"common", "fine", "rare", "rare"}  -- by quality
local ROOM = 24

local Smith = {}

local function Text(key) return UILanguage.GetText(key) end

local function Describe(passive, stars)
    if not passive then return "" end
    local text = Text(passive.name) .. "\n" .. Text(passive.name .. "_TEXT")
    if stars >= passive.stars then return text end
    return OtherTool.GetFormatStringText(Text("WEAPON_LATER"), {passive.stars}) .. text
end

function Smith:ListWeapons(items)
    local fighter, stars = Progress.GetFighter(), Weapons.GetStars()
    local hands, own = Weapons.GetHands(fighter), Weapons.GetOwn(fighter)
    for _, id in ipairs(own) do
        local row, hand = DataConfigItemConfigInfoList.Singleton():GetInfoById(id), nil
        for other = 1, Weapons.HANDS do hand = hands[other] == id and other or hand end
        table.insert(items, {id = id, icon = row.ITEM_ICON, rim = RIMS[row.ITEM_QUA], isGear = true,
            name = Text(row.ITEM_NAME), kind = Text(hand and "HAND_" .. hand or "HAND_NONE"),
            mark = hand and Text("HAND_" .. hand .. "_MARK"),
            values = {{Text("WEAPON_STARS"), stars .. " / " .. Weapons.STARS},
                {Text("WEAPON_LEVELS"), Progress.CountStars() .. " / " .. Weapons.GetGoal()}},
            text = Describe(Weapons.PASSIVES[id], stars), use = hand == 1 and "" or "HAND_1",
            sell = (hand == 2 or #own == 1) and "" or "HAND_2"})
    end
end

function Smith:OnOpen()
    if self.bag then return end
    self.bag = require("UI.Bag").Open()
    self:Rest(self.bag.screen)
    self.bag.OnUse = function(item) self:Take(1, item) end
    self.bag.OnSell = function(item) self:Take(2, item) end
    self.bag.OnClose = function()
        self.bag = nil
        self:Close()
    end
    self:Fill()
end

function Smith:Fill(chosen)
    local items = {}
    self:ListWeapons(items)
    for _, art in ipairs(Roles.GetArts(Progress.GetFighter())) do  -- what works by itself
        if art.key == "SKILL_ALWAYS" and art.after <= Progress.GetWon() then
            table.insert(items, {icon = art.icon, rim = "common", name = Text(art.name), kind = Text(art.key),
                text = Text(art.name .. "_TEXT"), use = "", sell = ""})
        end
    end
    self.bag:Show(items, ROOM)
    for _, item in ipairs(items) do
        if chosen and item.id == chosen then self.bag:Choose(item) end
    end
end

function Smith:Take(hand, item)
    Weapons.Take(Progress.GetFighter(), hand, item.id)
    self:Fill(item.id)
end

function Smith:OnClose()
    if self.bag then self.bag.screen:Destroy() end
    Weapons.ArmPlayer()
end

return Smith
