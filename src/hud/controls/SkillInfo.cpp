/*
 * Binds the members of the press and aim records to text names, through which the class system
 * reaches them; a renamed member may keep its text here, but a changed text breaks whoever asks
 * for it.
 */
#include "hud/controls/SkillInfo.h"

#include "engine/Object.h"

namespace game {

const ClassOf<SkillInfo> SkillInfo::s_Class{
    "SkillInfo",
    Field("isPress", &SkillInfo::isPress),
    Field("skillId", &SkillInfo::skillId),
    Field("IsIndicator", &SkillInfo::IsIndicator),
    Field("IsDefault", &SkillInfo::IsDefault),
    Field("IsWeapon", &SkillInfo::IsWeapon),
    Field("skillType", &SkillInfo::skillType),
    Field("ClickSkillBtn", &SkillInfo::ClickSkillBtn),
    Field("petSkillData", &SkillInfo::petSkillData),
};

const ClassOf<IndicatorInfo> IndicatorInfo::s_Class{
    "IndicatorInfo",
    Field("Direction", &IndicatorInfo::Direction),
    Field("PositionRatio", &IndicatorInfo::PositionRatio),
};

}  // namespace game
