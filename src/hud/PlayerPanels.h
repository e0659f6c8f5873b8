#pragma once

#include <array>

#include "hud/BuffRow.h"

namespace game {

class Character;
class Label;
class ProgressBar;
class Sprite;

// The player's corner of the screen: face, name, life, power and buffs.
class UIPlayerHPPanel final : public Component {
public:
    static const ClassOf<UIPlayerHPPanel, Component> s_Class;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnHandleCharacterPropertyChange(int32_t entity);
    void OnHandleCharacterCreate(const Value& character);
    void OnHandleRefreshBuff(const Value& payload);
    void Show(Character& player);

    Ref<Label> m_HPValueLab, m_NameLab, m_LevelLab;
    Ref<Sprite> m_HPValueSpr, m_HPLost, m_PowerSpr;
    Ref<Object> m_BuffItem;  // the layout's slot for a buff
    BuffRow m_Buffs;
    float m_LostWaits = 0;  // seconds until what was lost runs out
};

// What is left in the weapons, as 30 marks.
class UIBulletPanel final : public Component {
public:
    static const ClassOf<UIBulletPanel, Component> s_Class;
    void InitBullet();

private:
    static constexpr int32_t kMarks = 30;
    void OnCreated() override;
    void OnEnabled() override { InitBullet(); }

    Ref<Label> m_BulletCount;
    std::array<Ref<Object>, kMarks> m_Bullets, m_BulletEffects;
    Ref<Object> m_BulletMax;
    int32_t m_OldCount = 0;
};

}  // namespace game
