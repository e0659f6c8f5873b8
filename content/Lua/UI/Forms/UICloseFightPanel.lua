-- Nobody fights now: bands above and below, as in a film, no buttons, and nobody counts what still hits.

local Close = {}

local function ShowFight(shown)
    local panel = require("UI.BattlePanel").Current
    if panel then panel:SetActive(shown and not ProcedureLevel.isOver) end
    GameEntry.UI.Object:FindChild("UI Root/Tips/UICamera/Anchor/UIFightCombo/Animation").Active = shown
end

function Close:OnOpen() ShowFight(false) end
function Close:OnClose() ShowFight(true) end

return Close
