// atlas FOLDER SHAPES.txt... : writes FOLDER/SHAPES.png and FOLDER/SHAPES.atlas for each text of shapes.

#include <cstdio>

#include "art/base/Files.h"
#include "art/base/Program.h"
#include "art/interface/Atlas.h"

namespace {

void Make(const std::filesystem::path& text, const std::filesystem::path& folder) {
    const std::filesystem::path picture = folder / (text.stem().string() + ".png");
    const std::filesystem::path index = folder / (text.stem().string() + ".atlas");
    const art::Stamp stamp(picture, "atlas"), indexStamp(index, "atlas");
    const uint64_t inputs = art::Digest(art::ReadFile(text), art::ProgramDigest());
    if (stamp.Matches(inputs) && indexStamp.Matches(inputs)) return;
    const std::vector<art::SpriteText> sprites = art::ReadSprites(text);
    const art::Atlas atlas = art::MakeAtlas(sprites);
    stamp.Forget();
    art::WriteFile(picture, atlas.png);
    art::WriteFile(index, atlas.index);
    stamp.Set(inputs);
    indexStamp.Set(inputs);
    std::printf("%-16s %5zu sprites, %4zu KB\n", text.stem().c_str(), sprites.size(),
                atlas.png.size() / 1024);
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count >= 3, "atlas FOLDER SHAPES.txt...", [&] {
        const std::filesystem::path folder = arguments[1];
        std::filesystem::create_directories(folder);
        std::set<std::filesystem::path> made;
        for (int i = 2; i < count; i++) {
            Make(arguments[i], folder);
            const std::string name = std::filesystem::path(arguments[i]).stem();
            made.insert({folder / (name + ".png"), folder / (name + ".atlas")});
        }
        art::KeepOnly(made, folder, "atlas");
    });
}
