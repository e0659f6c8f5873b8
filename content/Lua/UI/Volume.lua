-- How loud the groups "Music", "Sound" and "UISound" are, kept from run to run.

local Volume = {}

local function GetKey(group) return "Setting." .. group .. "Volume" end

function Volume.Get(group) return GameEntry.Setting:GetFloat(GetKey(group), 0.8) end

function Volume.Set(group, volume)
    GameEntry.Setting:SetFloat(GetKey(group), volume)
    if group == "UISound" then UITipManager.Singleton():SetUISoundValue(volume) end
end

return Volume
