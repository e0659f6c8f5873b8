#include "engine/sound/AudioMixer.h"

#include <yaml-cpp/yaml.h>

#include <cmath>
#include <stdexcept>

namespace game {

const ClassOf<AudioBus> AudioBus::s_Class{
    "AudioBus",
    Property("Path", &AudioBus::GetPath),
    Property("Volume", &AudioBus::GetVolume, &AudioBus::SetVolume),
};

const ClassOf<AudioMixer, Asset> AudioMixer::s_Class{
    "AudioMixer",
    Method("Find", &AudioMixer::Find),
};

Ptr<AudioBus> AudioMixer::Find(const std::string& path) const {
    const auto bus = m_Buses.find(path);
    return bus == m_Buses.end() ? nullptr : bus->second.Get();
}

void AudioMixer::Read(const std::string& bytes, Assets&) {
    std::map<std::string, float> volumes;  // sorted: what stands above comes first
    try {
        for (const auto& entry : YAML::Load(bytes)) {
            const float decibels = entry.second.as<float>();
            if (!(decibels <= 20)) throw YAML::Exception(entry.second.Mark(), "at most 20 decibels");
            volumes[entry.first.as<std::string>()] = std::pow(10.0f, decibels / 20);
        }
    } catch (const YAML::Exception& error) {
        throw std::runtime_error("line " + std::to_string(error.mark.line + 1) + ": " + error.msg);
    }
    for (const auto& [path, volume] : volumes) {
        const size_t slash = path.rfind('/');
        Shared<AudioBus> parent;
        if (slash != path.npos) {
            parent = Find(path.substr(0, slash)).operator AudioBus*();
            if (!parent) throw std::runtime_error(path + " needs a bus " + path.substr(0, slash));
        }
        m_Buses[path] = new AudioBus(path, volume, parent);
    }
}

}  // namespace game
