#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "art/interface/FlatShape.h"

namespace art {

// How a layer is coloured.
enum class Finish {
    Plain,  // from `top` to `bottom`
    Metal,  // with the sky's bright band in its bevel
    Heat,   // grey: dark at the edge, light in the core; the game gives it its colours
    Glow,   // soft from the edge to the core
};

// Shapes of one colour with outline, bevelled edge and shadow.
struct Layer {
    std::vector<FlatShape> shapes;
    vec3 top{1};
    vec3 bottom{1};
    float alpha = 1;
    Finish finish = Finish::Plain;
    float outline = 0;
    vec3 ink{0};       // of the outline
    float bevel = 0;   // how far the rounded edge reaches inwards
    float gloss = 0;   // its highlight
    float depth = 10;  // of heat and glow: how far inside the core begins
    bool isSoft = false;
    vec3 shadow{0};  // how far below, how soft, how dark
};

// One picture of the interface as a person writes it:
//   sprite pip 18 18                              // width, height; cut=14 keeps a border when stretched
//   part #ffe27a to=#f08a3c ol=2 bev=3            // back to front
//    circ 0 0 6                                   // "-circ" cuts out, "&circ" keeps what both cover
struct SpriteText {
    std::string name;
    vec2 size{0};
    float border = 0;
    int texels = 2;  // for each design pixel
    std::vector<Layer> layers;
};

std::vector<SpriteText> ReadSprites(const std::filesystem::path& path);

}  // namespace art
