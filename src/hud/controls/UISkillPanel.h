#pragma once

#include <array>

#include "engine/Input.h"
#include "engine/Routine.h"
#include "hud/controls/SkillButton.h"

namespace game {

class Character;
class CharacterPlayer;
class SkillController;

// The right thumb's buttons: the fist, skills, jump and roll; in a vehicle, what that can do. They show how
// each skill stands, and tell the fighter what is pressed by events alone. A press that comes a moment too
// early is kept and handed in when it counts.
class UISkillPanel final : public Component {
public:
    static const ClassOf<UISkillPanel, Component> s_Class;

    void RefreshSkillPenel();  // every button anew
    void OnPressSkillButton(Object& button, bool isPress);

    // For layouts with buttons of their own.
    void OnClickJumpButton();
    void OnClickDodgeButton();
    void OnClickDiscardButton();

    // Show it for so many seconds.
    void PlaySkillClickEffect(Ptr<Object> effect, float life);
    void PlaySkillCDEffect(Ptr<Object> effect, float life);

private:
    void OnCreated() override;
    void OnEnabled() override { OnNextSkillChange(0); }
    void OnDisabled() override;
    void OnStart() override;
    void OnUpdate() override;

    void OnNextSkillChange(int32_t skill);
    void OnChangeVehicleSkill(const std::string& type);
    void OnResumeBaseSkill();
    void OnComboChangeSkill(Ptr<Skill> skill);
    void OnHandleExitCombo(Ptr<Skill> skill);
    void OnHandleCharacterCreate(const Value& character);
    void RefreshTacticalItems(int32_t slot);

    void FindPlayer();
    void SetSkill(SkillButton& button, int32_t skill);
    void SetUp(size_t number, CharacterData& player);
    void SetBaseSkillSpr();
    SkillButton* FindButton(const Object& object);
    SkillButton* FindButton(int32_t skill);

    void PressSkill(SkillButton& button);
    void ShowTakenUp(SkillButton& fist);
    void Refresh(SkillButton& button);
    void RefreshDodge(SkillButton& button);
    void HandInLatePress();
    void HideIndicator(Object& button);
    void PressKey(size_t key);
    void LetKeyGo(size_t key);
    Routine PlayEffect(Ref<Object> effect, float life);

    Ref<CharacterPlayer> m_Player;
    Ref<SkillController> m_Skills;            // that the buttons were set up for
    SkillInfo m_InputInfo;                    // of the last press
    Ref<Object> m_Aimed;                      // the button whose skill is being aimed
    std::array<Ref<Object>, 4> m_KeyButtons;  // that the keys hold
    std::vector<SkillButton> m_Buttons;
    Ref<Object> m_NormalPart;
    bool m_HasTaken = false;  // a weapon, whose uses the fist's button shows
    RoutineRef m_ClickEffect, m_CDEffect;

    struct LatePress {  // of a skill that was about to be ready
        Ref<Object> m_Button;
        double m_Time;  // real
        bool m_IsHeld;
    };
    std::optional<LatePress> m_LatePress;
};

}  // namespace game
