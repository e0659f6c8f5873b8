#include "combat/SkillController.h"

namespace game {

const ClassOf<SkillController> SkillController::s_Class{"SkillController"};

SkillController::SkillController(Character&, const std::vector<SkillData>&) : Counted(&s_Class) {}

}  // namespace game
