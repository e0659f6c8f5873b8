-- Where the others are: their server's address. The parameter is told it, and the port, if he has named one.

local Together = {}

function Together:OnOpen(join)
    self.join = join
    self:Write("Panel/Title", "TOGETHER")
    self:Write("Panel/Server/Word", "TOGETHER_SERVER")
    self:Write("Panel/Join/Text", "TOGETHER_JOIN")
    self.input = self:Part("Panel/Server", "TextInput")
    local known = GlobalValueManager.GetIP()
    self.input.Text = known ~= "" and known or "127.0.0.1"
    self.input.Submitted = function() self:Join() end
    self.input.Cancelled = function() self:Close() end
    self.input:Focus()
    self:Tap("Panel/Join", function() self:Join() end)
    self:Tap("Panel/Close", function() self:Close() end)
end

function Together:Join()
    local address, port = self.input.Text:match("^%s*([^%s:]+):?(%d*)%s*$")
    if not address then return UITipManager.Singleton():ShowUITip(UILanguage.GetText("TOGETHER_WRONG")) end
    local join = self.join
    self:Close()
    join(address, port)
end

function Together:OnClickMaskRoot() self:Close() end

return Together
