-- Sounds of the interface come in three variants, so that a click never sounds twice the same.

local TITLE, DEFEAT, LAMPS = 1, 5, 8  -- music

local Sound = {}
local last = {}

function Sound.Play(name)
    local variant = (last[name] or 0) % 3 + 1
    last[name] = variant
    GameEntry.Sound:PlaySound(AssetUtility.Sound.GetSoundAsset(name .. "_" .. variant), "UISound")
end

-- The end of a fight: its music goes, the tune comes, and then the lamps burn on, or wait. It ends with the screen.
function Sound.PlayEnd(screen, tune)
    GameEntry.Sound:GetSoundGroup("Music"):StopAllLoadedSounds(0.3)
    StartRoutine(screen, function()
        Seconds(0.3)
        SoundExtension.PlayMusic(GameEntry.Sound, tune)
        Seconds(5.5)  -- as the tune dies away
        SoundExtension.PlayMusic(GameEntry.Sound, tune == DEFEAT and TITLE or LAMPS)
    end)
end

-- What still goes on in the fight is not heard behind the end's form.
function Sound.HushFight(isHushed)
    local isMuted = isHushed or GameEntry.Setting:GetBool("Setting.SoundMuted", false)
    SoundExtension.Mute(GameEntry.Sound, "Sound", isMuted, false)
end

return Sound
