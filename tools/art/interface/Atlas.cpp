#include "art/interface/Atlas.h"

#include <algorithm>
#include <charconv>
#include <numeric>

#include "art/base/Parallel.h"
#include "art/interface/Bake.h"

namespace art {
namespace {

constexpr int Width = 2048;
constexpr int Gap = 2;  // texels between them: one for the edge of each

struct Spot {
    int x, y;
};

// Each into the first row with room, the highest first. Gives the height of the whole.
int Pack(const std::vector<Picture>& pictures, std::vector<Spot>& spots) {
    std::vector<size_t> order(pictures.size());
    std::iota(order.begin(), order.end(), size_t(0));
    std::stable_sort(order.begin(), order.end(),
                     [&](size_t a, size_t b) { return pictures[a].Height() > pictures[b].Height(); });
    std::vector<Spot> ends;  // of the rows
    int height = Gap;
    for (const size_t i : order) {
        const int width = pictures[i].Width() + Gap;
        auto row = std::find_if(ends.begin(), ends.end(), [&](Spot end) { return end.x + width <= Width; });
        if (row == ends.end()) {
            row = ends.insert(row, {Gap, height});
            height += pictures[i].Height() + Gap;
        }
        spots[i] = *row;
        row->x += width;
    }
    return height;
}

std::string Write(float number) {
    char text[32];
    return std::string(text, std::to_chars(text, text + sizeof text, number).ptr);
}

}  // namespace

Atlas MakeAtlas(const std::vector<SpriteText>& sprites) {
    std::vector<Picture> pictures(sprites.size(), Picture(0, 0));
    ParallelFor(sprites.size(), [&](size_t i) { pictures[i] = Bake(sprites[i]); });
    std::vector<Spot> spots(sprites.size());
    Picture whole(Width, Pack(pictures, spots));
    std::string index = "# name, left top width height in the picture, texels for each pixel, border\n";
    for (size_t i = 0; i < sprites.size(); i++) {
        whole.Put(pictures[i], spots[i].x, spots[i].y);
        index += sprites[i].name;
        for (const int number :
             {spots[i].x, spots[i].y, pictures[i].Width(), pictures[i].Height(), sprites[i].texels})
            index += " " + std::to_string(number);
        index += " " + Write(sprites[i].border) + "\n";
    }
    return {whole.Png(), index};
}

}  // namespace art
