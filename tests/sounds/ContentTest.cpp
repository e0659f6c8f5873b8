/*
 * Decodes the finished Ogg files and holds them against the head line of their recipes. Both tests
 * read the recipes, build each file name from the recipe's name, load it through Listen and
 * measure the samples. No sound is made here, so the files must stand in MADE_SOUNDS before the
 * tests run.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Recording.h"
#include "art/sound/Functions.h"
#include "art/sound/Loudness.h"
#include "art/sound/Recipes.h"

namespace art {
namespace {

const std::filesystem::path kTexts = SOUND_TEXTS;

// The largest step from one sample to the next, where a click would show.
double Roughness(const Samples& samples, size_t at, size_t count) {
    double most = 0;
    for (size_t i = 0; i < count; i++) {
        // Both indexes wrap, so a range may begin before the end and run on into the beginning.
        // The samples must not be empty, as the remainder by zero is undefined.
        const double step = samples[(at + i + 1) % samples.size()] - samples[(at + i) % samples.size()];
        most = std::max(most, std::abs(step));
    }
    return most;
}

TEST(Content, EffectsAreAsLoudAsTheirTextSays) {
    for (const Recipe& recipe : ReadRecipes({kTexts / "effects.txt"})) {
        const double wanted = Statement(recipe.lines[0]).Option("lufs", -18.f);
        for (const char* variant : {"_1", "_2", "_3"}) {
            const std::string name = recipe.name + variant;
            const Stereo sound = Listen(MADE_SOUNDS "/" + name + ".ogg");
            // Listen gives an empty sound when a file can't be opened, and front() and back()
            // below need at least one sample.
            ASSERT_GT(sound.Length(), 0u) << name;
            EXPECT_NEAR(EffectLoudness(sound.left), wanted, 1) << name;
            EXPECT_LT(ToDecibels(Peak(sound.left)), -1) << name;
            EXPECT_LT(std::abs(sound.left.front()), .02) << name;
            EXPECT_LT(std::abs(sound.left.back()), .002) << name;
        }
    }
}

TEST(Content, MusicLoopsWithoutAJoint) {
    for (const Recipe& recipe : ReadRecipes({kTexts / "music.txt"})) {
        Statement head(recipe.lines[0]);
        const bool loops = head.Option("loop", 0.f) > 0;
        const Stereo sound = Listen(MADE_SOUNDS "/" + recipe.name + (loops ? "" : "_1") + ".ogg");
        ASSERT_GT(sound.Length(), 0u) << recipe.name;
        EXPECT_NEAR(MusicLoudness(sound), head.Option("lufs", -16.f), .3) << recipe.name;
        EXPECT_LT(ToDecibels(Peak(sound.left)), -.5) << recipe.name;
        // The range starts 25 samples before the end, so step 24 of the 50 leads from the last
        // sample back to the first.
        const double joint = Roughness(sound.left, sound.Length() - 25, 50);
        EXPECT_LT(joint, Roughness(sound.left, sound.Length() - 24000, 48000) + 1e-3) << recipe.name;
        const float end = Peak({sound.left.end() - 480, sound.left.end()});
        EXPECT_EQ(end > .003, loops) << recipe.name;  // a loop goes on, the others die away
    }
}

}  // namespace
}  // namespace art
