-- Two faces, of which one is chosen: he is larger. A tap chooses the other one.
--
--     Fighters.Show(form:Part("Panel/Fighters"), 1, function(fighter) ... end)
--     Fighters.Offer(form:Part("Panel/Fighters"))    -- who fights from now on, once there are two

local Progress = require "Progress"
local Tap = require "UI.Tap"

local Fighters = {}

local function Mark(faces, chosen)
    for fighter = 1, 2 do
        local button, isHe = faces:FindChild(tostring(fighter)), fighter == chosen
        local disc, face, size = button:Get("Sprite"), button:FindChild("Face"):Get("TextureView"), isHe and 104 or 80
        disc.Name, disc.Width, disc.Height = isHe and "disc.gold" or "disc.plum", size, size
        face.Alpha, face.Width, face.Height = isHe and 1 or 0.55, size * 0.65, size * 0.65
    end
end

function Fighters.Show(faces, chosen, choose)
    for fighter = 1, 2 do
        Tap(faces:FindChild(tostring(fighter)), function()
            choose(fighter)
            Mark(faces, fighter)
        end)
    end
    Mark(faces, chosen)
end

function Fighters.Offer(faces)
    faces.Active = Progress.CanChooseFighter()
    Fighters.Show(faces, Progress.GetFighter(), Progress.SetFighter)
end

return Fighters
