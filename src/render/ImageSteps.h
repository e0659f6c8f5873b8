#pragma once

#include "engine/picture/ImageStep.h"
#include "render/CameraTargets.h"
#include "render/ShaderCache.h"

namespace game {

// Lets the ImageSteps of a camera work on its picture.
class ImageSteps {
public:
    explicit ImageSteps(CameraTargets& targets);
    void Run(const Object& camera, const Target& picture);
    void Sweep();  // once a frame: lets go of images that the last one did not need

private:
    class Canvas;

    struct Image {
        Shared<Texture> m_Texture;
        bool m_IsTaken, m_IsNeeded;
    };
    Texture& Take(int width, int height);

    CameraTargets& m_Targets;
    TextureCache m_Textures;
    ShaderCache m_Shaders;
    std::vector<Image> m_Images;
    unsigned m_Array = 0, m_Buffer = 0;
};

}  // namespace game
