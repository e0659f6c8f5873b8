-- Sounds of the interface come in three variants, so that a click never sounds twice the same.

local Sound = {}
local last = {}

function Sound.Play(name)
    local variant = (last[name] or 0) % 3 + 1
    last[name] = variant
    local source = World.Root:AddChild("Sound"):Add("AudioSource")
    source.Clip = World:Load("AudioClip", "Sounds/" .. name .. "_" .. variant .. ".ogg")
    source.Volume = SoundExtension.GetVolume(GameEntry.Sound, "UISound")
    source:Play()
    source.Object:DestroyAfter(3)
end

return Sound
