#include "render/sound/Speaker.h"

#include <SDL2/SDL.h>

#include "base/Log.h"
#include "engine/sound/Sounds.h"

namespace game {

Speaker::Speaker() {
    SDL_AudioSpec wanted{};
    wanted.freq = VoiceMixer::kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;  // 21 ms
    wanted.callback = Fill;
    wanted.userdata = this;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        m_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (m_Device) SDL_PauseAudioDevice(m_Device, 0);
    else LogWarning("there is no sound: " + std::string(SDL_GetError()));
}

Speaker::~Speaker() {
    if (m_Device) SDL_CloseAudioDevice(m_Device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Speaker::Update(World& world) {
    if (!m_Device) return;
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
