#include "art/sound/Recipes.h"

#include <sstream>

namespace art {
namespace {

std::string Choose(const Line& line, int variant) {
    std::string text;
    for (size_t i = 0; i < line.text.size(); i++) {
        if (line.text[i] != '{') {
            text += line.text[i];
            continue;
        }
        const size_t end = line.text.find('}', i);
        if (end == std::string::npos) throw TextError(line, "'{' without '}'");
        std::istringstream choices(line.text.substr(i + 1, end - i - 1));
        std::vector<std::string> words;
        for (std::string word; std::getline(choices, word, '/');) words.push_back(word);
        if (words.empty()) throw TextError(line, "nothing between '{' and '}'");
        text += words[size_t(variant) % words.size()];
        i = end;
    }
    return text;
}

}  // namespace

std::vector<Recipe> ReadRecipes(const std::vector<std::filesystem::path>& paths) {
    std::vector<Recipe> recipes;
    for (const std::filesystem::path& path : paths) {
        bool begun = false;
        for (const Line& line : ReadLines(path)) {
            const std::vector<std::string> words = SplitWords(line.text);
            if (words[0] == "inst" || words[0] == "sound" || words[0] == "song") {
                if (words.size() < 2) throw TextError(line, words[0] + " needs a name");
                recipes.push_back({words[0], words[1], {}});
                begun = true;
            }
            if (!begun) throw TextError(line, "a line before the first inst, sound or song");
            recipes.back().lines.push_back(line);
        }
    }
    return recipes;
}

Recipe ForVariant(const Recipe& recipe, int variant) {
    Recipe chosen = recipe;
    for (Line& line : chosen.lines) line.text = Choose(line, variant);
    return chosen;
}

}  // namespace art
