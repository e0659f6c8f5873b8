#pragma once

#include <tiny_gltf.h>

#include <filesystem>
#include <string>
#include <vector>

#include "art/base/Maths.h"

namespace art {

// A .glb as any game would load it: through tinygltf, without a word from the tools that wrote it.
class Actor {
public:
    struct Vertex {
        vec3 place;
        vec3 normal;
        vec3 colour;
        vec2 light;  // occlusion, edge
        vec2 look;   // kind of material, width of the outline
        glm::u8vec4 joints;
        vec4 weights;
    };
    struct Attachment {
        int node;
        std::string holds;
    };

    // `far` takes the mesh for a distance.
    explicit Actor(const std::filesystem::path& path, bool far = false);

    const tinygltf::Model& File() const { return m_File; }
    const std::vector<Vertex>& Vertices() const { return m_Vertices; }  // three for each triangle
    const std::vector<Attachment>& Attachments() const { return m_Attachments; }

    bool HasClips() const { return !m_File.animations.empty(); }
    // -1 if there is none of that name.
    int FindClip(const std::string& name) const;
    int FindNode(const std::string& name) const;
    float Length(int clip) const;

    // World matrices of all nodes; clip -1 = as the file has them.
    std::vector<mat4> Pose(int clip, float time) const;
    // What the shader multiplies places with.
    std::vector<mat4> Joints(const std::vector<mat4>& nodes) const;

    // An accessor as floats, four for each element.
    std::vector<vec4> Read(int accessor) const;

private:
    void ReadMesh(const tinygltf::Node& node);

    tinygltf::Model m_File;
    std::vector<Vertex> m_Vertices;
    std::vector<Attachment> m_Attachments;
    std::vector<int> m_JointNodes;
    std::vector<mat4> m_ToJoint;
};

}  // namespace art
