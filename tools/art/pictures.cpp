// pictures FOLDER PICTURES.txt SHAPES.txt... : draws single shapes of the atlases as files of their own.

#include <map>

#include "art/base/Files.h"
#include "art/base/Program.h"
#include "art/interface/Bake.h"
#include "art/interface/SpriteText.h"
#include "art/text/Lines.h"

namespace {

using Sprites = std::map<std::string, art::SpriteText>;
using Paths = std::set<std::filesystem::path>;

// "IconNew/icon_skill_ ic.fist ic.leap" makes IconNew/icon_skill_ic.fist.png and its like.
void Draw(const art::Line& line, const Sprites& sprites, const std::filesystem::path& folder, Paths& made) {
    const std::vector<std::string> words = art::SplitWords(line.text);
    for (size_t i = 1; i < words.size(); i++) {
        const auto sprite = sprites.find(words[i]);
        if (sprite == sprites.end()) throw art::TextError(line, "no shape " + words[i]);
        const std::filesystem::path path = folder / (words[0] + words[i] + ".png");
        std::filesystem::create_directories(path.parent_path());
        art::WriteFile(path, art::Bake(sprite->second).Png());
        art::Stamp(path, "picture").Set(0);
        made.insert(path);
    }
}

// Also in folders that no line names any more.
void DropOthers(const Paths& made, const std::filesystem::path& folder) {
    Paths folders;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_directory()) folders.insert(entry.path());
    for (const std::filesystem::path& one : folders) art::KeepOnly(made, one, "picture");
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count >= 4, "pictures FOLDER PICTURES.txt SHAPES.txt...", [&] {
        Sprites sprites;
        for (int i = 3; i < count; i++)
            for (const art::SpriteText& sprite : art::ReadSprites(arguments[i]))
                sprites.emplace(sprite.name, sprite);
        Paths made;
        for (const art::Line& line : art::ReadLines(arguments[2])) Draw(line, sprites, arguments[1], made);
        DropOthers(made, arguments[1]);
    });
}
