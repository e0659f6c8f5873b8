/*
 * Gives the request for a number over a fighter its field names for scripts, and makes the words
 * for such a number from the kind of result, the damage and the buff.
 */
#include "hud/ShowHUDInfo.h"

#include "character/Character.h"
#include "config/UILanguage.h"
#include "schema/ConfigModel/BuffConfigInfo.h"

namespace game {

const ClassOf<ShowHUDInfo> ShowHUDInfo::s_Class{
    "ShowHUDInfo",
    Field("Owner", &ShowHUDInfo::Owner),
    Field("HudType", &ShowHUDInfo::HudType),
    Field("DamageType", &ShowHUDInfo::DamageType),
    Field("Content", &ShowHUDInfo::Content),
    Field("SenderData", &ShowHUDInfo::SenderData),
    Field("IsWeapon", &ShowHUDInfo::IsWeapon),
    Field("BIsShieldAbsorb", &ShowHUDInfo::BIsShieldAbsorb),
};

std::string TextOfDamage(DamageResultType type, int32_t damage, const ConfigModel::BuffConfigInfo* buff) {
    using Result = DamageResultType;
    const std::string number = std::to_string(damage);
    // Critical, break and parry put their word and a space before the number. Immunity and dodge
    // drop the number and show the word alone. A buff's prefix is joined without a space, and
    // without a buff row 356 stays "356". Kinds not listed show the bare number.
    switch (type) {
        case Result::DT_CRIT_DAMAGE: return UILanguage::GetText("DamageType_Critical") + " " + number;
        case Result::DT_Break: return UILanguage::GetText("DamageType_Break") + " " + number;
        case Result::DT_Parry: return UILanguage::GetText("DamageType_Parry") + " " + number;
        case Result::DT_IMMUNE_DAMAGE: return UILanguage::GetText("DamageType_Immunity");
        case Result::DT_UNHIT_DAMAGE: return UILanguage::GetText("DamageType_Dodge");
        case Result::DT_BUFF_DAMAGE:
            return (buff ? UILanguage::GetText(std::string(buff->Buff_Prefix)) : "") + number;
        default: return number;
    }
}

}  // namespace game
