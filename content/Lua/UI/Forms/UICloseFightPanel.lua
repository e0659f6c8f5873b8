-- Nobody fights now: bands above and below, as in a film, no buttons, no numbers of what still burns, and no names of what
-- lies about.

local NAME = "DropHud"

local Close = {}

local function ShowFight(shown)
    local panel = require("UI.BattlePanel").Current
    local fight = ProcedureLevel.current
    if panel then panel:SetActive(shown and not (fight and fight.look)) end
end

local function GetLoose()
    local hud = UIHUDManager.Singleton()
    return ipairs(hud and hud.m_DamageRoot.Children or {})
end

-- Beside them are the bubbles of whoever speaks.
function Close:ClearFight()
    for _, one in GetLoose() do
        if one:Get("NumberPlace") then one:Destroy() end
        if one.Name == NAME then one.Active = false end
    end
end

local function ShowNames()
    for _, one in GetLoose() do
        if one.Name == NAME then one.Active = true end
    end
end

function Close:OnOpen()
    ShowFight(false)
    LateUpdateBeat:Remove(Close.ClearFight, self)  -- it may have been open already
    LateUpdateBeat:Add(Close.ClearFight, self)
end

function Close:OnClose()
    LateUpdateBeat:Remove(Close.ClearFight, self)
    ShowNames()
    ShowFight(true)
end

return Close
