#include "render/Spheres.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/picture/Mesh.h"

namespace game {
namespace {

constexpr int kSize = 128, kKinds = 5;

float Step(float from, float to, float x) {  // smooth; also falling, when from > to
    const float part = Clamp((x - from) / (to - from), 0, 1);
    return part * part * (3 - 2 * part);
}

struct Light {
    Vec3 m_Color;
    float m_Shine;
};

Light Reflect(int kind, Vec3 n) {
    const Vec3 sun = Normalized({-0.45f, 0.72f, 0.55f});
    const float half = Dot(n, sun) * 0.5f + 0.5f;
    const float lit = Step(0.44f, 0.60f, half) * 0.72f + half * 0.28f;  // nearly two tones
    const float fromBelow = Step(0.1f, -0.9f, n.y) * Step(0.9f, 0.2f, n.z);
    const float shine = Dot(n, Normalized(sun + Vec3{0, 0, 1}));
    if (kind == Mesh::Cloth)
        return {Lerp(Vec3{0.46f, 0.36f, 0.72f}, {1.10f, 1.03f, 0.94f}, lit) +
                    Vec3{0.30f, 0.16f, 0.22f} * fromBelow,
                Step(0.88f, 0.99f, shine) * 0.35f};
    if (kind == Mesh::Skin)
        return {Lerp(Vec3{0.80f, 0.44f, 0.50f}, {1.12f, 1.04f, 0.98f}, lit) +
                    Vec3{0.25f, 0.10f, 0.10f} * fromBelow,
                Step(0.90f, 0.99f, shine) * 0.5f};
    // Metal and hair show a bright sky above a dark horizon.
    const float high = n.y - 0.25f * n.x;
    const float band = Step(-0.05f, 0.12f, high) * (1 - 0.45f * Step(0.35f, 0.75f, high));
    return {Lerp(Vec3{0.34f, 0.27f, 0.48f}, {1.36f, 1.22f, 1.04f}, band * 0.8f + half * 0.2f) +
                Vec3{0.5f, 0.28f, 0.30f} * (Step(-0.45f, -0.8f, high) * 0.8f),
            kind == Mesh::Metal ? Step(0.93f, 0.975f, shine) : Step(0.88f, 0.99f, shine) * 0.35f};
}

}  // namespace

unsigned MakeSpheres() {
    std::vector<uint8_t> texels;
    texels.reserve(size_t{kSize} * kSize * kKinds * 4);
    for (int kind = 0; kind < kKinds; ++kind)
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x) {
                const auto across = [](int i) {
                    return ((static_cast<float>(i) + 0.5f) / kSize * 2 - 1) / 0.98f;
                };
                Vec3 flat{across(x), across(y), 0};
                if (const float length = Length(flat); length > 1) flat = flat * (1 / length);
                flat.z = std::sqrt(std::max(0.0f, 1 - Dot(flat, flat)));
                const Light light = Reflect(kind, flat);
                for (const float part : {light.m_Color.x, light.m_Color.y, light.m_Color.z})
                    texels.push_back(ToByte(part * 0.5f));
                texels.push_back(ToByte(light.m_Shine));
            }
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, kSize, kSize, kKinds, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texels.data());
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

}  // namespace game
