-- "401|2|5": the second of five waves. It stays until the level hides it.

local Wave = {}

function Wave:OnOpen(parameter)
    local wave, count = parameter:match("|(%-?%d+)|(%-?%d+)$")
    self:Part("TopAnchor/Band/Text", "Label").Text = OtherTool.GetFormatStringText(UILanguage.GetText("WAVE"), {wave, count})
end

return Wave
