#pragma once

#include <vector>

#include "hud/BossBar.h"

namespace game {

class Character;
template <class T>
struct Event;

// The bars of great foes. What happens to their life is drawn once in a frame, as it stands in the end.
class BossPanel : public Component {
public:
    static const ClassOf<BossPanel, Component> s_Class;

protected:
    void OnCreated() override;
    void OnLateUpdate() override;
    virtual void OnLifeChanged(Character& character) = 0;
    virtual void OnHidden() = 0;  // somebody was

    Ref<Object> m_BuffItem;  // the layout's slot for a buff
    std::vector<BossBar> m_Bars;

private:
    void OnHandleLife(int32_t entity);
    void OnHandleArmor(int32_t entity);
    void OnHandleRefreshBuff(const Value& payload);
    void OnHandleHide(const Value& isHidden);
    void FitWindow();

    Vec3 m_Narrow;  // how far it moves where the player's corner leaves it no room
    Vec3 m_Home;
};

// The foe that was hit last, of those whose row asks for a bar.
class EnemyHPPanel final : public BossPanel {
public:
    static const ClassOf<EnemyHPPanel, BossPanel> s_Class;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnLifeChanged(Character& character) override;
    void OnHidden() override;
};

// Two foes that the level names by their labels.
class TwoBossesPanel : public BossPanel {
public:
    static const ClassOf<TwoBossesPanel, BossPanel> s_Class;

protected:
    void Begin(const BossBar::Style& style, Event<bool> show);

private:
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnLifeChanged(Character& character) override;
    void OnHidden() override;
    void OnShow(bool isShown);
    void OnLabels(const std::string& labels);
    void ShowBars();

    bool m_IsShown = false;
};

class DoubleEnemyHPPanel final : public TwoBossesPanel {
public:
    static const ClassOf<DoubleEnemyHPPanel, TwoBossesPanel> s_Class;

private:
    void OnCreated() override;
};

// The same in lighter colours, for fights of teams.
class TeamDoubleHPPanel final : public TwoBossesPanel {
public:
    static const ClassOf<TeamDoubleHPPanel, TwoBossesPanel> s_Class;

private:
    void OnCreated() override;
};

}  // namespace game
