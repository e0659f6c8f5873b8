#pragma once

#include "engine/World.h"

namespace game {

class Camera;
class Light;
class Renderer;
class SceneLook;

// All that a world has to show, each kind in order of creation: world.Get<Picture>().
class Picture final : public System {
public:
    explicit Picture(World& world) : System(world, {}) {}

    // The window, in pixels. Sizes below 1 are ignored.
    Vec2 GetSize() const { return m_Size; }
    void SetSize(Vec2 pixels) {
        if (pixels.x >= 1 && pixels.y >= 1) m_Size = pixels;
    }
    // What the game wants its window to be; the program sees to it after the frame. Without a window nothing
    // happens.
    struct WindowWish {
        Vec2 m_Size;  // in pixels
        bool m_IsFullScreen = false;
    };
    void SetResolution(Vec2 pixels, bool isFullScreen) {
        if (pixels.x >= 1 && pixels.y >= 1) m_WindowWish = {pixels, isFullScreen};
    }
    std::optional<WindowWish> TakeWindowWish() { return std::exchange(m_WindowWish, std::nullopt); }
    float GetDensity() const { return m_Density; }  // pixels in an inch of the screen
    void SetDensity(float density) {
        if (density > 0) m_Density = density;
    }

    // How much the picture may cost, from 0 to 5, and how many refreshes of the screen each one stays.
    int GetQualityLevel() const { return m_QualityLevel; }
    void SetQualityLevel(int level) { m_QualityLevel = std::clamp(level, 0, 5); }
    int GetRefreshes() const { return m_Refreshes; }
    void SetRefreshes(int count) { m_Refreshes = std::clamp(count, 1, 2); }
    int GetFrameRate() const { return m_FrameRate; }  // pictures a second at most; 0 for no such limit
    void SetFrameRate(int rate) { m_FrameRate = std::max(rate, 0); }

    // Before play begins: whoever draws the world shall get ready for all that is loaded, and for the shaders
    // that figures may change to.
    void Rehearse(std::vector<Shared<Asset>> shaders) { m_Rehearsal = std::move(shaders); }
    std::optional<std::vector<Shared<Asset>>> TakeRehearsal() {
        return std::exchange(m_Rehearsal, std::nullopt);
    }

    std::vector<Camera*> GetCameras();  // those that run
    Ptr<Camera> GetMainCamera();        // the first one marked as such
    std::vector<Light*> GetLights();
    std::vector<Renderer*> GetRenderers();     // without those that another one draws
    std::vector<Renderer*> GetAllRenderers();  // also those that are hidden, and the templates'
    Ptr<SceneLook> GetLook();                  // of the active scene; without one, of the scene loaded last
    void SetScene(Ptr<Object> scene) { m_Scene = scene; }
    Ptr<Object> GetHero() const { return m_Hero.Get(); }  // who is seen through those before him
    void SetHero(Ptr<Object> figure) { m_Hero = figure; }

    void Add(Camera& camera);  // the components call these themselves
    void Add(Light& light);
    void Add(Renderer& renderer);
    void Add(SceneLook& look);

private:
    void Run(Phase) override {}
    template <class T>
    static std::vector<T*> Collect(std::vector<Ref<T>>& all);

    Vec2 m_Size{1280, 720};
    int m_QualityLevel = 2, m_Refreshes = 1, m_FrameRate = 0;
    float m_Density = 96;
    std::optional<WindowWish> m_WindowWish;
    std::optional<std::vector<Shared<Asset>>> m_Rehearsal;
    std::vector<Ref<Camera>> m_Cameras;
    std::vector<Ref<Light>> m_Lights;
    std::vector<Ref<Renderer>> m_Renderers;
    std::vector<Ref<SceneLook>> m_Looks;
    Ref<Object> m_Scene;  // the active one
    Ref<Object> m_Hero;
};

}  // namespace game
