#pragma once

#include "common/NamedEnum.h"
#include "core/Class.h"

#define SKILL_BTN_TYPES(X) X(Null, 0) X(Normal, 1) X(BaseSkill, 2) X(Jump, 3) X(Dodge, 4) X(PetSkill, 5)

namespace game {

class Object;

NAMED_ENUM(SkillBtnType, SKILL_BTN_TYPES)

// A press or release of a button of the fight. The controls know no fighter: they send this, and whoever is
// meant hears it.
struct SkillInfo {
    static const ClassOf<SkillInfo> s_Class;
    bool isPress = false;
    int32_t skillId = 0;       // -1 is the normal attack, 0 none
    bool IsIndicator = false;  // it is aimed first; of weapons: the button is held
    bool IsDefault = false;    // for scripts
    bool IsWeapon = false;     // the main weapon fires
    SkillBtnType skillType = SkillBtnType::Null;
    Ref<Object> ClickSkillBtn{};
    Value petSkillData{};  // a PetSkillData, or nothing
};

// Where the thumb aims.
struct IndicatorInfo {
    static const ClassOf<IndicatorInfo> s_Class;
    Vec2 Direction;           // x to the right, y into the screen; at most 1 long
    float PositionRatio = 0;  // how far from the middle, up to 1
};

}  // namespace game
