#include <yaml-cpp/yaml.h>

#include <algorithm>

#include "base/Log.h"
#include "base/Text.h"
#include "engine/motion/Clip.h"

namespace game {
namespace {

float ReadNumber(const YAML::Node& node) {
    const std::optional<double> number = node.IsScalar() ? TextToNumber(node.Scalar()) : std::nullopt;
    if (!number) throw std::invalid_argument("expected a number");
    return static_cast<float>(*number);
}

ClipTrack::Key ReadKey(const YAML::Node& time, const YAML::Node& value) {
    ClipTrack::Key key{ReadNumber(time), {}};
    if (value.IsSequence()) {
        if (value.size() > 4) throw std::invalid_argument("expected at most 4 numbers");
        for (size_t i = 0; i < value.size(); ++i) key.m_Values[i] = ReadNumber(value[i]);
    } else if (const std::optional<Color> color =
                   value.IsScalar() ? TextToColor(value.Scalar()) : std::nullopt) {
        const float parts[] = {color->r, color->g, color->b, color->a};
        std::copy_n(parts, 4, key.m_Values);
    } else {
        key.m_Values[0] = ReadNumber(value);
    }
    return key;
}

// "Black/Sprite.Alpha", "Black.position", "Sprite.Alpha", "position"
ClipTrack ReadTrack(const std::string& name, const YAML::Node& keys) {
    ClipTrack track;
    const size_t dot = name.rfind('.');
    track.m_Field = name.substr(dot + 1);  // the whole name when there is no dot
    const bool isPose = track.m_Field == "position" || track.m_Field == "euler" || track.m_Field == "scale";
    if (dot == name.npos && !isPose)
        throw std::invalid_argument("expected Child.position or Child/Component.Field");
    track.m_Path = dot == name.npos ? "" : name.substr(0, dot);
    if (!isPose) {
        const size_t slash = track.m_Path.rfind('/');
        track.m_Component = track.m_Path.substr(slash + 1);
        track.m_Path.resize(slash == name.npos ? 0 : slash);
    }
    if (!keys.IsMap() || keys.size() == 0) throw std::invalid_argument("expected values by their time");
    for (const auto& key : keys) track.m_Keys.push_back(ReadKey(key.first, key.second));
    const auto isEarlier = [](const ClipTrack::Key& a, const ClipTrack::Key& b) {
        return a.m_Time < b.m_Time;
    };
    std::sort(track.m_Keys.begin(), track.m_Keys.end(), isEarlier);
    const auto twice = std::adjacent_find(track.m_Keys.begin(), track.m_Keys.end(),
                                          [&](const auto& a, const auto& b) { return !isEarlier(a, b); });
    if (twice != track.m_Keys.end()) throw std::invalid_argument("two values have the same time");
    return track;
}

void ReadEntry(const std::string& name, const std::string& where, const YAML::Node& value, Clip& clip) {
    if (name == "length") {
        clip.m_Length = ReadNumber(value);
    } else if (name == "loop") {
        clip.m_Loops = value.as<bool>();
    } else if (name == "events") {  // {0.3: thud, 0.5: 0.2}: a text or a number
        for (const auto& event : value) {
            const std::optional<double> number = TextToNumber(event.second.Scalar());
            clip.m_Events.push_back({ReadNumber(event.first), number ? "" : event.second.Scalar(),
                                     static_cast<float>(number.value_or(0))});
        }
    } else {
        clip.m_Tracks.push_back(ReadTrack(name, value));
        clip.m_Tracks.back().m_Where = where;
    }
}

}  // namespace

// What is wrong is named and left out; the rest is used.
void ClipSet::ReadText(const std::string& text) {
    const YAML::Node root = YAML::Load(text);
    if (!root.IsMap()) throw std::runtime_error("expected clips by their names");
    for (const auto& entry : root) {
        Clip clip;
        clip.m_Name = entry.first.Scalar();
        for (const auto& part : entry.second) {
            const std::string name = part.first.Scalar();
            const std::string where =
                GetName() + ":" + std::to_string(part.first.Mark().line + 1) + ": " + name;
            try {
                ReadEntry(name, where, part.second, clip);
            } catch (const std::exception& error) {
                LogError(where + ": " + error.what());
            }
        }
        if (clip.m_Length <= 0)
            for (const ClipTrack& track : clip.m_Tracks)
                clip.m_Length = std::max(clip.m_Length, track.m_Keys.back().m_Time);
        std::stable_sort(clip.m_Events.begin(), clip.m_Events.end(),
                         [](const ClipEvent& a, const ClipEvent& b) { return a.m_Time < b.m_Time; });
        m_Clips.push_back(std::move(clip));
    }
}

}  // namespace game
