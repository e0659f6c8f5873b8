-- The screen between two levels.

local Loading = {}
local screen

-- A level's first map bears its number.
function Loading.Open(levelId)
    Loading.Close()
    local map = DataConfigMapConfigInfoList.Singleton():GetInfoById(levelId)
    screen = World:Spawn("UI/UIPrefab/UILoading/UILoadingPanel.template")
    screen:FindChild("Eave/Text"):Get("Label").Text = map and UILanguage.GetText(map.MAP_NAME) or ""
    screen:FindChild("Tip"):Get("Label").Text = UILanguage.GetText("TIP_DODGE")
    Loading.Show(0)
end

function Loading.Show(percent)
    if not screen then return end
    screen:FindChild("Bar"):Get("ProgressBar").Value = percent / 100
    screen:FindChild("Percent"):Get("Label").Text = percent .. "%"
end

function Loading.Close()
    if screen then screen:Destroy() end
    screen = nil
end

return Loading
