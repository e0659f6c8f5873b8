-- What somebody says while the fight goes on: a strip with his face. A tap shows the next line at once.
-- "1|101": story 101 of the table UIStory; "2|7": what NPC 7 says, who needs no strip and takes nobody's.

local Story = {}

function Story:OnOpen(parameter)
    local kind, story = parameter:match("^(%d+)|(%d+)$")
    if kind == "1" then
        self.story, self.stage = tonumber(story), 0
        self:Part("TopAnchor/Strip", "Button").Click = function() self:Next() end
        self:Next()
    elseif not self.story then
        self:End()
    end
end

function Story:Next()
    self.stage = self.stage + 1
    local line = DataConfigUIStoryInfoList.Singleton():GetConfigByIDAndStage(self.story, self.stage)
    if not line then return self:End() end
    self:Write("TopAnchor/Strip/Name", line.NAME)
    self:Write("TopAnchor/Strip/Text", line.TALK)
    GameEntry.Texture:SetImage(self:Part("TopAnchor/Strip/Face", "TextureView"), AssetUtility.UI.GetHeadIcon(line.IMAGE))
    local turn = {}  -- a tap or another story takes it away
    self.turn = turn
    self:After(line.TIME, function()
        if self.turn == turn then self:Next() end
    end)
end

function Story:End()
    self:Close()
    BGEvent.SendEvent(GameEvent.UIEvent.EVENT_UI_STORY_OVER)
end

return Story
