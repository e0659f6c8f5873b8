#include "art/floor/Floor.h"

#include <cstdint>

#include "art/base/Parallel.h"

namespace art {
namespace {

constexpr float Width = 8;  // metres

// How pieces lie: in rows of one height, each row cut in its own places.
struct Pattern {
    const char* name;
    float row;                // height of a row
    std::vector<float> cuts;  // along a row; empty = pieces of one width
    float width;              // of those
    bool shifts;              // whether rows begin in different places
    float round, gap, wear;   // corners; half a joint; how uneven edges are
    float bevel;              // how much edges catch the light
    bool inlaid = false;      // a diamond in each piece, and two colours by turns
    bool sealed = false;      // a temple's seal in the middle of the floor
};

const Pattern Patterns[] = {
    {"stones", 1, {0, 1.5f, 2.6f, 4.2f, 5.4f, 6.7f, 8}, 0, true, .13f, .035f, .035f, .9f},
    {"tiles", 2, {}, 2, false, .05f, .035f, .015f, .9f, true},
    {"seal", 2, {}, 2, false, .05f, .035f, .015f, .9f, true, true},
    {"cobble", .5f, {}, Width / 11, true, .20f, .035f, .035f, .9f},
    {"bricks", .5f, {}, 1, true, .07f, .025f, .035f, .8f},
    {"planks", .5f, {0, 3.2f, 8}, 0, true, .04f, .018f, .035f, .45f},
};

// The same number between 0 and 1 for the same place, on every machine.
float Chance(int x, int y, int z = 0) {
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(z) * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffffff) / 16777215.f;
}

// Soft spots that repeat after so many of them.
float Spots(vec2 p, int count) {
    const glm::ivec2 cell = glm::floor(p);
    vec2 part = glm::fract(p);
    part = part * part * (3.f - 2.f * part);
    const auto at = [&](int x, int y) {
        return Chance((x % count + count) % count, (y % count + count) % count, 9);
    };
    return glm::mix(glm::mix(at(cell.x, cell.y), at(cell.x + 1, cell.y), part.x),
                    glm::mix(at(cell.x, cell.y + 1), at(cell.x + 1, cell.y + 1), part.x), part.y);
}

struct Piece {
    int row, number;
    vec2 half;  // its size
    vec2 at;    // from its middle
};

Piece FindPiece(const Pattern& pattern, vec2 p) {
    const int row = int(p.y / pattern.row);
    float x = pattern.shifts ? p.x + Chance(row, 3) * Width : p.x;
    if (x >= Width) x -= Width;
    int number = 0;
    float from = 0, to = 0;
    if (pattern.cuts.empty()) {
        number = int(x / pattern.width);
        from = float(number) * pattern.width;
        to = from + pattern.width;
    } else {
        while (number + 2 < int(pattern.cuts.size()) && x >= pattern.cuts[size_t(number) + 1]) number++;
        from = pattern.cuts[size_t(number)];
        to = pattern.cuts[size_t(number) + 1];
    }
    const vec2 half((to - from) * .5f, pattern.row * .5f);
    return {row, number, half, vec2(x - from, p.y - float(row) * pattern.row) - half};
}

vec3 AddDiamond(const Floor& floor, vec2 at, vec3 colour) {
    const float away = std::abs(at.x) + std::abs(at.y);
    colour = glm::mix(colour, floor.colours[2], glm::smoothstep(.36f, .34f, away));
    return glm::mix(colour, floor.joints, glm::smoothstep(.03f, .01f, std::abs(away - .38f)) * .7f);
}

// Two golden rings with marks between them, around eight leaves of jade.
vec3 AddSeal(const Floor& floor, vec2 at, vec3 colour) {
    const vec3 gold(.72f, .61f, .50f), jade(.29f, .61f, .63f);
    const float away = glm::length(at), turn = std::atan2(at.y, at.x) / glm::two_pi<float>() + 1;
    const auto ring = [&](float from, float to) {
        return glm::smoothstep(from - .012f, from + .012f, away) *
               glm::smoothstep(to + .012f, to - .012f, away);
    };
    // How far from the middle of one of so many equal parts; half a part = .5.
    const auto aside = [&](float count) { return std::abs(glm::fract(turn * count + .5f) - .5f); };
    const float leaf = .30f * (1 - std::abs(away - 1.65f) / .72f);

    colour = glm::mix(colour, floor.joints * .9f, ring(2.55f, 3.35f) * .55f);
    colour = glm::mix(colour, gold, ring(3.35f, 3.52f) + ring(2.46f, 2.56f));
    colour = glm::mix(colour, jade, glm::smoothstep(.03f, -.03f, aside(8) - leaf));
    colour = glm::mix(colour, gold, ring(.72f, .82f));
    colour = glm::mix(colour, jade, glm::smoothstep(.56f, .53f, away));
    return glm::mix(colour, gold, ring(2.78f, 3.14f) * glm::smoothstep(.16f, .12f, aside(24)) * .8f);
}

vec3 ColourAt(const Floor& floor, const Pattern& pattern, vec2 p) {
    const Piece piece = FindPiece(pattern, p);
    const vec2 inside = glm::abs(piece.at) - piece.half + pattern.gap + pattern.round;
    const float outside = glm::length(glm::max(inside, 0.f)) + std::min(std::max(inside.x, inside.y), 0.f) -
                          pattern.round + (Spots(p * 6.f, 48) - .5f) * pattern.wear;

    const float luck = Chance(piece.row, piece.number, 5);
    const int number = pattern.inlaid ? (piece.row + piece.number) % 2 : luck < .4f ? 0 : luck < .72f ? 1 : 2;
    vec3 colour = floor.colours[size_t(number)];
    colour *= .93f + .14f * Chance(piece.row, piece.number, 7);
    colour *= .94f + .10f * Spots(p * 3.f, 24) + .05f * Spots(p * 14.f, 112);
    const float slope = .08f * glm::smoothstep(0.f, piece.half.y, std::abs(piece.at.y));
    colour *= piece.at.y < 0 ? 1 + slope : 1 - slope;

    if (pattern.inlaid) colour = AddDiamond(floor, piece.at, colour);
    if (pattern.sealed) colour = AddSeal(floor, p - Width / 2, colour);

    const vec2 across = piece.at / piece.half;
    const vec3 edge = across.y < -across.x * .3f ? vec3(1.20f, 1.17f, 1.14f) : vec3(.84f, .82f, .90f);
    colour = glm::mix(colour, colour * edge, glm::smoothstep(-.075f, -.03f, outside) * pattern.bevel);
    return glm::mix(colour, floor.joints, glm::smoothstep(-.012f, .012f, outside));
}

const Pattern* FindPattern(const std::string& name) {
    for (const Pattern& pattern : Patterns)
        if (name == pattern.name) return &pattern;
    return nullptr;
}

}  // namespace

std::vector<Floor> ReadFloors(const std::filesystem::path& path) {
    std::vector<Floor> floors;
    for (const Line& line : ReadLines(path)) {
        Statement words(line);
        if (words.Word(0, "") != "floor") throw TextError(line, "what is '" + words.Word(0, "") + "'?");
        Floor floor;
        floor.name = words.Word(1, "a name");
        floor.style = words.Word(2, "a style");
        if (!FindPattern(floor.style)) throw TextError(line, "no style " + floor.style);
        for (size_t i = 0; i < 3; i++)
            floor.colours[i] = ParseColour(line, words.Word(3 + i, "three colours"));
        floor.joints = ParseColour(line, words.Word(6, "the joints' colour"));
        words.Finish();
        floors.push_back(floor);
    }
    return floors;
}

Picture Draw(const Floor& floor, int size) {
    const Pattern& pattern = *FindPattern(floor.style);
    Picture picture(size, size);
    ParallelFor(size_t(size), [&](size_t y) {
        for (int x = 0; x < size; x++)
            picture.At(x, int(y)) =
                vec4(ColourAt(floor, pattern, (vec2(x, float(y)) + .5f) / float(size) * Width), 1);
    });
    return picture;
}

}  // namespace art
