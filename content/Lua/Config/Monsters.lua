-- The monsters that levels name, and how strong they are at each level. Scripts fill these two tables; all other
-- tables come from content/tables.

-- What a column holds in addition to that of its level: "as many times|and so much more".
local SAME = "1|0"
local ATTRIBUTES = {"HPMax", "Atk", "Def", "CritRating", "CritResisRating", "HitRating", "DodgeRating", "CritDam",
    "CritBlockDam", "DamBonus", "DamDecrease", "SDef", "Watk", "SBreakArmor", "WBreakArmor", "SkillIncrease",
    "W_Increase", "SkillRatioAdd"}

local function AddMonster(id, columns)
    local row = MonsterInformationInfo()
    row.MONSTER_ID = id
    for _, attribute in ipairs(ATTRIBUTES) do row[attribute] = SAME end
    for column, value in pairs(columns) do row[column] = value end
    DataConfigMonsterInformationInfoList.Singleton():AddInfo(id, row)
end

-- Monster_Type: 1 common, 2 elite, 3 boss. Type 1 takes the player's level. BloodLine_Amount: bars of life.
AddMonster(2001, {MONSTER_NAME = "MONSTER_IMP", CHARACTER_ID = 2001, Monster_Type = 1, MONSTER_LV = 1, Type = 0,
    BloodLine_Amount = 1, Hit_GetMP = 2, Kill_GetMP = 10})
AddMonster(3001, {MONSTER_NAME = "MONSTER_BRUTE", CHARACTER_ID = 3001, Monster_Type = 3, MONSTER_LV = 3, Type = 0,
    BloodLine_Amount = 4, HPMax = "8|0", Atk = "2|0", Hit_GetMP = 2, Kill_GetMP = 50})
AddMonster(9001, {MONSTER_NAME = "MONSTER_SLEEPY", CHARACTER_ID = 9001, Monster_Type = 1, MONSTER_LV = 1, Type = 0,
    BloodLine_Amount = 1, HPMax = "20|0"})

for level = 1, 60 do
    local row = MonsterLevelPropertyInfo()
    row.LEVEL = level
    row.HPMax = 900 * 1.08 ^ (level - 1)
    row.Atk = 110 * 1.06 ^ (level - 1)
    row.Def = 40 * 1.06 ^ (level - 1)
    row.WDef = row.Def
    row.SDef = 0
    row.HitRating, row.DodgeRating = 10 * level, 0
    row.CritRating, row.CritResisRating = 5 * level, 5 * level
    row.CritDam, row.CritBlockDam = 1.5, 0
    row.DamBonus, row.DamDecrease = 0, 0
    DataConfigMonsterLevelPropertyInfoList.Singleton():AddInfo(level, row)
end
