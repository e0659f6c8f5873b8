#include "art/motion/ClipText.h"

#include <algorithm>
#include <optional>
#include <set>

#include "art/text/Lines.h"

namespace art {
namespace {

constexpr float FramesPerSecond = 60;
constexpr int MostFrames = 3600;  // a slip would hold up the build for minutes
constexpr float Stays = 1e9f;     // "FL=.": the foot stands where it stood

bool IsChannel(const std::string& name) {
    static const std::set<std::string> names = {
        "Hips",  "Spine1", "Chest",  "Neck",   "Head",   "ArmL",  "ArmR",  "ForeL", "ForeR",
        "HandL", "HandR",  "ThighL", "ThighR", "ShinL",  "ShinR", "FootL", "FootR", "At",
        "Root",  "FL",     "FR",     "Rest",   "Squash", "AimR",  "GripL"};
    return names.contains(name);
}

std::string OtherSide(std::string name) {
    if (name == "FL" || name == "FR" || name.size() > 2) {
        char& side = name.back();
        side = side == 'L' ? 'R' : side == 'R' ? 'L' : side;
    }
    return name;
}

Pose Mirrored(const Pose& pose) {
    Pose mirrored;
    for (const auto& [name, value] : pose) {
        const std::string other = OtherSide(name);
        vec3 turned = value;
        if (other == name) {
            if (name == "At" || name == "Root") turned.x = -turned.x;
            else if (name != "Rest" && name != "Squash") turned *= vec3(1, -1, -1);
        }
        mirrored[other] = turned;
    }
    return mirrored;
}

struct PoseKey {
    float time;
    bool hard;
    Pose pose;
};

// What stands behind the time of a key or the name of a pose.
struct Words {
    Pose pose;
    std::vector<std::string> events;
    bool whole = false;  // names a pose, so every channel has a value
};

// A clip on its way from keys of poses to keys of channels.
class ClipMaker {
public:
    ClipMaker(Clip clip, bool mirror) : m_Clip(std::move(clip)), m_Mirror(mirror) {}

    const Pose& Before() const { return m_Before; }

    void Add(const Line& line, float time, bool hard, const Words& words) {
        if (m_Keys.empty() && !words.whole) throw TextError(line, "the first key needs a pose");
        if (!m_Keys.empty() && time <= m_Keys.back().time)
            throw TextError(line, "keys must follow each other in time");
        if (time > m_Clip.length + 1e-4f) throw TextError(line, m_Clip.name + " is over by then");
        for (const auto& [name, value] : words.pose) {
            if (value.x == Stays && !m_Before.contains(name))
                throw TextError(line, name + " does not stand anywhere yet");
            m_Before[name] = value;
        }
        for (const std::string& event : words.events) m_Clip.events.push_back({time, event});
        m_Keys.push_back({time, hard, words.pose});
    }

    Clip Finish() {
        if (m_Mirror) AddMirroredHalf();
        for (const PoseKey& key : m_Keys) {
            for (const auto& [name, value] : key.pose) {
                std::vector<Key>& channel = m_Clip.channels[name];
                const bool foot = name == "FL" || name == "FR";
                channel.push_back(
                    {key.time, key.hard, foot ? OnGround(name, key.time, value, channel) : value});
            }
        }
        if (m_Clip.loop) Close();
        return std::move(m_Clip);
    }

private:
    void AddMirroredHalf() {
        const float half = m_Clip.length / 2;
        const size_t keys = m_Keys.size(), events = m_Clip.events.size();
        for (size_t i = 0; i < keys; i++)
            m_Keys.push_back({m_Keys[i].time + half, m_Keys[i].hard, Mirrored(m_Keys[i].pose)});
        for (size_t i = 0; i < events; i++)
            m_Clip.events.push_back({m_Clip.events[i].time + half, m_Clip.events[i].name});
    }

    // Feet are described against the figure but stand on the ground, which does not move with it.
    vec3 OnGround(const std::string& name, float time, vec3 value, const std::vector<Key>& before) const {
        if (value.x == Stays) {
            value = before.back().value;
            value.y = 0;
            return value;
        }
        const vec3 root = m_Clip.skid ? vec3(0) : RootAt(time);
        return vec3(value.x * (name == "FL" ? 1.f : -1.f) + root.x, value.y, value.z + root.z);
    }

    vec3 RootAt(float time) const {
        const vec3 travelled(0, 0, m_Clip.speed * time);
        const PoseKey* before = nullptr;
        for (const PoseKey& key : m_Keys) {
            const auto root = key.pose.find("Root");
            if (root == key.pose.end()) continue;
            if (key.time > time + 1e-5f) {
                if (!before) return travelled;
                const float share = (time - before->time) / (key.time - before->time);
                return travelled + glm::mix(before->pose.at("Root"), root->second, share);
            }
            before = &key;
        }
        return before ? travelled + before->pose.at("Root") : travelled;
    }

    void Close() {
        for (auto& [name, keys] : m_Clip.channels) {
            if (keys.back().time < m_Clip.length - 1e-4f) {
                Key first = keys[0];
                first.time += m_Clip.length;
                if (name == "FL" || name == "FR") first.value.z += m_Clip.speed * m_Clip.length;
                keys.push_back(first);
            }
        }
    }

    Clip m_Clip;
    bool m_Mirror;
    std::vector<PoseKey> m_Keys;
    Pose m_Before;  // last value of each channel
};

class ClipReader {
public:
    void Read(const Line& line) {
        const std::vector<std::string> words = SplitWords(line.text);
        if (words[0] == "pose" || words[0] == "pose!") {
            FinishClip();
            ReadPose(line, words);
        } else if (words[0] == "clip" || words[0] == "clip!") {
            FinishClip();
            StartClip(line, words);
        } else if (words[0] == "same") {
            FinishClip();
            CopyClip(line, words);
        } else if (m_Maker) {
            ReadKey(line, words);
        } else {
            throw TextError(line, "what is '" + words[0] + "'?");
        }
    }

    std::vector<Clip> Finish() {
        FinishClip();
        return std::move(m_Clips);
    }

private:
    void ReadPose(const Line& line, const std::vector<std::string>& words) {
        if (words.size() < 2) throw TextError(line, "a pose needs a name");
        const Words read = ReadWords(line, words, 2, {});
        if (!read.events.empty()) throw TextError(line, "events belong to keys");
        if (!m_KeptPoses.contains(words[1])) m_Poses[words[1]] = read.pose;
        if (words[0] == "pose!") m_KeptPoses.insert(words[1]);
    }

    void StartClip(const Line& line, const std::vector<std::string>& words) {
        if (words.size() < 3) throw TextError(line, "a clip needs a name and a length");
        Clip clip;
        clip.name = words[1];
        bool mirror = false;
        for (size_t i = 2; i < words.size(); i++) {
            const std::string& word = words[i];
            if (word == "loop") clip.loop = true;
            else if (word == "skid") clip.skid = true;
            else if (word == "air") clip.air = true;
            else if (word == "mirror") mirror = true;
            else if (word.starts_with("speed=")) clip.speed = ParseNumber(line, word.substr(6));
            else if (word.starts_with("rise=")) clip.rise = ParseNumber(line, word.substr(5));
            else clip.length = ParseNumber(line, word) / FramesPerSecond;
        }
        if (clip.length <= 0) throw TextError(line, clip.name + " needs a length in frames");
        if (clip.length > MostFrames / FramesPerSecond)
            throw TextError(line, clip.name + " has more than " + std::to_string(MostFrames) + " frames");
        m_Replaces = !m_KeptClips.contains(clip.name);
        if (words[0] == "clip!") m_KeptClips.insert(clip.name);
        m_Maker.emplace(std::move(clip), mirror);
    }

    void ReadKey(const Line& line, const std::vector<std::string>& words) {
        std::string time = words[0];
        const bool hard = time.back() == '!';
        if (hard) time.pop_back();
        m_Maker->Add(line, ParseNumber(line, time) / FramesPerSecond, hard,
                     ReadWords(line, words, 1, m_Maker->Before()));
    }

    void FinishClip() {
        if (!m_Maker) return;
        Clip clip = m_Maker->Finish();
        m_Maker.reset();
        if (m_Replaces) Keep(std::move(clip));
    }

    // Another name for a motion, so that its sounds and effects can be others.
    void CopyClip(const Line& line, const std::vector<std::string>& words) {
        if (words.size() != 3) throw TextError(line, "same needs a new name and a clip");
        const auto clip = Find(words[2]);
        if (clip == m_Clips.end()) throw TextError(line, "no clip " + words[2]);
        Clip copy = *clip;
        copy.name = words[1];
        Keep(std::move(copy));
    }

    std::vector<Clip>::iterator Find(const std::string& name) {
        return std::find_if(m_Clips.begin(), m_Clips.end(), [&](const Clip& c) { return c.name == name; });
    }

    void Keep(Clip clip) {
        const auto old = Find(clip.name);
        if (old == m_Clips.end()) m_Clips.push_back(std::move(clip));
        else *old = std::move(clip);
    }

    // [~pose] Bone=x,y,z Bone+=x,y,z @event; Arm* = both sides
    Words ReadWords(const Line& line, const std::vector<std::string>& words, size_t from,
                    const Pose& before) const {
        Words read;
        for (size_t i = from; i < words.size(); i++) {
            const std::string& word = words[i];
            const size_t equals = word.find('=');
            if (word[0] == '@') {
                read.events.push_back(word.substr(1));
            } else if (equals == std::string::npos) {
                read.pose = NamedPose(line, word);
                read.whole = true;
            } else {
                ReadValue(line, word.substr(0, equals), word.substr(equals + 1), before, read.pose);
            }
        }
        return read;
    }

    Pose NamedPose(const Line& line, const std::string& word) const {
        const bool mirrored = word[0] == '~';
        const auto pose = m_Poses.find(word.substr(mirrored));
        if (pose == m_Poses.end()) throw TextError(line, "no pose " + word.substr(mirrored));
        return mirrored ? Mirrored(pose->second) : pose->second;
    }

    static void ReadValue(const Line& line, std::string name, const std::string& text, const Pose& before,
                          Pose& pose) {
        const bool adds = name.ends_with('+');
        if (adds) name.pop_back();
        const bool both = name.ends_with('*');
        if (both) name.pop_back();
        for (const std::string& channel : both ? std::vector{name + "L", name + "R"} : std::vector{name}) {
            if (!IsChannel(channel)) throw TextError(line, "no bone or channel " + channel);
            const bool foot = channel == "FL" || channel == "FR";
            vec3 value = foot && text == "." ? vec3(Stays) : ParseVector(line, text);
            if (adds) {
                const Pose& base = pose.contains(channel) ? pose : before;
                const auto old = base.find(channel);
                value += old == base.end() ? vec3(0) : old->second;
            }
            pose[channel] = value;
            if (foot) pose[std::string("Stand") + channel.back()] = vec3(1);
            else if (channel == "ThighL" || channel == "ThighR")
                pose[std::string("Stand") + channel.back()] = vec3(0);
        }
    }

    std::map<std::string, Pose> m_Poses;
    std::vector<Clip> m_Clips;
    std::set<std::string> m_KeptPoses;
    std::set<std::string> m_KeptClips;
    std::optional<ClipMaker> m_Maker;
    bool m_Replaces = true;  // the clip being read, an older one of its name
};

}  // namespace

std::vector<Clip> ReadClips(const std::vector<std::filesystem::path>& paths) {
    ClipReader reader;
    for (const std::filesystem::path& path : paths)
        for (const Line& line : ReadLines(path)) reader.Read(line);
    return reader.Finish();
}

}  // namespace art
