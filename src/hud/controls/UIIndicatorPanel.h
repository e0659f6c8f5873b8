#pragma once

#include "engine/Object.h"
#include "hud/controls/SkillInfo.h"

namespace game {

class Character;
class CharacterData;
class Skill;
class TextureView;
struct FingerInfo;

// Aims a skill while its button is held: a knob under the thumb turns the mark on the ground. Letting go
// casts it, unless the thumb lies on the cancel button. That, or its key, also breaks off a skill that runs.
class UIIndicatorPanel final : public Component {
public:
    static const ClassOf<UIIndicatorPanel, Component> s_Class;

private:
    void OnStart() override;
    void OnUpdate() override;
    Value OnHandleShowIndicator(const SkillInfo& info);
    void OnHandleHideIndicator();
    void OnClickShowCancelBtn(const Value& isShown);
    void OnClickCancelBtn();
    void OnHandleDie(Ptr<CharacterData> character);
    void OnHandleEnterVehicle() { DropAim(); }
    void OnFingerDragMove(const FingerInfo& finger);
    void OnFingerDragEnd(const FingerInfo& finger);

    Ptr<Skill> FindSkill() const;               // the one that is aimed
    void Aim(Character& player, Skill& skill);  // to where it would go by itself
    bool EndAim();                              // false: there was none
    void BreakOffAim();                         // the same, and nothing comes of it
    void DropAim();                             // nor of where the thumb lies
    void LookAhead(const Character& player);
    bool IsAimedBy(const FingerInfo& finger) const;
    void OnMoveToCancelBtn(Vec2 at);
    void OnIndicatorMove(Vec2 at);
    Vec2 GetWay(Vec2 at) const;  // of the thumb, from the aiming widget's middle
    void SetKnob(Vec2 way);
    void SetCancel(bool isCancel);
    void HideEffect();
    Vec3 ToUI(Vec2 at) const;  // a finger's place among the widgets

    Ref<Object> m_CancelBtn, m_FingerMoveSpr, m_IndicatorPanel, m_MoveSprite;
    Ref<TextureView> m_CancelBtnBg;
    bool m_IsCancel = false;     // the thumb lies on the cancel button
    bool m_CanBreakOff = false;  // it also ends the skill that runs
    int32_t m_IndicatorEffectID = 0;
    const Value m_Aim = IndicatorInfo{};  // one for all events: who keeps it sees where the thumb is now
    IndicatorInfo& m_IndicatorInfo = *static_cast<IndicatorInfo*>(m_Aim.ToOwnData());
    bool m_HasWay = false;  // a target or the thumb gave it one
    SkillInfo m_InputInfo;  // of the press that began it
};

}  // namespace game
