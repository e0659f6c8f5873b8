#pragma once

#include "engine/Object.h"

namespace game {

// Has a method that layouts name.
class Bell : public Component {
public:
    static const ClassOf<Bell, Component> s_Class;
    int m_Rings = 0;

private:
    void OnRing() { ++m_Rings; }
};

}  // namespace game
