-- What somebody says: a strip with his face. A tap on it shows the next line at once.
-- "1|101": story 101 of the table UIStory, while the fight goes on; "2|6002": what person 6002 says to the player, who
-- stands still until he has heard it, and a tap anywhere goes on. A story is not broken off for a talk.

local People = require "Town.People"
local Progress = require "Progress"

local Story = {}

local LINE = 34  -- the height of one
local VOICES = {Lancer = 142, Child = 143, Imp = 143}  -- everybody else hums

-- After a talk the player may go on.
local function LetGo()
    BGEvent.SendEvent(GameEvent.FightingEvent.EVENT_FIGHT_GAME_STOPINPUT, false)
    local player = GameEntry.Character:GetMainPlayer()
    if player then player.MyCurrentTarget = nil end
end

function Story:OnOpen(parameter)
    local kind, story = parameter:match("^(%d+)|(%d+)$")
    local isTalk = kind == "2"
    if self.story and not self.isTalk and isTalk then return LetGo() end
    if self.isTalk and not isTalk then LetGo() end
    self.isTalk = isTalk
    self.story, self.stage = tonumber(story), 0
    if isTalk then self.story = People.ChooseStory(self.story) end
    for _, part in ipairs({"Strip", "Anywhere"}) do
        self:Part("TopAnchor/" .. part, "Button").Click = function() self:Next() end
    end
    self:Part("TopAnchor/Anywhere").Active = isTalk
    self:Part("TopAnchor/Strip", "EnterButton").Enabled = isTalk
    self:Next()
end

function Story:Next()
    self.stage = self.stage + 1
    local line = DataConfigUIStoryInfoList.Singleton():GetConfigByIDAndStage(self.story, self.stage)
    if not line then return self:End() end
    local played = Progress.GetFighter()
    local isHe = line.NAME == Roles[played].name  -- or as he calls himself, which may be a key, too
    self:Part("TopAnchor/Strip/Name", "Label").Text = isHe and Roles.GetName(played) or UILanguage.GetText(line.NAME)
    self:Write("TopAnchor/Strip/Text", line.TALK)
    self:FitText()
    local face = self:Part("TopAnchor/Strip/Face", "TextureView")
    GameEntry.Texture:SetImage(face, AssetUtility.UI.GetHeadIcon(line.IMAGE))
    if not self.isTalk then  -- who is talked to is heard anyway
        SoundExtension.PlaySound(GameEntry.Sound, VOICES[line.IMAGE] or 141)
    end
    local turn = {}  -- a tap or another story takes it away
    self.turn = turn
    self:After(line.TIME, function()
        if self.turn == turn then self:Next() end
    end)
end

-- The strip grows downwards with its lines.
function Story:FitText()
    local height = self:Part("TopAnchor/Strip/Text", "Label"):GetPrintedSize().y
    local more = math.max(height - LINE, 0)
    local isHigh = self:Part("TopAnchor").LocalPosition.y > 420  -- a window with room below a boss's bar, which is lower there
    local strip, place = self:Part("TopAnchor/Strip"), Vec3(0, (isHigh and -280 or -170) - more / 2, 0)
    strip:Get("Sprite").Height = 96 + more
    strip:Get("TweenPosition").To, strip.LocalPosition = place, place
    self:Part("TopAnchor/Strip/Name").LocalPosition = Vec3(-210, 26 + more / 2, 0)
end

function Story:OnClose()
    if self.isTalk then LetGo() end
end

function Story:End()
    self:Close()
    BGEvent.SendEvent(GameEvent.UIEvent.EVENT_UI_STORY_OVER)
end

return Story
