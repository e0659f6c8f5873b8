#pragma once

#include <map>
#include <string>
#include <vector>

#include "art/base/Maths.h"

namespace art {

// Lengths count in heads (H), the unit of all descriptions.
struct Bone {
    std::string name;
    int parent = -1;
    vec3 offset{0};      // from the parent's joint
    vec3 bindAngles{0};  // how it is turned while the mesh is made
};

// Angles of joints by bone name; "Lid+" moves bone Lid instead of turning it.
using Pose = std::map<std::string, vec3>;

bool IsRight(const std::string& bone);

// Turn of a joint. x bends a limb its natural way, y turns and z lifts outwards, on both sides alike.
mat3 JointTurn(const std::string& bone, vec3 angles);

class Skeleton {
public:
    std::vector<Bone> bones;  // parents first

    int Find(const std::string& name) const;  // -1: none
    // Figures have hips; things have only what their text says, on a bone Root.
    bool IsThing() const { return !bones.empty() && bones[0].name == "Root"; }

    // Where the bones stand while the mesh is made.
    std::vector<mat4> Bind() const;
};

}  // namespace art
