#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "base/Files.h"

namespace game {

struct Options {
    std::string m_Shot;  // a picture to write instead of opening a window
    double m_At = 0;     // seconds of play before it
    std::string m_Input;
    int m_Level = 0;       // to begin in, without the title; 0 = none
    std::string m_Server;  // the address of the resources' folder; empty: as the installation says
    std::string m_Join;    // a battle server's address, such as "127.0.0.1:7001"
    int m_Width = 1280, m_Height = 720;
    bool m_Mute = false;
    bool m_Developer = false;

    // Not for the command line: what the game came with, and what it remembers from run to run (empty:
    // nothing).
    std::filesystem::path m_Packages = PackagedFolder();
    std::filesystem::path m_Preferences{};
};

// None after --help. Throws when it cannot read a word.
std::optional<Options> ReadOptions(int count, char** words);

}  // namespace game
