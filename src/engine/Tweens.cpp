#include "engine/Tweens.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Random.h"

namespace game {

void Tweens::Move(Object& object, Vec3 point, float seconds, const Callback<>& done) {
    Start({&object, Sort::Move, object.GetPosition(), point, seconds, done});
}

void Tweens::Scale(Object& object, Vec3 scale, float seconds, const Callback<>& done) {
    Start({&object, Sort::Scale, object.GetScale(), scale, seconds, done});
}

void Tweens::Shake(Object& object, Vec3 strength, float seconds, const Callback<>& done) {
    Vec3 rest = object.GetLocalPosition();
    for (const Tween& running : m_Tweens)  // not where the old shake has just thrown it
        if (running.m_Object == &object && running.m_Sort == Sort::Shake) rest = running.m_From;
    Start({&object, Sort::Shake, rest, strength, seconds, done});
}

void Tweens::Start(Tween tween) {
    const auto isReplaced = [&](const Tween& running) {
        return running.m_Sort == tween.m_Sort && running.m_Object == tween.m_Object.Get();
    };
    for (Tween& running : m_Tweens)
        if (isReplaced(running)) running.m_Object = nullptr;
    if (tween.m_Seconds <= 0) Apply(tween);
    m_Tweens.push_back(std::move(tween));
}

// Who grows may be mirrored meanwhile, and stays so.
static Vec3 KeepMirrored(Vec3 size, Vec3 from, Vec3 to, Vec3 now) {
    const auto keep = [](float one, float first, float last, float present) {
        return first * last > 0 ? std::copysign(one, present) : one;
    };
    return {keep(size.x, from.x, to.x, now.x), keep(size.y, from.y, to.y, now.y),
            keep(size.z, from.z, to.z, now.z)};
}

void Tweens::Apply(Tween& tween) {
    Object& object = *tween.m_Object;
    const float part = tween.m_Seconds > 0 ? std::min(tween.m_Passed / tween.m_Seconds, 1.0f) : 1;
    const Vec3 now = part < 1 ? Lerp(tween.m_From, tween.m_To, part) : tween.m_To;
    if (tween.m_Sort == Sort::Move) object.SetPosition(now);
    else if (tween.m_Sort == Sort::Scale)
        object.SetScale(KeepMirrored(now, tween.m_From, tween.m_To, object.GetScale()));
    else if (part < 1) ApplyShake(tween, object);
    else object.SetLocalPosition(tween.m_From);
}

// Ten swings a second, at least two; each to a fresh place, weaker towards the end.
void Tweens::ApplyShake(Tween& tween, Object& object) {
    const float swings = std::max(tween.m_Seconds * 10, 2.0f);
    const float at = tween.m_Passed / tween.m_Seconds * swings;
    if (const int swing = static_cast<int>(at); swing != tween.m_Swings) {
        tween.m_Swings = swing;
        tween.m_Swing = tween.m_NextSwing;
        const Vec2 way = GameRandom.InCircle();
        const float high = GameRandom.Float(-1, 1), left = 1 - static_cast<float>(swing + 1) / swings;
        tween.m_NextSwing = Vec3{way.x, high, way.y} * tween.m_To * std::max(left, 0.0f);
    }
    object.SetLocalPosition(tween.m_From + Lerp(tween.m_Swing, tween.m_NextSwing, at - std::floor(at)));
}

// Handlers may start and stop tweens: those go to the end of the list or read none, and the list shrinks
// last.
void Tweens::Run(Phase) {
    const float seconds = GetWorld().GetClock().m_FrameTime;
    for (size_t i = 0, count = m_Tweens.size(); i < count; ++i) {
        if (!m_Tweens[i].m_Object) continue;
        m_Tweens[i].m_Passed += seconds;
        if (m_Tweens[i].m_Seconds > 0) Apply(m_Tweens[i]);  // else that was done when it started
        if (m_Tweens[i].m_Passed < m_Tweens[i].m_Seconds) continue;
        const Callback<> done = m_Tweens[i].m_Done;
        m_Tweens[i].m_Object = nullptr;
        LogErrors("the end of a tween", [&] { done(); });
    }
    std::erase_if(m_Tweens, [](const Tween& tween) { return !tween.m_Object; });
}

void Tweens::StopAll(const Object& object) {
    for (Tween& tween : m_Tweens)
        if (tween.m_Object == &object) tween.m_Object = nullptr;
}

void Tweens::RewindAll(const Object& object) {
    for (Tween& tween : m_Tweens) {
        if (tween.m_Object != &object) continue;
        Object& moved = *tween.m_Object;
        if (tween.m_Sort == Sort::Move) moved.SetPosition(tween.m_From);
        else if (tween.m_Sort == Sort::Scale) moved.SetScale(tween.m_From);
        else moved.SetLocalPosition(tween.m_From);
        tween.m_Object = nullptr;
    }
}

float NumberRun::Advance(float seconds) {
    m_Passed += seconds;
    while (!m_Steps.empty()) {
        const Step& step = m_Steps.front();
        const bool over = m_Passed >= step.m_Seconds;
        m_Value = over ? step.m_To : Lerp(step.m_From, step.m_To, m_Passed / step.m_Seconds);
        if (!over) return m_Value;
        m_Passed -= std::max(step.m_Seconds, 0.0f);
        m_Steps.pop_front();
    }
    m_Passed = 0;
    return m_Value;
}

}  // namespace game
