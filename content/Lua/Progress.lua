-- What the player has won, kept from run to run.

local Progress = {}

-- In the order in which they open. `seconds` and `combo` are worth a star each, and not falling the third; `boss` is
-- the portrait on the way there. What a victory brings stands in Config/Roles.lua.
Progress.LEVELS = {
    {id = 1001, name = "LEVEL_STREET", icon = "lv.street", boss = "Brute", seconds = 200, combo = 20},
    {id = 1002, name = "LEVEL_WHARF", icon = "lv.wharf", boss = "Brute", seconds = 210, combo = 25},
    {id = 1003, name = "LEVEL_KILNS", icon = "lv.kilns", boss = "Boss", seconds = 230, combo = 30},
    {id = 1004, name = "LEVEL_COURT", icon = "lv.court", boss = "Lancer", seconds = 200, combo = 30},
    {id = 1005, name = "LEVEL_ROAD", icon = "lv.road", boss = "BruteElite", seconds = 240, combo = 30},
    {id = 1006, name = "LEVEL_GONG", icon = "lv.gong", boss = "Lion", seconds = 250, combo = 35},
}
Progress.TRAINING = {id = 1101, name = "LEVEL_TRAINING", boss = "Monk"}
Progress.TOGETHER = {id = 1201, name = "LEVEL_ONLINE", boss = "Imp"}

local STARS = "Progress.Stars"
local function GetKey(level) return STARS .. level end

-- Another window may have won something meanwhile.
function Progress.Refresh() GameEntry.Setting:Refresh(STARS) end

-- None when it was never won.
function Progress.GetStars(level)
    local stars = GameEntry.Setting:GetInt(GetKey(level), -1)
    return stars >= 0 and stars or nil
end

-- All that he has, of 3 for each level.
function Progress.CountStars()
    local count = 0
    for _, level in ipairs(Progress.LEVELS) do count = count + (Progress.GetStars(level.id) or 0) end
    return count
end

-- How far he has come. A level that an update puts between those that were won takes nothing away.
function Progress.GetWon()
    local won = #Progress.LEVELS
    while won > 0 and not Progress.GetStars(Progress.LEVELS[won].id) do won = won - 1 end
    return won
end

function Progress.Find(level)
    for index, entry in ipairs(Progress.LEVELS) do
        if entry.id == level then return entry, index end
    end
    return level == Progress.TOGETHER.id and Progress.TOGETHER or Progress.TRAINING
end

-- result: {seconds = 155, combo = 58, falls = 2}
function Progress.Rate(level, result)
    local entry = Progress.Find(level)
    local function Count(isReached) return isReached and 1 or 0 end
    return Count(result.falls == 0) + Count(result.seconds <= (entry.seconds or 0)) +
        Count(result.combo >= (entry.combo or 0))
end

function Progress.Win(level, stars)
    Progress.Refresh()
    GameEntry.Setting:SetInt(GetKey(level), math.max(stars, Progress.GetStars(level) or 0))
    GameEntry.Setting:Save()
end

-- With the levels the fighter grows.
function Progress.GetRank() return 1 + Progress.GetWon() end

-- Lan, and after the kilns also Dou: rows of Config/Roles.lua.
Progress.SECOND_FIGHTER = 3  -- after so many victories
function Progress.CanChooseFighter() return Progress.GetWon() >= Progress.SECOND_FIGHTER end
function Progress.GetFighter()
    local fighter = GameEntry.Setting:GetInt("Progress.Fighter", 1)
    return Progress.CanChooseFighter() and Roles[fighter] and fighter or 1
end
function Progress.SetFighter(fighter) GameEntry.Setting:SetInt("Progress.Fighter", fighter) end

return Progress
