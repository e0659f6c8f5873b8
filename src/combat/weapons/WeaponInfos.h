#pragma once

#include <map>

#include "base/OrderedMap.h"
#include "core/Class.h"
#include "schema/ConfigModel/Names.h"

namespace game {

// What a player owns in one weapon slot.
class MainWeaponInfo final : public Counted {
public:
    static const ClassOf<MainWeaponInfo> s_Class;
    MainWeaponInfo() : Counted(&s_Class) {}

    int32_t nItemConfigId = 0;  // 0: the slot is empty
    int32_t nPos = 0;           // 1 and 2 the main weapons, 3 and 7 the hands
    int32_t nEnhanceLevel = 0, nStar = 0;
    int32_t WeaponId = 0;
    OrderedMap<int32_t, int32_t> dicCoreSkill;  // skill → level
    int32_t nWeaponClothId = 0;
    const ConfigModel::WeaponInfoInfo* ConfigWeaponInfo = nullptr;
    const ConfigModel::ItemConfigInfo* ItemConfigInfo = nullptr;

    void SetCoreSkill(int32_t skill, int32_t level);  // never lowers one
};

// A slot that has been clicked, for scripts to tell each other.
struct WeaponClickInfo {
    static const ClassOf<WeaponClickInfo> s_Class;
    int32_t Index = 0;
    bool IsShow = false;
};

// A character's main weapons, by their slot.
class WeaponInfos final : public Counted {
public:
    static const ClassOf<WeaponInfos> s_Class;
    WeaponInfos() : Counted(&s_Class) {}

    OrderedMap<int32_t, Shared<MainWeaponInfo>> MainWeaponInfos;
    int32_t CurrentUsingPos = 0;

    int32_t GetWeaponFitId(int32_t pos) const;  // the item there; 0 without one
    void SetWeaponIdAndClothId(int32_t pos, int32_t item, int32_t cloth);
    // The same with its rows; none when it is no weapon.
    Shared<MainWeaponInfo> AddWeaponInfo(const MainWeaponInfo& info) const;
    Ptr<MainWeaponInfo> GetWeaponInfoById(int32_t item) const;
    void SetMainWeaponInfo(int32_t pos, int32_t item, int32_t star, int32_t enhanceLevel, int32_t cloth);
};

}  // namespace game
