#pragma once

#include "engine/picture/Camera.h"
#include "engine/picture/Picture.h"
#include "framework/Module.h"

namespace game {

// Leads the battle camera. A stand-in until there is such a thing: it answers as in an empty world.
class CameraComponent final : public Module {
public:
    static const ClassOf<CameraComponent, Module> s_Class;

    void ResetData() {}
    void SetCameraFilter(int /*cameraConfigID*/) {}
    Ptr<Camera> GetMainCamera() const { return GetWorld().Get<Picture>().GetMainCamera(); }

    // The camera's area in the present level. Equal limits: none.
    float GetMaxLeft() const { return -6; }
    float GetMaxRight() const { return 6; }
    float GetMaxBack() const { return 0; }
    float GetMaxForward() const { return 0; }

    float CameraOffsetReturnTime = 0;
};

}  // namespace game
