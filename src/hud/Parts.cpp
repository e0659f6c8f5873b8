/*
 * Small helpers for the fight displays: they round a share to a percentage, restart an effect,
 * fill the armour bars and find where things hang over a fighter.
 */
#include "hud/Parts.h"

#include "character/Character.h"
#include "widget/Controls.h"
#include "widget/Tween.h"

namespace game {

int32_t PercentOf(float share) {
    constexpr float kRounding = 0.001f;  // 36 of 60 times 100 lies a little above 60
    // Rounding up lets a small rest still count: 0.004 gives 0.4, less the tolerance 0.399, and so
    // 1. Exactly 0 stays 0.
    return Truncate<int32_t>(std::ceil(share * 100 - kRounding));
}

void PlayTweens(Object& effect) {
    effect.SetActive(true);
    for (Tween* tween : effect.GetAllBelow<Tween>()) {
        tween->Reset();
        tween->PlayForward();
    }
}

bool ShowArmor(const CharacterProperty& armor, ProgressBar& left, ProgressBar& mended) {
    const bool isBroken = armor.IsArmorBreaking;
    const double whole = armor.GetBaseBatAttr(AttrType_t::MaxShield, true);
    const double back = armor.GetBaseBatAttr(AttrType_t::ShieldInRecover, true);
    left.SetValue(isBroken ? 0 : armor.GetArmorRatio());
    // The test of whole keeps a maximum of 0 from dividing. With 30 of 120 mended the bar stands
    // at 0.25.
    mended.SetValue(isBroken && whole > 0 ? static_cast<float>(back / whole) : 0);
    return armor.HaveArmor && (!isBroken || armor.ArmorRestNeedTime != 0);
}

Ptr<Object> FindHeadPoint(const Character& owner) {
    const Ptr<Object> top = owner.GetHitPoint(HitPoint::Point_Top);
    return top ? top : Ptr(&owner.GetObject());
}

}  // namespace game
