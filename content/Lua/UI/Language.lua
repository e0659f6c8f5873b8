-- The player's language, kept from run to run.

local Language = {ENGLISH = 1, CHINESE = 2}

function Language.Change()
    local other = UILanguage.m_LanguageType == Language.CHINESE and Language.ENGLISH or Language.CHINESE
    GameEntry.Setting:SetInt(Constant.Setting.Language, other)
    UILanguage.m_LanguageType = other
end

return Language
