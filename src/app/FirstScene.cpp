#include "app/FirstScene.h"

namespace game {

const ClassOf<Keys, Component> Keys::s_Class{
    "Keys",
    Method("IsHeld", &Keys::IsHeld),
    Method("WentDown", &Keys::WentDown),
    Property("Way", &Keys::GetWay),
};

const ClassOf<Walker, Component> Walker::s_Class{
    "Walker",
    Field("OnPath", &Walker::m_OnPath),
    Field("OnEvent", &Walker::m_OnEvent),
    Method("Seek", &Walker::Seek),
    Method("AniEventCallback", &Walker::AniEventCallback),
};

Vec2 Keys::GetWay() const {
    const Input& input = GetWorld().GetInput();
    const Vec3 way = Normalized({input.GetAxis("Horizontal"), input.GetAxis("Vertical"), 0});
    return {way.x, way.y};
}

void Walker::Seek(Vec3 goal) {
    GetWorld().Get<Paths>().Search(GetObject(), GetObject().GetPosition(), goal, On(&Walker::HearPath, this));
}

void Walker::HearPath(const Path& path) {
    if (m_OnPath) m_OnPath->OnEvent(Value::Borrow(path));
}

void Walker::AniEventCallback(std::string_view text) {
    if (m_OnEvent) m_OnEvent->OnEvent(Value::Borrow(text));
}

}  // namespace game
