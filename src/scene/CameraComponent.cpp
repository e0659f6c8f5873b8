#include "scene/CameraComponent.h"

namespace game {

const ClassOf<CameraComponent, Module> CameraComponent::s_Class{
    "CameraComponent",
    Property("MainCamera", &CameraComponent::GetMainCamera),
};

}  // namespace game
