-- The player's name; who writes none keeps his fighter's. The parameter, if there is one, is called once it stands; then he
-- is on his way to others, where he may be another fighter.

local Name = {}

function Name:OnOpen(done)
    self.done = done
    self:Write("Panel/Title", "ROLE_NAME")
    self:Write("Panel/Ready/Text", "PAUSE_ON")
    local nameless = done and "ONLINE_NAMELESS" or Roles[require("Progress").GetFighter()].name
    self:Part("Panel/Name/Hint", "Label").Text = UILanguage.GetText(nameless)
    self.input = self:Part("Panel/Name", "TextInput")
    self.input.Text = GameEntry.Setting:GetText("RoleName", "")
    self.input.Submitted = function() self:Keep() end
    self.input.Cancelled = function() self:Close() end
    self:Tap("Panel/Ready", function() self:Keep() end)
    self:Tap("Panel/Close", function() self:Close() end)
    self.input:Focus()
    self:HoldFight()
end

function Name:Keep()
    local name = self.input.Text:gsub("[%[%]|]", "")  -- what labels and lists would read as marks
    name = name:match("^%s*(.-)%s*$")
    if OtherTool.ContainForbiddenWords(name) then
        return UITipManager.Singleton():ShowUITip(UILanguage.GetText("NAME_FORBIDDEN"))
    end
    GameEntry.Setting:SetText("RoleName", name)
    GameEntry.Setting:Save()
    require("UI.Language").Rename()
    self:Close()
    if self.done then self.done() end
end

return Name
