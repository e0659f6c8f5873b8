#pragma once

#include "engine/World.h"
#include "engine/sound/AudioClip.h"

namespace game {

// Something that records, given by whoever has access to the computer's devices.
class MicrophoneDevice {
public:
    virtual ~MicrophoneDevice() = default;
    virtual std::vector<std::string> GetNames() const = 0;  // the default one first
    virtual void Start(int rate) = 0;                   // the default one, one channel; throws when it cannot
    virtual size_t Read(std::span<float> samples) = 0;  // what has come since; gives the count
    virtual void Stop() = 0;
};

// Records into a clip while the frames go on. It ends by itself when the clip is full.
class Microphone final : public System {
public:
    explicit Microphone(World& world) : System(world, {Phase::Modules, Phase::Quit}) {}

    void SetDevice(MicrophoneDevice* device);  // which outlives the world, or is taken away before it goes
    std::vector<std::string> GetNames() const;

    Shared<AudioClip> Start(int seconds, int rate);  // silent at first; throws when nothing can record
    void Stop();
    bool IsRecording() const { return m_Data != nullptr; }
    int GetPosition() const { return IsRecording() ? static_cast<int>(m_Position) : 0; }  // in samples

private:
    void Run(Phase phase) override;

    MicrophoneDevice* m_Device = nullptr;
    std::shared_ptr<SampleData> m_Data;  // of the clip that is being filled
    size_t m_Position = 0;
};

}  // namespace game
