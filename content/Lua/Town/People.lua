-- Who is in the tea house after so many levels, and what he has for one to do.

local Forms = require "UI.Forms"
local Progress = require "Progress"

local People = {}

local COOK, SMITH, DOU, CHILD, TAILOR, MONK, QIU, LAN = 6002, 6001, 6003, 6004, 6005, 6006, 6007, 6008
local CHINESE = 1000  -- lines of bubbles stand so much further in UIStory

-- `place`: that of another one, who is away then.
local people = {
    {id = COOK, name = "NPC_COOK", after = 1, open = function() Forms.Show("UILevelPanel", ProcedureLevel.Start) end},
    {id = CHILD, name = "NPC_CHILD", after = 1},
    {id = SMITH, name = "NPC_SMITH", after = 2, open = function() end},
    {id = DOU, name = "NPC_DOU", after = 3, fighter = 1, open = function() if Clothes then Clothes.OpenFighters() end end},
    {id = LAN, name = "NAME_LAN", after = 3, fighter = 2, place = DOU, open = function() if Clothes then Clothes.OpenFighters() end end},
    {id = TAILOR, name = "NPC_TAILOR", after = 4, open = function() if Clothes then Clothes.Open() end end},
    {id = MONK, name = "MONSTER_MONK", after = 4, open = function() if Tower then Tower.Start() end end},
    {id = QIU, name = "MONSTER_QIU", after = 4, open = function() ProcedureLevel.Start(Progress.TRAINING.id) end},
}

local function IsHere(person)
    return Progress.GetWon() >= person.after and (not person.fighter or person.fighter == Progress.GetFighter())
end

local function FindPlace(id)
    for _, place in ipairs(GameEntry.SceneData:GetCurrentSceneData().NpcSpawnPostion) do
        if place.ID == tostring(id) then return place end
    end
end

local function Enter(person)
    local data = CreateCharacterData()
    data.nConfigId, data.nLabel = person.id, person.id
    data:SetCampType(3)  -- nobody's friend or enemy
    data.sceneTransform = FindPlace(person.place or person.id)
    GameEntry.Character:SpawnNpc(data)
end

-- They come with the level, and go with it.
function People.Enter()
    for _, person in ipairs(people) do
        if IsHere(person) then Enter(person) end
    end
end

-- Who would hear the player, and is nearest to him; the child that runs about stands back for the others.
function People.FindNearest(player)
    local nearest, least
    for _, person in ipairs(people) do
        local one = GameEntry.Character:GetCharacterByLabel(person.id)
        if one and one.NpcData.IsCanClick and one:IsReachMinDistance(player) then
            local way = one.Object.Position - player.Object.Position
            local distance = way.x ^ 2 + way.z ^ 2 + (person.open and 0 or 100)
            if not least or distance < least then nearest, least = person, distance end
        end
    end
    return nearest, nearest and GameEntry.Character:GetCharacterByLabel(nearest.id)
end

-- The first time one says more.
function People.ChooseStory(id)
    local key = "Progress.Met" .. id
    if GameEntry.Setting:GetBool(key, false) then return id end
    GameEntry.Setting:SetBool(key, true)
    return 10000 + id
end

return People
