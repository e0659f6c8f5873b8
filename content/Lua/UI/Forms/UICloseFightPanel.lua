-- Nobody fights now: bands above and below, as in a film, no buttons, and no numbers of what still burns.

local Close = {}

local function ShowFight(shown)
    local panel = require("UI.BattlePanel").Current
    local fight = ProcedureLevel.current
    if panel then panel:SetActive(shown and not (fight and fight.look)) end
end

-- Beside them are the bubbles of whoever speaks, and the names of things.
function Close:ClearNumbers()
    local hud = UIHUDManager.Singleton()
    for _, one in ipairs(hud and hud.m_DamageRoot.Children or {}) do
        if one:Get("NumberPlace") then one:Destroy() end
    end
end

function Close:OnOpen()
    ShowFight(false)
    LateUpdateBeat:Remove(Close.ClearNumbers, self)  -- it may have been open already
    LateUpdateBeat:Add(Close.ClearNumbers, self)
end

function Close:OnClose()
    LateUpdateBeat:Remove(Close.ClearNumbers, self)
    ShowFight(true)
end

return Close
