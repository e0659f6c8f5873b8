/*
 * Plays small films through a VideoPlayer in a real World and judges them by the middle pixel of
 * its texture. The fixture hangs the player on a child object, counts its start signal through
 * Listener and moves time in steps of 0.02 seconds. The player is opened first, and a step must
 * follow an open, a seek or a play before the picture is read. The tests cover sound, seeking,
 * pausing, odd widths and damaged bytes.
 */
#include <gtest/gtest.h>

#include "Folders.h"
#include "base/Files.h"
#include "base/Log.h"
#include "engine/sound/Sounds.h"
#include "engine/video/VideoPlayer.h"

namespace game {
namespace {

// Colours.webm is red, green and blue for 0.4 seconds each, with a tone.
struct Listener : Live {
    void OnStarted() { ++m_Starts; }
    int m_Starts = 0;
};

struct VideoTest : testing::Test {
    World m_World{{}, CONTENT};
    VideoPlayer& m_Player = m_World.GetRoot().AddChild("Screen").Add<VideoPlayer>();
    Listener m_Listener;
    // Bound to the listener's own counter, so m_Listener has to be declared before it.
    const int& m_Starts = m_Listener.m_Starts;

    VideoTest() { m_Player.m_Started = On(&Listener::OnStarted, &m_Listener); }
    void Open(bool plays) {
        m_Player.Open(m_World.GetAssets().Load<Video>("Colours.webm"), plays);
        m_World.Step(0.02f);
    }
    void Run(float seconds) {
        // Stopping at 0.001 rather than 0 keeps a rounding rest from adding a step: 0.1 gives five
        // steps, not six.
        for (; seconds > 0.001f; seconds -= 0.02f) m_World.Step(0.02f);
    }
    std::string GetColour() const {
        const Texture& texture = *m_Player.GetTexture();
        if (texture.m_Pixels.size() != 32u * 16 * 4) return "nothing";
        // Row 8, column 16 of a picture 32 wide: (8 * 32 + 16) * 4 is byte 1088, where red, green
        // and blue follow each other.
        const uint8_t* middle = &texture.m_Pixels[(8 * 32 + 16) * 4];
        return middle[0] > 200 ? "red" : middle[1] > 200 ? "green" : middle[2] > 200 ? "blue" : "black";
    }
};

TEST_F(VideoTest, PlaysPicturesWithTheirSoundAtAnyGameSpeed) {
    // With the game's speed at 0, whatever moves the film cannot be game time.
    m_World.SetSpeed(0);
    Open(true);
    EXPECT_EQ(GetColour(), "red");
    EXPECT_NEAR(m_Player.GetLength(), 1.2f, 0.05f);
    Run(0.5f);
    EXPECT_EQ(GetColour(), "green");
    ASSERT_EQ(m_World.Get<Sounds>().GetVoices().size(), 1u);
    const Voice& voice = m_World.Get<Sounds>().GetVoices()[0];
    const int16_t* samples = voice.m_Data->Get(24000);
    float loudest = 0;
    for (int i = 0; i < 48000; ++i) loudest = std::max(loudest, SampleData::ToFloat(samples[i]));
    EXPECT_GT(loudest, 0.05f);
    EXPECT_NEAR(m_Player.GetPosition(), 0.5f, 0.03f);

    // Together with the first half second this makes 1.4 seconds, beyond the film's 1.2.
    Run(0.9f);
    EXPECT_EQ(GetColour(), "blue") << "the last picture stays";
    EXPECT_FALSE(m_Player.IsPlaying());
    EXPECT_EQ(m_Starts, 1);
    m_Player.Play();
    m_World.Step(0.02f);
    EXPECT_EQ(GetColour(), "red");
    EXPECT_EQ(m_Starts, 2);
}

// Its rows do not end where the decoder's do.
TEST_F(VideoTest, FillsPicturesOfAnyWidth) {
    m_Player.Open(m_World.GetAssets().Load<Video>("Narrow.webm"), true);
    Run(0.1f);
    const Texture& texture = *m_Player.GetTexture();
    ASSERT_EQ(texture.m_Pixels.size(), 22u * 16 * 4);
    // The number told on failure is the column, which shows whether the rows are shifted.
    for (size_t i = 0; i < texture.m_Pixels.size(); i += 4) ASSERT_GT(texture.m_Pixels[i], 200) << i / 4 % 22;
}

TEST_F(VideoTest, ShowsAnyPlaceWhetherItPlaysOrNot) {
    Open(false);
    // 9 lies behind the end and -1 before the beginning: they show the last and the first picture.
    for (const auto& [time, colour] : std::initializer_list<std::pair<float, const char*>>{
             {0.9f, "blue"}, {0.1f, "red"}, {0.5f, "green"}, {9, "blue"}, {-1, "red"}}) {
        m_Player.SetPosition(time);
        m_World.Step(0.02f);
        EXPECT_EQ(GetColour(), colour) << time;
    }
    EXPECT_EQ(m_Starts, 0);
    m_Player.SetPosition(0.5f);
    m_Player.Play();
    Run(0.1f);
    m_Player.Pause();
    Run(0.5f);
    EXPECT_EQ(GetColour(), "green");
    m_Player.Play();
    Run(0.1f);
    EXPECT_EQ(m_Starts, 1) << "a pause is no new start";
    m_Player.Close();
    m_World.Step(0.02f);
    EXPECT_EQ(m_Player.GetPosition(), 0);
}

TEST_F(VideoTest, DamagedFilesAreRefusedOrPlayAsFarAsTheyGo) {
    const std::string whole = ReadFile(std::string(CONTENT) + "Colours.webm");
    EXPECT_THROW(Video::FromFile("text", "no video"), std::runtime_error);
    EXPECT_THROW(Video::FromFile("empty", ""), std::runtime_error);
    uint32_t random = 1;
    for (int i = 0; i < 60; ++i) {
        std::string bytes = whole;
        for (int k = 0; k < 1 + i % 20; ++k) {
            // Unsigned overflow wraps, so each run damages the same bytes in the same way.
            random = random * 1664525 + 1013904223;
            bytes[random % bytes.size()] = static_cast<char>(random >> 24);
        }
        // Every third file is also cut short, to anything from no bytes to one less than the
        // whole.
        if (i % 3 == 0) bytes.resize(random % bytes.size());
        try {
            m_Player.Open(Video::FromFile("damaged", bytes), true);
            Run(0.3f);
        } catch (const std::runtime_error&) {
        }
    }
    TakeLog();
    // The same player must still open a whole film after all the damaged ones.
    Open(true);
    EXPECT_EQ(GetColour(), "red");
}

}  // namespace
}  // namespace game
