-- Which floor it is, and what is different there.

local Forms = require "UI.Forms"

local Rule = {}

local ASIDE = Vec3(-87, -390, 0)  -- from here toasts rise between the stick and the buttons, not across the band

local function IsAnyShown(toasts)
    for _, toast in ipairs(toasts:FindChild("Main/Grid").Children) do
        if toast.Active then return true end
    end
end

function Rule:OnOpen()
    local name = ProcedureTower.row.GAMESTART_TXT
    self:Write("Band/Floor", "TOWER_FLOOR", Tower.GetFloor())
    self:Write("Band/Name", name)
    self:Write("Band/Text", name .. "_RULE")
    UITipManager.Singleton().m_UITipsPanel.LocalPosition = ASIDE
    self:After(5, function() self:Close() end)
end

-- The last toast fades where it is.
function Rule:OnClose()
    local toasts = UITipManager.Singleton().m_UITipsPanel
    StartRoutine(GameEntry.UI.Object, function()
        while IsAnyShown(toasts) do NextFrame() end
        if not Forms.Get("UITowerRulePanel") then toasts.LocalPosition = Vec3(0, 0, 0) end
    end)
end

return Rule
