#include "render/Finish.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>

#include "render/Program.h"

namespace game {
namespace {

constexpr int kBloomHeight = 144;  // lines of the small picture that blooms; softer than the eye can tell
constexpr int kSoftwareHeight = 72;
constexpr float kSoftHeight = 360;  // of the picture that blurs

// One triangle that covers everything.
constexpr char kVertex[] = R"(#version 300 es
precision highp float;
uniform float up;
out vec2 vUv;
void main() {
    vUv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(vUv * 2.0 - 1.0, 0, 1);
    gl_Position.y *= up;
})";

constexpr char kHead[] = R"(#version 300 es
precision highp float;
in vec2 vUv;
uniform sampler2D picture;
out vec4 color;
)";

constexpr char kShrink[] = R"(
uniform vec2 apart;      // between the four samples
uniform vec4 bright;     // colour of what blooms by being bright; how bright that must be, 9 = never
vec3 Take(vec2 uv) {
    vec4 c = texture(picture, uv);
    float most = max(c.r, max(c.g, c.b));
    return c.rgb * c.a + c.rgb * bright.rgb * max(most - bright.a, 0.0) / max(most, 0.001);
}
void main() {
    vec2 x = vec2(apart.x, 0), y = vec2(0, apart.y);
    color = vec4((Take(vUv - x - y) + Take(vUv + x - y) + Take(vUv - x + y) + Take(vUv + x + y)) * 0.25, 1);
})";

// Each sample lies between two texels and so takes both.
constexpr char kSoften[] = R"(
uniform vec2 apart;
void main() {
    vec3 sum = texture(picture, vUv).rgb * 0.1063;
    sum += (texture(picture, vUv + apart * 1.4793).rgb + texture(picture, vUv - apart * 1.4793).rgb) * 0.1925;
    sum += (texture(picture, vUv + apart * 3.4520).rgb + texture(picture, vUv - apart * 3.4520).rgb) * 0.1399;
    sum += (texture(picture, vUv + apart * 5.4249).rgb + texture(picture, vUv - apart * 5.4249).rgb) * 0.0772;
    sum += (texture(picture, vUv + apart * 7.3982).rgb + texture(picture, vUv - apart * 7.3982).rgb) * 0.0372;
    color = vec4(sum, 1);
})";

constexpr char kFinish[] = R"(
uniform sampler2D glow;
uniform vec2 texel;  // 0 = the picture is smooth already
// Where colours change suddenly, mixes in what is around, so that edges show no steps.
vec3 Smooth() {
#ifdef EXACT  // each sample costs, and one of a single pixel costs least
    ivec2 most = textureSize(picture, 0) - 1, at = ivec2(vUv * vec2(most + 1));
    vec3 c = texelFetch(picture, at, 0).rgb;
    vec3 a = texelFetch(picture, min(at + 1, most), 0).rgb, b = texelFetch(picture, max(at - 1, 0), 0).rgb;
    vec3 way = abs(a - b) * 0.5;
    return mix(c, c * 0.5 + (a + b) * 0.25, smoothstep(0.04, 0.2, max(way.r, max(way.g, way.b))) * 0.8);
#elif defined(SOFTWARE)
    vec3 c = texture(picture, vUv).rgb;
    vec3 a = texture(picture, vUv + texel * 0.5).rgb, b = texture(picture, vUv - texel * 0.5).rgb;
    vec3 way = abs(a - b);
    return mix(c, (a + b) * 0.5, smoothstep(0.04, 0.2, max(way.r, max(way.g, way.b))) * 0.8);
#else
    vec3 c = texture(picture, vUv).rgb;
    if (texel.x == 0.0) return c;
    vec2 up = texel * 0.5, down = vec2(up.x, -up.y);  // each sample takes four pixels
    vec3 ne = texture(picture, vUv + up).rgb, sw = texture(picture, vUv - up).rgb;
    vec3 se = texture(picture, vUv + down).rgb, nw = texture(picture, vUv - down).rgb;
    vec3 apart = max(max(ne, sw), max(se, nw)) - min(min(ne, sw), min(se, nw));
    float edge = max(apart.r, max(apart.g, apart.b));
    return mix(c, (ne + sw + se + nw) * 0.25, smoothstep(0.05, 0.25, edge) * 0.75);
#endif
}
#ifdef FILTER
uniform sampler2D soft, table;
uniform vec4 strength;  // of the bloom, of the blur, of the colour table, of the darker corners
uniform float slices;   // of the colour table
uniform vec4 grade;     // contrast, brightness, saturation, gamma
uniform float exposure;
#endif
void main() {
    vec3 c = Smooth();
#ifdef FILTER
    c = mix(c, texture(soft, vUv).rgb, strength.y);
    c += texture(glow, vUv).rgb * strength.x;
    float corners = strength.w;
#else
    c += texture(glow, vUv).rgb * 0.55;
    const float corners = 0.20;
#endif
    vec2 q = vUv * 2.0 - 1.0;
    c *= 1.0 - corners * smoothstep(0.5, 1.9, dot(q, q));
    c = mix(c, c * c * (3.0 - 2.0 * c), 0.25);
    c = mix(vec3(dot(c, vec3(0.3, 0.6, 0.1))), c, 1.08);
#ifdef FILTER
    c = max(c * exposure + grade.y, 0.0);
    c = (c - 0.5) * grade.x + 0.5;
    c = mix(vec3(dot(c, vec3(0.3, 0.6, 0.1))), c, grade.z);
    c = pow(clamp(c, 0.0, 1.0), vec3(grade.w));
    if (strength.z > 0.0) {
        float blue = c.b * (slices - 1.0), low = floor(blue);
        vec2 uv = vec2((c.r * (slices - 1.0) + 0.5) / (slices * slices), (c.g * (slices - 1.0) + 0.5) / slices);
        vec3 a = texture(table, uv + vec2(low / slices, 0)).rgb;
        vec3 b = texture(table, uv + vec2(min(low + 1.0, slices - 1.0) / slices, 0)).rgb;
        c = mix(c, mix(a, b, blue - low), strength.z);
    }
#endif
    color = vec4(c, 1);
})";

int Find(unsigned program, const char* name) { return glGetUniformLocation(program, name); }

// 0 changes nothing, -1 takes all away, 1 doubles.
float Factor(float value) { return std::max(1 + value, 0.0f); }

}  // namespace

Finish::Finish(const CameraTargets& targets)
    : m_Shrink(MakeProgram(kVertex, std::string(kHead) + kShrink)),
      m_Soften(MakeProgram(kVertex, std::string(kHead) + kSoften)),
      m_Textures(targets, TextureCache::Use::World) {
    glGenVertexArrays(1, &m_Array);
    for (const unsigned program : {m_Shrink, m_Soften}) {
        glUseProgram(program);
        glUniform1f(Find(program, "up"), 1);
    }
}

unsigned Finish::GetProgram(bool isFiltered, bool isExact) {
    unsigned& program = m_Programs[isFiltered][isExact];
    if (program) return program;
    const std::string version = "#version 300 es\n";
    program =
        MakeProgram(kVertex, version + (isFiltered ? "#define FILTER\n" : "") +
                                 (isExact ? "#define EXACT\n" : "") + (kHead + version.size()) + kFinish);
    glUseProgram(program);
    int unit = 0;
    for (const char* name : {"picture", "glow", "soft", "table"}) glUniform1i(Find(program, name), unit++);
    return program;
}

void Finish::Fill(unsigned program, unsigned texture) {
    glUseProgram(program);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void Finish::Blur(Target& target, Target& spare, float apart) {
    glUseProgram(m_Soften);
    const int place = Find(m_Soften, "apart");
    spare.Begin(target.GetWidth(), target.GetHeight(), Target::Kind::Color);
    glUniform2f(place, apart / static_cast<float>(target.GetWidth()), 0);
    Fill(m_Soften, target.GetTexture());
    target.Bind();
    glUniform2f(place, 0, apart / static_cast<float>(target.GetHeight()));
    Fill(m_Soften, spare.GetTexture());
}

void Finish::Draw(const Target& from, const ScreenFilter* filter, const Target& to, bool isTexture,
                  bool isRehearsal) {
    glBindVertexArray(m_Array);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);

    const int height = m_IsSoftware ? kSoftwareHeight : kBloomHeight;
    const int width = std::max(1, height * from.GetWidth() / std::max(from.GetHeight(), 1));
    m_Glow.Begin(width, height, Target::Kind::Color);
    glUseProgram(m_Shrink);
    glUniform2f(Find(m_Shrink, "apart"), 0.25f / static_cast<float>(width),
                0.25f / static_cast<float>(height));
    const bool blooms = filter && filter->m_Bloom;
    const Color tint = blooms ? filter->m_BloomColor : Color{};
    glUniform4f(Find(m_Shrink, "bright"), tint.r, tint.g, tint.b, blooms ? filter->m_BloomThreshold : 9);
    Fill(m_Shrink, from.GetTexture());
    Blur(m_Glow, m_Spare, m_IsSoftware ? 0.5f : 1);

    const bool isExact =
        m_IsSoftware && from.GetWidth() == to.GetWidth() && from.GetHeight() == to.GetHeight();
    const unsigned program = GetProgram(filter, isExact);
    if (filter) {
        const bool blurs = isRehearsal || (filter->m_Blur && filter->m_BlurAmount > 0);
        if (blurs) {
            // The more it blurs, the smaller the picture that is enough for it.
            const float part = m_IsSoftware ? 0.5f : 1;
            const int lines = static_cast<int>(kSoftHeight * part / Clamp(filter->m_BlurAmount, 1, 8));
            m_Soft.Begin(std::max(1, lines * from.GetWidth() / std::max(from.GetHeight(), 1)), lines,
                         Target::Kind::Color);
            glBindFramebuffer(GL_READ_FRAMEBUFFER, from.GetFrame());
            glBlitFramebuffer(0, 0, from.GetWidth(), from.GetHeight(), 0, 0, m_Soft.GetWidth(), lines,
                              GL_COLOR_BUFFER_BIT, GL_LINEAR);
            const int passes = std::clamp(filter->m_NumberOfPasses, 1, 8);
            for (int i = 0; i < passes; ++i)
                Blur(m_Soft, m_SoftSpare, std::min(filter->m_BlurAmount, 1.0f) * part);
        }
        const bool hasTable = filter->m_Lut && filter->m_LutTexture && filter->m_LutDimension > 1;
        const bool grades = filter->m_ImageFiltering;
        glUseProgram(program);
        glUniform4f(Find(program, "strength"), 0.55f + (blooms ? filter->m_BloomAmount : 0), blurs ? 1 : 0,
                    hasTable ? filter->m_LutAmount : 0, filter->m_Vignette ? filter->m_VignetteValue : 0.20f);
        glUniform1f(Find(program, "slices"), static_cast<float>(filter->m_LutDimension));
        glUniform4f(Find(program, "grade"), grades ? Factor(filter->m_Contrast) : 1,
                    grades ? filter->m_Brightness : 0, grades ? Factor(filter->m_Saturation) : 1,
                    grades ? 1 / std::max(1 + filter->m_Gamma, 0.05f) : 1);
        glUniform1f(Find(program, "exposure"), grades ? std::exp2(std::min(filter->m_Exposure, 8.0f)) : 1);
        glActiveTexture(GL_TEXTURE2);
        glBindTexture(GL_TEXTURE_2D, m_Soft.GetTexture());
        m_Textures.Bind(3, hasTable ? filter->m_LutTexture.Get() : nullptr);
    }
    to.Bind();
    glUseProgram(program);
    glUniform1f(Find(program, "up"), isTexture ? -1 : 1);
    const bool isSmooth = from.GetWidth() > to.GetWidth() || from.GetSamples() > 1;
    glUniform2f(Find(program, "texel"), isSmooth ? 0 : 1 / static_cast<float>(from.GetWidth()),
                isSmooth ? 0 : 1 / static_cast<float>(from.GetHeight()));
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, m_Glow.GetTexture());
    Fill(program, from.GetTexture());
}

}  // namespace game
