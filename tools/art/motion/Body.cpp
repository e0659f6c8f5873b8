#include "art/motion/Body.h"

#include <algorithm>
#include <glm/gtc/matrix_access.hpp>
#include <stdexcept>

namespace art {
namespace {

vec2 Pitched(vec3 point, int degrees) {
    const double angle = degrees * 3.14159265358979323846 / 180;
    const float s = float(Sine(angle)), c = float(Cosine(angle));
    return vec2(point.y * c - point.z * s, point.y * s + point.z * c);
}

}  // namespace

Body::Body(Skeleton skeleton, std::vector<mat4> bind, const std::vector<BodyPoint>& points,
           std::vector<HangingBone> hanging, vec2 weaponReach)
    : m_Skeleton(std::move(skeleton)), m_Hanging(std::move(hanging)), m_WeaponReach(weaponReach) {
    for (const mat4& placed : bind) m_ToBone.push_back(glm::inverse(placed));
    m_LegLength = -Bones()[size_t(Bone("ShinL"))].offset.y - Bones()[size_t(Bone("FootL"))].offset.y;
    SortPoints(points);
    MeasureSole();
}

int Body::Bone(const std::string& name) const {
    const int bone = m_Skeleton.Find(name);
    if (bone < 0) throw std::runtime_error("no bone " + name);
    return bone;
}

void Body::SortPoints(const std::vector<BodyPoint>& points) {
    const int foot = Bone("FootL");
    for (const BodyPoint& point : points) {
        int main = 0;
        bool hangs = false;
        for (int k = 0; k < 4; k++) {
            main = point.weights[k] > point.weights[main] ? k : main;
            hangs |= point.weights[k] > 8 &&
                     std::any_of(m_Hanging.begin(), m_Hanging.end(),
                                 [&](const HangingBone& h) { return h.bone == point.bones[k]; });
            if (point.bones[k] == foot && point.weights[k] > 200)
                m_Sole.push_back(Transform(m_ToBone[size_t(foot)], point.place));
        }
        const std::string& name = Bones()[point.bones[main]].name;
        if (hangs || name.starts_with("Arm")) m_Others.push_back(point);
        else if (name.starts_with("Fore") || name.starts_with("Hand"))
            m_Arms[IsRight(name) ? Right : Left].push_back(point);
        else m_Trunk.push_back(point);
    }
}

void Body::MeasureSole() {
    if (m_Sole.empty()) m_Sole.push_back(vec3(0, -.05f, 0));  // hovers, never stands
    m_AnkleHeight = -1e9f;
    for (const vec3 point : m_Sole) m_AnkleHeight = std::max(m_AnkleHeight, -point.y);
    m_Roll[90] = vec2(m_AnkleHeight, 0);
    for (const int way : {-1, 1}) {
        for (int degree = 0; degree < 90; degree++) {
            const auto height = [&](vec3 p) {
                return Pitched(p, way * degree).x + Pitched(p, way * (degree + 1)).x;
            };
            const vec3 contact = *std::min_element(m_Sole.begin(), m_Sole.end(),
                                                   [&](vec3 a, vec3 b) { return height(a) < height(b); });
            m_Roll[size_t(90 + way * (degree + 1))] = m_Roll[size_t(90 + way * degree)] +
                                                      Pitched(contact, way * degree) -
                                                      Pitched(contact, way * (degree + 1));
        }
    }
}

vec2 Body::AnkleOver(float pitch) const {
    const float place = std::clamp(pitch, -89.f, 89.f) + 90;
    const size_t below = size_t(place);
    return glm::mix(m_Roll[below], m_Roll[below + 1], place - float(below));
}

float Body::LowestOf(const std::vector<BodyPoint>& points, const std::vector<mat4>& bones) const {
    std::vector<vec4> height(bones.size());  // row of each skinning matrix that gives y
    for (size_t i = 0; i < bones.size(); i++) height[i] = glm::row(bones[i] * m_ToBone[i], 1);
    float lowest = 1e9f;
    for (const BodyPoint& point : points) {
        float y = 0;
        for (int k = 0; k < 4; k++)
            y += glm::dot(height[point.bones[k]], vec4(point.place, 1)) * float(point.weights[k]) / 255.f;
        lowest = std::min(lowest, y);
    }
    return lowest;
}

void Body::Enclose(const std::vector<mat4>& bones, vec3& low, vec3& high) const {
    std::vector<mat4> skin(bones.size());
    for (size_t i = 0; i < bones.size(); i++) skin[i] = bones[i] * m_ToBone[i];
    for (const std::vector<BodyPoint>* points : {&m_Trunk, &m_Arms[Left], &m_Arms[Right], &m_Others}) {
        for (const BodyPoint& point : *points) {
            vec3 place(0);
            for (int k = 0; k < 4 && point.weights[k]; k++)
                place += Transform(skin[point.bones[k]], point.place) * float(point.weights[k]) / 255.f;
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    }
}

}  // namespace art
