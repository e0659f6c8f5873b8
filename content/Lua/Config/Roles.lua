-- Who plays without a server: what he can do after so many levels, and how strong he is.

require "Clothes"
require "Tower"

local Outfit = require "Outfit"
local Weapons = require "Weapons"

local ATTRIBUTE = {LIFE = 5, LIFE_NOW = 6, ENERGY = 7, ENERGY_NOW = 8, AMMUNITION = 9, AMMUNITION_NOW = 10, ATTACK = 11,
    DEFENCE = 12, CRITICAL = 19, WEAPON_ATTACK = 27, AMMUNITION_BACK = 42}
local SKILL = {BUTTON = 0, JUMP = 3, DOWN = 4, PASSIVE = 5, DRIVER = 6}  -- SkillDataType

-- His row of CharacterInfo names his skills. `after`: how many levels must be won before he has one of them, or a thing.
Roles = {
    [1] = {  -- Lan
        row = 1001, name = "NAME_LAN", profession = "PROFESSION_BRAWLER", face = "Hero", life = 2900,
        after = {[1004] = 1, [1002] = 2, [1006] = 3, [1010] = 5,
            [1201] = 1, [1202] = 2, [1203] = 3, [1204] = 4, [1205] = 5},
        followUps = {[1001] = 1014, [1004] = 1008, [1006] = 1013},
        weapons = {{5102, after = 2}, {5101, after = 4}, {5103, after = 5}},
        pets = {{4101, after = 4}},
    },
    [2] = {  -- Dou, whom one can choose after the kilns
        row = 1002, name = "NPC_DOU", profession = "PROFESSION_TINKER", face = "Tinker", life = 2600,
        after = {[1010] = 5, [1202] = 2, [1205] = 5},
        followUps = {[5001] = 1014},
        weapons = {{5102}},
        pets = {{4101, after = 4}},
    },
}

local function IsKnown(entry, won) return won >= (entry.after or 0) end

-- Those of a text such as "1001|1003".
local function Numbers(text)
    local next = text:gmatch("%d+")
    return function() return tonumber(next() or "") end
end

-- What somebody can do, for whoever lists it: {icon = "ic.fist", name = "SKILL_COMBO", key = "J", after = 0}, in the
-- order of his buttons; what works by itself comes last.
function Roles.GetArts(profession)
    local role, arts, keys = Roles[profession], {}, {"J", "U", "I", "O", "P", "N", "M"}
    local row = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(role.row)
    local skills, items = DataConfigSkillInfoInfoList.Singleton(), DataConfigItemConfigInfoList.Singleton()
    local function Add(icon, name, key, after)
        local last = arts[#arts]
        if name == "" or last and last.name == name then return end  -- the gun in the air is the same gun
        table.insert(arts, {icon = icon, name = name, key = key, after = after or 0})
    end
    local function AddSkill(id, key, after)
        local skill = skills:GetInfoById(id)
        Add(skill.Skill_Icon, skill.Skill_Name, key, after)
    end
    for skill in Numbers(row.SKILL) do
        local key, after = table.remove(keys, 1), role.after[skill]
        AddSkill(skill, key, after)
        if role.followUps[skill] then AddSkill(role.followUps[skill], key .. " " .. key, after) end
        if key == "J" then AddSkill(row.JUMP_ATTACK, "K J") end
    end
    for _, weapon in ipairs(role.weapons) do
        local item = items:GetInfoById(weapon[1])
        Add(item.ITEM_ICON, item.ITEM_NAME, "H", weapon.after)
    end
    for _, pet in ipairs(role.pets) do
        AddSkill(tonumber(DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(pet[1]).SKILL), "V", pet.after)
    end
    for skill in Numbers(row.PASSIVE_SKILL) do AddSkill(skill, "SKILL_ALWAYS", role.after[skill]) end
    return arts
end

-- What somebody is called who is played: the player may have given him another name.
function Roles.GetName(profession)
    local own = GameEntry.Setting:GetText("RoleName", "")
    return own ~= "" and own or UILanguage.GetText(Roles[profession].name)
end

-- Fills the request for a player's fighter. `outfit`: that of another player. `instead`: skills that take the place of others.
function Roles.Fill(data, profession, level, won, outfit, instead)
    local role = Roles[profession]
    outfit = outfit or Outfit.Get(profession, won)
    local growth = 1.08 ^ (level - 1)
    data.nProfressionId, data.nLevel = profession, level
    local attributes = {
        [ATTRIBUTE.LIFE] = role.life * growth, [ATTRIBUTE.LIFE_NOW] = role.life * growth,
        [ATTRIBUTE.ENERGY] = 100, [ATTRIBUTE.ENERGY_NOW] = 30,
        [ATTRIBUTE.AMMUNITION] = 60, [ATTRIBUTE.AMMUNITION_NOW] = 60, [ATTRIBUTE.AMMUNITION_BACK] = 5,
        [ATTRIBUTE.ATTACK] = 300 * growth, [ATTRIBUTE.WEAPON_ATTACK] = 300 * growth,
        [ATTRIBUTE.DEFENCE] = 60 * growth, [ATTRIBUTE.CRITICAL] = 1.5,
    }
    for id, value in pairs(attributes) do data:AddAttribData(id, value) end

    local row = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(role.row)
    local followUps, free = {}, 7  -- buttons
    -- A button whose skill is still to come keeps its place, and so does one without any.
    for skill in Numbers(row.SKILL) do
        free = free - 1
        local isKnown = won >= (role.after[skill] or 0)
        data:SetSkillInfo(SKILL.BUTTON, isKnown and (instead and instead[skill] or skill) or 0, level)
        if isKnown then table.insert(followUps, role.followUps[skill]) end
    end
    for _ = 1, free do data:SetSkillInfo(SKILL.BUTTON, 0, level) end
    for _, skill in ipairs(followUps) do data:SetSkillInfo(SKILL.BUTTON, skill, level) end
    -- The driver's rams, and only a cart gives him the box for it.
    for skill in Numbers(row.PASSIVE_SKILL .. "|" .. row.DRIVER_PASSIVE_SKILL[1]) do
        if won >= (role.after[skill] or 0) then data:SetSkillInfo(SKILL.PASSIVE, skill, 1) end
    end
    data:SetSkillInfo(SKILL.JUMP, row.JUMP_ATTACK, level)
    data:SetSkillInfo(SKILL.DOWN, row.JUMP_ATTACK2, level)
    data:SetSkillInfo(SKILL.DRIVER, row.DRIVER_ACTIVE_SKILL[1])

    data.AmmuRecoverInternal = tonumber(DataConfigSystemConstantInfoList.Singleton():GetInfoById("WEAPON_POWER").VALUE1)
    local weapons = WeaponInfos()
    Weapons.Fill(weapons, outfit.hands, outfit.stars)
    weapons.CurrentUsingPos = 1
    data.weaponInfos = weapons
    Clothes.Fill(data, profession, outfit)
end

-- Completes the request for a pet, and brings it.
function Roles.CallPet(id, master, pet)
    local row = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(id)
    pet.nConfigId, pet.nMasterID = id, master
    pet:SetSkillInfo(SKILL.BUTTON, row.SKILL)
    GameEntry.Character:SpawnPet(pet)
    if not pet.bIsOwner then return end
    local byHand = PetSkillData()  -- it heals by itself, and when one asks for it
    byHand.skillId, byHand.skillLevel, byHand.bIsManual = tonumber(row.SKILL), 1, true
    GameEntry.Character:GetPetDataByMasterID(master):SetPetSkill({byHand})
end

-- A pet comes with its master, and stands a step beside him.
local function BringPet(id, master)
    local place, pet = master.sceneTransform, CreateCharacterData()
    pet.bIsOwner = true
    pet:SetCampType(1)
    for _, id in ipairs({ATTRIBUTE.LIFE, ATTRIBUTE.LIFE_NOW}) do pet:AddAttribData(id, master:GetAttribData(id)) end
    pet.fPos_X, pet.fPos_Z = place.Postion_X - 0.8, place.Postion_Z
    Roles.CallPet(id, master.dwNpcId, pet)
end

-- Tells who will play, so that the loading screen also waits for what his skills need.
function Roles.Announce(profession, level, won)
    local fighter = CreateCharacterData()
    Roles.Fill(fighter, profession, level, won)
    -- They are his alone: his shadow has none, or each would help both.
    for _, skill in ipairs(Tower.GetBlessings(profession)) do fighter:SetSkillInfo(SKILL.PASSIVE, skill, 1) end
    GameEntry.Character.MainPlayerCreateData = fighter
    return fighter
end

-- Brings the player's fighter into the level that has just begun, at its first place.
function Roles.Enter(profession, level, won)
    local fighter = Roles.Announce(profession, level, won)
    fighter.dwNpcId, fighter.bIsOwner = 1, true
    fighter.strRoleName = Roles.GetName(profession)
    fighter:SetCampType(1)
    fighter.sceneTransform = GameEntry.SceneData:GetBronPosition()
    local row = GameEntry.SceneData:GetCurrentLevelData()  -- in percent
    for now, most in pairs({[ATTRIBUTE.ENERGY_NOW] = {ATTRIBUTE.ENERGY, row.INITIAL_POWER},
        [ATTRIBUTE.AMMUNITION_NOW] = {ATTRIBUTE.AMMUNITION, row.INITIAL_AMMO}}) do
        fighter:AddAttribData(now, fighter:GetAttribData(most[1]) * most[2] / 100)
    end
    GameEntry.Character:SpawnPlayer(fighter)
    for _, pet in ipairs(Roles[profession].pets) do
        if IsKnown(pet, won) then BringPet(pet[1], fighter) end
    end
end

-- Makes somebody's request so many times stronger or weaker, by the names of ATTRIBUTE.
function Roles.Scale(data, changes)
    for name, times in pairs(changes) do
        data:AddAttribData(ATTRIBUTE[name], data:GetAttribData(ATTRIBUTE[name]) * times)
    end
end

-- His own shadow: it bears much, strikes softly, and only the end of a chain moves it.
function Roles.ChallengeShadow(profession, level, won, label)
    local SHADOW = {3, 4}  -- rows of CharacterProfressionInfo
    Roles.Challenge(profession, level, won, label, function(shadow)
        shadow.nProfressionId, shadow.nCharacterAIID = SHADOW[profession], 2302
        shadow.strRoleName = UILanguage.GetText("TOWER_SHADOW")
        Roles.Scale(shadow, {LIFE = 5, LIFE_NOW = 5, ATTACK = 0.27, WEAPON_ATTACK = 0.27, DEFENCE = 0})
    end)
end

-- Another player's fighter, who plays by himself and against him. `change` may make him another one.
function Roles.Challenge(profession, level, won, label, change)
    local rival, player = CreateCharacterData(), GameEntry.Character:GetMainPlayer()
    Roles.Fill(rival, profession, level, won, nil, {[1003] = 1403, [1004] = 1404, [5003] = 5403})  -- see SkillInfo
    rival.dwNpcId, rival.nLabel = 2, label
    rival.bAutoControl, rival.nCharacterAIID, rival.nAIInitState = true, 2301, 1
    rival.strRoleName = UILanguage.GetText("SIGN_RIVAL")
    rival:SetCampType(2)
    local here = player.Object.Position
    rival.fPos_X, rival.fPos_Z = here.x + (here.x < 3 and 5 or -5), here.z  -- else he would come behind the wall
    if change then change(rival) end
    GameEntry.Character:SpawnPlayer(rival)
    local data = GameEntry.Character:GetCharacterDataByCharacterID(rival.dwNpcId)
    data.m_CharacterProperty.AlertDistance = 30  -- the whole court: heroes look no farther than they run
end
