#include "common/Classes.h"

#include "buff/BuffBase.h"
#include "buff/BuffManager.h"
#include "buff/PassiveSkillManager.h"

namespace game {

std::span<const ClassInfo* const> BuffClasses() {
    static const ClassInfo* const classes[] = {
        &BuffAOIInfo::s_Class,         &BuffBase::s_Class,        &BuffManager::s_Class,
        &PassiveSkillManager::s_Class, &SkillChargeInfo::s_Class, &TriggerBuffsInfo::s_Class,
    };
    return classes;
}

}  // namespace game
