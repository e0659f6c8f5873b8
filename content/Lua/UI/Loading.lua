-- The screen between two levels: where it goes, who waits there, and something worth knowing.

local Progress = require "Progress"

local Loading = {}
local screen

local TOWN, TOWER = 10201, 10911  -- LEVEL_TYPE
local TIPS = {"TIP_DODGE", "TIP_RED", "TIP_AIR", "TIP_STUCK", "TIP_FRUIT"}

local function ShowFace(who, picture)
    local view = screen:FindChild(who .. "/Picture"):Get("TextureView")
    view.Texture = World:Load("Texture", "UI/IconNew/" .. picture .. ".png")
end

function Loading.Open(levelId)
    if screen then screen:Destroy() end
    local level = Progress.Find(levelId)
    local row = DataConfigLevelConfigInfoList.Singleton():GetInfoById(levelId)
    screen = World:Spawn("UI/UIPrefab/UILoading/UILoadingPanel.template")
    screen:FindChild("Eave/Text"):Get("Label").Text = UILanguage.GetText(row and row.GAMESTART_TXT or "")
    local isTogether = levelId == Progress.TOGETHER.id  -- whom he will be there, the server has yet to say
    local own, kind = Roles[isTogether and 1 or Progress.GetFighter()].face, row and row.LEVEL_TYPE
    ShowFace("Hero", own)
    ShowFace("Friend", Roles[2].face)
    screen:FindChild("Friend").Active = isTogether
    local boss = kind == TOWER and row.IMAGE_BOSS or level.boss
    ShowFace("Boss", boss ~= "" and boss or own)
    if boss == "" then screen:FindChild("Boss/Picture"):Get("TextureView").Grey = 1 end  -- his shadow
    for _, part in ipairs({"Hero", "Boss", "Versus"}) do  -- nobody fights in the town
        screen:FindChild(part).Active = kind ~= TOWN
    end
    local tip = kind == TOWER and row.GAMESTART_TXT .. "_RULE" or TIPS[math.random(#TIPS)]
    screen:FindChild("Tip"):Get("Label").Text = UILanguage.GetText(tip)
    Loading.Show(0)
end

function Loading.Show(percent)
    if not screen then return end
    screen:FindChild("Bar"):Get("ProgressBar").Value = percent / 100
    screen:FindChild("Percent"):Get("Label").Text = percent .. "%"
end

-- From now on toasts may come, which the change has forbidden.
function Loading.Close()
    if screen then screen:Destroy() end
    screen = nil
    UITipManager.Singleton().CanShowTips = true
end

return Loading
