-- The attributes of fighters, by their AttrType_t.

-- Shares that raise another attribute: attack, defence, life, ammunition that comes back, the weapons' two attacks.
local RAISES = {[64] = 11, [65] = 12, [66] = 5, [67] = 42, [68] = 27, [69] = 13}

for id = 1, 75 do
    local row = PropertyConfigInfo()
    row.PropertyID = id
    row.IsMinus = 0  -- none falls below 0
    row.PropertyRelation = RAISES[id] and tostring(RAISES[id]) or ""
    DataConfigPropertyConfigInfoList.Singleton():AddInfo(id, row)
end

-- How much of SecondID one point of FirstID is for each kind of fighter. Strength, agility and the like do nothing here:
-- levels already say how strong everybody is. The last row is never read.
local nothing = PropertyTransformInfo()
DataConfigPropertyTransformInfoList.Singleton():AddInfo(1, nothing)
