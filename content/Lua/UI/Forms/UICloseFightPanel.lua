-- Nobody fights now: bands above and below, as in a film, no buttons, and no numbers of what still burns.

local Close = {}

local function ShowFight(shown)
    local panel, hud = require("UI.BattlePanel").Current, UIHUDManager.Singleton()
    local fight = ProcedureLevel.current
    if panel then panel:SetActive(shown and not (fight and fight.isOver)) end
    if not hud then return end
    for _, number in ipairs(hud.m_DamageRoot.Children) do number:Destroy() end  -- later they would be late
    hud:SetDamageShow(shown)
end

function Close:OnOpen() ShowFight(false) end
function Close:OnClose() ShowFight(true) end

return Close
