#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "Tools.h"
#include "art/base/Files.h"

namespace art {
namespace {

namespace fs = std::filesystem;

// Runs the real programs on a ball and a walker.
class Skip : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(m_Folder);
        fs::create_directories(m_Folder);
        Write("list.txt", "ball walker\n");
        Write("cast.txt", "walker walk\n");
        Write("ball.fig", "figure ball\nrig none\npart p #ff0000\n ell Root 0 0 0 .2\n");
        Write("walker.fig",
              "figure walker\nrig\npart p #00ff00\n ell Hips 0 0 0 .3\n limb Thigh* .1 .1\n ell Foot* 0 0 0 "
              ".1\n");
        Write("walk.clips", "pose a FL=.1,0,0 FR=.1,0,0\nclip walk loop 30\n 0 a\n 15 Hips=9\n");
        Run();
    }

    void Write(const std::string& name, const std::string& text) const { WriteFile(m_Folder / name, text); }

    // Makes everything old, runs both programs and tells which files are new.
    std::string Run() const {
        const fs::file_time_type old = fs::file_time_type::clock::now() - std::chrono::hours(1);
        for (const char* name : {"ball", "walker"})
            if (fs::exists(File(name))) fs::last_write_time(File(name), old);
        const std::string out = (m_Folder / "out").string() + " ";
        EXPECT_EQ(std::system(
                      ("\"" FIGURES "\" " + out + (m_Folder / "list.txt").string() + " >/dev/null").c_str()),
                  0);
        EXPECT_EQ(
            std::system(("\"" CLIPS "\" " + out + (m_Folder / "cast.txt").string() + " >/dev/null").c_str()),
            0);
        std::string fresh;
        for (const char* name : {"ball", "walker"}) {
            if (!fs::exists(File(name))) continue;
            fresh += fs::last_write_time(File(name)) > old + std::chrono::minutes(1) ? std::string(name) + " "
                                                                                     : "";
        }
        return fresh;
    }

    fs::path File(const std::string& name) const { return m_Folder / "out" / (name + ".glb"); }

    const fs::path m_Folder = Scratch() / "skip";
};

TEST_F(Skip, OnlyWhatChangedIsMadeAgain) {
    EXPECT_EQ(Run(), "");
    Write("ball.fig", "// a comment\nfigure ball\nrig none\npart p #ff0000\n ell Root 0 0 0 .2\n");
    EXPECT_EQ(Run(), "");
    Write("ball.fig", "figure ball\nrig none\npart p #ff0000\n ell Root 0 0 0 .3\n");
    EXPECT_EQ(Run(), "ball ");
    Write("walk.clips", "pose a FL=.1,0,0 FR=.1,0,0\nclip walk loop 30\n 0 a\n 15 Hips=12\n");
    EXPECT_EQ(Run(), "walker ");
    fs::remove(File("walker"));
    EXPECT_EQ(Run(), "walker ");
}

TEST_F(Skip, ChangedFiguresGetTheirClipsBack) {
    const std::string before = ReadFile(File("walker"));
    const std::string text = ReadFile(m_Folder / "walker.fig");
    Write("walker.fig", text + "shine 0 1 0 1 #ffffff\n");
    Run();
    EXPECT_FALSE(ReadFile(File("walker")) == before);
    Write("walker.fig", text);
    Run();
    EXPECT_TRUE(ReadFile(File("walker")) == before);
}

TEST_F(Skip, WhatNoTextNamesAnyMoreGoes) {
    Write("cast.txt", "");
    Run();
    EXPECT_TRUE(fs::exists(File("walker")));
    EXPECT_EQ(ReadFile(File("walker")).find("animations"), std::string::npos);
    Write("cast.txt", "walker walk\n");
    EXPECT_EQ(Run(), "walker ");
    EXPECT_NE(ReadFile(File("walker")).find("animations"), std::string::npos);

    Write("list.txt", "walker\n");
    WriteFile(File("bought"), "from another program");
    Run();
    EXPECT_FALSE(fs::exists(File("ball")));
    EXPECT_TRUE(fs::exists(File("walker")) && fs::exists(File("bought")));
}

}  // namespace
}  // namespace art
