-- "3|301|0|0": something that is used by holding a button: the row of ActionConfig, its label, how much is done
-- already, and a server's number for it. The ring fills while the player is at it.

local Use = {}

local INTERACTION = 39  -- CHARACTER_STATE.CS_INTERACTION
local PATIENCE = 0.4  -- seconds for which a tap waits until he stands: running would break it off at once

-- The last press counts for whatever he stops at: each thing that he passes has a form of its own. Who holds it on goes
-- on after a blow, but begins nothing anew.
local action, askedAt, isAsking

BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_STOP_INTERACTION, function(info)
    if action and info.TriggerTime >= action.ActionTime then isAsking = false end
end)

function Use:OnOpen(parameter)
    local id, label, done = parameter:match("^(%d+)|(%-?%d+)|([%d.]+)|")
    action = DataConfigActionInfoList.Singleton():GetConfigByID(tonumber(id))
    self.label, self.done = label, tonumber(done)
    self.ring = self:Part("Ring", "Sprite")
    self.passed = self.done
    local icon = self:Part("Icon", "Sprite")
    self.icon = self.icon or icon.Name  -- the layout's own, when another thing has shown its
    icon.Name = action.ActionIcon ~= "" and action.ActionIcon or self.icon
    self.button, self.key = self.screen:Get("Button"), self.screen:GetBelow("KeyCap")
    self.button.Press = function(_, down)  -- whether he taps or holds
        if down then askedAt, isAsking = World.GameTime, true end
    end
    UpdateBeat:Remove(Use.Update, self)  -- it may have been open already
    UpdateBeat:Add(Use.Update, self)
end

-- "Effect_Buff_Burn|2" in the tables, the whole path for the fighter.
local function Find(effect)
    return (effect:gsub("^[^|]+", function(name) return AssetUtility.Effect.GetEffectPrefabPath(name) end))
end

function Use:Begin()
    local player = GameEntry.Character:GetMainPlayer()
    if not player or player.m_CharacterAI:IsInState(INTERACTION) then return end
    player.m_CharacterAI:SendStateMessage(INTERACTION, {self.label, tostring(action.AnimationID),
        tostring(action.ActionTime), tostring(self.done), Find(action.Effect_Process), Find(action.EffectComplete),
        tostring(action.BuffComplete)})
end

function Use:Update(seconds)
    local player = GameEntry.Character:GetMainPlayer()
    local isAtIt = player and player.m_CharacterAI:IsInState(INTERACTION)
    if isAsking then self.button:TakeOver() end  -- the thumb still holds that of what he has passed
    if isAsking and not isAtIt and (self.button.Pressed or self.key.Pressed) then askedAt = World.GameTime end
    local isAsked = askedAt and World.GameTime - askedAt < PATIENCE and player and not player.m_IsRockerControl
    local playsAlone = GameEntry.SceneData.AutoFight and action.Priority > 0  -- and presses no button
    if not isAtIt and (isAsked or playsAlone) then
        askedAt = nil
        self:Begin()
    end
    self.passed = isAtIt and self.passed + seconds or self.done
    self.ring.Fill = self.passed / action.ActionTime
end

function Use:OnClose() UpdateBeat:Remove(Use.Update, self) end

return Use
