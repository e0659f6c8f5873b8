-- "401|2|5": the second of five waves. It stays until the level hides it.

local Wave = {}

function Wave:OnOpen(parameter)
    local wave, count = parameter:match("|(%-?%d+)|(%-?%d+)$")
    self:Write("TopAnchor/Band/Text", "WAVE", wave, count)
end

return Wave
