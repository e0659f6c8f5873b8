#pragma once

#include <algorithm>

#include "base/Maths.h"

namespace game {

// A rectangle between its lowest and highest corner; y goes up.
struct Rect {
    Vec2 m_Low, m_High;

    bool operator==(const Rect&) const = default;
    Vec2 Size() const { return m_High - m_Low; }
    Vec2 Centre() const { return (m_Low + m_High) * 0.5f; }
    bool IsEmpty() const { return m_High.x <= m_Low.x || m_High.y <= m_Low.y; }
    bool Holds(Vec2 p) const {
        return p.x >= m_Low.x && p.x <= m_High.x && p.y >= m_Low.y && p.y <= m_High.y;
    }
    Rect And(const Rect& o) const {  // what both cover
        return {{std::max(m_Low.x, o.m_Low.x), std::max(m_Low.y, o.m_Low.y)},
                {std::min(m_High.x, o.m_High.x), std::min(m_High.y, o.m_High.y)}};
    }
    Rect Or(const Rect& o) const {  // what holds both; an empty one adds nothing
        if (IsEmpty()) return o;
        if (o.IsEmpty()) return *this;
        return {{std::min(m_Low.x, o.m_Low.x), std::min(m_Low.y, o.m_Low.y)},
                {std::max(m_High.x, o.m_High.x), std::max(m_High.y, o.m_High.y)}};
    }
};

}  // namespace game
