#include "Tools.h"

#include <unistd.h>

#include <stdexcept>

#include "art/figure/FigureText.h"
#include "art/figure/Modeller.h"
#include "art/gltf/ClipFile.h"
#include "art/gltf/FigureFile.h"
#include "art/motion/ClipText.h"
#include "art/text/Lines.h"

namespace art {
namespace {

const std::filesystem::path Texts = FIGURE_TEXTS;

std::vector<Figure> ReadAll() {
    std::vector<std::filesystem::path> paths;
    for (const Line& line : ReadLines(Texts / "figures.txt"))
        for (const std::string& name : SplitWords(line.text)) paths.push_back(Texts / (name + ".fig"));
    return ReadFigures(paths);
}

}  // namespace

const Figure& FigureNamed(const std::string& name) {
    static const std::vector<Figure> figures = ReadAll();
    for (const Figure& figure : figures)
        if (figure.name == name) return figure;
    throw std::runtime_error("no figure " + name);
}

std::vector<Clip> ClipsOf(const std::string& figure) {
    for (const Line& role : ReadLines(Texts / "cast.txt")) {
        const std::vector<std::string> words = SplitWords(role.text);
        if (words[0] != figure) continue;
        std::vector<std::filesystem::path> paths;
        for (size_t i = 1; i < words.size(); i++) paths.push_back(Texts / (words[i] + ".clips"));
        return ReadClips(paths);
    }
    return {};
}

Glb MakeFile(const std::string& name) {
    const Figure& figure = FigureNamed(name);
    Glb file = PackFigure(figure, Build(figure));
    if (const std::vector<Clip> clips = ClipsOf(name); !clips.empty()) PackClips(clips, file);
    return file;
}

std::filesystem::path FileOf(const std::string& name) {
    return std::filesystem::path(MADE_FIGURES) / (name + ".glb");
}

std::filesystem::path Scratch() {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("test-art-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    return folder;
}

}  // namespace art
