#pragma once

#include <vector>

#include "art/figure/Field.h"

namespace art {

// Triangles over shared points, counter-clockwise seen from outside.
struct Shell {
    std::vector<vec3> points;
    std::vector<uvec3> triangles;

    // Keeps only the triangles that `keep` names, and the points they need.
    template <typename Keep>
    void Filter(const Keep& keep) {
        Shell kept;
        std::vector<int> moved(points.size(), -1);
        for (size_t i = 0; i < triangles.size(); i++) {
            if (!keep(i)) continue;
            uvec3 triangle = triangles[i];
            for (int corner = 0; corner < 3; corner++) {
                int& place = moved[triangle[corner]];
                if (place < 0) {
                    place = int(kept.points.size());
                    kept.points.push_back(points[triangle[corner]]);
                }
                triangle[corner] = unsigned(place);
            }
            kept.triangles.push_back(triangle);
        }
        *this = std::move(kept);
    }
};

// Finds the closed surface of a solid on a grid of the given width (surface nets).
Shell Skin(const Field& field, float cell);

// Evens out the triangles without leaving the surface; sharp edges stay.
void Smooth(const Field& field, float cell, Shell& shell);

}  // namespace art
