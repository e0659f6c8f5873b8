/*
 * Registers the character table with scripts, collects the animation ids wanted for each
 * character, and empties the character and animation tables. Both tables set kKeepsIndex and clear
 * m_Infos themselves, after the base has done its part.
 */
#include "config/tables/CharacterTables.h"

#include <algorithm>

#include "config/TableClass.h"

namespace game {

using Characters = DataConfigCharacterInfoInfoList;

const ClassOf<Characters, IConfig> Characters::s_Class{
    "DataConfigCharacterInfoInfoList",
    TableMaker<Characters>("DataConfigCharacterInfoInfoList"),
    TableSingleton<Characters>(),
    TableRows<Characters>("GetAllCharacterInfoInfo"),
    Property("Data", &Characters::GetData, &Characters::SetData),
    Method("GetCharacterInfo", &Characters::GetCharacterInfo),
    Method("AddAnimationIdToDic", &Characters::AddAnimationIdToDic),
    Field("CharacterAnimationIdDic", &Characters::CharacterAnimationIdDic),
};

void Characters::Clear() {
    KeyedConfig::Clear();
    m_Infos.Clear();
    CharacterAnimationIdDic.clear();
}

void Characters::AddAnimationIdToDic(int32_t character, int32_t animation) {
    // A character seen for the first time gets an empty list here.
    std::vector<int32_t>& known = CharacterAnimationIdDic[character];
    // Order of arrival is kept: adding 7, 9, 7 leaves 7, 9.
    if (std::ranges::find(known, animation) == known.end()) known.push_back(animation);
}

void DataConfigCharacterAnimationInfoList::Clear() {
    KeyedConfig::Clear();
    m_Infos.Clear();
}

}  // namespace game
