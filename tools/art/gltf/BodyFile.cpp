#include "art/gltf/BodyFile.h"

#include <algorithm>
#include <stdexcept>

namespace art {
namespace {

vec3 VectorOf(const Json& list) { return list.is_array() ? vec3(list[0], list[1], list[2]) : vec3(0); }

quat QuatOf(const Json& list) {
    return list.is_array() ? quat(list[3], list[0], list[1], list[2]) : quat(1, 0, 0, 0);
}

Skeleton ReadSkeleton(const Glb& file, const std::vector<int>& joints) {
    const Json& nodes = file.json["nodes"];
    const float metres = MetresPerHead(file);
    Skeleton skeleton;
    for (size_t i = 0; i < joints.size(); i++) {
        const Json& node = nodes[size_t(joints[i])];
        Bone bone;
        bone.name = node["name"];
        bone.offset = VectorOf(node.value("translation", Json())) / metres;
        for (size_t parent = 0; parent < i; parent++) {
            const Json& children = nodes[size_t(joints[parent])].value("children", Json::array());
            if (std::find(children.begin(), children.end(), joints[i]) != children.end())
                bone.parent = int(parent);
        }
        skeleton.bones.push_back(bone);
    }
    return skeleton;
}

std::vector<mat4> ReadBind(const Glb& file, size_t count) {
    std::vector<mat4> bind;
    for (size_t i = 0; i < count; i++) {
        mat4 placed = glm::inverse(file.Read<mat4>(file.json["skins"][0]["inverseBindMatrices"], i));
        placed[3] = vec4(Place(placed) / MetresPerHead(file), 1);
        bind.push_back(placed);
    }
    return bind;
}

std::vector<HangingBone> ReadHanging(const Glb& file, const std::vector<int>& joints) {
    std::vector<HangingBone> hanging;
    for (size_t i = 0; i < joints.size(); i++) {
        const Json& node = file.json["nodes"][size_t(joints[i])];
        if (node.contains("extras") && node["extras"].contains("hangs")) {
            const Json& hangs = node["extras"]["hangs"];
            const vec3 tip = VectorOf(hangs["tip"]) / MetresPerHead(file);
            hanging.push_back({int(i), tip, glm::mat3_cast(QuatOf(hangs["rest"]))});
        }
    }
    return hanging;
}

std::vector<BodyPoint> ReadPoints(const Glb& file) {
    const Json& nodes = file.json["nodes"];
    const int near = FindNode(file, std::string(nodes[0]["name"]) + ".near");
    std::vector<BodyPoint> points;
    for (const Json& primitive : file.json["meshes"][size_t(nodes[size_t(near)]["mesh"])]["primitives"]) {
        const Json& attributes = primitive["attributes"];
        for (size_t i = 0; i < file.Count(attributes["POSITION"]); i++) {
            points.push_back({file.Read<vec3>(attributes["POSITION"], i) / MetresPerHead(file),
                              file.Read<glm::u8vec4>(attributes["JOINTS_0"], i),
                              file.Read<glm::u8vec4>(attributes["WEIGHTS_0"], i)});
        }
    }
    return points;
}

vec2 ReadWeaponReach(const Glb& file) {
    for (const Json& node : file.json["nodes"]) {
        if (node["name"] == "Point_R_Weapon" && node.contains("extras")) {
            const Json& reach = node["extras"]["reach"];
            return vec2(reach[0], reach[1]) / MetresPerHead(file);
        }
    }
    return vec2(0);
}

}  // namespace

int FindNode(const Glb& file, const std::string& name) {
    const Json& nodes = file.json["nodes"];
    for (size_t i = 0; i < nodes.size(); i++)
        if (nodes[i].value("name", "") == name) return int(i);
    return -1;
}

float MetresPerHead(const Glb& file) { return file.json["nodes"][0]["extras"]["metresPerHead"]; }

Body UnpackBody(const Glb& file) {
    if (FindNode(file, "Hips") < 0) {
        throw std::runtime_error(std::string(file.json["nodes"][0]["name"]) +
                                 " has no rig that could play clips");
    }
    const std::vector<int> joints = file.json["skins"][0]["joints"];
    return Body(ReadSkeleton(file, joints), ReadBind(file, joints.size()), ReadPoints(file),
                ReadHanging(file, joints), ReadWeaponReach(file));
}

}  // namespace art
