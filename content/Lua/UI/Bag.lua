-- The bag: hundreds of items in 42 cells.
--
--     local bag = require("UI.Bag").Open()
--     bag:Show(items, 600)        -- and how many there is room for
--
-- An item: {icon = "it.sword", rim = "rare", count = 1, isGear = true, name = "Lantern Blade", kind = "Lv.12",
-- values = {{"Attack", "+248"}}, text = "Shines."}; only icon and rim must be there. `mark` stands in its corner, and `use`
-- and `sell` are keys of other words for its buttons; "" takes one away.
-- Handlers, all optional: OnUse(item), OnSell(item), OnClose().

local Part = require "UI.Part"
local Sound = require "Sound"
local Tap = require "UI.Tap"

local Bag = {}
Bag.__index = Bag

local FOLDER = "UI/UIPrefab/UIBag/"
local CELLS = 42
local WIDTH = 1260  -- that it needs
local FILTERS = {
    All = function() return true end,
    Gear = function(item) return item.isGear end,
    Items = function(item) return not item.isGear end,
}

local function Write(object, path, key) Part(object, path, "Label").Text = UILanguage.GetText(key) end

-- What a cell shows for an item, or for an empty place.
local function Fill(cell, item)
    local slot = cell:Get("Sprite")
    slot.Name = "slot." .. (item and item.rim or "common")
    slot.Alpha = item and 1 or 0.45
    Part(cell, "Item", "Sprite").Name = item and item.icon or ""
    Part(cell, "Number", "Label").Text = item and (item.mark or (item.count or 1) > 1 and tostring(item.count)) or ""
end

function Bag:Show(items, room)
    self.items, self.room = items, math.max(room or 0, #items)
    Part(self.page, "Count", "Label").Text = #items .. " / " .. self.room
    self:Filter(self.filter)
end

function Bag:Filter(name)
    self.filter = name
    for tab in pairs(FILTERS) do
        Part(self.page, "Tabs/" .. tab, "Sprite").Name = tab == name and "btn.gold" or "btn.plum"
    end
    self.shown = {}
    for _, item in ipairs(self.items) do
        if FILTERS[name](item) then self.shown[#self.shown + 1] = item end
    end
    local count = name == "All" and self.room or #self.shown
    self.list.nListCount = count
    self.bar.nItemNum = count
    self.view:Scroll(Vec2(0, -self.view.Object.LocalPosition.y))
    self.list:StartPass()
    self:Choose(self.shown[1])
    self.view:ResetPosition()
end

function Bag:FillCell(cell, index)
    local item = self.shown[index + 1]
    cell.Active = index < self.list.nListCount
    Fill(cell, item)
    Part(cell, "Chosen").Active = item ~= nil and item == self.chosen
end

function Bag:Choose(item)
    self.chosen = item
    for _, cell in ipairs(self.cells) do
        Part(cell, "Chosen").Active = item ~= nil and self.shown[self.list:CheckRealIndex(cell) + 1] == item
    end
    local card = Part(self.page, "Chosen")
    card.Active = item ~= nil
    if not item then return end
    Part(card, "Slot", "Sprite").Name = "slot." .. item.rim
    Part(card, "Slot/Item", "Sprite").Name = item.icon
    Part(card, "Name", "Label").Text = item.name or ""
    Part(card, "Kind", "Label").Text = item.kind or ""
    local text = Part(card, "Text", "Label")
    text.Text = item.text or ""
    text.Object.LocalPosition = Vec3(-150, item.values and -66 or 14, 0)
    local use = item.use or (item.isGear and "BAG_EQUIP" or "BAG_USE")
    for button, key in pairs({Use = use, Sell = item.sell or "BAG_SELL"}) do
        Part(card, button).Active = key ~= ""
        Write(card, button .. "/Text", key)
    end
    local left, right = Part(card, "Sell"), Part(card, "Use")  -- one alone stands in the middle
    left.LocalPosition = Vec3(right.Active and -83 or 0, -220, 0)
    right.LocalPosition = Vec3(left.Active and 83 or 0, -220, 0)
    for i = 1, 2 do
        local value = item.values and item.values[i] or {"", ""}
        Part(card, "Value" .. i, "Label").Text = value[1]
        Part(card, "Value" .. i .. "/Number", "Label").Text = value[2]
    end
end

function Bag:Close()
    self.screen:Destroy()
    if self.OnClose then self.OnClose() end
end

-- As large as the window allows, also when that changes.
function Bag:FitWindow()
    local half = self.screen:FindChild("Edge").LocalPosition.x
    if half == self.half then return end
    self.half = half
    local size = math.min(half / WIDTH * 2, 1)
    self.page.Scale = Vec3(size, size, 1)
end

local function Open()
    local screen = World:Spawn(FOLDER .. "UIBagPanel.template")
    local page = screen:FindChild("Page")
    local bag = {screen = screen, page = page, cells = {}, items = {}, shown = {}, room = 0, filter = "All"}
    setmetatable(bag, Bag)
    StartRoutine(screen, function()
        while true do
            bag:FitWindow()
            NextFrame()
        end
    end)
    bag.view = Part(page, "List/View", "ScrollView")
    bag.list = Part(page, "List/View/Cells", "UIKnapsackWrapContent")
    bag.bar = Part(page, "Bar", "UIWrapContentScrollBar")

    bag.list.ItemShown = function(cell, _, index) bag:FillCell(cell, index) end
    for i = 1, CELLS do
        local cell = World:Spawn(FOLDER .. "UIBagCell.template", bag.list.Object)
        bag.cells[i] = cell
        cell:Get("Button").Click = function()
            Sound.Play("click")
            local item = bag.shown[bag.list:CheckRealIndex(cell) + 1]
            if item then bag:Choose(item) end
        end
    end
    Write(page, "Plate/Title", "BAG")
    for name in pairs(FILTERS) do
        Write(page, "Tabs/" .. name .. "/Text", "BAG_" .. name:upper())
        Tap(Part(page, "Tabs/" .. name), function() bag:Filter(name) end)
    end
    Tap(Part(page, "Close"), function() bag:Close() end)
    Tap(Part(page, "Chosen/Use"), function() if bag.OnUse then bag.OnUse(bag.chosen) end end)
    Tap(Part(page, "Chosen/Sell"), function() if bag.OnSell then bag.OnSell(bag.chosen) end end)
    return bag
end

return {Open = Open}
