#pragma once

#include <optional>
#include <string>

#include "render/Backdrop.h"
#include "render/DeveloperWindows.h"
#include "render/Finish.h"
#include "render/ImageSteps.h"
#include "render/Lamps.h"
#include "render/Quality.h"
#include "render/Stage.h"
#include "render/WidgetPainter.h"

namespace game {

// Draws a world as it stands. It needs a current OpenGL ES 3 context: that of a window, or an Offscreen.
//     Painter painter;
//     painter.Draw(world, 1280, 720);
//     painter.Show();                  // in the window
//     painter.Save("picture.png");
class Painter {
public:
    void Draw(World& world, int width, int height, const Quality& quality = {});
    // Draws all that is loaded once, which compiles and sends what play will need. Nobody sees the picture:
    // Draw() makes the next one.
    void Rehearse(World& world, std::span<const Shared<Asset>> shaders, int width, int height,
                  const Quality& quality = {});
    void Draw(DeveloperWindows& windows);  // on top of it
    static bool HasGraphicsCard();         // else each pixel costs the game's own processor

    void Show() const;                   // into the window that the context belongs to
    const std::vector<uint8_t>& Read();  // red, green, blue, 255; rows from the top
    void Save(const std::string& png);
    const Stage& GetStage() const { return m_Stage; }  // what was drawn, to measure it

private:
    void DrawModels(const DrawCommand& command, Frame& frame, float time, const Quality& quality);
    void DrawCameras(World& world, const std::vector<const Camera*>& cameras, Frame& frame, Target& scene,
                     const Target& to, const Quality& quality);

    CameraTargets m_Targets;
    Stage m_Stage{m_Targets};
    Backdrop m_Backdrop;
    Lamps m_Lamps;
    Finish m_Finish{m_Targets};
    ImageSteps m_Steps{m_Targets};
    WidgetPainter m_Widgets{m_Targets};
    Vec2 m_Size;  // of the window that the interface was made for
    Target m_Scene, m_Other, m_Picture;
    std::optional<Target> m_Fine;  // for figures among the widgets, as long as there are any
    bool m_HasFine = false;        // in this picture
    std::vector<uint8_t> m_Pixels;
    bool m_IsRehearsal = false;
};

}  // namespace game
