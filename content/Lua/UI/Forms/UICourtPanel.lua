-- Who practises: the player alone, or with others on a battle server.

local Progress = require "Progress"

local PORT = 7001

local Court = {}

function Court:OnOpen()
    self:Write("Panel/Title", "MAP_COURT")
    self:Write("Panel/Alone/Text", Progress.TRAINING.name)
    self:Write("Panel/Word", "COURT_TOGETHER")
    self:Write("Panel/Name/Word", "ROLE_NAME")
    self:Write("Panel/Server/Word", "COURT_SERVER")
    self:Write("Panel/Join/Text", "COURT_JOIN")
    self.player, self.server = self:Part("Panel/Name", "TextInput"), self:Part("Panel/Server", "TextInput")
    self.player.Text = GameEntry.Setting:GetText("RoleName", UILanguage.GetText(Roles[Progress.GetFighter()].name))
    local known = GlobalValueManager.GetIP()
    self.server.Text = known ~= "" and known or "127.0.0.1"
    self.player.Submitted = function() self.server:Focus() end
    self.server.Submitted = function() self:Join() end
    self:Tap("Panel/Alone", function() ProcedureLevel.Start(Progress.TRAINING.id) end)
    self:Tap("Panel/Join", function() self:Join() end)
    self:Tap("Panel/Close", function() self:Close() end)
end

function Court:Join()
    local name = self.player.Text:match("^%s*(.-)%s*$")
    local machine, port = self.server.Text:match("^%s*([^%s:]+):?(%d*)%s*$")
    if name == "" or not machine then return UITipManager.Singleton():ShowUITip(UILanguage.GetText("COURT_MISSING")) end
    GameEntry.Setting:SetText("RoleName", name)
    GlobalValueManager.SetIP(port ~= "" and machine .. ":" .. port or machine)
    self:Close()
    require("Online").Join(machine, port ~= "" and port or tostring(PORT))
end

function Court:OnClickMaskRoot() self:Close() end

return Court
