#pragma once

#include <string>

#include "art/interface/Picture.h"
#include "art/view/Actor.h"

namespace art {

// A figure close up:
//   portrait Hero hero yaw=18 eye=0,1.66,4 to=0,1.64,0 lens=11.5     // file, figure; metres and degrees
struct Portrait {
    std::string name;
    std::string figure;
    std::string clip = "idle";  // clothes have none, and are shown as they were made
    float yaw = 0;
    vec3 eye{0};
    vec3 target{0};
    float lens = 12;  // angle from the picture's lower to its upper edge
};

// A round picture, `size` texels wide. Drawn without the graphics card, so that it is the same everywhere.
Picture Draw(const Portrait& portrait, const Actor& actor, int size);

}  // namespace art
