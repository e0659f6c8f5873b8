-- Which level? The parameter is told. Those that were won show their stars, the next one glows, the others are locked.

local Progress = require "Progress"

local Levels = {}

local ACROSS, WIDE, HIGH = 3, 290, 200  -- tiles in a row; from one to the next

-- The layout has a tile for each level of the campaign. More of them stand below, and then the list scrolls.
function Levels:MakeRoom()
    local list = self:Part("Panel/List")
    local tiles, ways = list:FindChild("Levels"), list:FindChild("Ways")
    local known, top = #tiles.Children, tiles.Children[1].LocalPosition.y
    if known >= #Progress.LEVELS then return end
    local function Add(file, parent, name, x, y)
        local part = World:Spawn("UI/UIPrefab/UIForms/" .. file .. ".template", parent)
        part.Name, part.LocalPosition = name, Vec3(x, y, 0)
    end
    for index = known + 1, #Progress.LEVELS do
        local column, y = (index - 1) % ACROSS, top - (index - 1) // ACROSS * HIGH
        Add("LevelTile", tiles, "Level" .. index, (column - 1) * WIDE, y)
        if column > 0 then
            Add("LevelWay", ways, tostring(index - 1), (column - 1.5) * WIDE, y)
        else  -- from the end of the row above
            for x = -236, 236, 118 do Add("LevelWay", ways, tostring(index - 1), x, y + 81) end
        end
    end
    list:SetTreeLayer(self.screen.Layer)
    list:Get("Panel").ViewSize = Vec2(880, 400)
    list:Add("BoxCollider").Size = Vec3(880, 1000000, 0)
    self.view = list:Add("ScrollView")
end

function Levels:OnOpen(choose)
    self:Rest()
    self.choose = choose
    self:Write("Panel/Title", "LEVELS")
    self:MakeRoom()
    Progress.Refresh()
    local won = Progress.GetWon()
    for index, level in ipairs(Progress.LEVELS) do
        self:Fill(self:Part("Panel/List/Levels/Level" .. index), level, index, won)
    end
    for _, way in ipairs(self:Part("Panel/List/Ways").Children) do  -- named after the level before it
        local name = tonumber(way.Name) <= won and "level.way" or "level.way0"
        for _, dot in ipairs(way:GetAllBelow("Sprite")) do dot.Name = name end
    end
    self:Write("Panel/Training/Text", Progress.TRAINING.name)
    self:Tap("Panel/Training", function() choose(Progress.TRAINING.id) end)
    self:Part("Panel/Tower").Active = Tower.IsOpen()
    self:Write("Panel/Tower/Text", "LEVEL_TOWER")
    self:Tap("Panel/Tower", Tower.Start)
    self:Tap("Panel/Close", function() self:Close() end)
    require("UI.Fighters").Offer(self:Part("Panel/Fighters"))
    if not self.view then return end
    self.view:ResetPosition()
    if won >= 2 * ACROSS then self.view:Scroll(Vec2(0, self.view:GetWayToEnd().y)) end
end

function Levels:Fill(tile, level, index, won)
    local isLocked, isNext, stars = index > won + 1, index == won + 1, Progress.GetStars(level.id)
    tile:Get("Sprite").Name = isLocked and "level.locked" or isNext and "level.now" or "level"
    tile:FindChild("Icon"):Get("Sprite").Name = level.icon
    tile:FindChild("Icon").Active = not isLocked
    tile:FindChild("Lock").Active = isLocked
    tile:FindChild("Name"):Get("Label").Text = UILanguage.GetText(level.name)
    tile:FindChild("Stars").Active = stars ~= nil
    for i = 1, 3 do
        tile:FindChild("Stars/" .. i):Get("Sprite").Name = i <= (stars or 0) and "ic.star" or "ic.star0"
    end
    tile:Get("EnterButton").Enabled = index == math.min(won + 1, #Progress.LEVELS)
    require "UI.Tap"(tile, function()
        if not isLocked then return self.choose(level.id) end
        UITipManager.Singleton():ShowUITip(UILanguage.GetText("LEVEL_LOCKED"))
    end)
end

function Levels:OnClickMaskRoot() self:Close() end

return Levels
