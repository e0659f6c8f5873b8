#pragma once

#include <map>
#include <string>
#include <vector>

#include "art/figure/Field.h"
#include "art/figure/Skeleton.h"

namespace art {

enum class Kind { Cloth, Skin, Metal, Glow, Hair };
const char* NameOf(Kind kind);

// One closed shell of one colour.
struct Part {
    std::string name;
    vec3 top{1};  // colour, turns into `bottom` on the way down
    vec3 bottom{1};
    Kind kind = Kind::Cloth;
    float blend = .06f;
    float cell = .04f;    // of the grid that finds its surface
    float outline = 1;    // width against the figure's outline, 0 = none
    float detail = 1;     // error that it may have against the others
    float occlusion = 1;  // strength of its baked shadow
    Field field;
};

// Where a game hangs something: a weapon, an effect, a name.
struct AttachPoint {
    std::string name;
    std::string bone;
    vec3 at{0};
    vec3 angles{0};
    float scale = 1;
    std::string holds;  // figure that belongs there
    vec2 reach{0};      // how far that one stands out behind and before the grip
};

struct Lamp {
    vec3 at{0};
    float radius = 1;
    float strength = .5f;
    vec3 colour{1};
};

struct Figure {
    std::string name;
    std::string where;    // file and line, for messages
    std::string text;     // all it was made from
    float metres = .45f;  // length of a head
    int triangles = 4000;
    Skeleton skeleton;
    std::vector<Part> parts;
    std::vector<AttachPoint> points;
    std::vector<Lamp> lamps;
    std::map<std::string, Pose> poses;
};

}  // namespace art
