#pragma once

#include <map>
#include <string>
#include <vector>

#include "art/figure/Skeleton.h"

namespace art {

struct Key {
    float time;
    bool hard;  // arrives at full speed and stops dead
    vec3 value;
};

struct Event {
    float time;
    std::string name;  // hit, step, next ...
};

// A described motion: keys per channel. Channels are the bones of the rig and
//   At            hips from their standing place      Root   way of the whole figure
//   FL FR         places of the feet on the ground    StandL StandR   how far those count
//   Rest          1 = lies on its lowest point        Squash  stretches the head
//   AimR GripL    where the weapon points, and where the left hand holds it
// At, Root, FL and FR count in leg lengths, angles in degrees, times in seconds.
struct Clip {
    std::string name;
    float length = 0;
    bool loop = false;
    bool skid = false;  // the feet travel with the root
    bool air = false;   // no floor
    float speed = 0;    // over the ground, of a loop
    float rise = 0;     // upwards, felt only by hair and cloth
    std::map<std::string, std::vector<Key>> channels;
    std::vector<Event> events;

    bool Has(const std::string& channel) const { return channels.contains(channel); }

    // A curve that never overshoots its keys. Feet on the ground stand still, and step when they must turn
    // or go elsewhere.
    vec3 At(const std::string& channel, float time) const;
};

}  // namespace art
