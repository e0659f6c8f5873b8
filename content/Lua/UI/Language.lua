-- The player's language, kept from run to run.

local Language = {ENGLISH = 1, CHINESE = 2}

function Language.Change()
    local other = UILanguage.m_LanguageType == Language.CHINESE and Language.ENGLISH or Language.CHINESE
    GameEntry.Setting:SetInt(Constant.Setting.Language, other)
    UILanguage.m_LanguageType = other
    Language.Rename()
    require("Town.People").ChooseLines()
end

-- The name over the player's own fighter, who has it since he came.
function Language.Rename()
    local player, head = GameEntry.Character:GetMainPlayer(), UIHUDManager.Singleton().OwnerHUDCacheTrans
    if not player or not head or GameEntry.GameRealTimeComp.IsOnlineScene then return end
    local name = Roles.GetName(require("Progress").GetFighter())
    player.CharacterData.m_CharacterProperty.CharacterName = name
    head:FindChild("Point/NameLabel"):Get("Label").Text = name
end

return Language
