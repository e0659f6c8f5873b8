// sounds FOLDER TEXT... : makes NAME_1.ogg to NAME_3.ogg for each effect in the texts, and NAME.ogg for each
// song, or one a variant where it has several.

#include <set>

#include "art/base/Files.h"
#include "art/base/Parallel.h"
#include "art/base/Program.h"
#include "art/sound/Effect.h"
#include "art/sound/Mix.h"
#include "art/sound/OggFile.h"
#include "art/sound/Recipes.h"

namespace {

using art::Recipe;

struct Job {
    const Recipe* recipe;
    int variant;
    std::string file;
};

art::Orchestra ReadOrchestra(const std::vector<Recipe>& instruments, int variant) {
    art::Orchestra orchestra;
    for (const Recipe& written : instruments)
        orchestra[written.name] = art::ReadInstrument(art::ForVariant(written, variant).lines, orchestra);
    return orchestra;
}

std::string Make(const Job& job, const std::vector<Recipe>& instruments) {
    const Recipe recipe = art::ForVariant(*job.recipe, job.variant);
    if (recipe.kind == "sound")
        return art::PackOgg(job.file, art::RenderEffect(recipe.lines, job.variant), .3f);
    const uint32_t seed = art::Random::SeedOf(recipe.name) + uint32_t(job.variant);
    const art::Song song(recipe.lines);
    return art::PackOgg(job.file, art::RenderSong(song, ReadOrchestra(instruments, job.variant), seed), .45f);
}

uint64_t InputsOf(const Job& job, const std::vector<Recipe>& instruments) {
    uint64_t inputs = art::ProgramDigest();
    const auto add = [&](const Recipe& recipe) {
        for (const art::Line& line : art::ForVariant(recipe, job.variant).lines)
            inputs = art::Digest(line.text + "\n", inputs);
    };
    add(*job.recipe);
    if (job.recipe->kind == "song")
        for (const Recipe& instrument : instruments) add(instrument);
    return inputs;
}

void MakeIfChanged(const Job& job, const std::vector<Recipe>& instruments,
                   const std::filesystem::path& folder) {
    const std::filesystem::path path = folder / job.file;
    const art::Stamp stamp(path, "sounds");
    const uint64_t inputs = InputsOf(job, instruments);
    if (stamp.Matches(inputs)) return;
    const std::string bytes = Make(job, instruments);
    stamp.Forget();
    art::WriteFile(path, bytes);
    stamp.Set(inputs);
}

int VariantsOf(const Recipe& recipe) {
    if (recipe.kind == "sound") return art::kVariants;
    return std::max(1, int(art::Statement(recipe.lines[0]).Option("vars", 1.f)));
}

// Songs first: they take longest.
std::vector<Job> ListJobs(const std::vector<Recipe>& recipes) {
    std::vector<Job> jobs;
    std::set<std::string> names;
    for (const char* kind : {"song", "sound"}) {
        for (const Recipe& recipe : recipes) {
            if (recipe.kind != kind) continue;
            if (!names.insert(recipe.name).second)
                throw art::TextError(recipe.lines[0], "a second sound named " + recipe.name);
            const int variants = VariantsOf(recipe);
            for (int i = 0; i < variants; i++) {
                const std::string number = variants > 1 ? "_" + std::to_string(i + 1) : "";
                jobs.push_back({&recipe, i, recipe.name + number + ".ogg"});
            }
        }
    }
    return jobs;
}

}  // namespace

int main(int count, char** arguments) {
    return art::RunProgram(count >= 3, "sounds FOLDER TEXT...", [&] {
        const std::filesystem::path folder = arguments[1];
        const std::vector<Recipe> recipes = art::ReadRecipes({arguments + 2, arguments + count});
        std::vector<Recipe> instruments;
        for (const Recipe& recipe : recipes)
            if (recipe.kind == "inst") instruments.push_back(recipe);
        const std::vector<Job> jobs = ListJobs(recipes);
        std::filesystem::create_directories(folder);
        art::ParallelFor(jobs.size(), [&](size_t i) { MakeIfChanged(jobs[i], instruments, folder); });
        std::set<std::filesystem::path> made;
        for (const Job& job : jobs) made.insert(folder / job.file);
        art::KeepOnly(made, folder, "sounds");
    });
}
