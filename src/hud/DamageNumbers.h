#pragma once

#include "engine/Component.h"
#include "hud/ShowHUDInfo.h"

// Layouts of damage numbers. "Enemy" marks what the player suffers, "Player" what others suffer; the two of
// shields are the other way round.
// clang-format off
#define DAMAGE_PREFAB_TYPES(X) \
    X(DamageValue, 0) \
    X(DamageValuePlayerNormal, 1) X(DamageValuePlayerCri, 2) X(DamageValuePlayerHealth, 3) \
    X(DamageValuePlayerBreak, 4) X(DamageValuePlayerParry, 5) X(DamageValuePlayerDot, 6) \
    X(DamageValueEnemyNormal, 7) X(DamageValueEnemyCri, 8) X(DamageValueEnemyHealth, 9) \
    X(DamageValueEnemyBreak, 10) X(DamageValueEnemyParry, 11) X(DamageValueEnemyDot, 12) \
    X(DamageValueWeaponPlayerNormal, 13) X(DamageValueWeaponPlayerCri, 14) X(DamageValueWeaponPlayerBreak, 15) \
    X(DamageValueWeaponPlayerParry, 16) X(DamageValueWeaponEnemyNormal, 17) X(DamageValueWeaponEnemyCri, 18) \
    X(DamageValueWeaponEnemyBreak, 19) X(DamageValueWeaponEnemyParry, 20) \
    X(DamageValuePlayerShield, 21) X(DamageValueEnemyShield, 22)
// clang-format on

namespace game {

NAMED_ENUM(DamagePrefabType, DAMAGE_PREFAB_TYPES)

DamagePrefabType ChooseDamagePrefab(const ShowHUDInfo& info, bool isOwner);

// Finds its place when it appears: above the numbers that are still there, beside the combo counter and below
// the bars. It belongs to the layouts of numbers.
class NumberPlace final : public Component {
public:
    static const ClassOf<NumberPlace, Component> s_Class;
    // Whether one of those below this object stands there, as wide and high as a name.
    static bool AnyCovers(const Object& numbers, Vec3 place);

private:
    void OnStart() override;
    void OnUpdate() override;
    void SplitWord();
    void DropSign();
    void MeasureText();
    bool StandAt(Vec3 place);
    const NumberPlace* FindCovered() const;
    bool Meets(const NumberPlace& older) const;
    float GetHeight() const;  // where it is drawn by now
    float GetTop() const { return m_Height / 2 + m_Above; }

    float m_Width = 80, m_Height = 34, m_Age = 0;
    float m_Above = 0;  // room for the word over it
    Ref<Object> m_Way;  // rises, and the text with it
};

}  // namespace game
