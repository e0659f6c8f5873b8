-- The battle screen. The game itself fills it; a level opens it, and hears the pause.
--
--     local panel = require("UI.BattlePanel").Open()
--     function panel.OnPause() ... end
--     panel:ShowClock(75)
--     panel:ShowChat(2)            -- so many lines are new; its button calls panel.OnChat()
--     panel:GetButton("skill1")    -- an Object to point at: stick, fist, skill1 to skill6, jump, roll, weapon

local Progress = require "Progress"
local Sound = require "Sound"

local Panel = {}
Panel.__index = Panel

local BUTTONS = {
    stick = "BottomLeftAnchor/MovePanel",
    fist = "BottomRightAnchor/Skills/NormalPart/Fist",
    skill1 = "BottomRightAnchor/Skills/NormalPart/Skill_A",
    skill2 = "BottomRightAnchor/Skills/NormalPart/Skill_B",
    skill3 = "BottomRightAnchor/Skills/NormalPart/Skill_C",
    skill4 = "BottomRightAnchor/Skills/NormalPart/Skill_Power",
    skill5 = "BottomRightAnchor/Skills/NormalPart/Skill_Finisher",
    skill6 = "BottomRightAnchor/Skills/NormalPart/Skill_Friend",
    jump = "BottomRightAnchor/Skills/NormalPart/Jump",
    roll = "BottomRightAnchor/Skills/NormalPart/Roll",
    weapon = "BottomRightAnchor/WeaponPanel/WeaponFire/point1",
}

function Panel:GetButton(name) return self.screen:FindChild(BUTTONS[name] or name) end

function Panel:ShowClock(seconds)
    self.clock.Text = string.format("%02d:%02d", seconds // 60, math.floor(seconds % 60))
end

function Panel:ShowBeaten(count)
    self.clock.Text = UILanguage.GetText("ONLINE_BEATEN"):gsub("%%s1", count)
end

-- Who lies there sees how long.
function Panel:CountDown(seconds, key)
    local sign = World:Spawn("UI/UIPrefab/UIHUD/CountDown.template", self.screen)
    sign:SetTreeLayer(self.screen.Layer)
    sign:FindChild("Word"):Get("Label").Text = UILanguage.GetText(key)
    StartRoutine(sign, function()
        for left = seconds, 1, -1 do
            sign:FindChild("Number"):Get("Label").Text = tostring(left)
            Seconds(1)
        end
        sign:Destroy()
    end)
end

function Panel:ShowChat(unread)
    local button = self.screen:FindChild("TopRightAnchor/Chat")
    button.Active = true
    button:FindChild("Unread").Active = unread > 0
    button:FindChild("Unread/Number"):Get("Label").Text = tostring(unread)
end

function Panel:SetActive(active) self.screen.Active = active end

-- Who has won a level may let his fighter play by himself, where the level allows it.
function Panel:ShowAuto()
    self.auto.Active = self.mayRest and GameEntry.SceneData.ShowAutoFightButton
    self.autoOn.Active = GameEntry.SceneData.AutoFight
end

-- What is not drawn still has its touches: who holds a button holds it on.
function Panel:SetDrawn(drawn) self.screen:Get("WidgetCamera").Enabled = drawn end

function Panel:Close()
    self.screen:Destroy()
    self.module.Current = nil
end

-- Where a thing flies that was picked up: "x|y|z" in the fight to the player's corner, both as its camera has them.
function Panel:GetFlight(place)
    local x, y, z = place:match("^(.-)|(.-)|(.-)$")
    local from = UIHUDManager.Singleton():WorldToUI(Vec3(tonumber(x), tonumber(y), tonumber(z)))
    local to = self.screen:FindChild("TopLeftAnchor/Player/PlayerICon").Position
    local height = GameEntry.UI.Object:FindChild("UI Root/UICamera_6"):Get("Camera").Height / self.screen:Get("Camera").Height
    return table.concat({from.x * height, from.y * height, 0, to.x * height, to.y * height, 0}, "|")
end

local module = {}  -- its field Current is the screen that is open

local function Open()
    local screen = World:Spawn("UI/UIPrefab/UIHUD/UIMainBattlePanel.template")
    local panel = setmetatable({screen = screen}, Panel)
    panel.clock = screen:FindChild("TopRightAnchor/Clock"):Get("Label")
    screen:FindChild("TopRightAnchor/Pause"):Get("Button").Click = function()
        if panel.OnPause then panel.OnPause() end
    end
    screen:FindChild("TopRightAnchor/Chat"):Get("Button").Click = function() panel.OnChat() end
    panel.auto, panel.mayRest = screen:FindChild("TopRightAnchor/Auto"), Progress.GetWon() > 0
    panel.autoOn = panel.auto:FindChild("On")
    panel.auto:Get("Button").Click = function()
        Sound.Play("click")
        BGEvent.SendEvent(GameEvent.FightingEvent.EVENT_FIGHT_UIINPUT_AUTO_BATTLE, not GameEntry.SceneData.AutoFight)
    end
    panel.module, module.Current = module, panel
    return panel
end

module.Open = Open
return module
