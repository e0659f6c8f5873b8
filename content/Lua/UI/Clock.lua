-- How long something took, as "minutes:seconds":
--     Clock(75.3)    -- 01:15

return function(seconds) return string.format("%02d:%02d", seconds // 60, math.floor(seconds % 60)) end
