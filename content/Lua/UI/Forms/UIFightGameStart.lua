-- The level's name, as the fight begins.

local Start = {}

function Start:OnOpen()
    local map = DataConfigMapConfigInfoList.Singleton():GetInfoById(GameEntry.Procedure:GetData("NextLevelId"))
    self:Write("Eave/Text", map and map.MAP_NAME or "GAME_NAME")
    self:Write("Word", "FIGHT")
end

return Start
