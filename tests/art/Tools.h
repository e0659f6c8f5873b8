#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "art/figure/Figure.h"
#include "art/gltf/Glb.h"
#include "art/motion/Clip.h"

namespace art {

// A fighter, one with a long weapon, a head that is squashed, the largest body, and a thing with a lid.
inline const std::string Examples[] = {"boss", "hero", "lancer", "imp", "chest"};

// From the game's own texts.
const Figure& FigureNamed(const std::string& name);
std::vector<Clip> ClipsOf(const std::string& figure);
Glb MakeFile(const std::string& name);

// What the build has made of them.
std::filesystem::path FileOf(const std::string& name);

std::filesystem::path Scratch();  // a folder of this run

}  // namespace art
