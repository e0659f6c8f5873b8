-- Nobody fights now: bands above and below, as in a film, and no buttons.

local Close = {}

local function ShowButtons(shown)
    local panel = require("UI.BattlePanel").Current
    if panel then panel:SetActive(shown) end
end

function Close:OnOpen()
    ShowButtons(false)
    UITipManager.Singleton():CloseCombo()
end
function Close:OnClose() ShowButtons(not ProcedureLevel.isOver) end

return Close
