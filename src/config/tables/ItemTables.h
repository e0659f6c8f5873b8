#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/ItemConfigInfoList.h"
#include "schema/ConfigModel/WeaponFrameInfoList.h"
#include "schema/ConfigModel/WeaponInfoInfoList.h"
#include "schema/ConfigModel/WeaponSkinInfosList.h"

namespace game {

// Weapons. A model and an icon may depend on the weapon's stars: "Blade&0|Blade_Gold&5".
class DataConfigWeaponInfoInfoList final
    : public KeyedConfig<DataConfigWeaponInfoInfoList, &ConfigModel::WeaponInfoInfoList::listInfo,
                         &ConfigModel::WeaponInfoInfo::Weapon_ID> {
public:
    static constexpr const char* kName = "WeaponInfo";
    List<Row>* GetAllWeaponInfoInfo() const { return GetRows(); }

    // Empty when there is no such weapon.
    std::string GetWeaponModelByStar(int32_t id, int32_t stars) const;
    std::string GetWeaponIconByStar(int32_t id, int32_t stars) const;
    // "0@Point_L_Weapon&asset|...": the effects that the weapon's model carries, and where.
    std::string GetWeaponPointEffect(int32_t id) const;
};

// The frame around a weapon's icon, by its stars.
class DataConfigWeaponFrameList final
    : public KeyedConfig<DataConfigWeaponFrameList, &ConfigModel::WeaponFrameInfoList::listInfo,
                         &ConfigModel::WeaponFrameInfo::Weapon_Frame_ID> {
public:
    static constexpr const char* kName = "WeaponFrame";
    List<Row>* GetAllWeaponInfoInfo() const { return GetRows(); }
    Row* WeaponFrameInfo(int32_t id) const { return GetInfoById(id); }
    int32_t GetWeaponQua(int32_t stars) const;  // the quality; 0 when there is no frame for it
};

class DataConfigWeaponSkinInfoList final
    : public KeyedConfig<DataConfigWeaponSkinInfoList, &ConfigModel::WeaponSkinInfosList::listInfo,
                         &ConfigModel::WeaponSkinInfos::Weapon_Skin_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "WeaponSkin";
    List<Row>* GetAllWeaponInfoInfo() const { return GetRows(); }
};

// Items. One of type 6 is a weapon, whose id is its ITEM_VALUE.
class DataConfigItemConfigInfoList final
    : public KeyedConfig<DataConfigItemConfigInfoList, &ConfigModel::ItemConfigInfoList::listInfo,
                         &ConfigModel::ItemConfigInfo::ITEM_ID, Repeated::IsLeftOut> {
public:
    static const ClassOf<DataConfigItemConfigInfoList, IConfig> s_Class;
    static constexpr const char* kName = "ItemConfig";
    List<Row>* GetAllItemConfigInfo() const { return GetRows(); }
};

}  // namespace game
