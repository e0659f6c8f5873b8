#include "render/sound/Speaker.h"

#include <SDL2/SDL.h>

#include "base/Log.h"
#include "engine/sound/Sounds.h"

namespace game {

Speaker::Speaker() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) Open();
    m_HadDevice = m_Device != 0;
    if (!m_HadDevice) LogWarning("there is no sound: " + std::string(SDL_GetError()));
}

void Speaker::Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = VoiceMixer::kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;  // 21 ms
    wanted.callback = Fill;
    wanted.userdata = this;
    m_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (m_Device) SDL_PauseAudioDevice(m_Device, 0);
}

Speaker::~Speaker() {
    if (m_Reopening.valid()) m_Reopening.wait();
    if (m_Device) SDL_CloseAudioDevice(m_Device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Speaker::Update(World& world) {
    constexpr double kBetweenTries = 3;
    if (!m_HadDevice) return;
    if (m_Reopening.valid() && m_Reopening.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    const double now = world.GetClock().m_RealTime;
    if (now >= m_NextTry && SDL_GetAudioDeviceStatus(m_Device) == SDL_AUDIO_STOPPED) {
        m_NextTry = now + kBetweenTries;
        m_Reopening = std::async(std::launch::async, [this] {  // a service that starts lets one wait
            SDL_CloseAudioDevice(m_Device);
            Open();
        });
        return;
    }
    std::vector<Voice> voices = world.Get<Sounds>().GetVoices();
    SDL_LockAudioDevice(m_Device);
    m_Voices.swap(voices);
    SDL_UnlockAudioDevice(m_Device);
}

void Speaker::Fill(void* self, uint8_t* bytes, int size) {
    Speaker& speaker = *static_cast<Speaker*>(self);
    const std::span stereo(reinterpret_cast<float*>(bytes), static_cast<size_t>(size) / sizeof(float));
    speaker.m_Mixer.Render(speaker.m_Voices, stereo);
}

}  // namespace game
