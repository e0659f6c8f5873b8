-- The level's name, as the fight begins. It stays until the level hides it; the boss's name (402) wants its place.

local Start = {}

function Start:OnOpen()
    local level = DataConfigLevelConfigInfoList.Singleton():GetInfoById(GameEntry.Procedure:GetData("NextLevelId"))
    self:Write("Eave/Text", level and level.GAMESTART_TXT or "GAME_NAME")
    self:Write("Word", "FIGHT")
end

return Start
