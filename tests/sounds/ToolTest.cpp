/*
 * Runs the sound program as a child process on two small recipe files and judges it from outside:
 * by the files it writes, their age and bytes, the samples in them and the text it prints when it
 * fails. Before each test the folder is emptied and gets fresh recipes. A test then changes the
 * texts and calls Run, or Renewed to learn which sounds were written again; Renewed needs an
 * earlier Run into the folder out.
 */
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "Recording.h"
#include "art/base/Files.h"

namespace art {
namespace {

namespace fs = std::filesystem;

// The three pitches in braces belong to the three variants of knock, so a change of 300 touches
// knock_2 alone.
const std::string kEffects =
    "sound knock lufs=-20\n osc f={200/300/400}>90 d=.1\n"
    "sound hiss lufs=-20 rev=.2\n noise bp=2000 d=.1 drive=2\n grain len=.1\n";
// At 120 beats a minute the bar lasts 2 s and each of its 8 steps .25 s. So a4 starts at 1 s and
// is held until 1.5 s, and g4 starts at 1.75 s and rings past the end of the bar.
const std::string kMusic =
    "inst beep rev=0 human=0\n osc f=1x s=1 d=1 r=.3\n"
    "song tune bpm=120 loop=1 order=A\npart A\n chords C\n mel beep : . . . . a4 - . g4\n";

// Runs the real program in a folder of its own.
class Tool : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(m_Folder);
        fs::create_directories(m_Folder);
        WriteFile(m_Folder / "effects.txt", kEffects);
        WriteFile(m_Folder / "music.txt", kMusic);
    }
    void TearDown() override { fs::remove_all(m_Folder); }

    // What the program said when it failed.
    std::string Run(const std::string& out, const std::string& environment = "") const {
        // The program runs inside m_Folder, so the recipe files are named without a path and
        // appear that way in its messages. The environment stands before the program's name and
        // holds for this call only. SOUNDS must still lead to the program after the cd.
        const std::string command = "cd " + m_Folder.string() + " && " + environment + " \"" SOUNDS "\" " +
                                    out + " effects.txt music.txt 2> errors";
        // An exit status of zero gives an empty text, which the tests take as success.
        return std::system(command.c_str()) ? ReadFile(m_Folder / "errors") : "";
    }

    // Makes all sounds old, runs the program and tells which are new.
    std::string Renewed() const {
        // An hour is far more than the resolution of file times, so a file written by the coming
        // run is clearly newer.
        const auto old = fs::file_time_type::clock::now() - std::chrono::hours(1);
        for (const auto& entry : fs::directory_iterator(m_Folder / "out")) fs::last_write_time(entry, old);
        EXPECT_EQ(Run("out"), "");
        std::string names;
        for (const char* name : {"knock_1", "knock_2", "knock_3", "hiss_1", "tune"})
            if (fs::last_write_time(m_Folder / "out" / (std::string(name) + ".ogg")) > old)
                names += std::string(name) + " ";
        return names;
    }

    // The process number keeps test programs that run side by side apart. Tests in one process
    // share the folder, which is why SetUp empties it first.
    const fs::path m_Folder = fs::temp_directory_path() / ("sounds-" + std::to_string(getpid()));
};

TEST_F(Tool, OnlyWhatChangedIsMadeAgain) {
    ASSERT_EQ(Run("out"), "");
    EXPECT_EQ(Renewed(), "");
    // The comment moves every recipe down by one line, so a recipe's place in the file must not
    // count as a change.
    WriteFile(m_Folder / "effects.txt", "// a comment\n" + kEffects);
    EXPECT_EQ(Renewed(), "");
    std::string changed = kEffects;
    WriteFile(m_Folder / "effects.txt", changed.replace(changed.find("300"), 3, "310"));
    EXPECT_EQ(Renewed(), "knock_2 ");
    // Here effects.txt keeps its 310 from the step before, already made, so only the tune may be
    // new.
    changed = kMusic;
    WriteFile(m_Folder / "music.txt", changed.replace(changed.find("r=.3"), 4, "r=.2"));
    EXPECT_EQ(Renewed(), "tune ");
}

TEST_F(Tool, OtherProcessorsGiveTheSameBytes) {
    ASSERT_EQ(Run("out"), "");
    // The setting hides FMA and AVX from glibc, which then chooses other versions of its math
    // functions. The bytes must not depend on that choice, so the second set goes into a folder of
    // its own to be compared.
    ASSERT_EQ(Run("old", "GLIBC_TUNABLES=glibc.cpu.hwcaps=-FMA,-FMA4,-AVX,-AVX2"), "");
    for (const char* name : {"knock_1.ogg", "hiss_3.ogg", "tune.ogg"})
        EXPECT_TRUE(ReadFile(m_Folder / "out" / name) == ReadFile(m_Folder / "old" / name)) << name;
}

TEST_F(Tool, NotesStandInTimeAndRingIntoTheNextRound) {
    ASSERT_EQ(Run("out"), "");
    const Stereo tune = Listen(m_Folder / "out" / "tune.ogg");
    ASSERT_EQ(tune.Length(), 96000u);  // one bar of 2 s
    // Turns seconds into sample positions at 48000 a second: loud(.4, 1.0) looks at samples 19200
    // up to 48000.
    const auto loud = [&](double from, double to) {
        return Peak({tune.left.begin() + int(from * 48000), tune.left.begin() + int(to * 48000)}) > .01;
    };
    EXPECT_TRUE(loud(0, .1));  // the last note's end
    EXPECT_FALSE(loud(.4, 1.0));
    EXPECT_TRUE(loud(1.02, 1.05));
    EXPECT_TRUE(loud(1.4, 1.5));  // held
    EXPECT_TRUE(loud(1.9, 2.0));
}

TEST_F(Tool, FaultsNameTheirLine) {
    const struct {
        const char* effects;
        const char* music;
        // The whole error output is compared, so the program must tell this one fault and nothing
        // else.
        const char* message;
    } faults[] = {
        {"osc f=1\n", "", "effects.txt:1: a line before the first inst, sound or song\n"},
        {"sound a\n bell f=1\n", "", "effects.txt:2: unknown source bell\n"},
        {"sound a\n osc f=9o\n", "", "effects.txt:2: '9o' is not a number\n"},
        {"sound a\n osc f=90 cutoff=3\n", "", "effects.txt:2: osc knows no option cutoff\n"},
        {"sound a\n osc f=90>30@.2>20@.1\n", "", "effects.txt:2: '90>30@.2>20@.1' goes back in time\n"},
        {"sound a\n osc f={90/80\n", "", "effects.txt:2: '{' without '}'\n"},
        {"sound a\n modal f=90 m=1:0\n", "", "effects.txt:2: m=1:0: '1:0' has the wrong count of numbers\n"},
        {"sound a\n osc uni=100000000\n", "", "effects.txt:2: uni must be from 1 to 16\n"},
        {"sound a\n grain rate=60>1e9\n", "", "effects.txt:2: rate must be 5000 at most\n"},
        {"sound a\n osc\nsound a\n osc\n", "", "effects.txt:3: a second sound named a\n"},
        {"", "song s order=A\npart A\n chords Hm\n", "music.txt:3: 'Hm' is no chord\n"},
        {"", "song s order=A\npart A\n chords C\n mel koto : a4 - b4\n",
         "music.txt:4: bar 1 does not have 8 steps\n"},
        {"", "song s order=A\npart A\n chords C\n hit koto : X...\n", "music.txt:4: no instrument koto\n"},
        {"", "song s order=A\npart A\n chords C\n hit koto bars=2 : X...\n",
         "music.txt:4: part A has 1 bars\n"},
        {"", "song s order=A,B\npart A\n chords C\n", "music.txt:1: no part B\n"},
    };
    for (const auto& fault : faults) {
        // Both files are written in every round, even when empty, so that no text of the round
        // before can cause the fault.
        WriteFile(m_Folder / "effects.txt", fault.effects);
        WriteFile(m_Folder / "music.txt", fault.music);
        EXPECT_EQ(Run("out"), fault.message);
    }
}

}  // namespace
}  // namespace art
