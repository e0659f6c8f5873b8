#pragma once

#include "engine/Object.h"
#include "hud/controls/SkillInfo.h"

namespace game {

class Character;
class CharacterData;
class Entity;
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
    void OnClickShowCancelBtn(bool isShown);
    void OnClickCancelBtn();
    void OnHandleDie(Ptr<CharacterData> character);
    void OnHandleEnterVehicle() { BreakOffAim(); }
    void OnFingerDragMove(const FingerInfo& finger);
    void OnFingerDragEnd(const FingerInfo& finger);

    void Aim(Character& player, Skill& skill);  // to where it would go by itself
    bool EndAim();                              // false: there was none
    bool BreakOffAim();                         // the same, and nothing comes of it
    void FollowTarget(Character& player);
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
    bool m_MayBreakOff = false;  // the skill that runs
    int32_t m_IndicatorEffectID = 0;
    IndicatorInfo m_IndicatorInfo;
    Ref<Entity> m_Target;   // that the aim stays on until the thumb moves
    SkillInfo m_InputInfo;  // of the press that began it
};

}  // namespace game
