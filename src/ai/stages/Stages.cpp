#include "ai/stages/Stages.h"

#include "common/OtherTool.h"
#include "common/StringUtil.h"

namespace game {

Shared<AIFSMState> MakeAIStage(std::string_view name) {
    static constexpr struct {
        std::string_view m_Name;
        MakeStage* m_Make;
    } kStages[] = {
        {"AIStageFollow", MakeFollowStage},
        {"AIStagePatrol", MakePatrolStage},
        {"AIStageJump", MakeJumpStage},
        {"AIStagePet", MakePetStage},
        {"AIStageAnimation", MakeAnimationStage},
        {"AIStageWeapon", MakeWeaponStage},
        {"AIStageAttack", MakeAttackStage},
        {"AIStageAttackRandom", MakeAttackRandomStage},
        {"AIStageAttackSummon", MakeAttackSummonStage},
        {"AIStageAttackPlayer", MakeAttackPlayerStage},
        {"AIStageArenaAttack", MakeArenaAttackStage},
        {"AIStageArenaDodge", MakeArenaDodgeStage},
        {"AIStageArenaPath", MakeArenaPathStage},
    };
    for (const auto& stage : kStages)
        if (stage.m_Name == name) return stage.m_Make();
    return nullptr;
}

Probability<int32_t> ReadWeights(std::string_view text) {
    Probability<int32_t> weights;
    for (const std::string& item : StringUtil::SplitRemoveEmpty(text, "|"))
        if (const std::vector<int32_t> numbers = OtherTool::SplitToInt(item, "&"); numbers.size() > 1)
            weights.Add(numbers[0], numbers[1]);
    return weights;
}

}  // namespace game
