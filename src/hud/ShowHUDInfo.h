#pragma once

#include "common/NamedEnum.h"
#include "core/Class.h"

namespace ConfigModel {
struct BuffConfigInfo;
}

#define HUD_TYPES(X) X(HT_NONE, 0) X(HT_PLAYER, 1) X(HT_MONSTER, 2) X(HT_NPC, 3) X(HT_DAMAGEVALUE, 4)

namespace game {

class Character;
enum class DamageResultType : int32_t;

NAMED_ENUM(HUDType, HUD_TYPES)

// Asks for a number over a fighter. It is read during the call, so it may be made on the spot:
//     BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, {&victim, HUDType::HT_DAMAGEVALUE, type, "356"});
struct ShowHUDInfo {
    static const ClassOf<ShowHUDInfo> s_Class;
    Ref<Character> Owner;
    HUDType HudType = HUDType::HT_NONE;
    DamageResultType DamageType{};  // chooses the look
    std::string Content{};          // as it is shown
    Value SenderData{};
    bool IsWeapon = false;
    bool BIsShieldAbsorb = false;  // its armour took the blow
};

// What the number says, such as "Critical 356". That of a buff begins with its row's word.
std::string TextOfDamage(DamageResultType type, int32_t damage, const ConfigModel::BuffConfigInfo* buff);

}  // namespace game
