#pragma once

#include <memory>
#include <vector>

#include "base/Random.h"
#include "engine/physics/Physics.h"

// A walled ground with hills, inner walls and crates: some 20,000 triangles and 60 boxes for each `m_Wide`.
struct Arena {
    static constexpr float kSize = 120;

    struct Crate {
        game::Vec3 m_At, m_Size;
        float m_Yaw;
    };

    explicit Arena(int wide);
    float HeightAt(float x, float z) const;
    game::Vec3 Size() const { return {kSize * m_Wide, 0, kSize}; }
    void FillWorld(game::Object& root) const;

    int m_Wide;
    std::vector<game::Vec3> m_Ground, m_Walls;  // three corners for each triangle
    std::vector<Crate> m_Crates;
};

// Where the figures of a run start and which way they go; they turn now and then.
struct Runner {
    game::Vec3 m_Start;
    float m_Speed, m_Angle;

    game::Vec3 SpeedAt(int frame) const {
        const float angle = m_Angle + static_cast<float>(frame / 90) * 2;
        return {m_Speed * std::cos(angle), 0, m_Speed * std::sin(angle)};
    }
};
std::vector<Runner> MakeRunners(const Arena& arena, int count);
