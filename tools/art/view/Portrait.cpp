#include "art/view/Portrait.h"

#include <algorithm>
#include <cmath>

#include "art/view/Shading.h"

namespace art {
namespace {

constexpr float Degrees = 3.14159265f / 180;
constexpr int Samples = 4;         // across and down, for each texel
constexpr float Outline = .0075f;  // of the picture's height

struct Corner {
    vec3 screen;  // samples from the top left, and distance
    Surface surface;
    float outline;
};

// A picture with the distance of what it shows.
class Canvas {
public:
    explicit Canvas(int size)
        : m_Size(size), m_Colours(size, size), m_Depths(size_t(size) * size_t(size), 1e9f) {}

    int Size() const { return m_Size; }
    Picture& Colours() { return m_Colours; }

    // The front of a body, or its back grown into an outline.
    void Fill(const Corner (&corners)[3], bool isOutline) {
        const vec3 a = corners[0].screen, b = corners[1].screen, c = corners[2].screen;
        const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (isOutline ? area <= 0 : area >= 0) return;
        const vec3 low = glm::min(a, glm::min(b, c)), high = glm::max(a, glm::max(b, c));
        const int left = int(std::max(low.x, 0.f)), right = int(std::min(high.x + 1, float(m_Size)));
        const int top = int(std::max(low.y, 0.f)), bottom = int(std::min(high.y + 1, float(m_Size)));
        for (int y = top; y < bottom; y++) {
            for (int x = left; x < right; x++) {
                const vec2 p = vec2(x, y) + .5f;
                const float u = ((c.x - b.x) * (p.y - b.y) - (c.y - b.y) * (p.x - b.x)) / area;
                const float v = ((a.x - c.x) * (p.y - c.y) - (a.y - c.y) * (p.x - c.x)) / area;
                if (u >= 0 && v >= 0 && u + v <= 1) Put(x, y, corners, vec3(u, v, 1 - u - v), isOutline);
            }
        }
    }

private:
    void Put(int x, int y, const Corner (&corners)[3], vec3 shares, bool isOutline) {
        shares /= vec3(corners[0].screen.z, corners[1].screen.z, corners[2].screen.z);
        const float depth = 1 / (shares.x + shares.y + shares.z);
        float& known = m_Depths[size_t(y) * size_t(m_Size) + size_t(x)];
        if (depth >= known) return;
        known = depth;
        const auto mix = [&](auto Surface::*part) {
            return (corners[0].surface.*part * shares.x + corners[1].surface.*part * shares.y +
                    corners[2].surface.*part * shares.z) *
                   depth;
        };
        const Surface surface{mix(&Surface::normal), mix(&Surface::place), mix(&Surface::colour),
                              mix(&Surface::light), corners[0].surface.kind};
        const vec3 ink = glm::sqrt(surface.colour * .35f + vec3(.012f, .008f, .03f));
        m_Colours.At(x, y) = vec4(isOutline ? ink : Shade(surface), 1);
    }

    int m_Size;
    Picture m_Colours;
    std::vector<float> m_Depths;
};

class Camera {
public:
    Camera(const Portrait& portrait, int size) : m_Eye(portrait.eye), m_Size(float(size)) {
        const vec3 back = glm::normalize(portrait.eye - portrait.target);
        const vec3 right = glm::normalize(glm::cross(vec3(0, 1, 0), back));
        m_Turn = glm::transpose(mat3(right, glm::cross(back, right), back));
        const float half = portrait.lens * .5f * Degrees;
        m_Zoom = float(Cosine(half) / Sine(half)) * m_Size * .5f;
    }

    Corner See(const Actor::Vertex& vertex, const std::vector<mat4>& joints, bool isOutline) const {
        mat4 skin(0);
        for (int i = 0; i < 4; i++) skin += joints[vertex.joints[i]] * vertex.weights[i];
        const vec3 place = m_Turn * (Transform(skin, vertex.place) - m_Eye);
        const vec3 normal = m_Turn * glm::normalize(mat3(skin) * vertex.normal);
        vec2 screen = m_Size * .5f + vec2(place.x, -place.y) * (m_Zoom / -place.z);
        if (isOutline) {
            const vec2 out(normal.x, -normal.y);
            screen +=
                out / std::max(glm::length(out), 1e-5f) * Outline * m_Size * std::min(vertex.look.y, 2.f);
        }
        return {
            {screen, -place.z}, {normal, place, vertex.colour, vertex.light, vertex.look.x}, vertex.look.y};
    }

private:
    vec3 m_Eye;
    float m_Size;
    mat3 m_Turn;
    float m_Zoom;
};

void Fill(const Actor& actor, const std::vector<mat4>& joints, const Camera& camera, bool isOutline,
          Canvas& canvas) {
    constexpr float Nearest = .1f;
    const std::vector<Actor::Vertex>& vertices = actor.Vertices();
    for (size_t i = 0; i + 2 < vertices.size(); i += 3) {
        const Corner corners[] = {camera.See(vertices[i], joints, isOutline),
                                  camera.See(vertices[i + 1], joints, isOutline),
                                  camera.See(vertices[i + 2], joints, isOutline)};
        const bool isBefore = std::all_of(std::begin(corners), std::end(corners),
                                          [](const Corner& corner) { return corner.screen.z > Nearest; });
        if (isBefore && !(isOutline && corners[0].outline < .01f)) canvas.Fill(corners, isOutline);
    }
}

vec3 Backdrop(float down) { return glm::mix(vec3(.69f, .52f, .72f), vec3(.86f, .63f, .71f), down); }

// Contrast and colour rise a little.
vec3 Developed(vec3 c) {
    c = glm::clamp(c, vec3(0), vec3(1));
    c = glm::mix(c, c * c * (3.f - 2.f * c), .25f);
    return glm::mix(vec3(glm::dot(c, vec3(.3f, .6f, .1f))), c, 1.08f);
}

}  // namespace

Picture Draw(const Portrait& portrait, const Actor& actor, int size) {
    Canvas canvas(size * Samples);
    const Camera camera(portrait, canvas.Size());
    const int clip = actor.FindClip(portrait.clip);
    if (clip < 0 && actor.HasClips())
        throw std::runtime_error(portrait.figure + " has no clip " + portrait.clip);
    std::vector<mat4> nodes = actor.Pose(clip, 0);
    for (mat4& node : nodes) node = Placed(Euler(vec3(0, portrait.yaw, 0)), vec3(0)) * node;
    const std::vector<mat4> joints = actor.Joints(nodes);
    Fill(actor, joints, camera, false, canvas);
    Fill(actor, joints, camera, true, canvas);

    Picture picture(size, size);
    for (int y = 0; y < canvas.Size(); y++) {
        for (int x = 0; x < canvas.Size(); x++) {
            const vec4 seen = canvas.Colours().At(x, y);
            const vec3 colour = seen.a > 0 ? vec3(seen) : Backdrop(float(y) / float(canvas.Size()));
            const float inside =
                float(canvas.Size()) * .5f - glm::length(vec2(x, y) + .5f - float(canvas.Size()) * .5f);
            if (inside > 0)
                picture.At(x / Samples, y / Samples) += vec4(Developed(colour), 1) / float(Samples * Samples);
        }
    }
    return picture;
}

}  // namespace art
