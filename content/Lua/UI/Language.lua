-- The player's language, kept from run to run.

local Language = {ENGLISH = 1, CHINESE = 2}

function Language.Change()
    local other = UILanguage.m_LanguageType == Language.CHINESE and Language.ENGLISH or Language.CHINESE
    GameEntry.Setting:SetInt(Constant.Setting.Language, other)
    UILanguage.m_LanguageType = other
    Language.Rename()
    require("Town.People").ChooseLines()
end

local function FindName(one, data)
    local isPlayer = data.CharacterID == GameEntry.Character:GetMainPlayerData().CharacterID
    if isPlayer then return Roles.GetName(require("Progress").GetFighter()) end
    local name = one.Object:Get("CharacterNpc") and data.NpcInfo.NPC_NAME or
        one.Object:Get("CharacterMonster") and data.MonsterInfo.MONSTER_NAME
    return name and UILanguage.GetText(name)
end

-- Whoever is there has had his name since he came. Online all have their own.
function Language.Rename()
    local characters, heads = GameEntry.Character, UIHUDManager.Singleton()
    if not characters:GetMainPlayer() or GameEntry.GameRealTimeComp.IsOnlineScene then return end
    for _, data in pairs(characters:GetAllCharacterDatas()) do
        local one = characters:GetCharacterByCharacterID(data.CharacterID)
        local name = one and FindName(one, data)
        if name then
            data.m_CharacterProperty.CharacterName = name
            if data.HUDInfo.IsShow then heads:SetHUDActive(data.CharacterID, true) end
        end
    end
end

return Language
