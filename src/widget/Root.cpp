#include "widget/Root.h"

#include "engine/Settings.h"
#include "engine/picture/Camera.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<WidgetRoot, Component> WidgetRoot::s_Class{"WidgetRoot"};

const ClassOf<WidgetCamera, Component> WidgetCamera::s_Class{
    "WidgetCamera",
    Method("HitTest", &WidgetCamera::HitTest),
};

const ClassOf<Anchor, Component> Anchor::s_Class{
    "Anchor",
    Field("Side", &Anchor::m_Side),
    Field("ForThumbs", &Anchor::m_ForThumbs),
};

void WidgetRoot::OnCreated() {
    constexpr float kScale = 2 / settings::kInterfaceHeight;
    GetObject().SetScale({kScale, kScale, kScale});
}

void WidgetRoot::OnEnabled() { GetWorld().Get<Screen>().m_Roots.push_back(this); }
void WidgetRoot::OnDisabled() { std::erase(GetWorld().Get<Screen>().m_Roots, this); }

Camera& WidgetCamera::GetCamera() const {
    if (const Ptr<Camera> camera = GetObject().Get<Camera>()) return *camera;
    Camera& camera = GetObject().Add<Camera>();
    camera.SetHeight(1);
    camera.SetLayers(layers::Mask(GetObject().GetLayer()));
    return camera;
}

Ptr<Object> WidgetCamera::HitTest(Vec2 at, uint32_t layers) const {
    return GetWorld().Get<Screen>().HitTest(at, layers);
}

void WidgetCamera::OnCreated() { m_Height = GetCamera().GetHeight(); }

void WidgetCamera::Follow() {
    const float design = GetWorld().Get<Screen>().GetDesignHeight();
    GetCamera().SetHeight(m_Height * design / settings::kInterfaceHeight);
}

void WidgetCamera::OnEnabled() {
    GetWorld().Get<Screen>().m_Cameras.push_back(this);
    Follow();
}
void WidgetCamera::OnDisabled() { std::erase(GetWorld().Get<Screen>().m_Cameras, this); }

void Anchor::OnEnabled() {
    GetWorld().Get<Screen>().m_Anchors.push_back(this);
    Follow();
}
void Anchor::OnDisabled() { std::erase(GetWorld().Get<Screen>().m_Anchors, this); }

void Anchor::Follow() {
    const Screen& screen = GetWorld().Get<Screen>();
    const Rect area = screen.GetSafeArea();
    const Vec2 at{area.m_Low.x + area.Size().x * ColumnOf(m_Side),
                  area.m_High.y - area.Size().y * RowOf(m_Side)};
    const Vec2 fromCentre = screen.ToDesign(at - screen.GetSize() * 0.5f);
    GetObject().SetLocalPosition({fromCentre.x, fromCentre.y, 0});
    if (m_ForThumbs) GetObject().SetScale(Vec3{1, 1, 1} * screen.GetThumbZoom());
}

}  // namespace game
