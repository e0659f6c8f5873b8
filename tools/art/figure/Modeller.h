#pragma once

#include <cstdint>
#include <vector>

#include "art/figure/Figure.h"
#include "art/figure/Shell.h"

namespace art {

struct Vertex {
    vec3 place;
    vec3 normal;
    vec3 colour;      // linear
    float occlusion;  // 1 = open sky
    float edge;       // 1 = sharp outer edge, which catches light
    glm::u8vec4 bones;
    glm::u8vec4 weights;  // sum 255
};

// A part as it is drawn: what other parts cover for good is left out.
struct PartMesh {
    std::vector<Vertex> vertices;
    std::vector<uvec3> triangles;
};

struct Model {
    std::vector<PartMesh> near;  // as many as the figure has parts
    std::vector<PartMesh> far;   // about a quarter of the triangles

    static size_t Triangles(const std::vector<PartMesh>& parts);
};

Model Build(const Figure& figure);

// The steps of Build(): closed shells, one for each part, and the same with about `budget` visible triangles.
enum class Distance { Near, Far };
std::vector<Shell> BuildShells(const Figure& figure);
void ReduceTo(const Figure& figure, size_t budget, Distance distance, std::vector<Shell>& shells);

}  // namespace art
