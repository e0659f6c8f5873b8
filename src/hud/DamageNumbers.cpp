#include "hud/DamageNumbers.h"

#include <algorithm>

#include "combat/Attack.h"
#include "common/StringUtil.h"
#include "engine/World.h"
#include "hud/Parts.h"
#include "widget/Screen.h"

namespace game {

DamagePrefabType ChooseDamagePrefab(const ShowHUDInfo& info, bool isOwner) {
    using Type = DamagePrefabType;
    if (info.BIsShieldAbsorb) return isOwner ? Type::DamageValuePlayerShield : Type::DamageValueEnemyShield;
    const auto choose = [&](Type ownByWeapon, Type own, Type otherByWeapon, Type other) {
        return isOwner ? (info.IsWeapon ? ownByWeapon : own) : (info.IsWeapon ? otherByWeapon : other);
    };
    const Type normal = isOwner ? Type::DamageValueEnemyNormal : Type::DamageValuePlayerNormal;
    const Type lasting = isOwner ? Type::DamageValueEnemyDot : Type::DamageValuePlayerDot;
    switch (info.DamageType) {
        case DamageResultType::DT_COMMON_DAMAGE:
            return choose(Type::DamageValueWeaponEnemyNormal, normal, Type::DamageValueWeaponPlayerNormal,
                          normal);
        case DamageResultType::DT_CRIT_DAMAGE:
            return choose(Type::DamageValueWeaponEnemyCri, Type::DamageValueEnemyCri,
                          Type::DamageValueWeaponPlayerCri, Type::DamageValuePlayerCri);
        case DamageResultType::DT_Break:
            return choose(Type::DamageValueWeaponEnemyBreak, Type::DamageValueEnemyBreak,
                          Type::DamageValueWeaponPlayerBreak, Type::DamageValuePlayerBreak);
        case DamageResultType::DT_Parry:
            return choose(Type::DamageValueWeaponEnemyParry, Type::DamageValueEnemyParry,
                          Type::DamageValueWeaponPlayerParry, Type::DamageValuePlayerParry);
        case DamageResultType::DT_IMMUNE_DAMAGE:
        case DamageResultType::DT_UNHIT_DAMAGE: return normal;
        case DamageResultType::DT_BUFF_DAMAGE: return lasting;
        case DamageResultType::DT_HEAL_DAMAGE:
            if (StringUtil::ToInt(info.Content) < 0) return lasting;
            return isOwner ? Type::DamageValueEnemyHealth : Type::DamageValuePlayerHealth;
        default: return Type::DamageValue;
    }
}

const ClassOf<NumberPlace, Component> NumberPlace::s_Class{
    "NumberPlace",
    Field("Width", &NumberPlace::m_Width),
    Field("Height", &NumberPlace::m_Height),
};

static constexpr float kStands = 0.6f;  // seconds until another number may take its place

void NumberPlace::OnUpdate() { m_Age += GetWorld().GetClock().m_FrameTime; }

bool NumberPlace::Covers(const Object& other) const {
    const Ptr<NumberPlace> number = other.Get<NumberPlace>();
    if (!number || number == this || number->m_Age > kStands) return false;
    const Vec3 way = GetObject().GetLocalPosition() - other.GetLocalPosition();
    return std::abs(way.x) < (m_Width + number->m_Width) / 2 &&
           std::abs(way.y) < (m_Height + number->m_Height) / 2;
}

bool NumberPlace::AnyCovers(const Object& numbers, Vec3 place) {
    constexpr float kNameWidth = 60, kNameHeight = 20;
    return std::ranges::any_of(numbers.GetChildren(), [&](const Object* other) {
        const Ptr<NumberPlace> number = other->Get<NumberPlace>();
        if (!number || number->m_Age > kStands) return false;
        const Vec3 way = place - other->GetLocalPosition();
        return std::abs(way.x) < (kNameWidth + number->m_Width) / 2 &&
               std::abs(way.y) < (kNameHeight + number->m_Height) / 2;
    });
}

// What burns and pricks counts as lost life, with a minus. All numbers of one colour are losses.
void NumberPlace::DropSign() {
    const Ref<Label> number = PartOf<Label>(GetObject(), "Way/Number");
    if (number && number->GetText().starts_with('-')) number->SetText(number->GetText().substr(1));
}

// "Critical 529": the number counts, and the word stands small above it.
void NumberPlace::SplitWord() {
    const Ref<Label> number = PartOf<Label>(GetObject(), "Way/Number");
    const Ref<Label> word = PartOf<Label>(GetObject(), "Way/Word");
    if (!number || !word) return;
    const std::string text = number->GetText();
    const size_t blank = text.rfind(' ');
    if (blank == std::string::npos) return;
    word->SetText(text.substr(0, blank));
    number->SetText(text.substr(blank + 1));
}

void NumberPlace::OnStart() {
    SplitWord();
    DropSign();
    constexpr float kComboWidth = 180, kHighest = 200;  // from the left edge, and from the middle
    constexpr float kGap = 0.1f;                        // rounding must not leave it covered for ever
    const Screen& screen = GetWorld().Get<Screen>();
    const float left = -screen.ToDesign(screen.GetSize()).x / 2 + kComboWidth + m_Width / 2;
    Vec3 place = GetObject().GetLocalPosition();
    place.x = std::max(place.x, left);
    GetObject().SetLocalPosition(place);

    const std::vector<Object*>& all = GetObject().GetParent()->GetChildren();
    const auto covered = [&] {
        return std::ranges::find_if(all, [&](const Object* other) { return Covers(*other); });
    };
    for (auto other = covered(); other != all.end() && place.y < kHighest; other = covered()) {
        const float heights = m_Height + (*other)->Get<NumberPlace>()->m_Height;
        place.y = (*other)->GetLocalPosition().y + heights / 2 + kGap;
        GetObject().SetLocalPosition(place);
    }
    place.y = std::min(place.y, kHighest);
    GetObject().SetLocalPosition(place);
}

}  // namespace game
