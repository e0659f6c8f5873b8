#pragma once

#include <string_view>

#include "ai/AIFSMState.h"
#include "character/Probability.h"

namespace game {

// The behaviours of stages, each with a table of its own: Walks.cpp, Acts.cpp, Fights.cpp, AutoBattle.cpp,
// Arena.cpp.
using MakeStage = Shared<AIFSMState>();
MakeStage MakeFollowStage, MakePatrolStage, MakeJumpStage, MakePetStage, MakeAnimationStage, MakeWeaponStage,
    MakeAttackStage, MakeAttackRandomStage, MakeAttackSummonStage, MakeAttackPlayerStage,
    MakeArenaAttackStage, MakeArenaDodgeStage, MakeArenaPathStage;

// By the name in AI_TYPE; none for any other.
Shared<AIFSMState> MakeAIStage(std::string_view name);

// "3&70|5&30": 3 is drawn in 70 of 100 cases. What lacks its weight is left out.
Probability<int32_t> ReadWeights(std::string_view text);

}  // namespace game
