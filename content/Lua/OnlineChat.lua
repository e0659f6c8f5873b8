-- What the players of a battle say to each other. It goes over a server of its own.
--
--     local chat = require "OnlineChat"
--     chat.Join("Lan", "127.0.0.1", 7002)
--     chat.Open()

local Chat = {}

local ROOM, CHANNEL = "Court", "Team"
local LOGIN = pb.enum("BGIMSys.IMTcpProtocolId").IMC2S_Login  -- at the server's door for voices
local AGAIN = 5         -- seconds until a cut line for voices is tried again
local STRANGER = "Hero"  -- his face

local texts, voices = IMManager.Instance, GameEntry.IMTcpComp
local me, address, port
local people, lines, unread = {}, {[CHANNEL] = {}}, 0  -- people: their faces
local form
local recording  -- its request, while the button is held
local wanted     -- the voice that is still to come
local playing    -- the one that is heard
local isCut      -- the line for texts, though he has not left
local isMute     -- the line for voices is

local function Say(line)
    if form then return form:Say(CHANNEL, line) end
    table.insert(lines[CHANNEL], line)
    if not line.name then return end
    unread = unread + 1
    if Chat.OnUnread then Chat.OnUnread(unread) end
end

-- Who has come or gone; without a name it is about himself, and he sees it whatever he reads.
local function Notice(key, name)
    Say({text = OtherTool.GetFormatStringText(UILanguage.GetText(key), {name}), isOwn = name == nil})
end

local function LineOf(name, line)
    line.name, line.face, line.isOwn = name, people[name] or STRANGER, name == me
    return line
end

-- ---- Who is there ----

function Chat.Meet(name, profession)
    local isNew = not people[name]
    people[name] = Roles[profession].face
    if isNew and name ~= me then Notice("CHAT_CAME", name) end
end

function Chat.Miss(name)
    people[name] = nil
    Notice("CHAT_LEFT", name)
end

function Chat.Join(name, machine, door)
    me, address, port = name, machine, door
    people, lines, unread = {}, {[CHANNEL] = {}}, 0
    texts:Login(me, "", "", address, tostring(port))
end

function Chat.Leave()
    if not me then return end
    Chat.Close()
    texts:StopPlayAudio()
    playing, wanted, isCut = nil, nil, nil
    texts:Logout()
    texts:Clear()
    voices:Disconnect()
    me = nil
end

local function OpenVoices()
    voices:Disconnect()
    voices:ConnectServer(address, port)
end

texts.OnLogicLoginEvent = function(code)
    if code ~= 1 then return end
    if isCut then Notice("CHAT_BACK") end
    isCut = false
    texts:JoinIMRoom(ROOM)
    OpenVoices()
end

BGEvent.RegistEvent(GameEvent.UIEvent.EVENT_UI_IM_DISCONNECT, function()
    if not me or isCut then return end
    isCut = true
    Notice("CHAT_GONE")
end)

-- It may break alone, while texts still arrive.
local function MissVoices()
    isMute = true
    StartRoutine(voices.Object, function()
        Seconds(AGAIN)
        if me and isMute and texts:IsInServer() then OpenVoices() end
    end)
end

voices.OnTcpConnectEvent = function(code)
    if code ~= 0 then return MissVoices() end
    isMute = false
    voices:SendLuaSocketPacket(LOGIN, pb.encode("BGIMSys.IMClientLoginReq", {userId = me}))
end
voices.OnTcpDisconnectedEvent = MissVoices

-- ---- Texts and voices ----

-- What players may not write to each other is masked, on the way out and on the way in.
local function Mask(text)
    local _, clean = OtherTool.ContainForbiddenWords(text)
    return clean
end

-- Who gets a voice's name fetches it when he wants to hear it. Whether it has gone out.
local function Tell(text, seconds)
    if not seconds then text = Mask(text) end
    local wasSent = texts:SendTextMessage(ROOM, false, text, seconds and "voice " .. seconds or "")
    if not wasSent then Notice("CHAT_OFF") else Say(LineOf(me, {text = text, seconds = seconds})) end
    return wasSent
end

texts.OnRecvMessageEvent = function(message, sender, receiver)
    if receiver ~= ROOM or not me or not message.Context:find("%S") then return end
    local seconds = message.MessageParams:match("^voice (%d%d?)$")
    Say(LineOf(sender, {text = seconds and message.Context or Mask(message.Context), seconds = tonumber(seconds)}))
end

texts.OnSendMessageStatusEvent = function(_, wasHeard)
    if not wasHeard then Notice("CHAT_OFF") end
end

local function Speak(isDown)
    if isDown then
        local take = tostring(texts:GetRequestID(""))
        if not texts:SendAudioMessage(take) then return Notice("CHAT_NO_MICROPHONE") end
        recording = take
    elseif recording then
        local take = recording
        recording = nil
        texts:StopAudioMessage(take)
        if not IMMicrophoneTools.clip then Notice("CHAT_HOLD") end  -- it was too short
    end
end

texts.OnSendAudioMessageStatusEvent = function(_, _, file, why, seconds)
    if why == "" then Tell(file, seconds) else Notice("CHAT_OFF") end
end

local function Play(file)
    if not texts:StartPlayAudio(file) then return false end
    playing = file
    return true
end

-- A second tap ends it.
local function Listen(line)
    if playing == line.text then
        texts:StopPlayAudio()
        playing = nil
        return
    end
    wanted = line.text
    if not Play(wanted) then texts:DownloadAudioFile(tostring(texts:GetRequestID("")), wanted) end
end

texts.OnPlayCompletionEvent = function(file) if file == playing then playing = nil end end

texts.OnDownloadEvent = function(_, hasCome, file)
    if file == wanted and not (hasCome and Play(file)) then Notice("CHAT_SILENT") end
end

-- ---- The form ----

function Chat.Open()
    if not form then
        form = require("UI.Chat").Open(lines)
        form.OnSend = function(_, text) return Tell(text) end
        form.OnSpeak = function(_, isDown) Speak(isDown) end
        form.OnListen = Listen
        form.OnClose = function()
            if recording then texts:CancleAudioMessage() end
            form, recording = nil, nil
            Chat.OnShown(false)
        end
        unread = 0
        Chat.OnUnread(0)
        Chat.OnShown(true)
    end
    form.input:Focus()
end

-- Whether there was something to close.
function Chat.Close()
    if not form then return false end
    form:Close()
    return true
end

return Chat
