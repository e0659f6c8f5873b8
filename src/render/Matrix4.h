#pragma once

#include "base/Maths.h"

namespace game {

// As the graphics card takes it: column by column.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    Matrix4() = default;
    explicit Matrix4(const Matrix& a)
        : m{a.x.x, a.x.y, a.x.z, 0, a.y.x,  a.y.y,  a.y.z,  0,
            a.z.x, a.z.y, a.z.z, 0, a.at.x, a.at.y, a.at.z, 1} {}

    Matrix4 operator*(const Matrix4& o) const {
        Matrix4 r;
        for (int column = 0; column < 4; ++column)
            for (int row = 0; row < 4; ++row) {
                float sum = 0;
                for (int k = 0; k < 4; ++k) sum += m[k * 4 + row] * o.m[column * 4 + k];
                r.m[column * 4 + row] = sum;
            }
        return r;
    }
};

}  // namespace game
