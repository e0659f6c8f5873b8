#include "chat/IMTcpComponent.h"

namespace game {

const ClassOf<IMTcpComponent, Module> IMTcpComponent::s_Class{"IMTcpComponent"};

}  // namespace game
