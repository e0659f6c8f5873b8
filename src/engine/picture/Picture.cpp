#include "engine/picture/Picture.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Light.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/SceneLook.h"

namespace game {

void Picture::Add(Camera& camera) { m_Cameras.emplace_back(&camera); }
void Picture::Add(Light& light) { m_Lights.emplace_back(&light); }
void Picture::Add(Renderer& renderer) { m_Renderers.emplace_back(&renderer); }
void Picture::Add(SceneLook& look) { m_Looks.emplace_back(&look); }

template <class T>
std::vector<T*> Picture::Collect(std::vector<Ref<T>>& all) {
    std::erase_if(all, [](const Ref<T>& one) { return !one; });
    std::vector<T*> running;
    for (const Ref<T>& one : all)
        if (one->IsRunning()) running.push_back(one.Get());
    return running;
}

std::vector<Camera*> Picture::GetCameras() { return Collect(m_Cameras); }
std::vector<Light*> Picture::GetLights() { return Collect(m_Lights); }

std::vector<Renderer*> Picture::GetRenderers() {
    std::vector<Renderer*> running = Collect(m_Renderers);
    std::erase_if(running, [](const Renderer* one) { return one->m_DrawnBy && one->m_DrawnBy->IsRunning(); });
    return running;
}

std::vector<Renderer*> Picture::GetAllRenderers() {
    GetRenderers();  // lets go of those that are gone
    return {m_Renderers.begin(), m_Renderers.end()};
}

Ptr<Camera> Picture::GetMainCamera() {
    for (Camera* camera : GetCameras())
        if (camera->IsMain()) return camera;
    return nullptr;
}

Ptr<SceneLook> Picture::GetLook() {
    const Ptr<SceneLook> active = m_Scene ? m_Scene->GetBelow<SceneLook>() : nullptr;
    if (active && active->IsRunning()) return active;
    const std::vector<SceneLook*> looks = Collect(m_Looks);
    return looks.empty() ? nullptr : looks.back();
}

}  // namespace game
