#include "engine/picture/Trail.h"

namespace game {
namespace {

constexpr float kStep = 0.05f;  // metres between two places that are kept
constexpr size_t kMost = 100;

}  // namespace

const ClassOf<Trail, EffectRenderer> Trail::s_Class{
    "Trail",
    Field("Time", &Trail::m_Time),
    Field("StartWidth", &Trail::m_StartWidth),
    Field("EndWidth", &Trail::m_EndWidth),
    Method("Clear", &Trail::Clear),
};

void Trail::Advance(float seconds) {
    for (Point& point : m_Points) point.m_Age += seconds;
    std::erase_if(m_Points, [&](const Point& point) { return !(point.m_Age < m_Time); });
    const Vec3 place = GetObject().GetPosition();
    const size_t count = m_Points.size();
    // The last point goes with the object until it is far enough from the one before.
    if (count >= 2 && Distance(m_Points[count - 2].m_Place, place) < kStep) m_Points.back() = {place, 0};
    else m_Points.push_back({place, 0});
    if (m_Points.size() > kMost) m_Points.erase(m_Points.begin());

    BeginMesh();
    const size_t last = m_Points.size() - 1;
    const auto sideAt = [&](size_t i) {
        const Vec3 way = m_Points[std::min(i + 1, last)].m_Place - m_Points[i > 0 ? i - 1 : 0].m_Place;
        return Normalized(way) * (Lerp(m_StartWidth, m_EndWidth, m_Points[i].m_Age / m_Time) / 2);
    };
    for (size_t i = 0; i < last; ++i) {
        const Vec3 from = m_Points[i].m_Place, to = m_Points[i + 1].m_Place;
        const float low = m_Points[i].m_Age / m_Time, high = m_Points[i + 1].m_Age / m_Time;
        const Vec3 fromSide = sideAt(i), toSide = sideAt(i + 1);
        Color color = m_Color;
        color.a *= 1 - low;
        AddQuad({{to, -toSide, {0, high}},
                 {to, toSide, {1, high}},
                 {from, fromSide, {1, low}},
                 {from, -fromSide, {0, low}}},
                color, Sort::Ribbon);
    }
    EndMesh();
}

}  // namespace game
