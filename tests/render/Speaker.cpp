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
class SpeakerTest : public testing::Test {
protected:
    SpeakerTest() {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", m_File.c_str(), 1);
        setenv("SDL_DISKAUDIODELAY", "1", 1);  // milliseconds between its calls
        for (size_t i = 0; i < m_Ramp.size(); ++i) m_Ramp[i] = 0.1f + static_cast<float>(i) / 10000;
    }
    ~SpeakerTest() override { std::filesystem::remove(m_File); }

    void Step(Speaker& speaker, float seconds) {
        m_World.Step(seconds);
        speaker.Update(m_World);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    void Play(Speaker& speaker) {
        AudioSource& source = m_World.GetRoot().AddChild("Source").Add<AudioSource>();
        source.SetClip(AudioClip::FromSamples("ramp", m_Ramp, 1, VoiceMixer::kRate));
        source.Play();
        for (int i = 0; i < 20; ++i) Step(speaker, 0.01f);
    }
    void ExpectRamp() const {  // once the speaker is gone
        const std::string bytes = ReadFile(m_File);
        std::vector<float> stereo(bytes.size() / sizeof(float));
        std::memcpy(stereo.data(), bytes.data(), stereo.size() * sizeof(float));
        size_t begin = 0;
        while (begin < stereo.size() && stereo[begin] == 0) ++begin;
        ASSERT_GE(stereo.size(), begin + m_Ramp.size() * 2);
        for (size_t i = 0; i < m_Ramp.size(); ++i)
            ASSERT_NEAR(stereo[begin + i * 2 + 1], m_Ramp[i], 2e-5f) << i;
    }

    const std::filesystem::path m_File =
        std::filesystem::temp_directory_path() / ("speaker-" + std::to_string(getpid()));
    std::vector<float> m_Ramp = std::vector<float>(4800);
    World m_World{SoundClasses()};
};

TEST_F(SpeakerTest, TheDeviceGetsWhatIsPlayed) {
    {
        Speaker speaker;
        Play(speaker);
    }
    ExpectRamp();
}

TEST_F(SpeakerTest, ADeviceThatHasStoppedIsOpenedAnewUntilItWorks) {
    std::filesystem::create_symlink("/dev/full", m_File);  // it stops at its first sound
    {
        Speaker speaker;
        for (int i = 0; i < 50; ++i) Step(speaker, 0.1f);
        std::filesystem::remove(m_File);
        for (int i = 0; i < 500 && !std::filesystem::exists(m_File); ++i) Step(speaker, 0.1f);
        Play(speaker);
    }
    ExpectRamp();
}

TEST_F(SpeakerTest, AComputerThatNeverHadADeviceIsLeftAlone) {
    std::filesystem::create_symlink("/no such folder/file", m_File);
    Speaker speaker;
    std::filesystem::remove(m_File);
    for (int i = 0; i < 20; ++i) Step(speaker, 1);
    EXPECT_FALSE(std::filesystem::exists(m_File));
}

}  // namespace
}  // namespace game
