#include "app/Options.h"

#include <cstdio>
#include <stdexcept>
#include <string_view>

#include "base/Text.h"

namespace game {
namespace {

constexpr const char* kHelp = R"(Sorvendal. ./play starts the game in a window.

  --size WIDTHxHEIGHT   of the window or picture (1280x720)
  --mute                no sound
  --server ADDRESS      get new content from there, such as tools/resource-server
  --dev                 F1 opens developer windows, F2 their commands; scripts and assets straight from the disk
  --shot FILE           no window: write a picture and end
  --at SECONDS          ... after so many seconds of play
  --level NUMBER        begin in this level, such as 1001, instead of the title
  --join ADDRESS        fight with others on a battle server, such as 127.0.0.1:7001
  --input FILE          play keys and touches from a file, one a line: "0.5 press D", "0.9 release D",
                        "1.2 touch 0 152 568", "1.3 move 0 190 568", "1.6 lift 0"; first the second of play

Keys: A D W S or the arrows run, J punches, K jumps, L rolls, U I O P N M are skills, H fires the weapon,
Q takes the other one, V calls on the pet, X breaks off a skill that shows a cross, Space uses what is there.
Escape pauses, and ends the game at the title. Enter goes on and, with others, opens the chat.
Enter on the keypad hides all that lies over the picture, and shows it again.
)";

}  // namespace

std::optional<Options> ReadOptions(int count, char** words) {
    Options options;
    const auto refuse = [](const char* word) {
        throw std::invalid_argument("cannot read '" + std::string(word) + "'; --help lists the options");
    };
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const char* value = i + 1 < count ? words[i + 1] : nullptr;
        if (word == "--help") {
            std::fputs(kHelp, stdout);
            return std::nullopt;
        } else if (word == "--mute") {
            options.m_Mute = true;
        } else if (word == "--dev") {
            options.m_Developer = true;
        } else if (word == "--shot" && value) {
            options.m_Shot = words[++i];
        } else if (word == "--server" && value) {
            options.m_Server = words[++i];
        } else if (word == "--join" && value) {
            options.m_Join = words[++i];
        } else if (word == "--input" && value) {
            options.m_Input = words[++i];
        } else if (word == "--level" && value) {
            const auto level = TextToNumber(words[++i]);
            if (!level || !(*level >= 1 && *level <= 1e9)) refuse(value);
            options.m_Level = static_cast<int>(*level);
        } else if (word == "--at" && value) {
            const auto seconds = TextToNumber(words[++i]);
            if (!seconds || !(*seconds >= 0)) refuse(value);
            options.m_At = *seconds;
        } else if (word == "--size" && value) {
            char rest = 0;
            ++i;
            if (std::sscanf(value, "%dx%d%c", &options.m_Width, &options.m_Height, &rest) != 2 ||
                options.m_Width < 64 || options.m_Height < 64 || options.m_Width > 8192 ||
                options.m_Height > 8192)
                refuse(value);
        } else {
            refuse(words[i]);
        }
    }
    return options;
}

}  // namespace game
