-- Which level? The parameter is told. Those that were won show their stars, the next one glows, the others are locked.

local Progress = require "Progress"

local Levels = {}

function Levels:OnOpen(choose)
    self:Rest()
    self.choose = choose
    self:Write("Panel/Title", "LEVELS")
    local won = Progress.GetWon()
    for index, level in ipairs(Progress.LEVELS) do
        self:Fill(self:Part("Panel/Levels/Level" .. index), level, index, won)
    end
    for _, way in ipairs(self:Part("Panel/Ways").Children) do  -- named after the level before it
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
