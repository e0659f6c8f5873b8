#include "art/figure/Skeleton.h"

namespace art {

bool IsRight(const std::string& bone) { return bone.size() > 3 && bone.back() == 'R'; }

mat3 JointTurn(const std::string& bone, vec3 angles) {
    for (const char* limb : {"Arm", "Fore", "Hand", "Thigh"})
        if (bone.starts_with(limb)) angles.x = -angles.x;
    if (IsRight(bone)) {
        angles.y = -angles.y;
        angles.z = -angles.z;
    }
    return Euler(angles);
}

int Skeleton::Find(const std::string& name) const {
    for (size_t i = 0; i < bones.size(); i++)
        if (bones[i].name == name) return int(i);
    return -1;
}

std::vector<mat4> Skeleton::Bind() const {
    std::vector<mat4> placed;
    for (const Bone& bone : bones) {
        const mat4 parent = bone.parent < 0 ? mat4(1) : placed[bone.parent];
        placed.push_back(parent * Placed(JointTurn(bone.name, bone.bindAngles), bone.offset));
    }
    return placed;
}

}  // namespace art
