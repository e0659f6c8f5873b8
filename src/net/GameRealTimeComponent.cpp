#include "net/GameRealTimeComponent.h"

namespace game {

const ClassOf<GameRealTimeComponent, Module> GameRealTimeComponent::s_Class{"GameRealTimeComponent"};

}  // namespace game
