#include "render/Painter.h"

#include <GLES3/gl3.h>
#include <png.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/Layers.h"
#include "widget/Screen.h"

namespace game {
namespace {

constexpr uint32_t kInterfaceLayers = 0x7fe00000;  // Camera_0 to Camera_9
constexpr int kDense = 1440;                       // lines of a window in which nobody sees single pixels

Rect GetScissor() {
    int box[4];  // its corner and size
    glGetIntegerv(GL_SCISSOR_BOX, box);
    const Vec2 low{static_cast<float>(box[0]), static_cast<float>(box[1])};
    return {low, low + Vec2{static_cast<float>(box[2]), static_cast<float>(box[3])}};
}

void SetScissor(const Rect& part, int zoom) {
    const int x = static_cast<int>(part.m_Low.x), y = static_cast<int>(part.m_Low.y);
    const int right = static_cast<int>(std::ceil(part.m_High.x)),
              top = static_cast<int>(std::ceil(part.m_High.y));
    glScissor(x * zoom, y * zoom, (right - x) * zoom, (top - y) * zoom);
}

void CopyColors(const Target& from, const Target& to, GLenum filter) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.GetFrame());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.GetFrame());
    glBlitFramebuffer(0, 0, from.GetWidth(), from.GetHeight(), 0, 0, to.GetWidth(), to.GetHeight(),
                      GL_COLOR_BUFFER_BIT, filter);
}

}  // namespace

void Painter::Draw(World& world, int width, int height, const Quality& quality) {
    if (width < 1 || height < 1) return;  // the window is closed to a symbol
    Picture& picture = world.Get<Picture>();
    m_Steps.Sweep();
    m_Targets.Sweep();
    m_Stage.Gather(picture, quality);

    Frame frame{};
    const Ptr<SceneLook> look = picture.GetLook();
    if (look) frame.SetLook(*look);
    else std::fill_n(frame.m_Light, 3, 1.0f);
    for (const Light* light : picture.GetLights())
        if (light->m_Kind == Light::Kind::Directional) frame.AddLight(*light);

    std::vector<const Camera*> cameras, others;  // of the window; of textures
    for (const Camera* camera : picture.GetCameras()) {
        if (camera->ThrowsShadows()) {
            if (quality.m_HasShadow) m_Stage.DrawShadows(*camera, frame);
        } else if (camera->GetTarget()) {
            others.push_back(camera);
        } else if (!(camera->GetLayers() & kInterfaceLayers)) {
            cameras.push_back(camera);
        }
    }
    for (const Camera* camera : others) {
        const Texture& texture = *camera->GetTarget();
        Target& target = m_Targets.Get(texture);
        target.Begin(std::max(texture.m_Width, 1), std::max(texture.m_Height, 1), Target::Kind::Color);
        DrawCameras(world, {camera}, frame, m_Other, target, {});
    }
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](const Camera* a, const Camera* b) { return a->GetDepth() < b->GetDepth(); });
    m_Picture.Begin(width, height, Target::Kind::ColorAndDepth);
    DrawCameras(world, cameras, frame, m_Scene, m_Picture, quality);

    m_Size = picture.GetSize();
    m_Picture.Bind();
    frame.SetFlat();
    m_HasFine = false;
    m_Widgets.Draw(world.Get<Screen>().Draw(), m_Size, width, height, [&](const DrawCommand& command) {
        DrawModels(command, frame, static_cast<float>(world.GetClock().m_GameTime), quality);
    });
    if (!m_HasFine) m_Fine.reset();
}

// Figures among the widgets would have steps at their edges. So they are drawn larger, upon what is there
// already.
void Painter::DrawModels(const DrawCommand& command, Frame& frame, float time, const Quality& quality) {
    const int width = m_Picture.GetWidth(), height = m_Picture.GetHeight();
    const int zoom = quality.m_Scale < 1 || height > kDense ? 1 : 2;
    frame.Aim(*command.m_Camera, width * zoom, height * zoom, time);
    if (zoom == 1) return m_Stage.DrawModels(command.m_Models, *command.m_Camera, frame);
    const Rect all{{}, {static_cast<float>(width), static_cast<float>(height)}};
    const Rect cover = m_Stage.GetCover(command.m_Models, *command.m_Camera, all.m_High);
    const Rect part = GetScissor().And(cover).And(all);
    if (part.IsEmpty()) return;
    m_HasFine = true;
    if (!m_Fine) m_Fine.emplace();
    m_Fine->Begin(width * zoom, height * zoom, Target::Kind::ColorAndDepth);
    SetScissor(part, zoom);
    CopyColors(m_Picture, *m_Fine, GL_NEAREST);
    m_Fine->Bind();
    m_Stage.DrawModels(command.m_Models, *command.m_Camera, frame);
    SetScissor(part, 1);
    CopyColors(*m_Fine, m_Picture, GL_LINEAR);
    m_Picture.Bind();
}

void Painter::Rehearse(World& world, std::span<const Shared<Asset>> shaders, int width, int height,
                       const Quality& quality) {
    m_IsRehearsal = true;
    m_Stage.BeginRehearsal(shaders);
    Draw(world, width, height, quality);
    m_Widgets.Rehearse(world.Get<Screen>().Draw(), m_Size);
    m_Stage.EndRehearsal();
    m_IsRehearsal = false;
}

bool Painter::HasGraphicsCard() {
    const auto* text = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view name = text ? text : "";
    return name.find("llvmpipe") == name.npos && name.find("softpipe") == name.npos;
}

void Painter::Draw(DeveloperWindows& windows) {
    m_Picture.Bind();
    m_Widgets.Draw(windows.Draw(), m_Size, m_Picture.GetWidth(), m_Picture.GetHeight());
}

// Each one over the picture of those before it.
void Painter::DrawCameras(World& world, const std::vector<const Camera*>& cameras, Frame& frame,
                          Target& scene, const Target& to, const Quality& quality) {
    const auto scale = [&](int pixels) {
        return std::max(static_cast<int>(static_cast<float>(pixels) * quality.m_Scale), 1);
    };
    const int width = scale(to.GetWidth()), height = scale(to.GetHeight());
    const Ptr<SceneLook> look = world.Get<Picture>().GetLook();
    scene.Begin(width, height, Target::Kind::ColorAndDepth, quality.m_Samples);
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    const ScreenFilter* filter = nullptr;
    for (size_t i = 0; i < cameras.size(); ++i) {
        const Camera* camera = cameras[i];
        const bool isFirst = i == 0;
        frame.Aim(*camera, width, height, static_cast<float>(world.GetClock().m_GameTime));
        if (!isFirst) {
            glDepthMask(GL_TRUE);
            glClear(GL_DEPTH_BUFFER_BIT);
        }
        uint32_t layers = camera->GetLayers();
        for (size_t later = i + 1; later < cameras.size(); ++later) layers &= ~cameras[later]->GetLayers();
        const std::function<void()> drawBackdrop = [&] { m_Backdrop.Draw(*look, frame); };
        m_Stage.Draw(*camera, layers, frame, isFirst && look ? drawBackdrop : nullptr);
        if (isFirst && camera->GetLayers() & layers::Mask(layers::Ground))  // which lamps shine on
            m_Lamps.Draw(world.Get<Picture>().GetLights(), frame);
        const Ptr<ScreenFilter> own = camera->GetObject().Get<ScreenFilter>();
        if (own && (own->IsRunning() || m_IsRehearsal)) filter = own;
    }
    scene.Join();
    if (m_IsRehearsal) m_Finish.Draw(scene, nullptr, to, &scene == &m_Other);
    m_Finish.Draw(scene, filter, to, &scene == &m_Other, m_IsRehearsal);
    for (const Camera* camera : cameras) m_Steps.Run(camera->GetObject(), to);
}

void Painter::Show() const {
    const int width = m_Picture.GetWidth(), height = m_Picture.GetHeight();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_Picture.GetFrame());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

const std::vector<uint8_t>& Painter::Read() {
    const int width = m_Picture.GetWidth(), height = m_Picture.GetHeight();
    const size_t row = static_cast<size_t>(width) * 4;
    m_Pixels.resize(row * static_cast<size_t>(height));
    glBindFramebuffer(GL_FRAMEBUFFER, m_Picture.GetFrame());
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, m_Pixels.data());
    for (size_t top = 0, bottom = static_cast<size_t>(height) - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(&m_Pixels[top * row], &m_Pixels[top * row] + row, &m_Pixels[bottom * row]);
    return m_Pixels;
}

void Painter::Save(const std::string& png) {
    const std::vector<uint8_t>& pixels = Read();
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(m_Picture.GetWidth());
    image.height = static_cast<png_uint_32>(m_Picture.GetHeight());
    image.format = PNG_FORMAT_RGBA;
    if (!png_image_write_to_file(&image, png.c_str(), 0, pixels.data(), 0, nullptr))
        throw std::runtime_error("cannot write " + png);
}

}  // namespace game
