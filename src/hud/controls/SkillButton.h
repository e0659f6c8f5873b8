#pragma once

#include "engine/Object.h"
#include "hud/controls/SkillInfo.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class CharacterData;
class Label;
class Skill;
class SkillController;
class Sprite;
class TextureView;

// One button of the skill panel: the parts of its layout, each of which may be missing, and how they show the
// skill that it bears.
struct SkillButton {
    SkillButton(Object& button, size_t group);

    // 0: there is none, and no button either.
    void SetSkill(int32_t id, Ptr<CharacterData> player, Ptr<SkillController> skills);
    void ShowPoints(const Skill& skill);
    void ShowUses(int32_t uses);  // that are left of a weapon; 0: none
    void ShowCombo(float share);
    void ShowCoolDown(float share, float seconds);
    void ShowPower(const Skill& skill);
    bool IsCountingDown() const;

    Ref<Object> m_Object;
    size_t m_Group;  // which child of the panel holds it
    int32_t m_SkillID = 0;
    SkillBtnType m_Type = SkillBtnType::Null;
    int32_t m_Pressed = 0;  // the skill whose press the fighter knows; the button may bear another by now

    Ref<Sprite> m_Frame;  // fills up with the power that the skill needs
    Ref<TextureView> m_Icon;
    Ref<Sprite> m_CD, m_CDTexture;
    Ref<Label> m_CDTime;
    Ref<Object> m_UnlockInfo, m_LockInfo;
    Ref<Sprite> m_ComboTime;
    Ref<Object> m_ComboGround;
    Ref<Object> m_Cost;
    Ref<Label> m_CostNumber;
    Ref<Label> m_Tag, m_TagCopy;
    Ref<Object> m_PointPart, m_PointList, m_PointListGround, m_PointCount;
    Ref<Label> m_PointNumber;
    Ref<Sprite> m_PointCD, m_PointCDGround;
    Ref<Object> m_Silenced, m_NextGlow, m_ReadyGlow, m_ClickEffect, m_CDEffect;

private:
    void SetIcon(const ConfigModel::SkillInfoInfo& row, Ptr<CharacterData> player);
    bool CountsPoints(const Skill& skill) const;
    void SetPoints(const Skill& skill);
};

}  // namespace game
