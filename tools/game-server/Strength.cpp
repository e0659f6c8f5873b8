/*
 * Works out the strength of the players and monsters and keeps it in one store that lives as long
 * as the program. ReadStrengths lets the game's Lua scripts fill in the players and takes the
 * monsters from the config tables; the two lookups afterwards only read the store. Players have to
 * come first, because a called monster gets a share of player 1's values.
 */
#include "Strength.h"

#include <map>

#include "base/Files.h"
#include "base/Maths.h"
#include "character/CreateCharacterData.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "script/Lua.h"
#include "shell/Classes.h"

namespace game::server {
namespace {

struct Strengths {
    std::map<int, Strength> m_Players, m_Monsters;  // by profession and row
};
Strengths& All() {
    static Strengths all;
    return all;
}

Strength StrengthOf(const CreateCharacterData& fighter) {
    const auto get = [&](AttrType_t attribute) {
        return fighter.GetAttribData(static_cast<int32_t>(attribute));
    };
    return {Truncate(get(AttrType_t::HPMax)), get(AttrType_t::Atk), get(AttrType_t::Defence)};
}

// "0.6|0": so much of his caller's.
float ShareOf(const std::string& change) { return StringUtil::ToFloat(StringUtil::Split(change, "|")[0]); }

Strength StrengthOf(const MonsterInformationInfo& row, const Strength& caller) {
    constexpr int kIsCalled = 2;
    // With 0.6|0 in HPMax and a caller of 1,000 life, the called one has 600; the part behind the
    // bar is not used.
    if (row.Type == kIsCalled)
        return {Truncate(static_cast<float>(caller.m_Life) * ShareOf(row.HPMax)),
                caller.m_Attack * static_cast<double>(ShareOf(row.Atk)),
                caller.m_Defence * static_cast<double>(ShareOf(row.Def))};
    const Shared<CreateCharacterData> monster = new CreateCharacterData;
    // The id and the level go in first, as they are all that tells the table which monster is
    // meant.
    monster->nConfigId = row.MONSTER_ID;
    monster->nLevel = 1;
    DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*monster, false, nullptr);
    return StrengthOf(*monster);
}

}  // namespace

void ReadStrengths() {
    Lua lua(GameClasses());
    AddShellNames(lua);
    lua.AddSearchPath(DataFolder() / "Lua");
    lua.Run("for _, name in ipairs({'Properties', 'Monsters', 'Roles'}) do require('Config.' .. name) end",
            "server");
    for (const int profession : {1, 2}) {
        const Shared<CreateCharacterData> player = new CreateCharacterData;
        lua.Set("player", player);
        lua.Run("Roles.Fill(player, " + std::to_string(profession) +
                    ", 1, 0, {coat = 1, glove = 1, stars = 1, hands = {}})",
                "server");
        All().m_Players[profession] = StrengthOf(*player);
    }
    for (const MonsterInformationInfo* row : DataConfigMonsterInformationInfoList::Singleton().GetAllInfo()) {
        // The prize is set afterwards, since StrengthOf leaves it at 0, where it stays for
        // players.
        Strength& strength = All().m_Monsters[row->MONSTER_ID] = StrengthOf(*row, All().m_Players[1]);
        strength.m_Prize = row->Kill_GetMP;
    }
}

// Throws for a profession that was not read, so also before ReadStrengths.
const Strength& StrengthOfPlayer(int profession) { return All().m_Players.at(profession); }
const Strength& StrengthOfMonster(int row) { return All().m_Monsters.at(row); }

}  // namespace game::server
