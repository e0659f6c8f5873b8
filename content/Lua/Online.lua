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
local isLoading  -- the level
local ended      -- why, until the title can tell
local silence    -- seconds since the server spoke; none without a link

-- Messages: what scripts say, and what they hear.
local LOGIN, TIME, READY, ENTER, LOADED, TAKE = 2004, 2007, 2015, 2020, 2120, 2129
local heard = {}

local function Say(id, record, values) link:SendLuaSocketPacket(id, pb.encode(record, values or {})) end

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

-- ---- The way in ----

-- That of the player, or one that nobody else has.
local function NewName(isOwn)
    local name = GameEntry.Setting:GetText("RoleName", "")
    if isOwn and name ~= "" then return name end
    return (name ~= "" and name or "Player") .. " " .. 1000 + OtherTool.GuidToInt64() % 9000
end

function Online.Join(address, port)
    me, tries, server = NewName(true), 3, {address, tonumber(port)}
    Wait("ONLINE_JOINING")
    link:Disconnect()
    link:ConnectServer(address, port)
end

-- On the title: why there is no battle, and the way back to it.
local function Ask(why)
    local text = UILanguage.GetText
    UITipManager.Singleton():OpenDialogTips(UITipShowInfo(text("LEVEL_ONLINE"), text(why), text("ONLINE_AGAIN"),
        text("ONLINE_STAY"), function(answer) if answer == 0 then Online.Join(server[1], tostring(server[2])) end end))
end

-- The title has come: to the server that the player has named, once, or back from there.
function Online.OnTitle()
    if ended then Ask(ended) end
    ended = nil
    local cache = GlobalCacheValueManager
    if not cache.ip then return end
    Online.Join(cache.ip, tostring(cache.port))
    cache.ip = nil
end

function Online.Leave()
    me, silence = nil, nil
    Online.IsInLevel, isLoading = false, false
    Wait()
    SetOpen(false)
    Chat.Leave()
    link:Disconnect()
end

local function End(why)
    if not me then return end
    local isOnTitle = not Online.IsInLevel and not isLoading
    Online.Leave()
    if isOnTitle then return Ask(why) end
    ended = why
    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)
end

local function Login() Say(LOGIN, "BGLogin.BGGSLogicLoginReq", {szAccount = me}) end

-- A line may be dead without an end. Who is asked and says nothing for so long is no longer there.
local ASK, LONG, TOO_LONG = 2, 4, 12

UpdateBeat:Add(function(seconds)
    if not silence then return end
    local before = silence
    silence = silence + math.min(seconds, 0.5)  -- whoever stood still himself has heard nothing
    if silence // ASK > before // ASK then Say(TIME, "BGNormalProto.BGGSSendCurrentTimeReq") end
    if before < LONG and silence >= LONG then Wait("ONLINE_SILENT") end
    if silence >= TOO_LONG then End("ONLINE_LOST") end
end)

link.OnTcpConnectSuccessEvent = function()
    silence = 0
    Login()
end
link.OnTcpConnectFailedEvent = function() End("ONLINE_NOBODY") end
link.OnTcpDisconnectedEvent = function() End("ONLINE_LOST") end
link.OnTcpRecvPkgEvent = function(packet)
    if silence >= LONG then Wait() end
    silence = 0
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
    Wait()
    isLoading = true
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
    isLoading = false
    things, names = {}, {}
    Online.IsInLevel = true
    SetOpen(true)
    Chat.Join(me, server[1], server[2] + 1)
    Say(LOADED, "BGNormalProto.BGGSLoadMapSuccReq", {nMapID = LEVEL})
end

return Online
