-- Makes an object a button that gives way under the thumb and clicks:
--     Tap(screen:FindChild("Start"), function() ... end)

local Sound = require "Sound"

return function(object, handler)
    local grows = object:Get("TweenScale")  -- it may not be as large yet as it will be
    local size, button = grows and grows.To or object.Scale, object:Get("Button")
    button.Press = function(_, down) object.Scale = down and size * 0.95 or size end
    button.Click = function()
        Sound.Play("click")
        handler()
    end
end
