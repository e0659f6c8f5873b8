#include "engine/sound/Microphone.h"

#include <array>
#include <stdexcept>

namespace game {

void Microphone::SetDevice(MicrophoneDevice* device) {
    Stop();
    m_Device = device;
}

std::vector<std::string> Microphone::GetNames() const {
    return m_Device ? m_Device->GetNames() : std::vector<std::string>();
}

Shared<AudioClip> Microphone::Start(int seconds, int rate) {
    Stop();
    if (!m_Device) throw std::runtime_error("there is no microphone");
    if (seconds < 1 || rate < 1) throw std::invalid_argument("a recording needs a length and a rate");
    const std::vector<float> silence(static_cast<size_t>(seconds) * static_cast<size_t>(rate));
    const auto data = std::make_shared<SampleData>(silence, 1, rate);
    m_Device->Start(rate);
    m_Data = data;
    m_Position = 0;
    return AudioClip::Make("Microphone", data);
}

void Microphone::Stop() {
    if (!IsRecording()) return;
    m_Data = nullptr;
    m_Device->Stop();
}

void Microphone::Run(Phase phase) {
    if (phase == Phase::Quit) return SetDevice(nullptr);
    std::array<float, 4096> samples;
    while (IsRecording()) {
        const size_t count = m_Device->Read(samples);
        m_Data->Write(m_Position, std::span(samples).first(count));
        m_Position += count;
        if (m_Position >= m_Data->GetLength()) Stop();
        if (count < samples.size()) return;
    }
}

}  // namespace game
