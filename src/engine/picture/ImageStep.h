#pragma once

#include "engine/Object.h"
#include "engine/picture/Material.h"

namespace game {

// The picture of a camera, and how an ImageStep makes the next one of it.
class ImageCanvas {
public:
    virtual ~ImageCanvas() = default;

    virtual const Texture& GetSource() const = 0;
    virtual const Texture& GetDestination() const = 0;  // when nothing is drawn into it, the source stays
    virtual Texture& Take(int width, int height) = 0;   // a spare image, until the step is done

    // All of `from`, which the pass finds as "_MainTex", into all of `to`. Without a material it is copied.
    virtual void Draw(const Texture& from, const Texture& to, Ptr<const Material> material, int pass) = 0;
    void Draw(const Texture& from, const Texture& to) { Draw(from, to, nullptr, 0); }
};

// Does something to the finished picture of the camera on its object. Several do so in order of creation.
//     void OnImage(ImageCanvas& canvas) override {
//         Texture& small = canvas.Take(canvas.GetSource().m_Width / 2, canvas.GetSource().m_Height / 2);
//         canvas.Draw(canvas.GetSource(), small);
//         canvas.Draw(small, canvas.GetDestination(), m_Material.Get(), 1);
//     }
class ImageStep : public Component {
public:
    static const ClassOf<ImageStep, Component> s_Class;

    virtual void OnImage(ImageCanvas& canvas) = 0;
};

}  // namespace game
