-- Nobody fights now: bands above and below, as in a film, and no buttons.

local Close = {}

local function ShowFight(shown)
    local panel = require("UI.BattlePanel").Current
    local fight = ProcedureLevel.current
    if panel then panel:SetActive(shown and not (fight and fight.isOver)) end
end

function Close:OnOpen() ShowFight(false) end
function Close:OnClose() ShowFight(true) end

return Close
