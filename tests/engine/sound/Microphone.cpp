/*
 * Records from a device that delivers a known ramp, so that each sample in the clip tells when it
 * was heard. The world's steps fetch what the device has ready, and the recording ends once the
 * clip is full. Without a device there are no names and starting throws.
 */
#include "engine/sound/Microphone.h"

#include <gtest/gtest.h>

namespace game {
namespace {

// Hears a rising ramp, `m_Ready` samples at a time.
class Ramp final : public MicrophoneDevice {
public:
    std::vector<std::string> GetNames() const override { return {"ramp"}; }
    void Start(int) override { m_Started = true; }
    // Hands out no more than is ready and may return less than was asked. The ramp runs on between
    // calls, so a lost or repeated sample would shift the values after it.
    size_t Read(std::span<float> samples) override {
        const size_t count = std::min(samples.size(), m_Ready);
        for (float& x : samples.first(count)) x = static_cast<float>(m_Heard++) / 100000;
        m_Ready -= count;
        return count;
    }
    void Stop() override { m_Started = false; }

    size_t m_Ready = 0;
    int m_Heard = 0;
    bool m_Started = false;
};

TEST(Microphone, FillsAClipAndEndsByItself) {
    Ramp ramp;
    World world;
    Microphone& microphone = world.Get<Microphone>();
    EXPECT_TRUE(microphone.GetNames().empty());
    EXPECT_THROW(microphone.Start(1, 8000), std::runtime_error);
    microphone.SetDevice(&ramp);
    EXPECT_EQ(microphone.GetNames().size(), 1u);

    const Shared<AudioClip> clip = microphone.Start(1, 8000);
    EXPECT_EQ(clip->GetSampleCount(), 8000);
    ramp.m_Ready = 5000;
    world.Step(0.02f);
    EXPECT_EQ(microphone.GetPosition(), 5000);
    EXPECT_NEAR(clip->GetSamples()[4999], 0.04999f, 2e-5f);
    EXPECT_EQ(clip->GetSamples()[5000], 0);
    // Only 3000 samples still fit, so this step fills the clip, stops the device and sets the
    // position back to 0.
    ramp.m_Ready = 5000;
    world.Step(0.02f);
    EXPECT_FALSE(microphone.IsRecording());
    EXPECT_FALSE(ramp.m_Started);
    EXPECT_EQ(microphone.GetPosition(), 0);
    EXPECT_NEAR(clip->GetSamples()[7999], 0.07999f, 2e-5f);

    const Shared<AudioClip> second = microphone.Start(30, 8000);
    EXPECT_EQ(second->GetSamples()[0], 0);
    microphone.Start(1, 8000);  // begins anew
    microphone.Stop();
    EXPECT_FALSE(ramp.m_Started);
}

}  // namespace
}  // namespace game
