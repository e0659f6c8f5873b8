-- The sliders "Music" and "Sound" of a panel.

-- The groups of sounds that each of them leads.
local GROUPS = {Music = {"Music"}, Sound = {"Sound", "UISound"}}

return function(panel)
    for name, groups in pairs(GROUPS) do
        local slider = panel:FindChild(name .. "/Slider"):Get("ProgressBar")
        slider.Value = SoundExtension.GetVolume(GameEntry.Sound, groups[1])
        slider.Changed = function()
            for _, group in ipairs(groups) do SoundExtension.SetVolume(GameEntry.Sound, group, slider.Value) end
        end
    end
end
