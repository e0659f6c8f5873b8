#include "render/Backdrop.h"

#include <GLES3/gl3.h>

#include <cstdint>

namespace game {
namespace {

constexpr float kSkyAway = 60, kReach = 90;  // the sky's distance; how far it goes to each side
constexpr float kStep = 8;                   // the camera's way after which hills are built anew

constexpr char kVertex[] = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 view, projection;
uniform float shift;  // the sky goes along with the camera
uniform bool halo;    // shines over the hills, but not over the stage
out vec2 vUv;
out vec4 vColor;
void main() {
    vUv = uv;
    vColor = color;
    gl_Position = projection * view * vec4(position.x + shift, position.yz, 1);
    vec4 near = projection * vec4(0, 0, -34, 1);
    if (halo) gl_Position.z = near.z / near.w * gl_Position.w;
})";

constexpr char kFragment[] = R"(#version 300 es
precision highp float;
in vec2 vUv;
in vec4 vColor;
uniform bool halo;
uniform vec4 mist;  // and how much of it lies before everything
out vec4 color;
void main() {
    if (!halo) color = mix(vColor, vec4(mist.rgb, 0), mist.a);
    else {
        float near = max(1.0 - length(vUv), 0.0);
        color = vec4(vColor.rgb * near * near * 0.42 * (1.0 - mist.a), 0);
    }
})";

// All this is far beyond where fog ends. So only one that is thick on the stage itself reaches it.
float GetMist(const SceneLook::Fog& fog) {
    constexpr float kThin = 30, kThick = 24, kMost = 0.85f;  // where it ends
    return fog.m_On ? Clamp((kThin - fog.m_End) / (kThin - kThick), 0, 1) * kMost : 0;
}

// The same number between 0 and 1 for the same place, everywhere and always.
float Chance(int x, int y = 0, int z = 0) {
    uint32_t h = static_cast<uint32_t>(x) * 374761393u + static_cast<uint32_t>(y) * 668265263u +
                 static_cast<uint32_t>(z) * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return static_cast<float>((h ^ (h >> 16)) & 0xffffff) / 16777215.0f;
}

// A soft line through such numbers.
float Wave(float x, float row) {
    const float cell = std::floor(x), part = x - cell;
    const int column = static_cast<int>(cell), line = static_cast<int>(std::floor(row));
    const auto at = [&](int dx) {
        const auto value = [&](int y) { return Chance((column + dx) % 997, y % 997, 9); };
        return (value(line) + value(line + 1)) * 0.5f;  // every row is asked for in its middle
    };
    return Lerp(at(0), at(1), part * part * (3 - 2 * part));
}

struct Range {
    float m_Away, m_High, m_Foot;
};
Range GetRange(int range, SceneLook::Skyline skyline) {
    const float i = static_cast<float>(range);
    const bool isPeaks = skyline == SceneLook::Skyline::Peaks;
    return {55 - i * 9, isPeaks ? 13 - i * 3 : 7 - i * 1.2f, 4.5f - i * 1.7f};
}

float HeightAt(int range, SceneLook::Skyline skyline, float x) {
    const Range r = GetRange(range, skyline);
    const float i = static_cast<float>(range);
    return r.m_Foot +
           r.m_High * (0.5f * Wave(x * 0.06f + i * 17 + 200, 0.5f) +
                       0.3f * Wave(x * 0.16f + i * 5 + 300, 1.5f) + 0.06f * Wave(x * 0.9f + 500, 2.5f));
}

Color Solid(Color color, float glow = 0) { return {color.r, color.g, color.b, glow}; }

}  // namespace

Backdrop::Backdrop() : m_Triangles(kVertex, kFragment) {}

void Backdrop::AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color low, Color high) {
    m_Triangles.AddQuad({{{a, {}, low}, {b, {}, low}, {c, {}, high}, {d, {}, high}}});
}

void Backdrop::AddSky(const SceneLook& look) {
    const auto strip = [&](float low, float high, Color lowColor, Color highColor) {
        AddQuad({-kReach, low, kSkyAway}, {kReach, low, kSkyAway}, {kReach, high, kSkyAway},
                {-kReach, high, kSkyAway}, Solid(lowColor), Solid(highColor));
    };
    const SceneLook::Sky& sky = look.m_Sky;
    strip(60, 600, sky.m_Top, sky.m_Top);  // in tall windows
    strip(16, 60, sky.m_Middle, sky.m_Top);
    strip(1, 16, sky.m_Horizon, sky.m_Middle);
    strip(-40, 1, sky.m_Horizon, sky.m_Horizon);
    if (look.m_Sun.m_Size <= 0) return;
    const Vec3 sun{look.m_Sun.m_At.x, look.m_Sun.m_At.y, kSkyAway - 0.5f};
    constexpr int kCorners = 64;
    const auto rim = [&](int i) {
        const float angle = static_cast<float>(i) * 6.2831853f / kCorners;
        return sun + Vec3{std::cos(angle), std::sin(angle), 0} * look.m_Sun.m_Size;
    };
    for (int i = 0; i < kCorners; ++i)
        for (const Vec3 corner : {sun, rim(i), rim(i + 1)})
            m_Triangles.m_Vertices.push_back({corner, {}, Solid(look.m_Sun.m_Color)});
}

void Backdrop::AddTower(const SceneLook& look, int range, int place) {
    const SceneLook::Hills& hills = look.m_Hills;
    const bool isPeaks = hills.m_Skyline == SceneLook::Skyline::Peaks;
    if (Chance(place, range, 2) < (isPeaks ? 0.7f : 0.35f)) return;
    const float x = static_cast<float>(place - 4) * 11.5f + Chance(place, range, 1) * 7;
    const float away = GetRange(range, hills.m_Skyline).m_Away + 0.3f;  // their feet are behind the hill
    float y = HeightAt(range, hills.m_Skyline, x) - 1.2f;
    float width = (1.1f + Chance(place, range, 3) * 0.9f) * (1 + 0.1f * static_cast<float>(range));
    const Color wall = Solid(hills.m_Colors[static_cast<size_t>(range)] * Color{0.93f, 0.93f, 0.93f, 1});
    const Color window = Solid(hills.m_Windows, 0.6f);
    const auto block = [&](float low, float lowWidth, float high, float highWidth, Color color,
                           float nearer = 0) {
        const float z = away - nearer;
        AddQuad({x - lowWidth, low, z}, {x + lowWidth, low, z}, {x + highWidth, high, z},
                {x - highWidth, high, z}, color, color);
    };
    if (hills.m_Skyline == SceneLook::Skyline::Chimneys) {
        const float high = width * (5 + 3 * Chance(place, range, 4));
        width *= 1.1f;
        block(y, width * 0.75f, y + high, width * 0.42f, wall);
        block(y + high, width * 0.58f, y + high + width * 0.3f, width * 0.58f, wall);
        block(y + high + width * 0.3f, width * 0.36f, y + high + width * 0.42f, width * 0.30f, window);
        return;
    }
    const int floors = 2 + static_cast<int>(Chance(place, range, 4) * 3);
    for (int i = 0; i < floors; ++i) {
        const float high = width * 1.25f, eaves = width * 1.12f;
        block(y, width * 0.62f, y + high, width * 0.55f, wall);
        if (Chance(place, range, i + 20) > 0.45f)
            block(y + high * 0.35f, width * 0.14f, y + high * 0.7f, width * 0.14f, window, 0.1f);
        y += high;
        block(y + 0.12f * width, eaves, y + width * 0.55f, width * 0.45f, wall);
        block(y - 0.02f, width * 0.8f, y + 0.12f * width, eaves, wall);
        y += width * 0.5f;
        width *= 0.78f;
    }
    block(y, 0.08f, y + width * 1.6f, 0.02f, wall);
}

void Backdrop::AddHills(const SceneLook& look, int range, float x) {
    const SceneLook::Hills& hills = look.m_Hills;
    const float away = GetRange(range, hills.m_Skyline).m_Away;
    if (hills.m_Skyline != SceneLook::Skyline::None) {
        const int middle = static_cast<int>(std::floor((x - 2) / 11.5f));
        for (int i = middle; i < middle + 10; ++i) AddTower(look, range, i);
    }
    const Color color = Solid(hills.m_Colors[static_cast<size_t>(range)]);
    const Color foot = Solid(hills.m_Feet[static_cast<size_t>(range)]);
    float high = HeightAt(range, hills.m_Skyline, x - 60);
    for (float left = x - 60; left < x + 60; left += 0.5f) {
        const float next = HeightAt(range, hills.m_Skyline, left + 0.5f);
        AddQuad({left, -6, away}, {left + 0.5f, -6, away}, {left + 0.5f, next, away}, {left, high, away},
                foot, color);
        high = next;
    }
    // Tall windows show what is below.
    AddQuad({x - 60, -40, away}, {x + 60, -40, away}, {x + 60, -6, away}, {x - 60, -6, away}, foot, foot);
}

void Backdrop::Build(const SceneLook& look, float x) {
    m_Triangles.m_Vertices.clear();
    if (look.m_Hills.m_Colors.size() >= 3 && look.m_Hills.m_Feet.size() >= 3)
        for (int range = 2; range >= 0; --range) AddHills(look, range, x);
    m_SkyStart = m_Triangles.m_Vertices.size();
    AddSky(look);
    m_HaloStart = m_Triangles.m_Vertices.size();
    const Vec3 sun{look.m_Sun.m_At.x, look.m_Sun.m_At.y, kSkyAway - 1};
    const float size = look.m_Sun.m_Size * 3.27f;
    m_Triangles.AddDisc(sun, {size, 0, 0}, {0, size, 0}, look.m_Sun.m_Halo);
    m_Triangles.Send(GL_STATIC_DRAW);
    m_Sky = look.m_Sky;
    m_Sun = look.m_Sun;
    m_Hills = look.m_Hills;
    m_Built = x;
}

void Backdrop::Draw(const SceneLook& look, const Frame& frame) {
    // A camera that is lost far away has the hills of the last place where numbers are still fine enough.
    const float eye = std::isfinite(frame.m_Eye[0]) ? Clamp(frame.m_Eye[0], -50000, 50000) : 0;
    const float x = std::floor(eye / kStep + 0.5f) * kStep;
    const bool holds = m_Built == x && m_Sky == look.m_Sky && m_Sun == look.m_Sun && m_Hills == look.m_Hills;
    if (!holds || m_Triangles.m_Vertices.empty()) Build(look, x);
    const unsigned program = m_Triangles.Begin(frame);
    const int halo = glGetUniformLocation(program, "halo"), shift = glGetUniformLocation(program, "shift");
    const Color& mist = look.m_Fog.m_Color;
    glUniform4f(glGetUniformLocation(program, "mist"), mist.r, mist.g, mist.b, GetMist(look.m_Fog));
    glUniform1i(halo, 0);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glUniform1f(shift, 0);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(m_SkyStart));
    glUniform1f(shift, frame.m_Eye[0]);
    glDrawArrays(GL_TRIANGLES, static_cast<GLint>(m_SkyStart),
                 static_cast<GLsizei>(m_HaloStart - m_SkyStart));
    if (look.m_Sun.m_Size <= 0) return;
    glUniform1i(halo, 1);
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    glDrawArrays(GL_TRIANGLES, static_cast<GLint>(m_HaloStart), 6);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
}

}  // namespace game
