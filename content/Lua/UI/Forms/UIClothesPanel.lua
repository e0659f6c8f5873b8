-- The tailor's: a rail with all coats and gloves. What one taps is worn at once, and the figure shows it.

local Figure = require "UI.Figure"
local Progress = require "Progress"

local CELL = "UI/UIPrefab/UIForms/Clothing.template"
local WIDE = 126  -- from one piece to the next

local Tailor = {}

local function Picture(name) return World:Load("Texture", "UI/IconNew/" .. name .. ".png") end

function Tailor:OnOpen()
    if self.pieces then return end
    self:Rest()
    self:Write("Panel/Title", "CLOTHES")
    self.view = self:Part("Panel/Rail/View", "ScrollView")
    self:Tap("Panel/Close", function() self:Close() end)
    require("UI.Fighters").Show(self:Part("Panel/Fighters"), Progress.GetFighter(), function(fighter)
        self:ShowFighter(fighter)
    end)
    self:ShowFighter(Progress.GetFighter())
    StartRoutine(self.screen, function()
        while true do
            self:Follow()
            NextFrame()
        end
    end)
end

function Tailor:ShowFighter(fighter)
    if self.fighter == fighter then return end
    if self.figure then self.figure:Hide() end
    self.fighter, self.figure = fighter, Figure.Show(self:Part("Panel/Figure"), fighter)
    self:FillRail()
end

-- Gloves, then coats: the worn coat, which comes to the middle, has neighbours on both sides.
function Tailor:FillRail()
    for _, piece in ipairs(self.pieces or {}) do piece.cell:Destroy() end
    self.pieces = {}
    local controller = self.view.Object:Get("UIDragScaleController")
    for _, kind in ipairs({"Glove", "Coat"}) do
        for row, entry in ipairs(Clothes[kind:upper() .. "S"][self.fighter]) do
            local cell = World:Spawn(CELL, self.view.Object)
            local piece = {kind = kind, row = row, entry = entry, cell = cell, x = #self.pieces * WIDE}
            table.insert(self.pieces, piece)
            cell:SetTreeLayer(self.screen.Layer)
            cell.LocalPosition = Vec3(piece.x, 0, 0)
            cell:FindChild("Face"):Get("TextureView").Texture = Picture(entry.face)
            cell:FindChild("Face"):Get("TextureView").Alpha = Clothes.IsKnown(entry) and 1 or 0.4
            cell:FindChild("Lock").Active = not Clothes.IsKnown(entry)
            controller:AddItem(cell)
            cell:Get("Button").Click = function() self:Choose(piece) end
        end
    end
    self:Part("Panel/Rail/View/End").LocalPosition = Vec3((#self.pieces - 1) * WIDE, 0, 0)
    self.view:InvalidateBounds()
    self:ShowWorn()
    self:GoTo(self.pieces[#Clothes.GLOVES[self.fighter] + Clothes.GetCoat(self.fighter)])
end

function Tailor:ShowWorn()
    for _, piece in ipairs(self.pieces) do
        piece.isWorn = Clothes["Get" .. piece.kind](self.fighter) == piece.row
        piece.cell:FindChild("Worn").Active = piece.isWorn
    end
end

function Tailor:GoTo(piece) self.view:SpringTo(Vec3(-piece.x, 0, 0), 10) end

-- Below the rail stands what is in its middle.
function Tailor:Follow()
    local middle, least = nil, math.huge
    for _, piece in ipairs(self.pieces) do
        local distance = math.abs(piece.x + self.view.Object.LocalPosition.x)
        if distance < least then middle, least = piece, distance end
    end
    self:Write("Panel/Name", middle.entry.name)
    if Clothes.IsKnown(middle.entry) then return self:Write("Panel/Text", middle.isWorn and "CLOTHES_WORN" or "") end
    self:Write("Panel/Text", "CLOTHES_LATER", UILanguage.GetText(Progress.LEVELS[middle.entry.after].name))
end

function Tailor:Choose(piece)
    require("Sound").Play("click")
    if Clothes.IsKnown(piece.entry) and not piece.isWorn then
        Clothes["Set" .. piece.kind](self.fighter, piece.row)
        self.figure:Dress()
        self.figure:Cheer()
        self:ShowWorn()
    end
    self:GoTo(piece)
end

function Tailor:OnClickMaskRoot() self:Close() end

function Tailor:OnClose()
    self.figure:Hide()
    Clothes.DressPlayer()
    require("Town.People").DressFriend()
end

return Tailor
