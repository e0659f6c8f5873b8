#include "render/sound/SystemMicrophone.h"

#include <SDL2/SDL.h>

#include <stdexcept>

namespace game {

SystemMicrophone::SystemMicrophone() { SDL_InitSubSystem(SDL_INIT_AUDIO); }

SystemMicrophone::~SystemMicrophone() {
    Stop();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

std::vector<std::string> SystemMicrophone::GetNames() const {
    std::vector<std::string> names;
    for (int i = 0; i < SDL_GetNumAudioDevices(1); ++i) {
        const char* name = SDL_GetAudioDeviceName(i, 1);
        names.emplace_back(name ? name : "");
    }
    return names;
}

void SystemMicrophone::Start(int rate) {
    Stop();
    SDL_AudioSpec wanted{};
    wanted.freq = rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 1;
    wanted.samples = 512;
    m_Device = SDL_OpenAudioDevice(nullptr, 1, &wanted, nullptr, 0);
    if (!m_Device) throw std::runtime_error("the microphone does not start: " + std::string(SDL_GetError()));
    SDL_PauseAudioDevice(m_Device, 0);
}

size_t SystemMicrophone::Read(std::span<float> samples) {
    return SDL_DequeueAudio(m_Device, samples.data(), static_cast<uint32_t>(samples.size_bytes())) /
           sizeof(float);
}

void SystemMicrophone::Stop() {
    if (m_Device) SDL_CloseAudioDevice(m_Device);
    m_Device = 0;
}

}  // namespace game
