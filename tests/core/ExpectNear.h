#pragma once

#include <gtest/gtest.h>

#include "base/Maths.h"

namespace game {

inline void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT(Length(a - b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

}  // namespace game
