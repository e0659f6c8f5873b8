#include "art/interface/Bake.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

// Also from high to low.
void Cover(vec4& pixel, vec3 colour, float alpha) {
    pixel = vec4(colour * alpha, alpha) + pixel * (1 - alpha);
}

// A layer's distances at each texel of its sprite.
class LayerPainter {
public:
    LayerPainter(const SpriteText& sprite, const Layer& layer, Picture& picture)
        : m_Sprite(sprite), m_Layer(layer), m_Picture(picture) {
        for (int y = 0; y < picture.Height(); y++) {
            for (int x = 0; x < picture.Width(); x++) {
                m_Distances.push_back(Distance(layer.shapes, At(x, y)));
                if (m_Distances.back() >= 0) continue;
                m_Top = std::min(m_Top, At(x, y).y);
                m_Bottom = std::max(m_Bottom, At(x, y).y);
            }
        }
    }

    void Paint() const {
        for (int y = 0; y < m_Picture.Height(); y++)
            for (int x = 0; x < m_Picture.Width(); x++) Paint(x, y);
    }

private:
    vec2 At(int x, int y) const { return (vec2(x, y) + .5f) / float(m_Sprite.texels) - m_Sprite.size * .5f; }
    float DistanceAt(int x, int y) const {
        x = std::clamp(x, 0, m_Picture.Width() - 1);
        y = std::clamp(y, 0, m_Picture.Height() - 1);
        return m_Distances[size_t(y) * size_t(m_Picture.Width()) + size_t(x)];
    }
    float Covered(float distance) const {
        return glm::clamp(.5f - distance * float(m_Sprite.texels), 0.f, 1.f);
    }

    void Paint(int x, int y) const {
        vec4& pixel = m_Picture.At(x, y);
        const float distance = DistanceAt(x, y);
        if (m_Layer.shadow.z > 0) PaintShadow(pixel, At(x, y));
        if (m_Layer.finish == Finish::Glow) {
            Cover(pixel, m_Layer.top, m_Layer.alpha * Step(0, m_Layer.depth, -distance));
            return;
        }
        if (m_Layer.outline > 0)
            Cover(pixel, m_Layer.ink, m_Layer.alpha * Covered(distance - m_Layer.outline));
        const float covered = Covered(distance) * m_Layer.alpha;
        if (covered <= 0) return;
        if (m_Layer.finish == Finish::Heat) {
            Cover(pixel, vec3(HeatAt(distance)), covered);
            return;
        }
        const float way = glm::clamp((At(x, y).y - m_Top) / std::max(m_Bottom - m_Top, 1.f), 0.f, 1.f);
        const vec3 colour = glm::mix(m_Layer.top, m_Layer.bottom, Step(0, 1, way));
        Cover(pixel, m_Layer.bevel > 0 ? Lit(colour, x, y) : colour, covered);
    }

    void PaintShadow(vec4& pixel, vec2 at) const {
        const vec3 shadow = m_Layer.shadow;
        const float distance = Distance(m_Layer.shapes, at - vec2(0, shadow.x)) - m_Layer.outline;
        Cover(pixel, vec3(.07f, .03f, .17f), shadow.z * Step(shadow.y, -shadow.y, distance));
    }

    // Three even steps with short ways between them: edge, body, core.
    float HeatAt(float distance) const {
        const float in = -distance / m_Layer.depth;
        if (m_Layer.isSoft) return glm::clamp(in, 0.f, 1.f);
        return .34f * Step(.30f, .42f, in) + .16f * Step(.42f, .9f, in) + .5f * Step(.88f, 1.04f, in);
    }

    vec3 Lit(vec3 colour, int x, int y) const {
        const vec3 light = glm::normalize(vec3(-.45f, -.72f, .55f));
        const vec3 shine = glm::normalize(light + vec3(0, 0, 1));
        vec2 out(DistanceAt(x + 1, y) - DistanceAt(x - 1, y), DistanceAt(x, y + 1) - DistanceAt(x, y - 1));
        const float length = glm::length(out);
        out = length > 1e-4f ? out / length : vec2(0);
        const float low = 1 - glm::clamp(-DistanceAt(x, y) / m_Layer.bevel, 0.f, 1.f);
        const vec3 normal(out * low, std::sqrt(1 - low * low));

        const float half = glm::dot(normal, light) * .5f + .5f;
        const float lit = Step(.40f, .62f, half) * .72f + half * .28f;
        colour *= colour * glm::mix(vec3(.50f, .36f, .66f), vec3(1.04f, 1.01f, .97f), lit);
        if (m_Layer.finish == Finish::Metal) {
            const float up = -normal.y;
            colour *= 1 + .55f * Step(.10f, .30f, up) * (1 - Step(.55f, .80f, up));
            colour += vec3(.20f, .10f, .10f) * Step(-.5f, -.9f, up);
        }
        const float gloss = m_Layer.gloss * (1 - Step(0, .9f, normal.z) * .55f);
        colour += vec3(1, .93f, .80f) * Step(.955f, .99f, glm::dot(normal, shine)) * gloss;
        return glm::sqrt(glm::clamp(colour, vec3(0), vec3(1)));
    }

    const SpriteText& m_Sprite;
    const Layer& m_Layer;
    Picture& m_Picture;
    std::vector<float> m_Distances;
    float m_Top = 1e9f, m_Bottom = -1e9f;
};

}  // namespace

Picture Bake(const SpriteText& sprite) {
    const glm::ivec2 size(sprite.size * float(sprite.texels));
    Picture picture(size.x, size.y);
    for (const Layer& layer : sprite.layers) LayerPainter(sprite, layer, picture).Paint();
    return picture;
}

}  // namespace art
