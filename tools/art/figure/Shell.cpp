#include "art/figure/Shell.h"

#include <cmath>

namespace art {
namespace {

// Samples of the field on a grid.
class Grid {
public:
    Grid(const Field& field, float cell) : m_Low(field.Low() - 2 * cell), m_Cell(cell) {
        m_Size = ivec3((field.High() - m_Low) / cell) + 3;
        m_Samples.resize(size_t(m_Size.x) * size_t(m_Size.y) * size_t(m_Size.z));
        for (int z = 0; z < m_Size.z; z += Block) {
            for (int y = 0; y < m_Size.y; y += Block)
                for (int x = 0; x < m_Size.x; x += Block) FillBlock(field, ivec3(x, y, z));
        }
    }

    ivec3 Size() const { return m_Size; }
    size_t Index(ivec3 at) const {
        return (size_t(at.z) * size_t(m_Size.y) + size_t(at.y)) * size_t(m_Size.x) + size_t(at.x);
    }
    float At(ivec3 at) const { return m_Samples[Index(at)]; }
    vec3 Place(vec3 at) const { return m_Low + at * m_Cell; }

private:
    static constexpr int Block = 6;

    // Most blocks are far from the surface: one sample tells the side for all of them.
    void FillBlock(const Field& field, ivec3 from) {
        const ivec3 to = glm::min(from + Block, m_Size);
        const float middle = field.At(Place(vec3(from) + (Block - 1) * .5f));
        const bool crossed = std::abs(middle) < Block * m_Cell * 1.75f;
        for (int z = from.z; z < to.z; z++) {
            for (int y = from.y; y < to.y; y++)
                for (int x = from.x; x < to.x; x++)
                    m_Samples[Index({x, y, z})] = crossed ? field.At(Place(vec3(x, y, z))) : middle;
        }
    }

    vec3 m_Low;
    float m_Cell;
    ivec3 m_Size;
    std::vector<float> m_Samples;
};

ivec3 Corner(int index) { return ivec3(index & 1, index >> 1 & 1, index >> 2); }

// Mean of the places where the surface cuts the cell's edges. False if it does not.
bool CutOf(const Grid& grid, ivec3 cell, vec3& cut) {
    float sample[8];
    int inside = 0;
    for (int i = 0; i < 8; i++) {
        sample[i] = grid.At(cell + Corner(i));
        inside += sample[i] < 0;
    }
    if (inside == 0 || inside == 8) return false;
    vec3 sum(0);
    int count = 0;
    for (int i = 0; i < 8; i++) {
        for (int axis = 0; axis < 3; axis++) {
            const int j = i | 1 << axis;
            if (j != i && (sample[i] < 0) != (sample[j] < 0)) {
                vec3 at(Corner(i));
                at[axis] += sample[i] / (sample[i] - sample[j]);
                sum += at;
                count++;
            }
        }
    }
    cut = grid.Place(vec3(cell) + sum / float(count));
    return true;
}

}  // namespace

Shell Skin(const Field& field, float cell) {
    const Grid grid(field, cell);
    const ivec3 size = grid.Size();
    Shell shell;
    std::vector<int> pointOf(size_t(size.x) * size_t(size.y) * size_t(size.z), -1);
    for (int z = 0; z + 1 < size.z; z++) {
        for (int y = 0; y + 1 < size.y; y++) {
            for (int x = 0; x + 1 < size.x; x++) {
                vec3 cut;
                if (CutOf(grid, {x, y, z}, cut)) {
                    pointOf[grid.Index({x, y, z})] = int(shell.points.size());
                    shell.points.push_back(field.Surface(cut, cell));
                }
            }
        }
    }
    // Each cut grid edge joins the four cells around it with two triangles.
    for (int z = 1; z + 1 < size.z; z++) {
        for (int y = 1; y + 1 < size.y; y++) {
            for (int x = 1; x + 1 < size.x; x++) {
                const ivec3 at(x, y, z);
                for (int axis = 0; axis < 3; axis++) {
                    ivec3 along(0), u(0), v(0);
                    along[axis] = u[(axis + 1) % 3] = v[(axis + 2) % 3] = 1;
                    const bool inside = grid.At(at) < 0;
                    if (inside == (grid.At(at + along) < 0)) continue;
                    const auto point = [&](ivec3 cellAt) { return unsigned(pointOf[grid.Index(cellAt)]); };
                    const unsigned a = point(at), b = point(at - u), c = point(at - u - v), d = point(at - v);
                    shell.triangles.push_back(inside ? uvec3(a, b, c) : uvec3(a, c, b));
                    shell.triangles.push_back(inside ? uvec3(a, c, d) : uvec3(a, d, c));
                }
            }
        }
    }
    return shell;
}

void Smooth(const Field& field, float cell, Shell& shell) {
    const size_t count = shell.points.size();
    for (int round = 0; round < 4; round++) {
        std::vector<vec3> normal(count), sum(count, vec3(0));
        std::vector<float> neighbours(count, 0);
        std::vector<char> sharp(count, 0);
        for (size_t i = 0; i < count; i++) normal[i] = field.Normal(shell.points[i], cell * .35f);
        for (const uvec3& triangle : shell.triangles) {
            for (int corner = 0; corner < 3; corner++) {
                const unsigned a = triangle[corner], b = triangle[(corner + 1) % 3];
                sum[a] += shell.points[b];
                neighbours[a]++;
                if (glm::dot(normal[a], normal[b]) < .35f) sharp[a] = sharp[b] = 1;
            }
        }
        for (size_t i = 0; i < count; i++) {
            if (sharp[i] || neighbours[i] == 0) continue;
            vec3 way = sum[i] / neighbours[i] - shell.points[i];
            way -= normal[i] * glm::dot(normal[i], way);
            shell.points[i] = field.Surface(shell.points[i] + way * .5f, cell);
        }
    }
}

}  // namespace art
