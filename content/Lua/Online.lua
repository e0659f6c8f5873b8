-- A battle with other players: the way to its server, and who comes and goes there. What the fighters do, the game
-- itself keeps in step.
--
--     require("Online").Join("127.0.0.1", "7001")

local Chat = require "OnlineChat"
local Forms = require "UI.Forms"
local Outfit = require "Outfit"
local Progress = require "Progress"

local Online = {}

local LEVEL = 1201
local PORT = "7001"
local WON = 5  -- levels; there everybody can do what one can after so many
local link = GameEntry.TcpComp
local me         -- my name, from the login until the link ends
local myFighter = 1  -- as the server has decided
local server     -- its address and port; the chat is behind the next one
local tries = 0  -- with the same name, and a number
local isLoading  -- the level, since the server has let him in
local isEarly    -- he was there before
local ended      -- why, until the title can tell
local silence    -- seconds since the server spoke; none without a link
local beaten = 0  -- foes, by all

-- Messages by their names: what scripts say, and what they hear.
local IDS = setmetatable(pb.enum("BGProtoBase.ProtocolID"),
    {__index = function(_, name) error("there is no message " .. name, 3) end})
local heard = {}

local function Say(id, record, values) link:SendLuaSocketPacket(IDS[id], pb.encode(record, values or {})) end
local function Hear(id, record, work) heard[IDS[id]] = {record, work} end

-- Covers the screen until something happens.
local function Wait(key)
    local UI = GameEvent.UIEvent
    if key then BGEvent.SendEvent(UI.EVENT_UI_SHOW_UITIP_WAITING, UILanguage.GetText(key))
    else BGEvent.SendEvent(UI.EVENT_UI_HIDE_UITIP_WAITING) end
end

-- Only while this is so do the fighters speak with the server. My own gets up before.
local function SetOpen(isOpen)
    GameEntry.GameRealTimeComp.IsOnlineScene = isOpen
    GameEntry.GameRealTimeComp:SetCanSyncBattle(isOpen)
    GlobalCacheValueManager.m_CanSync = false
    if not isOpen then return end
    StartRoutine(World.Root, function()
        while Online.IsInLevel and not GameEntry.Character:GetMainPlayer() do NextFrame() end
        GlobalCacheValueManager.m_CanSync = Online.IsInLevel
    end)
end

-- Whom I play there, and after how many levels.
function Online.GetFighter() return myFighter, WON end

-- ---- The way in ----

-- The player's own. Somebody there may have it already, so the next ones have a number.
local function GetName()
    local own = GameEntry.Setting:GetText("RoleName", "")
    if own == "" then own = UILanguage.GetText("ONLINE_NAMELESS") end
    return own .. (tries > 1 and " " .. tries or "")
end

local End

-- The last address is remembered for the next time.
function Online.Join(address, port)
    if port == "" then port = PORT end
    GlobalValueManager.SetIP(port == PORT and address or address .. ":" .. port)
    tries, server = 1, {address, tonumber(port)}
    me = GetName()
    Wait("ONLINE_JOINING")
    link:Disconnect()
    if not pcall(link.ConnectServer, link, address, port) then End("ONLINE_NOBODY") end  -- there is no such port
end

-- The title's button: his name, which is asked once, and the way there.
function Online.Meet()
    local function Choose() Forms.Show("UITogetherPanel", Online.Join) end
    if GameEntry.Setting:GetText("RoleName", "?") ~= "?" then return Choose() end
    Forms.Show("UICreateRoleNamePanel", Choose)
end

local function JoinAgain() Online.Join(server[1], tostring(server[2])) end

local function Tell(key, what) return OtherTool.GetFormatStringText(UILanguage.GetText(key), {what}) end

-- On the title: why there is no battle, and the way back to it.
local function Ask(why)
    local text = UILanguage.GetText
    UITipManager.Singleton():OpenDialogTips(UITipShowInfo(text("LEVEL_ONLINE"),
        Tell(why, server[1] .. ":" .. server[2]), text("ONLINE_AGAIN"),
        text("ONLINE_STAY"), function(answer) if answer == 0 then JoinAgain() end end))
end

-- For whoever is back from there: how many have fallen.
function Online.TellBeaten()
    if beaten > 0 then UITipManager.Singleton():ShowUITip(Tell("ONLINE_TOTAL", beaten)) end
    beaten = 0
end

-- The title has come: to the server that the player has named, once, or back from there.
function Online.OnTitle()
    if ended then Ask(ended) end
    ended = nil
    Online.TellBeaten()
    if isEarly then
        isEarly = false
        if server then JoinAgain() else Online.Meet() end
    end
    local cache = GlobalCacheValueManager
    if not cache.ip then return end
    Online.Join(cache.ip, tostring(cache.port))
    cache.ip = nil
end

-- On the title, while the others are still looked for: no longer. Whether they were.
function Online.GiveUp()
    local isOnTheWay = me ~= nil
    if isOnTheWay then Online.Leave() end
    return isOnTheWay
end

function Online.Leave()
    me, silence = nil, nil
    Online.IsInLevel, isLoading = false, false
    Wait()
    SetOpen(false)
    Chat.Leave()
    link:Disconnect()
end

function End(why)
    if not me then return end
    local isOnTitle = not Online.IsInLevel and not isLoading
    Online.Leave()
    if isOnTitle then return Ask(why) end
    ended = why
    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)
end

local function Login() Say("PTC_C2S_LOGICLOGIN", "BGLogin.BGGSLogicLoginReq", {szAccount = me}) end

-- A line may be dead without an end. So each side lets the other hear that it is there, and who says nothing for
-- too long is not.
local ASK, LONG, TOO_LONG = 2, 4, 12
local clock = 0

-- Who stands tells nothing by himself. After a break of the line, or pushed aside, he would be somewhere else for all
-- others; so would his koi, whom the server shows to newcomers beside him.
local function TellPlace(fighter)
    local standing = CHARACTER_STATE.CS_IDLE
    if fighter and fighter.m_CharacterAI:IsInState(standing) then
        GameEntry.GameRealTimeComp:OnStateChange(fighter, standing, nil)
    end
end

UpdateBeat:Add(function(seconds)
    if not silence then return end
    local before = silence
    silence = silence + math.min(seconds, 0.5)  -- whoever stood still himself has heard nothing
    clock = clock + seconds
    if clock >= ASK then
        clock = 0
        TellPlace(GameEntry.Character:GetMainPlayer())
        TellPlace(GameEntry.Character:GetMainPlayerPet())
        Say("PTC_C2S_SENDCURRENTTIME", "BGNormalProto.BGGSSendCurrentTimeReq")
    end
    if before < LONG and silence >= LONG then Wait("ONLINE_SILENT") end
    if silence >= TOO_LONG then End("ONLINE_LOST") end
end)

link.OnTcpConnectSuccessEvent = function()
    silence = 0
    Login()
end
link.OnTcpConnectFailedEvent = function() End("ONLINE_NOBODY") end
link.OnTcpDisconnectedEvent = function()
    End("ONLINE_LOST")
    -- Perhaps because there is a new version.
    if GameEntry.Builtin:HasServer() then GameEntry.Config:OnCheckUpdateDisconnection() end
end
link.OnTcpRecvPkgEvent = function(packet)
    if silence >= LONG then Wait() end
    silence = 0
    local hear = heard[packet:ReadShort()]
    if hear then hear[2](pb.decode(hear[1], packet:ReadBytes())) end
end

local MOST_TRIES = 9

-- Whom he will be, the server decides; so it hears what each of his fighters wears.
local function TellOutfits()
    for fighter = 1, #Roles do
        local outfit = Outfit.Write(fighter, Outfit.Get(fighter, math.max(WON, Progress.GetWon())))
        Say("PTC_C2G_CREATE_ROLE", "BGLogin.BGCreateRoleReq",
            {szAccount = me, nProfessionId = fighter, nClothId = outfit})
    end
end

Hear("PTC_S2C_LOGICLOIN_RET", "BGLogin.BGGSLogicLoginRetResp", function(answer)
    if answer.eRet == 1 then return TellOutfits() end
    if tries == MOST_TRIES then return End("ONLINE_REFUSED") end
    tries = tries + 1
    me = GetName()
    Login()
end)

Hear("PTC_S2C_SYNCPLAYEREND", "BGLogin.BGGSSyncPlayerEndResp", function()
    Say("PTC_C2S_SYNCPLAYEREND", "BGLogin.BGGSSyncClientPlayerEndReq")
    Say("PTC_C2S_ENTERMAP", "BGNormalProto.BGGSEnterMapReq")
end)

local WELCOME = pb.enum("BGNormalProto.BEGSEnterMapType").ENTERMAP_VALUE_TYPE_SUCCESS

Hear("PTC_S2C_ENTERMAP_RET", "BGNormalProto.BGGSEnterMapResp", function(answer)
    if isLoading or Online.IsInLevel then return end
    if answer.eRet ~= WELCOME then return End("ONLINE_REFUSED") end
    Wait()
    isLoading = true
    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureOnline|" .. LEVEL .. "|0")
end)

-- ---- Who is there ----

local LIFE, LIFE_NOW, ARMOR, ARMOR_NOW = 5, 6, 72, 73
local MINE = 1     -- the players' camp
local things = {}  -- what lies there: the entities by the server's ids
local names = {}   -- of the players, by the same
local foes = {}    -- those that stand

local function Request(id, camp, pose, isMine)
    local data = CreateCharacterData()
    data.dwNpcId, data.bIsOwner, data.bIsNetCharacter = id, isMine, not isMine
    data:SetCampType(camp)
    data.fPos_X, data.fPos_Z = pose.fPosX, pose.fPosZ
    data.fFaceDir = Vec3(pose.fFaceDirX, 0, 0)
    return data
end

local function SetLife(data, life, most)
    data:AddAttribData(LIFE, most)
    data:AddAttribData(LIFE_NOW, life)
end

Hear("PTC_S2C_CREATEPLAYER_RET", "BGNormalProto.BGGSCreatePlayerResp", function(player)
    local role = player.stRoleInfo
    local isMine = role.szRoleName == me
    local data = Request(player.nIndexID, player.nCurCamp, player.stFsmBaseData, isMine)
    Roles.Fill(data, role.nProfessionId, role.nLevel, WON, Outfit.Read(role.nProfessionId, role.nClothId))
    SetLife(data, player.nPlayerHp, player.nPlayerHpMax)
    data.strRoleName = role.szRoleName
    if isMine then
        myFighter = role.nProfessionId
        GameEntry.Character.MainPlayerId = player.nIndexID
        GameEntry.Character.MainPlayerCreateData = data
    end
    GameEntry.Character:SpawnPlayer(data)
    names[player.nIndexID] = role.szRoleName
    Chat.Meet(role.szRoleName, role.nProfessionId)
end)

Hear("PTC_S2C_CREATEMONSTER_RET", "BGNormalProto.BGGSCreateMonsterResp", function(monster)
    local data = Request(monster.nIndexID, monster.nCurCamp, monster.stFsmBaseData, false)
    local caller = monster.nHostIndex ~= 0 and GameEntry.Character:GetCharacterByCharacterID(monster.nHostIndex)
    data.nConfigId, data.nLevel = monster.nMonsterID, monster.nMonsterLevel
    DataConfigMonsterLevelPropertyInfoList.Singleton():SetSingleMonsterAttr(data, false, nil)
    SetLife(data, monster.nMonsterHP, monster.nMonsterHPMax)
    local row = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(monster.nMonsterID)
    data:AddAttribData(ARMOR, row.ARMOR * monster.nMonsterHPMax)
    data:AddAttribData(ARMOR_NOW, monster.lHitShield)
    if caller then
        data.owner, data.bornEffect = caller, "CommonEffect/Effect_Common_Born"
        return GameEntry.Character:SpawnSummoner(data)
    end
    foes[monster.nIndexID] = monster.nCurCamp ~= MINE or nil
    GameEntry.Character:SpawnMonster(data)
end)

Hear("PTC_S2C_CREATEPLAYERPET_RET", "BGNormalProto.BGGSCreatePlayerPetResp", function(pet)
    local isMine = pet.nHostIndex == GameEntry.Character.MainPlayerId
    local data = Request(pet.nIndexID, pet.nCurCamp, pet.stFsmBaseData, isMine)
    SetLife(data, pet.nPetHP, pet.nPetHPMax)
    Roles.CallPet(pet.nPetID, pet.nHostIndex, data)
end)

-- Somebody falls: a foe, or the player himself, who is up again after a while.
local UP_AGAIN = 4  -- seconds

Hear("PTC_S2C_SYNC_STATE_DIE", "BGNormalProto.BGGSServerSyncStateDieResp", function(state)
    if state.dwNpcId == GameEntry.Character.MainPlayerId then return Online.OnFall(UP_AGAIN) end
    if not foes[state.dwNpcId] then return end
    foes[state.dwNpcId] = nil
    beaten = beaten + 1
    Online.OnBeaten(beaten)
end)

Hear("PTC_S2C_SYNC_STATE_BORN", "BGNormalProto.BGGSServerSyncStateBornResp", function(state)
    if state.dwNpcId == GameEntry.Character.MainPlayerId then Online.OnRise() end
end)

Hear("PTC_S2C_CREATEOBJECT_RET", "BGNormalProto.BGGSCreateObjectResp", function(thing)
    local place = pb.new("ConfigModel.SceneTransform", {Postion_X = thing.fPosX, Postion_Y = thing.fPosY,
        Postion_Z = thing.fPosZ, Scale_X = 1, Scale_Y = 1, Scale_Z = 1})
    things[thing.dwID] = GameEntry.SceneData:SpawnSceneUnit(thing.nObjId, place, 0, thing.bIsDrop, thing.dwID)
end)

-- A chest opens first, and then goes by itself.
local function HideThing(entity)
    local thing = GameEntry.Entity:Find(entity)
    local isChest = thing and thing.m_SceneUnitData.SceneUnitType == SceneUnitType.SceneUnit_Interactive
    if not isChest then GameEntry.SceneData:HideSceneUnit(entity) end
end

Hear("PTC_S2C_REMOVEAOIOBJ", "BGNormalProto.BGGSRemoveAoiObjResp", function(gone)
    for _, id in ipairs(gone.nIndexID) do
        BGEvent.SendEvent(GameEvent.FightingEvent.EVENT_FIGHT_STOP_SERVER_INTERACTION, id)
        if things[id] then HideThing(things[id]) else GameEntry.Character:HideCharacter(id) end
        if names[id] then Chat.Miss(names[id]) end
        things[id], names[id] = nil, nil
    end
end)

-- The player's hand is on it; the server says whether he has it.
function Online.Take(id) Say("PTC_C2S_APPLYPICKUPOBJ", "BGNormalProto.BGGSApplyPickUpObjReq", {nIndexID = id}) end

Hear("PTC_S2C_BROADCASTNPCATTRIB", "BGNormalProto.BGGSBroadCastNpcAttribResp", function(told)
    local fighter = GameEntry.Character:GetCharacterDataByCharacterID(told.nNpcIndex)
    if not fighter then return end
    for _, attribute in ipairs(told.stInfo.listInfo) do
        fighter.m_CharacterProperty:SetBatAttr(attribute.nId, attribute.lfValue, false)
    end
end)

-- Who stands in a lamp ring, and how full the server says that it is.
BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_SCENEUNIT_APPLY_OCCUPY, function(report)
    local id, state = report:match("^(%d+)|(%d)$")
    Say("PTC_C2S_APPLYOCCUPYOBJSTATE", "BGNormalProto.BGGSApplyOccupyObjStateChangeReq",
        {nIndexID = tonumber(id), nState = tonumber(state)})
end)

Hear("PTC_S2C_NOTIFYOBJECTSCHEDULECHANGE", "BGNormalProto.BGGSNotifyObjectScheduleChangeResp", function(news)
    BGEvent.SendEvent(GameEvent.FightingEvent.EVENT_SCENEUNIT_SCHEDULE_CHANGE,
        news.dwObjectId .. "|" .. news.nScheduleNum)
end)

-- Whether a server waits for him in the level.
function Online.IsLetIn() return isLoading end

-- Whoever comes straight to the level has nobody there: he finds the others from the title.
function Online.GoAndFind()
    isEarly = true
    StartRoutine(World.Root, function()
        NextFrame()
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)
    end)
end

-- Called by its level.
function Online.OnLevel()
    isLoading = false
    things, names, foes, beaten = {}, {}, {}, 0
    Online.IsInLevel = true
    SetOpen(true)
    Chat.Join(me, server[1], server[2] + 1)
    Say("PTC_C2S_LOADMAPSUCC", "BGNormalProto.BGGSLoadMapSuccReq", {nMapID = LEVEL})
end

return Online
