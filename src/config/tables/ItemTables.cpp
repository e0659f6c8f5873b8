/*
 * Picks a weapon's model, icon, effects and quality out of table columns, some of which pack
 * several values into one text. The weapon methods find the row by id, then split its text at "|"
 * and "&". An unknown weapon gives an empty text rather than an error.
 */
#include "config/tables/ItemTables.h"

#include "common/AssetUtility.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/TableClass.h"

namespace game {

const ClassOf<DataConfigItemConfigInfoList, IConfig> DataConfigItemConfigInfoList::s_Class{
    "DataConfigItemConfigInfoList",
    TableSingleton<DataConfigItemConfigInfoList>(),
    Method("GetInfoById", &DataConfigItemConfigInfoList::GetInfoById),
};

namespace {

// Of "name&stars" entries the last whose stars are reached; a name alone ends the search.
std::string ChooseByStar(std::string_view entries, int32_t stars) {
    std::string chosen;
    // For "Blade&0|Blade_Gold&5", 3 stars give Blade and 5 give Blade_Gold. Position decides, not
    // the highest number: "A&5|B&0" gives B at 5 stars, as the later match overwrites the earlier.
    for (std::optional<std::string_view> rest = entries; rest;) {
        std::optional<std::string_view> entry = StringUtil::TakePiece(rest, "|");
        const std::string_view name = StringUtil::TakePiece(entry, "&");
        // An entry without "&" wins at once, even over a name chosen before it.
        if (!entry) return std::string(name);
        if (StringUtil::ToInt(StringUtil::TakePiece(entry, "&")) <= stars) chosen = name;
    }
    // Still empty if the stars reach none of the entries.
    return chosen;
}

// Where effects are hung on a weapon's model, by number.
std::string AttachPointName(int32_t number) {
    constexpr const char* kNames[] = {
        "Point_Top",      "Point_Center",   "Point_Bottom",   "Point_Head",
        "Point_Body",     "Point_L_Hand",   "Point_R_Hand",   "Point_L_Foot",
        "Point_R_Foot",   "Point_L_Weapon", "Point_R_Weapon", "Point_U_Weapon",
        "Point_D_Weapon", "Point_C_Weapon", "Point_K_Weapon", "Point_S_Weapon",
    };
    // Numbers 0 to 15 have names, so 9 is Point_L_Weapon; 16 or -1 comes back as its own digits.
    if (number < 0 || number >= static_cast<int32_t>(std::size(kNames))) return std::to_string(number);
    return kNames[number];
}

}  // namespace

std::string DataConfigWeaponInfoInfoList::GetWeaponModelByStar(int32_t id, int32_t stars) const {
    const Row* weapon = GetInfoById(id);
    return weapon ? ChooseByStar(weapon->Weapon_Model, stars) : std::string();
}

std::string DataConfigWeaponInfoInfoList::GetWeaponIconByStar(int32_t id, int32_t stars) const {
    const Row* weapon = GetInfoById(id);
    return weapon ? ChooseByStar(weapon->Weapon_Icon, stars) : std::string();
}

std::string DataConfigWeaponInfoInfoList::GetWeaponPointEffect(int32_t id) const {
    const Row* weapon = GetInfoById(id);
    // Without effects the result is wholly empty, lacking even the "0@" in front.
    if (!weapon || weapon->Weapon_Model_Effect.empty()) return {};
    const std::vector<std::string> effects = OtherTool::SplitToString(weapon->Weapon_Model_Effect, "|");
    const std::vector<int32_t> points = OtherTool::SplitToInt(weapon->Weapon_Model_Effect_Point, "|");
    std::string result = "0@";
    // Effects and points pair up by position, and the longer list loses its surplus. Each pair
    // ends in "|", the last one too.
    for (size_t i = 0; i < effects.size() && i < points.size(); ++i)
        result +=
            AttachPointName(points[i]) + "&" + AssetUtility::Weapon::GetWeaponEffectAsset(effects[i]) + "|";
    return result;
}

int32_t DataConfigWeaponFrameList::GetWeaponQua(int32_t stars) const {
    // Stars are not the key of this table, so the rows are searched in order and the first match
    // wins.
    if (const List<Row>* rows = GetRows())
        for (const Row& row : *rows)
            if (row.Weapon_Grade == stars) return row.Weapon_GradeBelog;
    return 0;
}

}  // namespace game
