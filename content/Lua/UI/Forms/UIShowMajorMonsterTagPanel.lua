-- "402|MONSTER_LION|3": who comes now. It stays until the level hides it.

local Tag = {}

function Tag:OnOpen(parameter) self:Write("Name", parameter:match("^402|(.*)|[^|]*$") or "") end

return Tag
