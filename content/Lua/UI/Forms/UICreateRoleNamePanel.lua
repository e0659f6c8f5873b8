-- The player's name. The parameter, if there is one, is called once it stands.

local Name = {}

function Name:OnOpen(done)
    self.done = done
    self:Write("Panel/Title", "ROLE_NAME")
    self:Write("Panel/Ready/Text", "PAUSE_ON")
    self.input = self:Part("Panel/Name", "TextInput")
    self.input.Text = GameEntry.Setting:GetText("RoleName", UILanguage.GetText("NAME_LAN"))
    self.input.Submitted = function() self:Keep() end
    self:Tap("Panel/Ready", function() self:Keep() end)
    self.input:Focus()
    self:HoldFight()
end

function Name:Keep()
    local name = self.input.Text:match("^%s*(.-)%s*$")
    if name == "" then return end
    GameEntry.Setting:SetText("RoleName", name)
    self:Close()
    if self.done then self.done() end
end

function Name:OnClose() self:GoOnFighting() end

return Name
