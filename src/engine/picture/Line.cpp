#include "engine/picture/Line.h"

namespace game {

const ClassOf<Line, EffectRenderer> Line::s_Class{
    "Line",
    Field("Width", &Line::m_Width),
    Method("GetPosition", &Line::GetPosition),
    Method("SetPosition", &Line::SetPosition),
};

void Line::SetPosition(int index, Vec3 place) {
    if (index == 0) m_From = place;
    if (index == 1) m_To = place;
}

void Line::Advance(float) {
    BeginMesh();
    if (const Vec3 side = Normalized(m_To - m_From) * (m_Width / 2); side != Vec3{})
        AddQuad(
            {{m_To, -side, {0, 0}}, {m_To, side, {1, 0}}, {m_From, side, {1, 1}}, {m_From, -side, {0, 1}}},
            m_Color, Sort::Ribbon);
    EndMesh();
}

}  // namespace game
