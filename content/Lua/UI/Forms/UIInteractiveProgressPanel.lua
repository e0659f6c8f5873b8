-- "3|301|0|0": something that is used by holding a button: the row of ActionConfig, its label, how much is done
-- already, and a server's number for it. The ring fills while the player is at it.

local Use = {}

local INTERACTION = 39  -- CHARACTER_STATE.CS_INTERACTION
local PATIENCE = 0.4  -- seconds for which a tap waits until he stands: running would break it off at once

function Use:OnOpen(parameter)
    local action, label, done = parameter:match("^(%d+)|(%-?%d+)|([%d.]+)|")
    self.action = DataConfigActionInfoList.Singleton():GetConfigByID(tonumber(action))
    self.label, self.done = label, tonumber(done)
    self.ring = self:Part("Ring", "Sprite")
    self.passed = self.done
    if self.action.ActionIcon ~= "" then self:Part("Icon", "Sprite").Name = self.action.ActionIcon end
    self.button, self.key = self.screen:Get("Button"), self.screen:GetBelow("KeyCap")
    self.button.Press = function(_, down) if down then self.askedAt = World.GameTime end end  -- whether he taps or holds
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
    local action = self.action
    player.m_CharacterAI:SendStateMessage(INTERACTION, {self.label, tostring(action.AnimationID),
        tostring(action.ActionTime), tostring(self.done), Find(action.Effect_Process), Find(action.EffectComplete),
        tostring(action.BuffComplete)})
end

function Use:Update(seconds)
    local player = GameEntry.Character:GetMainPlayer()
    local isAtIt = player and player.m_CharacterAI:IsInState(INTERACTION)
    if not isAtIt and (self.button.Pressed or self.key.Pressed) then self.askedAt = World.GameTime end
    local isAsked = self.askedAt and World.GameTime - self.askedAt < PATIENCE and player and not player.m_IsRockerControl
    local playsAlone = GameEntry.SceneData.AutoFight and self.action.Priority > 0  -- and presses no button
    if not isAtIt and (isAsked or playsAlone) then
        self.askedAt = nil
        self:Begin()
    end
    self.passed = isAtIt and self.passed + seconds or self.done
    self.ring.Fill = self.passed / self.action.ActionTime
end

function Use:OnClose() UpdateBeat:Remove(Use.Update, self) end

return Use
