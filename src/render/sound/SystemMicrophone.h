#pragma once

#include "engine/sound/Microphone.h"

namespace game {

// The computer's own microphone:
//     world.Get<Microphone>().SetDevice(&systemMicrophone);
class SystemMicrophone final : public MicrophoneDevice {
public:
    SystemMicrophone();
    ~SystemMicrophone() override;
    SystemMicrophone(const SystemMicrophone&) = delete;
    SystemMicrophone& operator=(const SystemMicrophone&) = delete;

    std::vector<std::string> GetNames() const override;
    void Start(int rate) override;
    size_t Read(std::span<float> samples) override;
    void Stop() override;

private:
    uint32_t m_Device = 0;  // 0: not recording
};

}  // namespace game
