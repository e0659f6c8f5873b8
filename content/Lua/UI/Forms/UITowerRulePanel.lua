-- Which floor it is, and what is different there.

local Rule = {}

function Rule:OnOpen()
    local name = ProcedureTower.row.GAMESTART_TXT
    self:Write("Band/Floor", "TOWER_FLOOR", Tower.GetFloor())
    self:Write("Band/Name", name)
    self:Write("Band/Text", name .. "_RULE")
    self:After(5, function() self:Close() end)
end

return Rule
