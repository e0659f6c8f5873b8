-- The monsters that levels name, and how strong they are at each level. Scripts fill these tables; all others come from
-- content/tables.

-- What a column holds in addition to that of its level: "as many times|and so much more".
local SAME = "1|0"
local ATTRIBUTES = {"HPMax", "Atk", "Def", "CritRating", "CritResisRating", "HitRating", "DodgeRating", "CritDam",
    "CritBlockDam", "DamBonus", "DamDecrease", "SDef", "Watk", "SBreakArmor", "WBreakArmor", "SkillIncrease",
    "W_Increase", "SkillRatioAdd"}

-- `lives`: how many times the life of its level. Monster_Type: 1 common, 2 elite, 3 boss. Type 1: it has the player's
-- level.
local function AddMonster(id, name, lives, columns)
    local row = MonsterInformationInfo()
    for _, attribute in ipairs(ATTRIBUTES) do row[attribute] = SAME end
    row.MONSTER_ID, row.CHARACTER_ID, row.MONSTER_NAME = id, id, name
    row.HPMax = lives .. "|0"
    row.Monster_Type, row.MONSTER_LV, row.Type = 1, 1, 1
    row.BloodLine_Amount, row.BloodHead = 1, 1
    row.Hit_GetMP, row.Kill_GetMP = 2, 3  -- energy for whoever hits and beats it
    for column, value in pairs(columns or {}) do row[column] = value end
    DataConfigMonsterInformationInfoList.Singleton():AddInfo(id, row)
end

AddMonster(2001, "MONSTER_IMP", 1.7)
AddMonster(2011, "MONSTER_IMP", 1.7)
AddMonster(2012, "MONSTER_IMP", 1.7)
AddMonster(2002, "MONSTER_PIPE", 1.2)
AddMonster(2003, "MONSTER_KEG", 0.7)
AddMonster(2004, "MONSTER_GUARD", 2.5)
AddMonster(2005, "MONSTER_JAY", 0.8, {DodgeRating = "1|90"})  -- one blow in twelve misses it
AddMonster(2006, "MONSTER_MAGE", 1.7)
AddMonster(2016, "MONSTER_MAGE", 1.7)
AddMonster(2007, "MONSTER_POT", 1)

-- Bosses have a bar of their own, above: several lines of life, and their name.
local function AddBoss(id, name, lives, lines, attack, columns)
    columns = columns or {}
    columns.Monster_Type, columns.BloodLine_Amount = 3, lines
    columns.BLOODLINEANDNAMEPLATE_SHOW = columns.BLOODLINEANDNAMEPLATE_SHOW or "1|1"
    columns.BloodHead, columns.Kill_GetMP, columns.Atk = 0, 50, (attack or 1) .. "|0"
    AddMonster(id, name, lives, columns)
end
AddBoss(2101, "MONSTER_BELL", 12, 2)
AddBoss(2111, "MONSTER_BELL", 12, 2, 0.75, {CHARACTER_ID = 2101})  -- whom a newcomer meets first
AddBoss(2112, "MONSTER_BELL", 12, 2)  -- one of a pair
AddBoss(2102, "MONSTER_RED", 16, 3, 1.45)
AddBoss(2201, "MONSTER_QIU", 16, 3, 0.95, {DodgeRating = "1|50", CritRating = "1|120"})  -- quick, and a good eye
AddBoss(3001, "MONSTER_BRUTE", 34, 5, 1.1)
AddBoss(3101, "MONSTER_LION", 50, 6, 2)

-- The Bell Tower's. Twins have two bars, which the level shows.
AddMonster(2602, "MONSTER_PIPE", 1.2)
AddMonster(2606, "MONSTER_MAGE", 2.2)
AddBoss(2611, "MONSTER_BELL", 8, 2, 0.6)
AddBoss(2612, "MONSTER_BELL", 10, 2, 0.9, {BLOODLINEANDNAMEPLATE_SHOW = "0|0"})
AddBoss(2613, "MONSTER_RED", 8, 2)

-- Who helps has this share of his master's strength.
AddMonster(4001, "MONSTER_MONK", 0.6, {Atk = "0.6|0", Def = "0.6|0", Type = 2, Hit_GetMP = 0, Kill_GetMP = 0})
AddMonster(9001, "MONSTER_SLEEPY", 20)
AddMonster(9002, "NPC_COOK", 4)
AddMonster(9003, "NPC_DOU", 6)
AddMonster(9004, "MONSTER_MOUTH", 4)
AddMonster(9005, "MONSTER_SHOT", 4)
AddMonster(9006, "MONSTER_SLY", 4)

for level = 1, 60 do
    local row = MonsterLevelPropertyInfo()
    local growth = 1.08 ^ (level - 1)
    for _, attribute in ipairs(ATTRIBUTES) do row[attribute] = 0 end
    row.LEVEL = level
    row.HPMax, row.Atk, row.Def, row.WDef = 900 * growth, 170 * growth, 40 * growth, 40 * growth
    row.CritDam = 1.5
    DataConfigMonsterLevelPropertyInfoList.Singleton():AddInfo(level, row)
end

-- People. They do what MOVE_ACTION lists, one after the other: 0 stand for IdleTime, 1 walk to the next of MOVE_POINT,
-- 2 show ANIMATION_ACTION; and now and then they say one of CHAT_ID, but never the last of several.
local function AddPerson(id, name, columns)
    local row = NpcInformationInfo()
    row.NPC_ID, row.CHARACTER_ID, row.NPC_NAME = id, id, name
    row.ANIMATION_IDLE, row.ANIMATION_ACTION, row.IdleTime = 10101, 12212, "3|6"
    row.ANIMATION_MOVE, row.MOVE_SPEED = 10201, 1.3  -- where a level's script sends them
    for column, value in pairs(columns or {}) do row[column] = value end
    DataConfigNpcInformationInfoList.Singleton():AddInfo(id, row)
end

-- Whom one can talk to, in the tea house.
local function AddHost(id, name, chat, columns)
    local row = {NPC_TYPE = 1, NPC_DISTANCE = 1.1, ANIMATION_ID = 12211, MOVE_ACTION = "0|0|2", IdleTime = "3|7",
        CHAT_ID = chat, CHAT_CD = "16|40", NPC_SOUND = "141"}
    for column, value in pairs(columns or {}) do row[column] = value end
    AddPerson(id, name, row)
end
AddHost(6001, "NPC_SMITH", "28|28", {ANIMATION_ACTION = 12213, MOVE_ACTION = "2|2|2|0", IdleTime = "2|6"})
AddHost(6002, "NPC_COOK", "24|25|26|26")
AddHost(6003, "NPC_DOU", "30|30", {ANIMATION_IDLE = 12214, ANIMATION_ID = 0, MOVE_ACTION = "0"})
AddHost(6005, "NPC_TAILOR", "29|29", {NPC_SOUND = "142"})
AddHost(6006, "MONSTER_MONK", "27|27")
AddHost(6007, "MONSTER_QIU", "31|31", {NPC_SOUND = "142"})
AddHost(6008, "NAME_LAN", "31|31", {ANIMATION_IDLE = 12214, ANIMATION_ID = 0, MOVE_ACTION = "0"})
AddPerson(6009, "", {ANIMATION_IDLE = 12203})  -- the lion sleeps at last

-- They run their rounds; imps without a name over them, which would cover others.
local function AddRunner(id, name, character, chat, speed, round)
    AddHost(id, name, chat, {CHARACTER_ID = character, ANIMATION_MOVE = 10301, MOVE_SPEED = speed, MOVE_POINT = round,
        MOVE_ACTION = "1|0|1|2", IdleTime = "1|4", MIN_DISTANCE = 0.2, RANGE_POINT = 0.4, CHAT_CD = "12|26",
        NPC_SOUND = "143"})
end
AddRunner(6004, "NPC_CHILD", 6004, "21|22|23|23", 2.6, "11|12|13|14")
AddRunner(6010, "", 6010, "33|34|34", 2.88, "21|22|23")
AddRunner(6011, "", 6010, "33|34|34", 2.88, "24|25|26")

local koi = PetInformationInfo()
koi.Pet_ID, koi.CHARACTER_ID, koi.Pet_Name = 4101, 4101, "MONSTER_KOI"
DataConfigPetInformationInfoList.Singleton():AddInfo(4101, koi)
