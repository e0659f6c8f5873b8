-- The Bell Tower: five floors, and then again, with stronger foes. After each floor he chooses a blessing, which
-- stays with him until he falls. ProcedureTower plays a floor.
--
--     Tower.Start()                -- a new climb
--     Tower.GetRecord()            -- the most floors that were won in one

local Progress = require "Progress"

Tower = {}

Tower.FLOORS = {1401, 1402, 1403, 1404, 1405}  -- rows of LevelConfig
local RECORD = "Progress.Tower"

-- Passive skills of Lan and of Dou; some are only for one of them.
Tower.BLESSINGS = {
    {name = "BLESS_QUICK", icon = "ic.dash", 1601, 1621},
    {name = "BLESS_ARMS", icon = "ic.fist", 1602},
    {name = "BLESS_WIDE", icon = "ic.keg", nil, 1622},
    {name = "BLESS_FLAME", icon = "ic.flame", 1603, 1623},
    {name = "BLESS_COLD", icon = "buff.frost", 1604, 1624},
    {name = "BLESS_EYE", icon = "ic.star", 1605, 1625},
    {name = "BLESS_WICK", icon = "ic.wick", 1606},
    {name = "BLESS_SPLIT", icon = "ic.blast", 1607},
    {name = "BLESS_POCKETS", icon = "ic.cannon", 1608, 1608},
    {name = "BLESS_LIFT", icon = "ic.lamp", 1609, 1629},
    {name = "BLESS_IRON", icon = "ic.hammer", 1610},
    {name = "BLESS_COMET", icon = "ic.leap", 1611},
    {name = "BLESS_STEP", icon = "ic.dodge", 1612, 1612},
    {name = "BLESS_BLOOD", icon = "buff.rage", 1613, 1613},
    {name = "BLESS_PREY", icon = "buff.stun", 1614, 1614},
    {name = "BLESS_STEAM", icon = "ic.steam", nil, 1626},
}

local climb  -- {floor = 3, blessings = {...}}

local function Go() ProcedureLevel.Start(Tower.FLOORS[(climb.floor - 1) % #Tower.FLOORS + 1]) end

function Tower.IsOpen() return Progress.GetWon() >= 4 end

function Tower.Start()
    climb = {floor = 1, blessings = {}}
    Go()
end

-- A floor begins. Whoever comes straight to it begins his climb there.
function Tower.Enter(level)
    if climb then return end
    climb = {floor = 1, blessings = {}}
    for floor, id in ipairs(Tower.FLOORS) do
        if id == level then climb.floor = floor end
    end
end

function Tower.Leave() climb = nil end

function Tower.GetFloor() return climb.floor end
function Tower.GetRound() return (climb.floor - 1) // #Tower.FLOORS + 1 end
function Tower.IsTop() return climb.floor % #Tower.FLOORS == 0 end
function Tower.GetRecord() return GameEntry.Setting:GetInt(RECORD, 0) end

-- This floor is won.
function Tower.KeepRecord()
    GameEntry.Setting:Refresh(RECORD)  -- another window may have come farther
    if climb.floor <= Tower.GetRecord() then return end
    climb.isRecord = true
    GameEntry.Setting:SetInt(RECORD, climb.floor)
    GameEntry.Setting:Save()
end

-- Nobody has come so far before.
function Tower.IsRecord() return climb.isRecord == true end

-- The passive skills that the fighter has from his climb.
function Tower.GetBlessings(profession)
    local skills = {}
    for _, blessing in ipairs(climb and climb.blessings or {}) do table.insert(skills, blessing[profession]) end
    return skills
end

function Tower.GetChosen() return climb.blessings end

-- Three that he does not have yet, or what is left.
function Tower.Offer()
    local left, offer = {}, {}
    for _, blessing in ipairs(Tower.BLESSINGS) do
        local isNew = blessing[Progress.GetFighter()] ~= nil
        for _, chosen in ipairs(climb.blessings) do isNew = isNew and chosen ~= blessing end
        if isNew then table.insert(left, blessing) end
    end
    while #offer < 3 and #left > 0 do table.insert(offer, table.remove(left, math.random(#left))) end
    return offer
end

-- On to the next floor, with one more blessing, if there was one.
function Tower.GoOn(blessing)
    table.insert(climb.blessings, blessing)
    climb.floor = climb.floor + 1
    Go()
end
