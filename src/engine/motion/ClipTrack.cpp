#include "engine/motion/ClipTrack.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/Object.h"

namespace game {
namespace {

// The slope at b, between a and c: the gentler one rules, and a turning point has none.
float SlopeAt(const ClipTrack::Key& a, const ClipTrack::Key& b, const ClipTrack::Key& c, size_t k) {
    const float before = (b.m_Values[k] - a.m_Values[k]) / (b.m_Time - a.m_Time);
    const float after = (c.m_Values[k] - b.m_Values[k]) / (c.m_Time - b.m_Time);
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

Vec3 VectorOf(const float* v) { return {v[0], v[1], v[2]}; }

// Puts a component's value and the clip's into the same four numbers.
template <class T>
Value Mix(const Value& present, const float* target, float part) {
    T vector = present.As<T>();
    float numbers[4];
    std::memcpy(numbers, &vector, sizeof vector);
    for (size_t k = 0; k < sizeof vector / sizeof(float); ++k) numbers[k] += (target[k] - numbers[k]) * part;
    std::memcpy(static_cast<void*>(&vector), numbers, sizeof vector);
    return vector;
}

}  // namespace

void ClipTrack::Get(float time, float* values) const {
    const auto next = std::upper_bound(m_Keys.begin(), m_Keys.end(), time,
                                       [](float t, const Key& key) { return t < key.m_Time; });
    if (next == m_Keys.begin() || next == m_Keys.end()) {
        std::copy_n((next == m_Keys.begin() ? *next : m_Keys.back()).m_Values, 4, values);
        return;
    }
    const Key &from = next[-1], &to = *next;
    const float span = to.m_Time - from.m_Time, t = (time - from.m_Time) / span, t2 = t * t, t3 = t2 * t;
    for (size_t k = 0; k < 4; ++k) {
        const float leaves = next - 1 == m_Keys.begin() ? 0 : SlopeAt(next[-2], from, to, k);
        const float arrives = next + 1 == m_Keys.end() ? 0 : SlopeAt(from, to, next[1], k);
        values[k] = from.m_Values[k] * (2 * t3 - 3 * t2 + 1) + leaves * span * (t3 - 2 * t2 + t) +
                    to.m_Values[k] * (3 * t2 - 2 * t3) + arrives * span * (t3 - t2);
    }
}

void ClipTrack::Show(Object& player, float time, float part) const {
    const auto complain = [this](const std::string& whole, const std::string& lacking) {
        LogErrorOnce(m_Where + ": " + whole + " has no " + lacking);
    };
    const Ptr<Object> object = m_Path.empty() ? Ptr<Object>(&player) : player.FindChild(m_Path);
    if (!object) return complain(player.GetName(), m_Path);
    float values[4];
    Get(time, values);
    const Vec3 vector = VectorOf(values);
    if (m_Field == "position")
        return object->SetLocalPosition(Lerp(object->GetLocalPosition(), vector, part));
    if (m_Field == "scale") return object->SetScale(Lerp(object->GetScale(), vector, part));
    if (m_Field == "euler") {
        if (part >= 1) object->SetLocalEuler(vector);
        else object->SetLocalRotation(Slerp(object->GetLocalRotation(), FromEuler(vector), part));
        return;
    }
    const Ptr<Component> component = object->GetNamed(m_Component);
    if (!component) return complain(object->GetName(), m_Component);
    const Member* member = component->GetClass()->Find(m_Field);
    if (!member || !member->IsWritable()) return complain(m_Component, m_Field);
    const Value present = member->Get(component);
    const Type& type = *member->m_Type;
    if (&type == &kTypeOf<Vec2>) member->Set(component, Mix<Vec2>(present, values, part));
    else if (&type == &kTypeOf<Vec3>) member->Set(component, Mix<Vec3>(present, values, part));
    else if (&type == &kTypeOf<Color>) member->Set(component, Mix<Color>(present, values, part));
    else if (present.IsNumber()) member->Set(component, Lerp(present.As<float>(), values[0], part));
}

}  // namespace game
