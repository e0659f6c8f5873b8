#include "ui/UIAtlasComponent.h"

namespace game {

const ClassOf<UIAtlasComponent, Module> UIAtlasComponent::s_Class{"UIAtlasComponent"};

}  // namespace game
