#include "render/Lamps.h"

#include <GLES3/gl3.h>

namespace game {
namespace {

constexpr char kVertex[] = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 view, projection;
out vec2 vUv;
out vec3 vColor;
void main() {
    vUv = uv;
    vColor = color.rgb * color.a;
    gl_Position = projection * view * vec4(position, 1);
})";

constexpr char kFragment[] = R"(#version 300 es
precision highp float;
in vec2 vUv;
in vec3 vColor;
out vec4 color;
void main() {
    float near = max(1.0 - length(vUv), 0.0);
    color = vec4(vColor * near * near, 0);
})";

}  // namespace

Lamps::Lamps() : m_Triangles(kVertex, kFragment) {}

void Lamps::AddDisc(Vec3 centre, Vec3 right, Vec3 up, Color color, float strength) {
    color.a = strength;
    m_Triangles.AddDisc(centre, right, up, color);
}

void Lamps::Draw(const std::vector<Light*>& lights, const Frame& frame) {
    m_Triangles.m_Vertices.clear();
    const float* view = frame.m_View.m;
    const Vec3 right{view[0], view[4], view[8]}, up{view[1], view[5], view[9]},
        back{view[2], view[6], view[10]};
    for (const Light* light : lights) {
        if (light->m_Kind == Light::Kind::Directional || light->m_Intensity <= 0) continue;
        const Object& lamp = light->GetObject();
        const Vec3 at = lamp.GetPosition();
        const float foot = lamp.GetParent() ? lamp.GetParent()->GetPosition().y : at.y;
        const float range = light->m_Range;
        if (light->m_Kind == Light::Kind::Spot) {
            const Vec3 way = lamp.GetForward();
            const float away = way.y < 0 ? (at.y - foot) / -way.y : range;
            const float wide = away * std::tan(Clamp(light->m_Angle, 1, 170) * 0.00872664626f);
            const Vec3 along = Normalized({way.x, 0, way.z}) * (wide / std::max(-way.y, 0.2f));
            const Vec3 side = along != Vec3{} ? Normalized(Cross({0, 1, 0}, along)) * wide : Vec3{wide, 0, 0};
            const Vec3 middle = at + way * away;
            if (away < range)
                AddDisc({middle.x, foot + 0.03f, middle.z}, side, along != Vec3{} ? along : Vec3{0, 0, wide},
                        light->m_Color, light->m_Intensity * (1 - away / range));
        } else {
            AddDisc({at.x, foot + 0.03f, at.z}, Vec3{range, 0, 0}, Vec3{0, 0, range}, light->m_Color,
                    light->m_Intensity);
        }
        if (light->m_Halo > 0)
            AddDisc(at + back * 0.25f, right * (range * 0.62f), up * (range * 0.62f), light->m_Color,
                    light->m_Intensity * light->m_Halo);
    }
    if (m_Triangles.m_Vertices.empty()) return;
    m_Triangles.Send(GL_STREAM_DRAW);
    m_Triangles.Begin(frame);
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(m_Triangles.m_Vertices.size()));
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
}

}  // namespace game
