#include "engine/StepTimes.h"

#include <algorithm>

namespace game {

void StepTimes::BeginFrame() {
    if (m_Frames++ == kFrames) {
        m_Parts = std::move(m_Fresh);
        m_Fresh.clear();
        m_Frames = 1;
    }
    m_Next = 0;
    m_Begin = Clock::now();
}

void StepTimes::End(const char* name) {
    const Clock::time_point now = Clock::now();
    const float time = std::chrono::duration<float, std::milli>(now - m_Begin).count();
    m_Begin = now;
    if (m_Next == m_Fresh.size()) m_Fresh.push_back({name});
    Part& part = m_Fresh[m_Next++];
    part.m_Average += time / kFrames;
    part.m_Longest = std::max(part.m_Longest, time);
}

}  // namespace game
