-- Who is in the tea house after so many levels, and what he has for one to do.

require "Clothes"
require "Tower"

local Distance = require "Town.Distance"
local Forms = require "UI.Forms"
local Language = require "UI.Language"
local Progress = require "Progress"

local People = {}

local COOK, SMITH, DOU, CHILD, TAILOR, MONK, QIU, LAN, LION = 6002, 6001, 6003, 6004, 6005, 6006, 6007, 6008, 6009
-- Stories of UIStory: how much further the Chinese lines of bubbles stand, somebody's first words, and his second line; the
-- cook's hints after so many levels.
local CHINESE, FIRST, SECOND, HINTS = 1000, 10000, 20000, 30000

local SIGHT, FAR, CHEST = 2.6, 20, 1.1  -- metres
local ANSWERS = {36, 37, 38, 39}  -- lines of UIStory, for each emoji
local IDLE, PLAY_ANIMATION = 1, 4  -- CHARACTER_STATE
local WAVE, TEA = 12212, 12215    -- clips
local SMILE, CUP = 1, 4           -- emojis
local BLOW, CLANK = 0.53, 145     -- seconds of a stroke, and its sound

-- `fighter`: only while that one plays, at the place of whom he stands for. `icon`: on the button. `isFree`: his hands have
-- nothing to do, so he waves, and turns to whoever talks to him.
local people = {
    {id = COOK, isFree = true, after = 1, icon = "ic.lamp",
        open = function() Forms.Show("UILevelPanel", ProcedureLevel.Start) end},
    {id = CHILD, isFree = true, after = 1},
    {id = SMITH, after = 2, icon = "ic.hammer", open = Clothes.OpenBag},
    {id = DOU, after = 3, fighter = 1, icon = "ic.swap", open = Clothes.OpenFighters},
    {id = LAN, after = 3, fighter = 2, place = DOU, icon = "ic.swap", open = Clothes.OpenFighters},
    {id = TAILOR, isFree = true, after = 4, icon = "ic.star", open = Clothes.Open},
    {id = MONK, isFree = true, after = 4, icon = "ic.bell", open = function() Forms.Show("UIClimbPanel") end},
    {id = QIU, isFree = true, after = 4, icon = "ic.sword", open = function() Forms.Show("UICourtPanel") end},
    {id = LION, after = 6},
    {id = 6010, after = 6},
    {id = 6011, after = 6},
}

local function ShowEmoji(player, emoji)
    BGEvent.SendEvent(GameEvent.FightingEvent.EVENT_FIGHT_PLAYER_SHOW_EMOJI, player.CharacterData.PlayerGuid .. "|" .. emoji)
end

-- A free stool: he sits down for two cups, unless he has something else to do.
local function Sit(stool)
    local player = GameEntry.Character:GetMainPlayer()
    player.Object.Position = stool.place
    player:UpdateDirection(stool.table, true)
    player.m_CharacterAI:SendStateMessage(PLAY_ANIMATION, {TEA})
    ShowEmoji(player, CUP)
end

-- Who would rather walk gets up.
function People.LetWalk(player)
    local ai = player.m_CharacterAI
    if player.m_IsRockerControl and ai:IsInState(PLAY_ANIMATION) then ai:SendStateMessage(IDLE) end
end

-- Things that one uses. `icon`: as with people.
local things = {
    {place = Vec3(-0.55, 0, 2.4), distance = 1.1, icon = "ic.star", open = function() Forms.Show("UIBoardPanel") end},
    {place = Vec3(-0.85, 0, 1.7), table = Vec3(-1.9, 0, 1.7), distance = 0.7, icon = "04", open = Sit},
    {place = Vec3(2.07, 0, -1.72), table = Vec3(3.1, 0, -1.9), distance = 0.7, icon = "04", open = Sit},
    {place = Vec3(4.13, 0, -2.08), table = Vec3(3.1, 0, -1.9), distance = 0.7, icon = "04", open = Sit},
}

local marks  -- over their heads
local isSecond, wasDown = false, false
local offered  -- whom FindNearest has found last

local function IsHere(person)
    return Progress.GetWon() >= person.after and (not person.fighter or person.fighter == Progress.GetFighter())
end

local function FindPlace(id)
    for _, place in ipairs(GameEntry.SceneData:GetCurrentSceneData().NpcSpawnPostion) do
        if place.ID == tostring(id) then return place end
    end
end

-- Bubbles show their lines as they stand, so each language has its own.
local function GetShift() return UILanguage.m_LanguageType == Language.CHINESE and CHINESE or 0 end

-- Of all who talk to themselves, also of those who are there already: some of them stand in the levels.
function People.ChooseLines()
    for _, person in ipairs(people) do
        local row, lines = DataConfigNpcInformationInfoList.Singleton():GetInfoById(person.id), {}
        for line in row.CHAT_ID:gmatch("%d+") do
            table.insert(lines, math.tointeger(line % CHINESE) + GetShift())
        end
        row.CHAT_ID = table.concat(lines, "|")
        local one = GameEntry.Character:GetCharacterByLabel(person.id)
        if one then one.NpcData.m_ChatID = lines end
    end
end

local function Enter(person)
    local data = CreateCharacterData()
    data.nConfigId, data.nLabel = person.id, person.id
    data:SetCampType(3)  -- nobody's friend or enemy
    data.sceneTransform = FindPlace(person.place or person.id)
    GameEntry.Character:SpawnNpc(data)
end

-- Who stands for the other fighter wears what that one was given.
function People.DressFriend()
    for _, person in ipairs(people) do
        if person.fighter and IsHere(person) then Clothes.DressFriend(person.id, 3 - person.fighter) end
    end
end

-- They come with the level, and go with it.
function People.Enter()
    marks = {}
    People.ChooseLines()
    for _, person in ipairs(people) do
        if IsHere(person) then Enter(person) end
    end
    People.DressFriend()
end

-- Who would hear the player, and is nearest to him; those who run about stand back for the others. Also his character.
-- Where nobody is near, the cook shows the way to the next level from afar. Whoever runs past a player who stands still
-- does not count: the button would change under the thumb.
function People.FindNearest(player)
    if player.m_CharacterAI:IsInState(PLAY_ANIMATION) then return end  -- he drinks his tea
    local here, nearest, character, least = player.Object.Position, nil, nil, math.huge
    local cook = Progress.GetWon() < #Progress.LEVELS and people[1] or nil
    for _, thing in ipairs(things) do
        local distance = Distance(here, thing.place)
        if distance < math.min(thing.distance, least) then nearest, least = thing, distance end
    end
    for _, person in ipairs(people) do
        local one = GameEntry.Character:GetCharacterByLabel(person.id)
        local isPassing = not person.open and person ~= offered and not player.m_IsRockerControl
        if one and not isPassing and one.NpcData.IsCanClick and one:IsReachMinDistance(player) then
            local distance = Distance(here, one.Object.Position) + (person.open and 0 or 10)
            if distance < least then nearest, character, least = person, one, distance end
        end
    end
    offered = nearest or cook
    return offered, character
end

-- Whoever has something to do for the player can be tapped.
function People.Follow(panel)
    for _, person in ipairs(people) do
        local one = person.open and GameEntry.Character:GetCharacterByLabel(person.id)
        if one then panel:Follow(person, one.Object.Position + Vec3(0, CHEST, 0)) end
    end
end

local function Answer(one, emoji) UITalkHud.Create(one, "TalkPrefabs", ANSWERS[emoji] + GetShift(), 1, 0.1) end

-- Who is so near to the player waves, and the nearest one says something.
local function Wave(player, sight, emoji)
    local nearest, least = nil, sight
    for _, person in ipairs(people) do
        local one = GameEntry.Character:GetCharacterByLabel(person.id)
        local distance = one and Distance(one.Object.Position, player.Object.Position) or sight
        if distance < sight and person.isFree then one.m_CharacterAI:SendStateMessage(PLAY_ANIMATION, {WAVE}) end
        if distance < least then nearest, least = one, distance end
    end
    if nearest then Answer(nearest, emoji) end
end

-- The player shows something over his head, and who sees it answers.
function People.Greet(emoji)
    local player = GameEntry.Character:GetMainPlayer()
    if not player then return end
    ShowEmoji(player, emoji)
    StartRoutine(player.Object, function()
        Seconds(0.7)
        Wave(player, SIGHT, emoji)
    end)
end

-- He has come in with a new victory, and everybody looks up.
function People.Welcome(scene)
    local won = Progress.GetWon()
    if GameEntry.Setting:GetInt("Progress.Welcomed", 0) >= won then return end
    GameEntry.Setting:SetInt("Progress.Welcomed", won)
    StartRoutine(scene, function()
        Seconds(1.4)
        Wave(GameEntry.Character:GetMainPlayer(), FAR, SMILE)
    end)
end

-- Where the smith's hammer falls.
function People.Forge(anvil)
    local smith = GameEntry.Character:GetCharacterByLabel(SMITH)
    local work = smith and smith.CharacterAnimation:GetClip("work")
    local isDown = work ~= nil and work.Playing and work.Time >= BLOW
    if isDown and not wasDown then
        local sparks = anvil:FindChild("Sparks")
        sparks.Active = false  -- from the beginning
        sparks.Active = true
        SoundExtension.PlaySound(GameEntry.Sound, CLANK, anvil.Position)
    end
    wasDown = isDown
end

-- Where somebody walks.
function People.GetFeet()
    local feet = {}
    for _, one in pairs(GameEntry.Character:GetAllCharacters()) do table.insert(feet, one.Object.Position) end
    return feet
end

-- ---- Whom the player has met ----

local function GetKey(id) return "Progress.Met" .. id end
local function IsMet(id) return GameEntry.Setting:GetBool(GetKey(id), false) end

-- The first time one says more. Later his two lines take turns, and the cook knows what waits in the next level.
function People.ChooseStory(id)
    if not IsMet(id) then
        GameEntry.Setting:SetBool(GetKey(id), true)
        return FIRST + id
    end
    if id == COOK then return HINTS + Progress.GetWon() end
    isSecond = not isSecond
    return isSecond and SECOND + id or id
end

-- The player talks to one of them, and both look at each other.
function People.Talk(player, person, one)
    player.MyCurrentTarget = one
    player:UpdateDirection(one.Object.Position, true)
    if person.isFree then one:UpdateDirection(player.Object.Position, true) end
    one:ShowNPCFunction()
end

-- Over the one who would hear him, and over the first who has something new for him: many marks would lead nowhere.
function People.Mark(nearest)
    local new
    for _, person in ipairs(people) do
        local one = GameEntry.Character:GetCharacterByLabel(person.id)
        if one and person.open and not IsMet(person.id) then new = new or person end
        local mark = person == nearest and "TalkMark" or person == new and "NewMark" or nil
        if one and marks[person] ~= mark then
            BGEvent.SendEvent(GameEvent.UIEvent.EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, one.Id)
            if mark then CharacterUnitUI.Create(one, mark, 0) end
            marks[person] = mark
        end
    end
end

return People
