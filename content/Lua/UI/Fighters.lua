-- The faces of those who can be played. A tap chooses who fights from now on; he is larger.
--
--     require "UI.Fighters"(form:Part("Panel/Fighters"))

local Progress = require "Progress"
local Tap = require "UI.Tap"

local function Show(faces)
    for fighter = 1, 2 do
        local button, isHe = faces:FindChild(tostring(fighter)), fighter == Progress.GetFighter()
        local disc, face, size = button:Get("Sprite"), button:FindChild("Face"):Get("TextureView"), isHe and 104 or 80
        disc.Name, disc.Width, disc.Height = isHe and "disc.gold" or "disc.plum", size, size
        face.Alpha, face.Width, face.Height = isHe and 1 or 0.55, size * 0.65, size * 0.65
    end
end

return function(faces)
    faces.Active = Progress.CanChooseFighter()
    for fighter = 1, 2 do
        Tap(faces:FindChild(tostring(fighter)), function()
            Progress.SetFighter(fighter)
            Show(faces)
        end)
    end
    Show(faces)
end
