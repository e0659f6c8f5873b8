#pragma once

#include <deque>

#include "core/Callback.h"
#include "engine/World.h"

namespace game {

// Moves, sizes and shakes objects over game time:
//     world.Get<Tweens>().Move(door, {0, 3, 0}, 0.5f, On(&Door::OnOpen, this));
// A new tween of a kind replaces the running one of the same object. All end with their object. The handler
// is called when the tween ends by itself; for a time of 0 the value is set at once and the handler called
// later in the frame.
class Tweens final : public System {
public:
    explicit Tweens(World& world) : System(world, {Phase::Tweens}) {}

    void Move(Object& object, Vec3 point, float seconds, const Callback<>& done = {});   // in the world
    void Scale(Object& object, Vec3 scale, float seconds, const Callback<>& done = {});  // the local one
    void Shake(Object& object, Vec3 strength, float seconds, const Callback<>& done = {});

    void StopAll(const Object& object);    // where they stand
    void RewindAll(const Object& object);  // back to where they began

private:
    enum class Sort : uint8_t { Move, Scale, Shake };
    struct Tween {
        Ref<Object> m_Object;
        Sort m_Sort;
        Vec3 m_From, m_To;
        float m_Seconds;
        Callback<> m_Done;
        float m_Passed = 0;
        Vec3 m_Swing{}, m_NextSwing{};  // of a shake: offsets from the rest position
        int m_Swings = -1;
    };

    void Run(Phase phase) override;
    void Start(Tween tween);
    static void Apply(Tween& tween);
    static void ApplyShake(Tween& tween, Object& object);

    std::vector<Tween> m_Tweens;
};

// Numbers that run from one value to another, one run after the other. What is added after the end starts at
// once.
class NumberRun {
public:
    void Add(float from, float to, float seconds) { m_Steps.push_back({from, to, seconds}); }
    bool IsRunning() const { return !m_Steps.empty(); }
    float Advance(float seconds);  // the value now; the last one when nothing runs

private:
    struct Step {
        float m_From, m_To, m_Seconds;
    };
    std::deque<Step> m_Steps;
    float m_Passed = 0, m_Value = 0;
};

}  // namespace game
