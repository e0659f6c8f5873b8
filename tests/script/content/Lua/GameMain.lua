local price = require "Shop.Price"

GameMain = {beats = {}}

function GameMain.Start(greeting)
    UpdateBeat:Add(GameMain.OnUpdate, GameMain)
    return greeting .. price.Tell(3), price
end

function GameMain:OnUpdate(time, unscaled)
    self.beats[#self.beats + 1] = time .. "/" .. unscaled
end
