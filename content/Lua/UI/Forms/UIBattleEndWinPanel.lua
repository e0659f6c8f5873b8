-- Victory: three stars, what each of them is for, what is new, and the way on.

local Clock = require "UI.Clock"
local Forms = require "UI.Forms"
local Presents = require "Presents"
local Progress = require "Progress"
local Sound = require "Sound"

local PRESENT = "UI/UIPrefab/UIForms/Present.template"
local BELOW = {"Again", "House", "Next", "Fighters"}  -- what stands under the presents
local THANKS = 92                                     -- height of the last words
local MOST = 5                                        -- presents side by side

local Win = {middle = Vec3(0, 190, 0)}  -- where each present shows itself first

-- A number, what it is, and what it takes for its star.
function Win:ShowCount(name, number, goal, isReached)
    local path = "Panel/" .. name
    self:Part(path .. "/Number", "Label").Text = number
    self:Write(path .. "/Word", name == "Time" and "TIME" or name == "Combo" and "COMBO" or "FALLS")
    self:Part(path .. "/Goal").Active = goal ~= nil
    if not goal then return end  -- the training court has no stars
    self:Write(path .. "/Goal/Text", "STAR_" .. name:upper(), goal)
    self:Part(path .. "/Goal/Star", "Sprite").Name = isReached and "ic.star" or "ic.star0"
    local wide = self:Part(path .. "/Goal/Text", "Label"):GetPrintedSize().x
    self:Part(path .. "/Goal").LocalPosition = Vec3(-wide / 2, -54, 0)
end

function Win:ShowResult(entry, result)
    self:ShowCount("Time", Clock(result.seconds), entry.seconds and Clock(entry.seconds),
        result.seconds <= (entry.seconds or 0))
    self:ShowCount("Combo", "0", entry.combo and tostring(entry.combo), result.combo >= (entry.combo or 0))
    self:ShowCount("Falls", tostring(result.falls), entry.seconds and "0", result.falls == 0)
    AutoNum.DoNumber(self:Part("Panel/Combo/Number"), 0, result.combo, 0.8)
end

-- Side by side, but none is seen yet.
function Win:LayOut(presents)
    local wide = 480 / math.max(#presents, 3)
    local parts, widest = {}, wide - 10
    for index, present in ipairs(presents) do
        local part = World:Spawn(PRESENT, self:Part("Panel/Gifts"))
        part:SetTreeLayer(self.screen.Layer)
        local way = part:Get("TweenPosition")
        way.From, way.To = self.middle, Vec3((index - (#presents + 1) / 2) * wide, -9, 0)
        part:FindChild("Icon").Active, part:FindChild("Face").Active = present.icon ~= nil, present.face ~= nil
        if present.icon then part:FindChild("Icon"):Get("Sprite").Name = present.icon end
        if present.face then
            local picture = World:Load("Texture", "UI/IconNew/" .. present.face .. ".png")
            part:FindChild("Face"):Get("TextureView").Texture = picture
        end
        local name = part:FindChild("Name"):Get("Label")
        name.Text = UILanguage.GetText(present.name)
        widest = math.max(widest, name:GetPrintedSize().x)
        part.Active = false
        parts[index] = part
    end
    for _, part in ipairs(parts) do  -- all names have letters of one size
        local name = part:FindChild("Name"):Get("Label")
        name.FontSize = name.FontSize * (wide - 10) / widest
        part:FindChild("Plate"):Get("Sprite").Width = name:GetPrintedSize().x + 24
    end
    return parts
end

-- One after the other, behind the stars. Of many, some make room for the others.
function Win:Unwrap(presents, stars)
    local count = math.ceil(#presents / math.ceil(#presents / MOST))  -- side by side
    self:After(0.5 + 0.25 * stars, function()
        for first = 1, #presents, count do
            local parts = self:LayOut({table.unpack(presents, first, math.min(first + count - 1, #presents))})
            for _, part in ipairs(parts) do
                part.Active = true
                Sound.Play("present")
                Seconds(1.1)
            end
            if first + count > #presents then return end
            Seconds(0.8)
            for _, part in ipairs(parts) do part:Destroy() end
        end
    end)
end

function Win:ShowPresents(stars, isLast)
    local presents = Presents.Take()
    local hasPresents = #presents > 0
    self:Part("Panel/Gifts").Active = hasPresents
    self:Write("Panel/Thanks", isLast and "ALL_WON" or "")
    if not hasPresents and not isLast then return self:CloseGap(128, BELOW) end
    if not hasPresents then return end
    self:Write("Panel/Gifts/Word", "NEW_SKILL")
    if isLast then self:MakeRoom(THANKS) end
    self:Unwrap(presents, stars)
end

-- Between the numbers and the presents.
function Win:MakeRoom(height)
    self:CloseGap(-height, {"Gifts", table.unpack(BELOW)})
    self.screen.LocalPosition = self.screen.LocalPosition + Vec3(0, height, 0)
    self.middle = self.middle + Vec3(0, height, 0)
end

function Win:ShowWays(level, index)
    local next = index and Progress.LEVELS[index + 1]
    self:Write("Panel/Again/Text", "AGAIN")
    self:Write("Panel/House/Text", "MAP_TEAHOUSE")
    self:Write("Panel/Next/Text", next and "NEXT" or "MAP_TEAHOUSE")
    self:Tap("Panel/House", Town.GoHome)
    self:Tap("Panel/Again", function() ProcedureLevel.Start(level) end)
    self:Tap("Panel/Next", function() if next then ProcedureLevel.Start(next.id) else Town.GoHome() end end)
    if next then return end
    self:Part("Panel/House").Active = false  -- after the last level "Next" leads there
    for path, way in pairs({["Panel/Again"] = 44, ["Panel/Next"] = -44}) do
        local button = self:Part(path)
        button.LocalPosition = button.LocalPosition + Vec3(way, 0, 0)
        button:Get("Sprite").Width = 244
    end
end

function Win:OnOpen()
    if self.isTold then return end  -- a second order would take the presents away
    self.isTold = true
    local fight = ProcedureLevel.current
    Forms.Hide(fight.LOST)  -- one fight, one end
    fight:Decide()
    fight:End()
    if fight.WON then  -- a floor of the tower has a card of its own
        self:Close()
        return Forms.Get(fight.WON) or Forms.Show(fight.WON)  -- once, or it would offer others
    end
    self:Rest()
    local level, result = fight.level, fight.result
    local stars, entry, index = result.stars, Progress.Find(level)
    Forms.Hide("UICloseFightPanel")  -- now no buttons come back
    Sound.PlayEnd(self.screen, true)

    self:Write("Panel/Plate/Title", "VICTORY")
    for i = 1, 3 do
        self:Part("Panel/Star" .. i .. "/On").Active = i <= stars
    end
    StartRoutine(self.screen, function()  -- each rings when it has come
        Seconds(0.25)
        for _ = 1, stars do
            Seconds(0.25)
            Sound.Play("coin")
        end
    end)
    self:ShowResult(entry, result)
    self:ShowWays(level, index)
    self:ShowPresents(stars, index == #Progress.LEVELS)
    require("UI.Fighters").Offer(self:Part("Panel/Fighters"))
end

return Win
