#pragma once

#include "hud/CharacterHud.h"

namespace game {

class BuffBase;
class Grid;
class Label;
class TweenFill;

// Over players, robots and persons: the name, what is left in the weapon, how far a held skill is charged,
// and the word for a new buff.
class UIPlayerHUDPanel final : public CharacterHud {
public:
    static const ClassOf<UIPlayerHUDPanel, CharacterHud> s_Class;
    void Init(Character& owner, HUDInfo& info, const Value& userData) override;

    // A face beside the head for 3 seconds. The event's text is "player's guid|number of the face".
    void OnShowEmojiPart(bool isShow, int32_t emoji);
    void OnHandleShowEmojiPart(const std::string& playerAndEmoji);

private:
    void FindParts() override;
    void ShowAll() override;
    void ShowCamp() override;
    void ShowName();
    bool TakesSides() const;
    void OnLateUpdate() override;
    void OnDestroyed() override;
    void ShowAmmunition();
    void GiveWay();
    void OnHandleStartSkillCharge(const Value& payload);
    void OnHandleStopSkillCharge(const Value& payload);
    void OnHandleAddRefBuff(Ptr<BuffBase> buff);

    Ref<Label> m_NameLabel;
    std::string m_NameColor;  // a mark before the name, from when he came
    Ref<Sprite> m_BulletCountSpr, m_BulletSpr;
    Ref<Object> m_ChargePart;
    Ref<Grid> m_ChargeGrid;
    Ref<TweenFill> m_ChargeTweenFill;
    Ref<Object> m_ExpressionPart;
    Ref<Sprite> m_EmojiIconSpr;
    float m_EmojiTime = 0;  // seconds left
    Ref<Object> m_BuffTransText;
    Ref<Object> m_BuffText;  // the layout's word for a new buff
};

}  // namespace game
