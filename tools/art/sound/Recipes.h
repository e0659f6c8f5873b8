#pragma once

#include <filesystem>
#include <vector>

#include "art/text/Lines.h"

namespace art {

// An instrument, effect or song as it is written: its first line and those that belong to it.
struct Recipe {
    std::string kind;  // "inst", "sound" or "song"
    std::string name;
    std::vector<Line> lines;
};

std::vector<Recipe> ReadRecipes(const std::vector<std::filesystem::path>& paths);

// "{a/b/c}" gives each variant its own word; variants count from 0.
Recipe ForVariant(const Recipe& recipe, int variant);

}  // namespace art
