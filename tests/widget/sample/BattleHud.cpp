#include "widget/sample/BattleHud.h"

#include <cmath>

namespace game {

const ClassOf<SkillButton, Button> SkillButton::s_Class{
    "SkillButton",
    Field("Disc", &SkillButton::m_Disc),
    Field("Icon", &SkillButton::m_Icon),
    Field("Veil", &SkillButton::m_Veil),
    Field("Seconds", &SkillButton::m_Seconds),
    Method("ShowCoolDown", &SkillButton::ShowCoolDown),
    Method("ShowCharge", &SkillButton::ShowCharge),
    Method("ShowCost", &SkillButton::ShowCost),
};

const ClassOf<BattleHud, Component> BattleHud::s_Class{
    "BattleHud",
    Field("Hp", &BattleHud::m_Hp),
    Field("HpText", &BattleHud::m_HpText),
    Field("Energy", &BattleHud::m_Energy),
    Field("Skills", &BattleHud::m_Skills),
    Property("Paused", &BattleHud::IsPaused),
    Method("OnPause", &BattleHud::OnPause),
};

void SkillButton::ShowCoolDown(float left, float total) {
    m_Veil->SetFill(total > 0 ? left / total : 0);
    m_Seconds->SetText(left > 0 ? std::to_string(static_cast<int>(std::ceil(left))) : "");
}

void SkillButton::ShowCharge(float part, int count) {
    Object& charge = *GetObject().FindChild("Charge");
    charge.SetActive(true);
    charge.FindChild("Ring")->Get<Sprite>()->SetFill(part);
    Object& badge = *GetObject().FindChild("Badge");
    badge.SetActive(true);
    badge.SetLocalPosition({38, -36, 0});
    badge.Get<Sprite>()->SetName("badge.dark");
    badge.Get<Sprite>()->SetSize({34, 32});
    badge.GetBelow<Label>()->SetText(std::to_string(count));
}

void SkillButton::ShowCost(int cost, bool isAffordable) {
    Object& badge = *GetObject().FindChild("Badge");
    badge.SetActive(!isAffordable);
    badge.SetLocalPosition({0, -42, 0});
    badge.Get<Sprite>()->SetSize({64, 30});
    badge.GetBelow<Label>()->SetText(std::to_string(cost));
    m_Disc->SetGrey(isAffordable ? 0 : 0.9f);
    m_Icon->SetGrey(isAffordable ? 0 : 0.8f);
    m_Icon->SetAlpha(isAffordable ? 1 : 0.55f);
}

void BattleHud::ShowHp(int hp, int most) {
    m_Hp->SetValue(most > 0 ? static_cast<float>(hp) / static_cast<float>(most) : 0);
    const auto write = [](int number) {
        const std::string digits = std::to_string(number);
        std::string text;
        for (size_t i = 0; i < digits.size(); ++i) {
            if (i > 0 && (digits.size() - i) % 3 == 0) text += ',';
            text += digits[i];
        }
        return text;
    };
    m_HpText->SetText(write(hp) + " / " + write(most));
}

Ptr<SkillButton> BattleHud::GetSkill(size_t index) const {
    const Ptr<Object> skill = m_Skills->GetChild(index);
    return skill ? skill->Get<SkillButton>() : nullptr;
}

}  // namespace game
