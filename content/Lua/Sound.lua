-- Sounds of the interface come in three variants, so that a click never sounds twice the same.

local TITLE_MUSIC = 1
local VICTORY_MUSIC = 4
local DEFEAT_MUSIC = 5
local LAMPS_MUSIC = 8

local Sound = {}
local last = {}

function Sound.Play(name)
    local variant = (last[name] or 0) % 3 + 1
    last[name] = variant
    GameEntry.Sound:PlaySound(AssetUtility.Sound.GetSoundAsset(name .. "_" .. variant), "UISound")
end

-- The end of a fight: its music goes, the tune comes, and then the lamps burn on, or wait. It ends with the screen.
function Sound.PlayEnd(screen, isWon)
    GameEntry.Sound:GetSoundGroup("Music"):StopAllLoadedSounds(0.3)
    StartRoutine(screen, function()
        Seconds(0.3)
        SoundExtension.PlayMusic(GameEntry.Sound, isWon and VICTORY_MUSIC or DEFEAT_MUSIC)
        Seconds(5.5)  -- as the tune dies away
        SoundExtension.PlayMusic(GameEntry.Sound, isWon and LAMPS_MUSIC or TITLE_MUSIC)
    end)
end

-- What still goes on in the fight is not heard behind the end's form.
function Sound.HushFight(isHushed)
    local isMuted = isHushed or GameEntry.Setting:GetBool("Setting.SoundMuted", false)
    SoundExtension.Mute(GameEntry.Sound, "Sound", isMuted, false)
end

return Sound
