#include "hud/DamageNumbers.h"

#include <algorithm>
#include <cctype>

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

float NumberPlace::GetHeight() const {
    return GetObject().GetLocalPosition().y + (m_Way ? m_Way->GetLocalPosition().y : 0);
}

// All rise as far. So this one stays above an older one if it begins above it, and below if its place is
// lower.
bool NumberPlace::Meets(const NumberPlace& older) const {
    const Vec3 way = GetObject().GetLocalPosition() - older.GetObject().GetLocalPosition();
    return std::abs(way.x) < (m_Width + older.m_Width) / 2 && way.y > -GetTop() - older.m_Height / 2 &&
           GetHeight() - older.GetHeight() < m_Height / 2 + older.GetTop();
}

const NumberPlace* NumberPlace::FindCovered() const {
    for (const Object* other : GetObject().GetParent()->GetChildren()) {
        const Ptr<NumberPlace> number = other->Get<NumberPlace>();
        if (number && number != this && number->m_Age <= kStands && Meets(*number)) return number;
    }
    return nullptr;
}

bool NumberPlace::AnyCovers(const Object& numbers, Vec3 place) {
    constexpr float kNameWidth = 60, kNameHeight = 20;
    return std::ranges::any_of(numbers.GetChildren(), [&](const Object* other) {
        const Ptr<NumberPlace> number = other->Get<NumberPlace>();
        if (!number || number->m_Age > kStands) return false;
        return std::abs(place.x - other->GetLocalPosition().x) < (kNameWidth + number->m_Width) / 2 &&
               std::abs(place.y - number->GetHeight()) < (kNameHeight + number->m_Height) / 2;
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
    if (blank == std::string::npos || !std::isdigit(static_cast<unsigned char>(text.back()))) return;
    word->SetText(text.substr(0, blank));
    number->SetText(text.substr(blank + 1));
    constexpr float kHalf = 11;  // of a word's height
    m_Above = std::max(word->GetObject().GetLocalPosition().y + kHalf - m_Height / 2, 0.0f);
}

// Words such as "Stunned" are wider than numbers.
void NumberPlace::MeasureText() {
    if (const Ref<Label> text = PartOf<Label>(GetObject(), "Way/Number"))
        m_Width = std::max(m_Width, text->GetPrintedSize().x);
}

void NumberPlace::OnStart() {
    m_Way = PartOf<Object>(GetObject(), "Way");
    SplitWord();
    DropSign();
    MeasureText();
    constexpr float kOutside = 60;  // whoever stands further away is not seen either
    const Screen& screen = GetWorld().Get<Screen>();
    const float edge = -screen.ToDesign(screen.GetSize()).x / 2, left = edge + kComboWidth + m_Width / 2;
    Vec3 place = GetObject().GetLocalPosition();
    if (place.x > edge - kOutside) place.x = std::max(place.x, left);
    for (const float column : {0.0f, 1.0f, -1.0f, 2.0f, -2.0f}) {
        const Vec3 beside = place + Vec3{column * m_Width, 0, 0};
        if ((column == 0 || beside.x >= left) && StandAt(beside)) return;
    }
    StandAt(place);
}

// There, or above those that it would cover. False: that is too high.
bool NumberPlace::StandAt(Vec3 place) {
    constexpr float kHighest = 200;  // from the middle
    constexpr float kGap = 0.1f;     // rounding must not leave it covered for ever
    place.y = std::min(place.y, kHighest);
    GetObject().SetLocalPosition(place);
    while (const NumberPlace* other = FindCovered()) {
        place.y = other->GetHeight() + other->GetTop() + m_Height / 2 + kGap;
        if (place.y > kHighest) return false;
        GetObject().SetLocalPosition(place);
    }
    return true;
}

}  // namespace game
