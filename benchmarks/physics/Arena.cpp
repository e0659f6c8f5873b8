/*
 * Builds the ground, walls and crates of a test arena from fixed seeds as plain triangle and box
 * lists, which FillWorld turns into the engine's colliders. HeightAt is the one source of ground
 * height: the mesh, the crates and the runners' starting points all use it.
 */
#include "Arena.h"

using namespace game;

namespace {

// Two triangles that share the edge from a to c; the corners must go round the outline.
void Quad(std::vector<Vec3>& corners, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    corners.insert(corners.end(), {a, b, c, a, c, d});
}

// Each part is two quads high, hence four triangles: 118 parts make 472.
void Wall(std::vector<Vec3>& corners, Vec3 from, Vec3 to, float height, int parts) {
    const Vec3 way = (to - from) * (1.0f / static_cast<float>(parts)), half{0, height / 2, 0};
    for (int i = 0; i < parts; ++i, from += way)
        for (const Vec3 low : {from, from + half})
            Quad(corners, low, low + way, low + way + half, low + half);
}

}  // namespace

float Arena::HeightAt(float x, float z) const {
    const float inPart = std::fmod(x, kSize);
    float height = 0;
    // Waves 30 long, so two fit between 60 and 120. The height is 0 at both ends and meets the
    // flat part without a step.
    if (inPart > 60)
        height += 1.2f * (1 - std::cos((inPart - 60) * 0.2094395f)) * (0.6f + 0.4f * std::sin(z * 0.15f));
    // A ramp that reaches its top of 6 at about z = 87 and breaks off at inPart = 50.
    if (z > 70 && inPart < 50) height += std::min(6.0f, (z - 70) * 0.35f);
    return height;
}

Arena::Arena(int wide) : m_Wide(wide) {
    constexpr int kCells = 90;
    constexpr float kCell = kSize / kCells;
    const auto at = [this](int i, int j) {
        const float x = static_cast<float>(i) * kCell, z = static_cast<float>(j) * kCell;
        return Vec3{x, HeightAt(x, z), z};
    };
    // 90 by 90 cells of two triangles make 16,200 for each `wide`. This order of corners makes
    // them face up.
    for (int i = 0; i < kCells * wide; ++i)
        for (int j = 0; j < kCells; ++j)
            Quad(m_Ground, at(i, j), at(i, j + 1), at(i + 1, j + 1), at(i + 1, j));

    const float right = Size().x - 1, back = kSize - 1;
    const Vec3 corners[] = {{1, -1, 1}, {right, -1, 1}, {right, -1, back}, {1, -1, back}};
    // Parts about one unit long. Sides 0 and 2 run along x and grow with `wide`.
    for (int i = 0; i < 4; ++i) Wall(m_Walls, corners[i], corners[(i + 1) % 4], 14, i % 2 ? 118 : 118 * wide);

    // Walls and crates draw from one sequence, so one more draw changes all that follow.
    Random random(7);
    for (int i = 0; i < 10 * wide; ++i) {
        const Vec3 from{random.Float(10, right - 20), -1, random.Float(10, 100)};
        const float angle = random.Float(0, 6.28f);
        Vec3 to = from + Vec3{18 * std::cos(angle), 0, 18 * std::sin(angle)};
        to.x = Clamp(to.x, 3, right - 2);
        to.z = Clamp(to.z, 3, back - 2);
        const Vec3 side = Normalized(Cross(to - from, {0, 1, 0})) * 0.3f;
        // The four faces go round the wall in one direction and so all face outwards; it is 0.6
        // thick.
        Wall(m_Walls, from + side, to + side, 12, 20);
        Wall(m_Walls, to - side, from - side, 12, 20);
        Wall(m_Walls, to + side, to - side, 12, 1);
        Wall(m_Walls, from - side, from + side, 12, 1);
    }
    for (int i = 0; i < 60 * wide; ++i) {
        const float x = random.Float(5, right - 4), z = random.Float(5, 115);
        // Every third crate is low. The centre lies half the height above the ground there.
        const float height = i % 3 == 0 ? 0.28f : random.Float(0.6f, 2.6f);
        m_Crates.push_back({{x, HeightAt(x, z) + height / 2, z},
                            {random.Float(0.6f, 3.6f), height, random.Float(0.6f, 3.6f)},
                            random.Float(0, 180)});
    }
}

void Arena::FillWorld(Object& root) const {
    const auto add = [&](int layer, const std::vector<Vec3>& corners) {
        Object& object = root.AddChild("Mesh");
        object.SetLayer(layer);
        // Copies the corners, so the colliders do not depend on this Arena.
        object.Add<MeshCollider>().SetTriangles(std::make_shared<MeshCollider::Corners>(corners));
    };
    add(layers::Ground, m_Ground);
    add(layers::Wall, m_Walls);
    for (const Crate& crate : m_Crates) {
        Object& object = root.AddChild("Crate");
        object.SetLayer(layers::Obstacle);
        object.SetPosition(crate.m_At);
        object.SetEuler({0, crate.m_Yaw, 0});
        object.Add<BoxCollider>().SetSize(crate.m_Size);
    }
}

// Has its own seed, so changes to the arena's draws leave x and z alone. Runners start 3 above the
// ground.
std::vector<Runner> MakeRunners(const Arena& arena, int count) {
    Random random(11);
    std::vector<Runner> runners;
    for (int i = 0; i < count; ++i) {
        const float x = random.Float(4, arena.Size().x - 4), z = random.Float(4, arena.Size().z - 4);
        runners.push_back({{x, arena.HeightAt(x, z) + 3, z}, random.Float(3, 6), random.Float(0, 6.28f)});
    }
    return runners;
}
