-- The board: how many stars the player has, how high he has climbed, and what is new, if there is a server that
-- tells it. Its file News.txt has a line for each language: "en Text".

local Progress = require "Progress"

local OKAY = 200

local Board = {}

function Board:OnOpen()
    self:Rest()
    self:Write("Panel/Title", "BOARD")
    self:Write("Panel/Go/Text", "PAUSE_ON")
    self:Tap("Panel/Go", function() self:Close() end)
    self:Part("Panel/Stars", "Label").Text = Progress.CountStars() .. " / " .. 3 * #Progress.LEVELS
    local floors = Tower.GetRecord()
    self:Part("Panel/Bell").Active, self:Part("Panel/Floors").Active = floors > 0, floors > 0
    if floors == 0 then self:Part("Panel/Stars").LocalPosition = Vec3(-20, 106, 0) end  -- in the middle
    self:Part("Panel/Floors", "Label").Text = tostring(floors)
    self:Ask()
end

function Board:Ask()
    local server = GameEntry.Builtin.RealyResourceVersion
    if server == "" then
        return self:Write("Panel/News", Progress.GetWon() < #Progress.LEVELS and "NOTICE_TEXT" or "STORY_LAN_1")
    end
    self:Write("Panel/News", "BOARD_ASKS")
    GameEntry.HttpComp:AddResponseCallBack(function(id, code, text)
        if id == self.request then self:Answer(code, text) end
    end)
    self.request = GameEntry.HttpComp:AddWebRequest(server .. "/News.txt", HttpMethod.Get, nil, nil)
end

function Board:Answer(code, text)
    if code ~= OKAY then return self:Write("Panel/News", "BOARD_FAILED", code) end
    local isChinese = UILanguage.m_LanguageType == require("UI.Language").CHINESE
    local news = ("\n" .. text):match("\n" .. (isChinese and "zh" or "en") .. " ([^\r\n]*)") or ""
    self:Part("Panel/News", "Label").Text = Label.EscapeMarks(news)
end

function Board:OnClose() self.request = nil end  -- who has gone hears no answer

function Board:OnClickMaskRoot() self:Close() end

return Board
