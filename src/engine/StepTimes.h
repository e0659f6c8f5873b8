#pragma once

#include <chrono>

#include "engine/World.h"

namespace game {

// What the parts of World::Step take.
//     for (const StepTimes::Part& part : world.Get<StepTimes>().GetParts()) ...
class StepTimes final : public System {
public:
    static constexpr int kFrames = 60;  // that a figure stands for
    struct Part {
        const char* m_Name;
        float m_Average = 0, m_Longest = 0;  // ms
    };

    explicit StepTimes(World& world) : System(world, {}) {}
    const std::vector<Part>& GetParts() const { return m_Parts; }  // in the frame's order

private:
    friend class World;
    using Clock = std::chrono::steady_clock;

    void Run(Phase) override {}
    void BeginFrame();
    void End(const char* name);  // of what began where the part before it ended

    std::vector<Part> m_Parts, m_Fresh;  // the second still grows
    size_t m_Next = 0;
    int m_Frames = 0;
    Clock::time_point m_Begin;
};

}  // namespace game
