// portraits FOLDER PORTRAITS.txt FIGURES : draws FOLDER/NAME.png from the figures' finished files.

#include "art/base/Files.h"
#include "art/base/Parallel.h"
#include "art/base/Program.h"
#include "art/text/Lines.h"
#include "art/view/Portrait.h"

namespace {

constexpr int Size = 168;

std::vector<art::Portrait> ReadPortraits(const std::filesystem::path& path) {
    std::vector<art::Portrait> portraits;
    for (const art::Line& line : art::ReadLines(path)) {
        art::Statement words(line);
        if (words.Word(0, "") != "portrait")
            throw art::TextError(line, "what is '" + words.Word(0, "") + "'?");
        art::Portrait portrait;
        portrait.name = words.Word(1, "a name");
        portrait.figure = words.Word(2, "a figure");
        portrait.clip = words.Option("clip", portrait.clip);
        portrait.yaw = words.Option("yaw", portrait.yaw);
        portrait.eye = words.Option("eye", portrait.eye);
        portrait.target = words.Option("to", portrait.target);
        portrait.lens = words.Option("lens", portrait.lens);
        words.Finish();
        portraits.push_back(portrait);
    }
    return portraits;
}

void Make(const art::Portrait& portrait, const std::filesystem::path& figures, const std::string& text,
          const std::filesystem::path& folder) {
    const std::filesystem::path path = folder / (portrait.name + ".png");
    const std::filesystem::path figure = figures / (portrait.figure + ".glb");
    const art::Stamp stamp(path, "portrait");
    const uint64_t inputs = art::Digest(text, art::Digest(art::ReadFile(figure), art::ProgramDigest()));
    if (stamp.Matches(inputs)) return;
    art::WriteFile(path, art::Draw(portrait, art::Actor(figure), Size).Png());
    stamp.Set(inputs);
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count == 4, "portraits FOLDER PORTRAITS.txt FIGURES", [&] {
        std::filesystem::create_directories(arguments[1]);
        const std::string text = art::ReadFile(arguments[2]);
        const std::vector<art::Portrait> portraits = ReadPortraits(arguments[2]);
        art::ParallelFor(portraits.size(),
                         [&](size_t i) { Make(portraits[i], arguments[3], text, arguments[1]); });
        std::set<std::filesystem::path> made;
        for (const art::Portrait& portrait : portraits)
            made.insert(std::filesystem::path(arguments[1]) / (portrait.name + ".png"));
        art::KeepOnly(made, arguments[1], "portrait");
    });
}
