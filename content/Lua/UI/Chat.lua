-- The chat: thousands of lines, of which a few objects show those that are seen.
--
--     local chat = require("UI.Chat").Open()
--     chat:Say("World", {name = "Old Drum", level = 41, face = "Monk", text = "Two more!"})
--     chat:Say("World", {name = "Lan", level = 28, face = "Hero", text = "Wait!", isOwn = true})
--     chat:Say("Team", {name = "Dou", face = "Hero", text = "Here!"})  -- where levels do not count
--     chat:Say("Team", {text = "Greeny joined the team."})      -- a notice
--     function chat.OnSend(channel, text) ... end       -- whether it went out
--     function chat.OnClose() ... end
--
-- A spoken line has its length in place of a text, and is heard when one taps it:
--
--     chat:Say("Team", {name = "Lan", level = 28, face = "Hero", seconds = 3})
--     function chat.OnSpeak(channel, isDown) ... end    -- its button is held, and let go
--     function chat.OnListen(line) ... end
--
-- Who keeps the lines can open them again: Open({Team = {...}}) has only this channel.
--
-- Texts of players may hold anything: their marks are shown as they were written.

local Part = require "UI.Part"
local Tap = require "UI.Tap"

local Chat = {}
Chat.__index = Chat

local FOLDER = "UI/UIPrefab/UIChat/"
local CHANNELS = {"World", "Team", "Guild"}
local OWN_COLOUR, OTHER_COLOUR = Color(0.78, 1, 0.94, 1), Color(1, 1, 1, 1)
local NAME_MARK = {[true] = "[74fff0]", [false] = "[ffcf7a]"}
local EDGE = 178           -- from the middle to the bubbles
local MARGIN = 12          -- above and below a line
local NEAR = 60            -- the newest line counts as seen so far from it

function Chat:Fill(cell, line)
    local isNotice, isSpoken = line.name == nil, line.seconds ~= nil
    cell.Active = true
    Part(cell, "Voice").Active = isSpoken
    for _, part in ipairs({"Face", "Name", "Bubble", "Text"}) do Part(cell, part).Active = not isNotice end
    Part(cell, "Notice").Active = isNotice
    local room = Part(cell, "Room", "Sprite")
    if isNotice then
        local notice = Part(cell, "Notice", "Label")
        notice.Text = Label.EscapeMarks(line.text)
        room.Height = notice:GetPrintedSize().y + 2 * MARGIN
        return
    end

    local isOwn = line.isOwn or false
    local side = isOwn and 1 or -1
    local face, name = Part(cell, "Face"), Part(cell, "Name", "Label")
    face.LocalPosition = Vec3(side * 216, -42, 0)
    face:Get("TextureView").Texture = World:Load("Texture", "UI/IconNew/" .. line.face .. ".png")
    name.Pivot = isOwn and 2 or 0
    local level = line.level and "  Lv." .. line.level or ""
    name.Text = NAME_MARK[isOwn] .. Label.EscapeMarks(line.name) .. "[-]" .. level
    name.Object.LocalPosition = Vec3(side * (EDGE - 4), -10, 0)

    local text, bubble = Part(cell, "Text", "Label"), Part(cell, "Bubble", "Sprite")
    text.Text = isSpoken and line.seconds .. "″" or Label.EscapeMarks(line.text)
    local size, icon = text:GetPrintedSize(), isSpoken and 34 or 0
    bubble.Width, bubble.Height = math.max(size.x + icon + 36, isSpoken and 100 or 60), size.y + 24
    room.Height = 37 + bubble.Height + MARGIN
    bubble.Color = isOwn and OWN_COLOUR or OTHER_COLOUR
    local left = isOwn and EDGE - bubble.Width or -EDGE
    bubble.Object.LocalPosition = Vec3(left, -37, 0)
    text.Object.LocalPosition = Vec3(left + icon + 18, -50, 0)
    Part(cell, "Voice").LocalPosition = Vec3(left + 30, -37 - bubble.Height / 2, 0)
    Part(cell, "Bubble", "BoxCollider").Enabled = isSpoken
    Part(cell, "Bubble", "Button").Click = function() self.OnListen(line) end
end

-- Whether the newest line is in sight, or will be in a moment.
function Chat:IsAtEnd()
    local items = self.list.itemList
    if #items == 0 then return true end
    return tonumber(items[#items].Name) == self.list.nDataListCount - 1 and
        (self.view.Springing or self.view:GetWayToEnd().y < NEAR)
end

function Chat:GoToEnd()
    for _, cell in ipairs(self.list.itemList) do cell.Active = false end
    self.list:ShowAllItems(#self.lines[self.channel])
    self.view:Scroll(Vec2(0, math.max(self.view:GetWayToEnd().y, 0)))
end

-- Who reads older lines is left in peace; who sees the newest one, or speaks, sees the next.
function Chat:Say(channel, line)
    local lines = self.lines[channel]
    lines[#lines + 1] = line
    if channel ~= self.channel then return end
    local isAtEnd = self:IsAtEnd()
    if not isAtEnd and line.isOwn then return self:GoToEnd() end
    if self.view.Springing then self.view:Scroll(Vec2(0, self.view:GetWayToEnd().y)) end
    -- In a short chat nothing leaves by the upper edge, to be filled with it later.
    self.list:ShowSingleItem(#lines, isAtEnd or #self.list.itemList < self.list.itemCount)
    if not isAtEnd then return end
    local place, way = self.view.Object.LocalPosition, self.view:GetWayToEnd().y
    if way > 0 then self.view:SpringTo(Vec3(place.x, place.y + way, 0), 12) end
end

function Chat:Choose(channel)
    self.channel = channel
    for _, tab in ipairs(CHANNELS) do
        Part(self.panel, "Tabs/" .. tab, "Sprite").Name = tab == channel and "btn.gold" or "btn.plum"
    end
    self:GoToEnd()
end

function Chat:Send()
    local text = self.input.Text
    if not text:find("%S") then return end
    self.input:Focus()
    if self.OnSend(self.channel, text) then self.input.Text = "" end  -- else it waits there
end

function Chat:Close()
    if self.OnClose then self.OnClose() end  -- first: a button that is held goes up with the screen
    self.screen:Destroy()
end

local function Open(lines)
    local screen = World:Spawn(FOLDER .. "UIChatPanel.template")
    local panel = Part(screen, "LeftAnchor")
    local chat = setmetatable({screen = screen, panel = panel}, Chat)
    chat.lines = lines or {World = {}, Team = {}, Guild = {}}
    chat.view = Part(panel, "Lines/View", "ScrollView")
    chat.list = Part(panel, "Lines/View", "DynamicFlexibleSizeScrollView")
    chat.input = Part(panel, "Input", "TextInput")
    chat.list.onInitItem = function(cell, index) chat:Fill(cell, chat.lines[chat.channel][index + 1]) end
    chat.input.Submitted = function() chat:Send() end
    chat.input.Cancelled = function() chat:Close() end
    Part(panel, "Input/Hint", "Label").Text = UILanguage.GetText("CHAT_HINT")
    Tap(Part(panel, "Send"), function() chat:Send() end)
    Tap(Part(panel, "Close"), function() chat:Close() end)
    Part(panel, "Speak", "Button").Press = function(_, isDown)
        Part(panel, "Speak", "Sprite").Name = isDown and "btn.gold" or "btn.plum"
        if chat.OnSpeak then chat.OnSpeak(chat.channel, isDown) end
    end
    for _, channel in ipairs(CHANNELS) do
        local tab = Part(panel, "Tabs/" .. channel)
        Part(tab, "Text", "Label").Text = UILanguage.GetText("CHAT_" .. channel:upper())
        tab.Active = chat.lines[channel] ~= nil
        Tap(tab, function() chat:Choose(channel) end)
        if tab.Active and not chat.channel then chat:Choose(channel) end
    end
    return chat
end

return {Open = Open}
