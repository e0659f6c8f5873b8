#include "net/TcpComponent.h"

namespace game {

const ClassOf<TcpComponent, Module> TcpComponent::s_Class{"TcpComponent"};

}  // namespace game
