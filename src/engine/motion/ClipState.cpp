#include "engine/motion/ClipState.h"

#include <algorithm>

namespace game {

const ClassOf<ClipEvent> ClipEvent::s_Class{
    "ClipEvent",
    Field("Time", &ClipEvent::m_Time),
    Field("Text", &ClipEvent::m_Text),
    Field("Number", &ClipEvent::m_Number),
};

const ClassOf<ClipState> ClipState::s_Class{
    "ClipState",
    Property("Name", &ClipState::GetName),
    Property("Length", &ClipState::GetLength),
    Property("Playing", &ClipState::IsPlaying),
    Property("Loops", &ClipState::Loops, &ClipState::SetLoops),
    Property("Time", &ClipState::GetTime, &ClipState::SetTime),
    Property("Speed", &ClipState::GetSpeed, &ClipState::SetSpeed),
    Property("Layer", &ClipState::GetLayer, &ClipState::SetLayer),
    Property("MixingRoot", &ClipState::GetMixingRoot, &ClipState::SetMixingRoot),
    Property("Events", &ClipState::GetEvents, &ClipState::SetEvents),
    Method("AddEvent", Overload<float, const std::string&>(&ClipState::AddEvent)),
};

ClipState::ClipState(const Clip& clip)
    : Live(&s_Class), m_Clip(clip), m_Events(clip.m_Events), m_Loops(clip.m_Loops) {}

void ClipState::SetTime(float seconds) {
    seconds = Clamp(seconds, 0, m_Clip.m_Length);
    if (seconds == m_Time) return;
    m_Time = seconds;
    m_Fresh = true;
}

void ClipState::SetSpeed(float speed) {
    constexpr float kFastest = 1000;  // whoever divides by a time of 0 wants it over at once
    m_Speed = std::isnan(speed) ? 0 : Clamp(speed, -kFastest, kFastest);
}

void ClipState::SetEvents(const std::vector<ClipEvent>& events) {
    m_Events.clear();
    for (const ClipEvent& event : events) AddEvent(event);
}

void ClipState::AddEvent(const ClipEvent& event) {
    const auto later =
        std::upper_bound(m_Events.begin(), m_Events.end(), event,
                         [](const ClipEvent& a, const ClipEvent& b) { return a.m_Time < b.m_Time; });
    m_Events.insert(later, event);
}

void ClipState::Start() {
    if (m_Playing) return;
    m_Playing = true;
    m_Fresh = true;
    m_Weight = 0;
}

void ClipState::Stop() {
    m_Playing = m_Ending = false;
    m_Time = m_Weight = m_FadeRate = 0;
}

void ClipState::FadeTo(float weight, float seconds) {
    m_FadeRate = seconds > 0 ? (weight - m_Weight) / seconds : 0;
    if (seconds <= 0) m_Weight = weight;
}

void ClipState::Advance(float seconds, std::vector<ClipEvent>& due) {
    m_LastWeight = m_Weight;
    m_Weight = Clamp(m_Weight + m_FadeRate * seconds, 0, 1);
    constexpr float kMostRounds = 100;  // in a frame, for clips of no length to speak of
    const float length = m_Clip.m_Length;
    float step = seconds * m_Speed;
    const bool loops = m_Loops && length > 0;
    if (loops) step = Clamp(step, -kMostRounds * length, kMostRounds * length);
    float to = m_Time + step;
    if (loops) {
        for (; to >= length && step > 0; to -= length) {
            Pass(m_Time, length, due);
            m_Time = 0;
            m_Fresh = true;
        }
        for (; to < 0; to += length) {
            Pass(m_Time, 0, due);
            m_Time = length;
            m_Fresh = true;
        }
    } else {
        m_Ending = (to >= length && step > 0) || (to <= 0 && step < 0);
        to = Clamp(to, 0, length);
    }
    Pass(m_Time, to, due);
    m_Time = to;
    if (m_FadeRate < 0 && m_Weight <= 0) m_Ending = true;
}

// Events at `from` itself were due in the frame before, unless the clip has just come there.
void ClipState::Pass(float from, float to, std::vector<ClipEvent>& due) {
    const bool first = m_Fresh;
    m_Fresh = false;
    const auto isPassed = [&](float time) {
        return time == from ? first : from < to ? time > from && time <= to : time < from && time >= to;
    };
    if (from <= to) {
        for (const ClipEvent& event : m_Events)
            if (isPassed(event.m_Time)) due.push_back(event);
    } else {
        for (size_t i = m_Events.size(); i-- > 0;)
            if (isPassed(m_Events[i].m_Time)) due.push_back(m_Events[i]);
    }
}

}  // namespace game
