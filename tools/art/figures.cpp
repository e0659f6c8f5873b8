// figures FOLDER LIST.txt : writes FOLDER/NAME.glb for every figure. The list names the .fig texts beside it,
// those with shared blocks first.

#include <algorithm>

#include "art/base/Files.h"
#include "art/base/Parallel.h"
#include "art/base/Program.h"
#include "art/figure/FigureText.h"
#include "art/figure/Modeller.h"
#include "art/gltf/FigureFile.h"
#include "art/text/Lines.h"

namespace {

void Make(const art::Figure& figure, const std::filesystem::path& folder) {
    const std::filesystem::path path = folder / (figure.name + ".glb");
    const art::Stamp stamp(path, "figure");
    const uint64_t inputs = art::Digest(figure.text, art::ProgramDigest());
    if (stamp.Matches(inputs)) return;
    const art::Model model = art::Build(figure);
    const std::string bytes = art::PackFigure(figure, model).Bytes();
    stamp.Forget();
    art::Stamp(path, "clips").Forget();  // they were in the old file
    art::WriteFile(path, bytes);
    stamp.Set(inputs);
}

std::vector<std::filesystem::path> Texts(const std::filesystem::path& list) {
    std::vector<std::filesystem::path> texts;
    for (const art::Line& line : art::ReadLines(list))
        for (const std::string& name : art::SplitWords(line.text))
            texts.push_back(list.parent_path() / (name + ".fig"));
    return texts;
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count == 3, "figures FOLDER LIST.txt", [&] {
        const std::filesystem::path folder = arguments[1];
        std::filesystem::create_directories(folder);
        std::vector<art::Figure> figures = art::ReadFigures(Texts(arguments[2]));
        // The longest work first, so that no processor waits for it at the end.
        std::stable_sort(figures.begin(), figures.end(), [](const art::Figure& a, const art::Figure& b) {
            return a.triangles > b.triangles;
        });
        art::ParallelFor(figures.size(), [&](size_t i) { Make(figures[i], folder); });
        std::set<std::filesystem::path> made;
        for (const art::Figure& figure : figures) made.insert(folder / (figure.name + ".glb"));
        art::KeepOnly(made, folder, "figure");
    });
}
