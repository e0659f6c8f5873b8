#include "render/sound/Speaker.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <thread>

#include "base/Files.h"
#include "engine/World.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Classes.h"

namespace game {
namespace {

// SDL has a device that writes into a file.
TEST(Speaker, TheDeviceGetsWhatIsPlayed) {
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("speaker-" + std::to_string(getpid()));
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);  // milliseconds between its calls
    std::vector<float> ramp(4800);
    for (size_t i = 0; i < ramp.size(); ++i) ramp[i] = 0.1f + static_cast<float>(i) / 10000;
    {
        World world(SoundClasses());
        Speaker speaker;
        AudioSource& source = world.GetRoot().AddChild("Source").Add<AudioSource>();
        source.SetClip(AudioClip::FromSamples("ramp", ramp, 1, VoiceMixer::kRate));
        source.Play();
        for (int i = 0; i < 20; ++i) {
            world.Step(0.01f);
            speaker.Update(world);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    const std::string bytes = ReadFile(file);
    std::filesystem::remove(file);
    std::vector<float> stereo(bytes.size() / sizeof(float));
    std::memcpy(stereo.data(), bytes.data(), stereo.size() * sizeof(float));
    size_t begin = 0;
    while (begin < stereo.size() && stereo[begin] == 0) ++begin;
    ASSERT_GE(stereo.size(), begin + ramp.size() * 2);
    for (size_t i = 0; i < ramp.size(); ++i) ASSERT_NEAR(stereo[begin + i * 2 + 1], ramp[i], 2e-5f) << i;
}

}  // namespace
}  // namespace game
