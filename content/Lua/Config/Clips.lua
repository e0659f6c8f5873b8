-- Whose clips have sounds, effects and motions of their own (rows of CharacterAnimation). Everybody else's are silent: the
-- steps of ten imps would drown the blows. Who has no skills, such as the people of the tea house, is silent anyway.

local FIGHTERS = {10300, 10401, 10403, 10701, 11301, 12001, 12101, 12111, 12112, 12113, 12114}
local THROWN = {10701}
local BRUTES = {12121, 12122, 12201, 12207}

local OWNERS = {
    [1001] = FIGHTERS, [1002] = FIGHTERS, [1401] = FIGHTERS, [1402] = FIGHTERS,
    [2201] = {10300, 10701, 12001}, [4001] = {10300, 11301},
    [2001] = THROWN, [2002] = THROWN, [2003] = THROWN, [2005] = THROWN, [2006] = THROWN, [2007] = THROWN, [2011] = THROWN,
    [2012] = THROWN, [2016] = THROWN, [2602] = THROWN, [2606] = THROWN, [2004] = {10701, 12205},
    [2101] = BRUTES, [2102] = BRUTES, [2112] = BRUTES, [2611] = BRUTES, [2612] = BRUTES, [2613] = BRUTES, [3001] = BRUTES,
    [3101] = {12121, 12122, 12201, 12204, 12206},
}

for character, clips in pairs(OWNERS) do
    for _, clip in ipairs(clips) do DataConfigCharacterInfoInfoList.Singleton():AddAnimationIdToDic(character, clip) end
end
