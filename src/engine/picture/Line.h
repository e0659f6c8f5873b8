#pragma once

#include "engine/picture/EffectRenderer.h"

namespace game {

// A picture stretched from one point to another, such as a beam between two fighters. Its upper edge is at
// the second point.
class Line final : public EffectRenderer {
public:
    static const ClassOf<Line, EffectRenderer> s_Class;

    Vec3 GetPosition(int index) const { return index == 0 ? m_From : m_To; }
    void SetPosition(int index, Vec3 place);  // 0 or 1, in the world; others change nothing

    float m_Width = 0.2f;

private:
    void Advance(float seconds) override;

    Vec3 m_From, m_To;
};

}  // namespace game
