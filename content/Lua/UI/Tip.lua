-- A line at the top of the screen that goes by itself.

local Tip = {}
local tip

function Tip.Show(text)
    if tip then tip:Destroy() end
    tip = World:Spawn("UI/UIPrefab/UILoading/UITip.template")
    local label = tip:FindChild("TopAnchor/Text"):Get("Label")
    label.Text = text
    tip:FindChild("TopAnchor/Back"):Get("Sprite").Width = label:GetPrintedSize().x + 60
    tip:DestroyAfter(4)
end

return Tip
