#pragma once

#include "widget/Widget.h"

namespace game {

class Camera;

// The top of a tree of widgets: makes 720 of its units as high as 2 units of the world, and as the window,
// unless that is narrower than 4:3.
class WidgetRoot : public Component {
public:
    static const ClassOf<WidgetRoot, Component> s_Class;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
};

// Makes the camera on its object show widgets. Without one it adds its own, for the object's layer. All of
// them stand at one place, so a ray from any of them passes the widgets of all layers.
class WidgetCamera : public Component {
public:
    static const ClassOf<WidgetCamera, Component> s_Class;

    Camera& GetCamera() const;
    Ptr<Object> HitTest(Vec2 at, uint32_t layers) const;  // the topmost one at a pixel of the window
    void Follow();                                        // the window's shape

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    float m_Height = 0;  // the camera's in a window that is not narrow
};

// Keeps its object at a side or corner of the window, clear of notches.
class Anchor : public Component {
public:
    static const ClassOf<Anchor, Component> s_Class;
    void Follow();

private:
    void OnEnabled() override;
    void OnDisabled() override;
    Side m_Side = Side::Centre;
    bool m_ForThumbs = false;  // what it holds is no larger than hands are
};

}  // namespace game
