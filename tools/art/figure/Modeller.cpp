#include "art/figure/Modeller.h"

#include <algorithm>
#include <atomic>
#include <optional>

#include "art/base/Parallel.h"
#include "art/figure/Finish.h"
#include "art/figure/Reduction.h"

namespace art {
namespace {

// Deep enough inside another part to stay unseen when the joints bend.
bool IsCovered(const Figure& figure, size_t own, const Shell& shell, uvec3 triangle) {
    const vec3 a = shell.points[triangle.x], b = shell.points[triangle.y], c = shell.points[triangle.z];
    const vec3 probes[] = {a, b, c, (a + b) * .5f, (b + c) * .5f, (c + a) * .5f, (a + b + c) / 3.f};
    for (size_t i = 0; i < figure.parts.size(); i++) {
        const Field& other = figure.parts[i].field;
        if (i != own && std::all_of(std::begin(probes), std::end(probes),
                                    [&](vec3 p) { return other.MayHold(p) && other.At(p) < -.05f; }))
            return true;
    }
    return false;
}

size_t Visible(const Figure& figure, const std::vector<Shell>& shells) {
    std::atomic<size_t> count = 0;
    ParallelFor(shells.size(), [&](size_t i) {
        for (const uvec3& triangle : shells[i].triangles) count += !IsCovered(figure, i, shells[i], triangle);
    });
    return count;
}

// Where few points speak for a wide surface, each takes the mean light of the triangles around it. Else one
// point in a fold would darken half a body.
void SpreadLight(const Part& part, const Finish& finish, PartMesh& mesh) {
    std::vector<vec3> sums(mesh.vertices.size(), vec3(0));  // occlusion, edge, count
    for (const uvec3& triangle : mesh.triangles) {
        vec3 middle(0);
        for (int k = 0; k < 3; k++) middle += mesh.vertices[triangle[k]].place / 3.f;
        const Vertex sample = finish.At(part.field.Surface(middle, part.cell));
        for (int k = 0; k < 3; k++) sums[triangle[k]] += vec3(sample.occlusion, sample.edge, 1);
    }
    for (size_t i = 0; i < sums.size(); i++) {
        mesh.vertices[i].occlusion = sums[i].x / sums[i].z;
        mesh.vertices[i].edge = sums[i].y / sums[i].z;
    }
}

// The far mesh takes over the finish of the near one, so both have the same colours.
std::vector<PartMesh> Dress(const Figure& figure, Distance distance, std::vector<Shell> shells,
                            std::vector<std::optional<Finish>>& finishes) {
    std::vector<PartMesh> meshes(shells.size());
    finishes.resize(shells.size());
    ParallelFor(shells.size(), [&](size_t i) {
        const Part& part = figure.parts[i];
        Smooth(part.field, part.cell, shells[i]);
        const Shell whole = shells[i];
        shells[i].Filter([&](size_t t) { return !IsCovered(figure, i, whole, whole.triangles[t]); });
        if (!finishes[i]) finishes[i].emplace(figure, part, shells[i]);
        for (const vec3 point : shells[i].points) meshes[i].vertices.push_back(finishes[i]->At(point));
        meshes[i].triangles = std::move(shells[i].triangles);
        if (distance == Distance::Far) SpreadLight(part, *finishes[i], meshes[i]);
    });
    return meshes;
}

}  // namespace

size_t Model::Triangles(const std::vector<PartMesh>& parts) {
    size_t count = 0;
    for (const PartMesh& part : parts) count += part.triangles.size();
    return count;
}

std::vector<Shell> BuildShells(const Figure& figure) {
    std::vector<Shell> shells(figure.parts.size());
    ParallelFor(shells.size(),
                [&](size_t i) { shells[i] = Skin(figure.parts[i].field, figure.parts[i].cell); });
    return shells;
}

void ReduceTo(const Figure& figure, size_t budget, Distance distance, std::vector<Shell>& shells) {
    for (double error = .0025; error < .2; error *= 1.1) {
        ParallelFor(shells.size(), [&](size_t i) {
            const Part& part = figure.parts[i];
            // With few triangles left, faces need a still larger share of them.
            const float detail =
                distance == Distance::Near ? part.detail : part.detail * std::min(part.detail, 1.f);
            Reduce(part.field, part.cell, error * detail, shells[i]);
        });
        if (Visible(figure, shells) <= budget) return;
    }
}

Model Build(const Figure& figure) {
    std::vector<Shell> shells = BuildShells(figure);
    std::vector<std::optional<Finish>> finishes;
    Model model;
    // A little less than allowed: smoothing brings a few covered triangles to light.
    ReduceTo(figure, size_t(figure.triangles) * 99 / 100, Distance::Near, shells);
    model.near = Dress(figure, Distance::Near, shells, finishes);
    ReduceTo(figure, Model::Triangles(model.near) / 4, Distance::Far, shells);
    model.far = Dress(figure, Distance::Far, shells, finishes);
    return model;
}

}  // namespace art
