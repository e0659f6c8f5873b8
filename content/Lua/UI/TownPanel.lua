-- The screen in the town.
--
--     local panel = require("UI.TownPanel").Open("MAP_TEAHOUSE")
--     function panel.OnPause() ... end
--     function panel.OnTalk() ... end
--     panel:Offer("NPC_COOK")      -- the button for whoever is near; nil takes it away

local Tap = require "UI.Tap"

local Panel = {}
Panel.__index = Panel

function Panel:Offer(name)
    if self.offered == name then return end
    self.offered = name
    self.talk.Active = name ~= nil
    if name then self.talk:FindChild("Name"):Get("Label").Text = UILanguage.GetText(name) end
end

function Panel:SetActive(active) self.screen.Active = active end

function Panel:Close() self.screen:Destroy() end

local function Open(place)
    local screen = World:Spawn("UI/UIPrefab/UIHUD/UITownPanel.template")
    local panel = setmetatable({screen = screen, talk = screen:FindChild("BottomRightAnchor/Talk")}, Panel)
    screen:FindChild("TopLeftAnchor/Eave/Text"):Get("Label").Text = UILanguage.GetText(place)
    Tap(screen:FindChild("TopRightAnchor/Pause"), function() panel.OnPause() end)
    Tap(panel.talk, function() panel.OnTalk() end)
    return panel
end

return {Open = Open}
