-- Effects come in three variants, so that a blow never sounds twice the same.

local Sound = {}
local last = {}

local function NewSource(name, parent)
    local source = parent:AddChild("Sound"):Add("AudioSource")
    source.Clip = World:Load("AudioClip", "Sounds/" .. name .. ".ogg")
    return source
end

function Sound.Play(name, object)
    local variant = (last[name] or 0) % 3 + 1
    last[name] = variant
    local source = NewSource(name .. "_" .. variant, object or World.Root)
    source.Volume = SoundExtension.GetVolume(GameEntry.Sound, object and "Sound" or "UISound")
    source:Play()
    source.Object:DestroyAfter(3)
end

-- Until the place is gone.
function Sound.PlayMusic(name, place)
    local source = NewSource(name, place)
    source.Volume = 0.4
    source.Looping = true
    source:Play()
end

return Sound
