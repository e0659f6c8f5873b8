-- How far apart two places are on the ground.

return function(one, other) return ((one.x - other.x) ^ 2 + (one.z - other.z) ^ 2) ^ 0.5 end
