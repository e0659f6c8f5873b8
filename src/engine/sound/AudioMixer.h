#pragma once

#include <algorithm>

#include "engine/Asset.h"

namespace game {

// A group of sounds that are turned up and down together, known by its path: "Master/Music" also follows
// "Master".
class AudioBus final : public Counted {
public:
    static const ClassOf<AudioBus> s_Class;

    AudioBus(std::string path, float volume, Shared<AudioBus> parent)
        : Counted(&s_Class), m_Path(std::move(path)), m_Volume(volume), m_Parent(std::move(parent)) {}

    const std::string& GetPath() const { return m_Path; }
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume) { m_Volume = volume > 0 ? std::min(volume, 10.0f) : 0; }
    float GetWholeVolume() const { return m_Volume * (m_Parent ? m_Parent->GetWholeVolume() : 1); }

private:
    std::string m_Path;
    float m_Volume;
    Shared<AudioBus> m_Parent;
};

// The buses of a .mixer file, which lists their paths with decibels:
//     Master: 0
//     Master/Music: -8
class AudioMixer final : public Asset {
public:
    static const ClassOf<AudioMixer, Asset> s_Class;

    Ptr<AudioBus> Find(const std::string& path) const;  // none when the file has no such bus

private:
    void Read(const std::string& bytes, Assets& assets) override;

    std::map<std::string, Shared<AudioBus>> m_Buses;
};

}  // namespace game
