// clips FOLDER CAST.txt : bakes clips into the figures in FOLDER. A line of the cast names a figure and its
// .clips texts, which lie beside the cast.

#include "art/base/Files.h"
#include "art/base/Parallel.h"
#include "art/base/Program.h"
#include "art/gltf/ClipFile.h"
#include "art/motion/ClipText.h"
#include "art/text/Lines.h"

namespace {

void Make(const art::Line& role, const std::filesystem::path& texts, const std::filesystem::path& folder) {
    const std::vector<std::string> words = art::SplitWords(role.text);
    const std::filesystem::path path = folder / (words[0] + ".glb");
    if (!std::filesystem::exists(path))
        throw art::TextError(role, "there is no " + path.string() + "; make the figure first");
    std::vector<std::filesystem::path> paths;
    uint64_t inputs = art::ProgramDigest();
    for (size_t i = 1; i < words.size(); i++) {
        paths.push_back(texts / (words[i] + ".clips"));
        inputs = art::Digest(art::ReadFile(paths.back()), inputs);
    }
    const art::Stamp stamp(path, "clips");
    if (stamp.Matches(inputs)) return;
    const std::vector<art::Clip> clips = art::ReadClips(paths);
    if (clips.empty()) throw art::TextError(role, words[0] + " has no clips");
    art::Glb file(art::ReadFile(path));
    art::PackClips(clips, file);
    const std::string bytes = file.Bytes();
    stamp.Forget();
    art::WriteFile(path, bytes);
    stamp.Set(inputs);
}

// Figures that are not in the cast any more lose their clips.
void DropOthers(const std::vector<art::Line>& roles, const std::filesystem::path& folder) {
    std::set<std::filesystem::path> cast;
    for (const art::Line& role : roles) cast.insert(folder / (art::SplitWords(role.text)[0] + ".glb"));
    for (const std::filesystem::path& path : art::ListMade(folder, "clips")) {
        if (cast.contains(path)) continue;
        if (std::filesystem::exists(path)) {
            art::Glb file(art::ReadFile(path));
            file.DropAnimations();
            art::WriteFile(path, file.Bytes());
        }
        art::Stamp(path, "clips").Forget();
    }
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count == 3, "clips FOLDER CAST.txt", [&] {
        const std::filesystem::path cast = arguments[2];
        const std::vector<art::Line> roles = art::ReadLines(cast);
        art::ParallelFor(roles.size(), [&](size_t i) { Make(roles[i], cast.parent_path(), arguments[1]); });
        DropOthers(roles, arguments[1]);
    });
}
