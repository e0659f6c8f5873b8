/*
 * Keeps weapons by slot and joins a slot's item to its table rows. The setters store only ids and
 * levels in the map; AddWeaponInfo builds a separate object that also carries the rows, and leaves
 * the map as it was. The class tables at the end publish the fields and methods to scripts under
 * the quoted names.
 */
#include "combat/weapons/WeaponInfos.h"

#include "common/StringUtil.h"
#include "config/tables/ItemTables.h"

namespace game {

// Only items of this type have a weapon row's id in ITEM_VALUE.
static constexpr int32_t kWeaponItem = 6;  // ITEM_TYPE

// An unknown skill starts at 0 through operator[], and the higher level wins: 3 followed by 2
// stays 3, and a negative first level is kept as 0.
void MainWeaponInfo::SetCoreSkill(int32_t skill, int32_t level) {
    int32_t& known = dicCoreSkill[skill];
    known = std::max(known, level);
}

// Looks up with find, so that asking about a slot doesn't create it. A slot holding a null pointer
// counts as having no item.
int32_t WeaponInfos::GetWeaponFitId(int32_t pos) const {
    const auto found = MainWeaponInfos.find(pos);
    return found == MainWeaponInfos.end() || !found->second ? 0 : found->second->nItemConfigId;
}

// Changes the slot's object in place, so whoever already holds it sees the new ids, and its star,
// enhancement and core skills stay. A missing slot is created first.
void WeaponInfos::SetWeaponIdAndClothId(int32_t pos, int32_t item, int32_t cloth) {
    Shared<MainWeaponInfo>& slot = MainWeaponInfos[pos];
    if (!slot) slot = new MainWeaponInfo;
    slot->nPos = pos;
    slot->nItemConfigId = item;
    slot->nWeaponClothId = cloth;
}

// Goes from item to weapon in two steps: the item row must be of the weapon type, and its
// ITEM_VALUE, read as a number, is the id of the weapon row. An ITEM_VALUE of "1001" leads to
// weapon row 1001. If either row is missing the result is null, so callers have to check it.
Shared<MainWeaponInfo> WeaponInfos::AddWeaponInfo(const MainWeaponInfo& info) const {
    const auto* item = DataConfigItemConfigInfoList::Singleton().GetInfoById(info.nItemConfigId);
    if (!item || item->ITEM_TYPE != kWeaponItem) return nullptr;
    const int32_t id = StringUtil::ToInt(item->ITEM_VALUE);
    const auto* weapon = DataConfigWeaponInfoInfoList::Singleton().GetInfoById(id);
    if (!weapon) return nullptr;
    Shared<MainWeaponInfo> resolved = new MainWeaponInfo;
    resolved->nItemConfigId = info.nItemConfigId;
    resolved->nPos = info.nPos;
    resolved->nEnhanceLevel = info.nEnhanceLevel;
    resolved->nStar = info.nStar;
    resolved->nWeaponClothId = info.nWeaponClothId;
    resolved->dicCoreSkill = info.dicCoreSkill;
    resolved->WeaponId = id;
    resolved->ConfigWeaponInfo = weapon;
    resolved->ItemConfigInfo = item;
    return resolved;
}

// When two slots hold the same item, the first in the map's order is returned.
Ptr<MainWeaponInfo> WeaponInfos::GetWeaponInfoById(int32_t item) const {
    for (const auto& [pos, info] : MainWeaponInfos)
        if (info && info->nItemConfigId == item) return info.Get();
    return nullptr;
}

// Puts a new object into the slot, unlike SetWeaponIdAndClothId. Core skills and rows therefore
// start empty, and anyone still holding the old object keeps the old values.
void WeaponInfos::SetMainWeaponInfo(int32_t pos, int32_t item, int32_t star, int32_t enhanceLevel,
                                    int32_t cloth) {
    const Shared<MainWeaponInfo> slot = new MainWeaponInfo;
    slot->nPos = pos;
    slot->nItemConfigId = item;
    slot->nStar = star;
    slot->nEnhanceLevel = enhanceLevel;
    slot->nWeaponClothId = cloth;
    MainWeaponInfos[pos] = slot;
}

const ClassOf<MainWeaponInfo> MainWeaponInfo::s_Class{
    "MainWeaponInfo",
    Field("nItemConfigId", &MainWeaponInfo::nItemConfigId),
    Field("nPos", &MainWeaponInfo::nPos),
    Field("nEnhanceLevel", &MainWeaponInfo::nEnhanceLevel),
    Field("nStar", &MainWeaponInfo::nStar),
    Field("WeaponId", &MainWeaponInfo::WeaponId),
    Field("dicCoreSkill", &MainWeaponInfo::dicCoreSkill),
    Field("nWeaponClothId", &MainWeaponInfo::nWeaponClothId),
    Field("ConfigWeaponInfo", &MainWeaponInfo::ConfigWeaponInfo),
    Field("ItemConfigInfo", &MainWeaponInfo::ItemConfigInfo),
    Method("SetCoreSkill", &MainWeaponInfo::SetCoreSkill),
};
const ClassOf<WeaponClickInfo> WeaponClickInfo::s_Class{
    "WeaponClickInfo",
    Field("Index", &WeaponClickInfo::Index),
    Field("IsShow", &WeaponClickInfo::IsShow),
};
const ClassOf<WeaponInfos> WeaponInfos::s_Class{
    "WeaponInfos",
    Field("MainWeaponInfos", &WeaponInfos::MainWeaponInfos),
    Field("CurrentUsingPos", &WeaponInfos::CurrentUsingPos),
    Method("GetWeaponFitId", &WeaponInfos::GetWeaponFitId),
    Method("SetWeaponIdAndClothId", &WeaponInfos::SetWeaponIdAndClothId),
    Method("AddWeaponInfo", &WeaponInfos::AddWeaponInfo),
    Method("GetWeaponInfoById", &WeaponInfos::GetWeaponInfoById),
    Method("SetMainWeaponInfo", &WeaponInfos::SetMainWeaponInfo),
};

}  // namespace game
