#include "app/InputFile.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/Settings.h"

namespace game {

InputFile::InputFile(const std::string& text, const std::string& name) {
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        std::istringstream words(line.substr(0, line.find('#')));
        Step step;
        std::string verb, key;
        if (!(words >> step.m_Time)) {
            if (words.eof()) continue;
        } else if (words >> verb; verb == "press" || verb == "release") {
            words >> key;
            step.m_Key = KeyOf(key);
            step.m_Down = verb == "press";
        } else if (verb == "touch" || verb == "move") {
            step.m_Touch.m_Change = verb == "touch" ? Touch::Change::Down : Touch::Change::Move;
            words >> step.m_Touch.m_Finger >> step.m_Touch.m_At.x >> step.m_Touch.m_At.y;
        } else if (verb == "lift") {
            step.m_Touch.m_Change = Touch::Change::Up;
            words >> step.m_Touch.m_Finger;
        } else {
            words.setstate(std::ios::failbit);
        }
        if (!words || (!key.empty() && step.m_Key == Key::None))
            throw std::invalid_argument(name + ":" + std::to_string(number) + ": cannot read '" + line + "'");
        m_Steps.push_back(step);
    }
    std::stable_sort(m_Steps.begin(), m_Steps.end(),
                     [](const Step& a, const Step& b) { return a.m_Time < b.m_Time; });
    std::map<int, Vec2> fingers;  // one that is lifted is where it was
    for (Step& step : m_Steps) {
        if (step.m_Key != Key::None) continue;
        if (step.m_Touch.m_Change == Touch::Change::Up) step.m_Touch.m_At = fingers[step.m_Touch.m_Finger];
        else fingers[step.m_Touch.m_Finger] = step.m_Touch.m_At;
    }
}

void InputFile::Play(double seconds, Vec2 window, Input& input) {
    const float scale = window.y / settings::kInterfaceHeight;
    for (; m_Next < m_Steps.size() && m_Steps[m_Next].m_Time <= seconds; ++m_Next) {
        const Step& step = m_Steps[m_Next];
        if (step.m_Key != Key::None) {
            step.m_Down ? input.Press(step.m_Key) : input.Release(step.m_Key);
            continue;
        }
        Touch touch = step.m_Touch;
        touch.m_At = {touch.m_At.x * scale, window.y - touch.m_At.y * scale};
        input.Add(touch);
    }
}

}  // namespace game
