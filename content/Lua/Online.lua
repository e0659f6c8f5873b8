-- A battle with other players: the way to its server, and who comes and goes there. What the fighters do, the game
-- itself keeps in step.
--
--     require("Online").Join("127.0.0.1", "7001")

local Chat = require "OnlineChat"

local Online = {}

local LEVEL = 1201
local link = GameEntry.TcpComp
local me         -- my name, from the login until the link ends
local server     -- its address and port; the chat is behind the next one
local tries = 0  -- with other names
local ended      -- why, until the title can tell

-- Messages: what scripts say, and what they hear.
local LOGIN, READY, ENTER, LOADED, TAKE = 2004, 2015, 2020, 2120, 2129
local heard = {}

local function Say(id, record, values) link:SendLuaSocketPacket(id, pb.encode(record, values or {})) end

local function Tip(key) BGEvent.SendEvent(GameEvent.UIEvent.EVENT_UI_SHOW_UITIP, UILanguage.GetText(key)) end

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

-- ---- The way in ----

local function NewName() return "Player " .. 1000 + OtherTool.GuidToInt64() % 9000 end

function Online.Join(address, port)
    me, tries, server = NewName(), 3, {address, tonumber(port)}
    link:Disconnect()
    link:ConnectServer(address, port)
end

-- The title has come: to the server that the player has named, once, or back from there.
function Online.OnTitle()
    if ended then Tip(ended) end
    ended = nil
    local cache = GlobalCacheValueManager
    if cache.ip == "" then return end
    Online.Join(cache.ip, tostring(cache.port))
    cache.ip = ""
end

function Online.Leave()
    me = nil
    Online.IsInLevel = false
    SetOpen(false)
    Chat.Leave()
    link:Disconnect()
end

local function End(why)
    if not me then return end
    local wasInLevel = Online.IsInLevel
    Online.Leave()
    if not wasInLevel then return Tip(why) end
    ended = why
    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)
end

local function Login() Say(LOGIN, "BGLogin.BGGSLogicLoginReq", {szAccount = me}) end

link.OnTcpConnectSuccessEvent = Login
link.OnTcpConnectFailedEvent = function() End("ONLINE_NOBODY") end
link.OnTcpDisconnectedEvent = function() End("ONLINE_LOST") end
link.OnTcpRecvPkgEvent = function(packet)
    local hear = heard[packet:ReadShort()]
    if hear then hear[2](pb.decode(hear[1], packet:ReadBytes())) end
end

heard[2005] = {"BGLogin.BGGSLogicLoginRetResp", function(answer)
    if answer.eRet == 1 then return end
    if tries == 0 then return End("ONLINE_REFUSED") end
    tries = tries - 1  -- somebody may have the name already
    me = NewName()
    Login()
end}

heard[2014] = {"BGLogin.BGGSSyncPlayerEndResp", function()
    Say(READY, "BGLogin.BGGSSyncClientPlayerEndReq")
    Say(ENTER, "BGNormalProto.BGGSEnterMapReq")
end}

heard[2021] = {"BGNormalProto.BGGSEnterMapResp", function()
    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureOnline|" .. LEVEL .. "|0")
end}

-- ---- Who is there ----

local LIFE, LIFE_NOW, ARMOR, ARMOR_NOW = 5, 6, 72, 73
local things = {}  -- what lies there: the entities by the server's ids
local names = {}   -- of the players, by the same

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

heard[2125] = {"BGNormalProto.BGGSCreatePlayerResp", function(player)
    local role = player.stRoleInfo
    local isMine = role.szRoleName == me
    local data = Request(player.nIndexID, player.nCurCamp, player.stFsmBaseData, isMine)
    Roles.Fill(data, role.nProfessionId, role.nLevel, 5)
    SetLife(data, player.nPlayerHp, player.nPlayerHpMax)
    data.strRoleName = role.szRoleName
    if isMine then
        GameEntry.Character.MainPlayerId = player.nIndexID
        GameEntry.Character.MainPlayerCreateData = data
    end
    GameEntry.Character:SpawnPlayer(data)
    names[player.nIndexID] = role.szRoleName
    Chat.Meet(role.szRoleName, role.nLevel, role.nProfessionId)
end}

heard[2126] = {"BGNormalProto.BGGSCreateMonsterResp", function(monster)
    local data = Request(monster.nIndexID, monster.nCurCamp, monster.stFsmBaseData, false)
    data.nConfigId, data.nLevel = monster.nMonsterID, monster.nMonsterLevel
    DataConfigMonsterLevelPropertyInfoList.Singleton():SetSingleMonsterAttr(data, false, nil)
    SetLife(data, monster.nMonsterHP, monster.nMonsterHPMax)
    local row = DataConfigCharacterInfoInfoList.Singleton():GetCharacterInfo(monster.nMonsterID)
    data:AddAttribData(ARMOR, row.ARMOR * monster.nMonsterHPMax)
    data:AddAttribData(ARMOR_NOW, monster.lHitShield)
    GameEntry.Character:SpawnMonster(data)
end}

heard[2259] = {"BGNormalProto.BGGSCreateObjectResp", function(thing)
    local place = pb.new("ConfigModel.SceneTransform", {Postion_X = thing.fPosX, Postion_Y = thing.fPosY,
        Postion_Z = thing.fPosZ, Scale_X = 1, Scale_Y = 1, Scale_Z = 1})
    things[thing.dwID] = GameEntry.SceneData:SpawnSceneUnit(thing.nObjId, place, 0, thing.bIsDrop, thing.dwID)
end}

heard[2127] = {"BGNormalProto.BGGSRemoveAoiObjResp", function(gone)
    for _, id in ipairs(gone.nIndexID) do
        if things[id] then GameEntry.SceneData:HideSceneUnit(things[id])
        else GameEntry.Character:HideCharacter(id) end
        if names[id] then Chat.Miss(names[id]) end
        things[id], names[id] = nil, nil
    end
end}

-- The player's hand is on it; the server says whether he has it.
function Online.Take(id) Say(TAKE, "BGNormalProto.BGGSApplyPickUpObjReq", {nIndexID = id}) end

heard[2027] = {"BGNormalProto.BGGSBroadCastNpcAttribResp", function(told)
    local fighter = GameEntry.Character:GetCharacterDataByCharacterID(told.nNpcIndex)
    if not fighter then return end
    for _, attribute in ipairs(told.stInfo.listInfo) do
        fighter.m_CharacterProperty:SetBatAttr(attribute.nId, attribute.lfValue, false)
    end
end}

-- Called by its level.
function Online.OnLevel()
    things, names = {}, {}
    Online.IsInLevel = true
    SetOpen(true)
    Chat.Join(me, server[1], server[2] + 1)
    Say(LOADED, "BGNormalProto.BGGSLoadMapSuccReq", {nMapID = LEVEL})
end

return Online
