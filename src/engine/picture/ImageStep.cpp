#include "engine/picture/ImageStep.h"

namespace game {

const ClassOf<ImageStep, Component> ImageStep::s_Class{"ImageStep"};

}  // namespace game
