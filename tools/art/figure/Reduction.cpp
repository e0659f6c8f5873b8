#include "art/figure/Reduction.h"

#include <algorithm>
#include <array>
#include <queue>
#include <tuple>

namespace art {
namespace {

// Sum of squared distances to planes, as the upper half of a symmetric 4x4 matrix.
class Quadric {
public:
    void AddPlane(dvec3 normal, double offset, double weight) {
        const double v[4] = {normal.x, normal.y, normal.z, offset};
        int k = 0;
        for (int i = 0; i < 4; i++)
            for (int j = i; j < 4; j++) m_Sum[k++] += weight * v[i] * v[j];
    }
    void Add(const Quadric& other) {
        for (size_t i = 0; i < m_Sum.size(); i++) m_Sum[i] += other.m_Sum[i];
    }
    double At(dvec3 p) const {
        const auto& s = m_Sum;
        return s[0] * p.x * p.x + 2 * s[1] * p.x * p.y + 2 * s[2] * p.x * p.z + 2 * s[3] * p.x +
               s[4] * p.y * p.y + 2 * s[5] * p.y * p.z + 2 * s[6] * p.y +  //
               s[7] * p.z * p.z + 2 * s[8] * p.z + s[9];
    }

private:
    std::array<double, 10> m_Sum{};
};

class Reducer {
public:
    Reducer(const Field& field, float cell, Shell& shell)
        : m_Field(field),
          m_Cell(cell),
          m_Shell(shell),
          m_Points(shell.points.size()),
          m_Gone(shell.triangles.size(), 0) {
        for (size_t i = 0; i < shell.triangles.size(); i++) {
            const uvec3 triangle = shell.triangles[i];
            const vec3 corner = shell.points[triangle.x];
            dvec3 normal = Cross(triangle);
            const double length = glm::length(normal);
            normal = length < 1e-14 ? dvec3(0, 1, 0) : normal / length;
            for (int k = 0; k < 3; k++) {
                Point& point = m_Points[triangle[k]];
                point.error.AddPlane(normal, -glm::dot(normal, dvec3(corner)), length * .5);
                point.triangles.push_back(unsigned(i));
            }
        }
    }

    void Run(double error) {
        for (const uvec3& triangle : m_Shell.triangles) {
            for (int k = 0; k < 3; k++) {
                const unsigned a = triangle[k], b = triangle[(k + 1) % 3];
                if (a < b) Offer(a, b);
            }
        }
        while (!m_Offers.empty()) {
            const Merge merge = m_Offers.top();
            m_Offers.pop();
            if (merge.cost > error * error) break;
            if (IsCurrent(merge) && KeepsShape(merge)) Apply(merge);
        }
        m_Shell.Filter([&](size_t i) { return !m_Gone[i]; });
    }

private:
    struct Point {
        Quadric error;
        std::vector<unsigned> triangles;
        int version = 0;  // offers for older ones are void
        bool gone = false;
    };
    struct Merge {
        double cost;
        unsigned a, b;
        int versionA, versionB;
        vec3 place;
        bool operator<(const Merge& other) const {
            return std::tie(cost, a, b) > std::tie(other.cost, other.a, other.b);
        }
    };

    dvec3 Cross(uvec3 t) const {
        const auto& p = m_Shell.points;
        return glm::cross(p[t.y] - p[t.x], p[t.z] - p[t.x]);
    }

    static bool Holds(uvec3 triangle, unsigned point) {
        return triangle.x == point || triangle.y == point || triangle.z == point;
    }

    void Offer(unsigned a, unsigned b) {
        if (a > b) std::swap(a, b);
        Quadric error = m_Points[a].error;
        error.Add(m_Points[b].error);
        double area = 1e-12;
        for (const unsigned end : {a, b})
            for (const unsigned triangle : m_Points[end].triangles)
                area += glm::length(Cross(m_Shell.triangles[triangle])) * .5;
        const vec3 pa = m_Shell.points[a], pb = m_Shell.points[b];
        Merge merge{1e30, a, b, m_Points[a].version, m_Points[b].version, pa};
        for (const vec3 place : {pa, pb, m_Field.Surface((pa + pb) * .5f, m_Cell)}) {
            const double cost = error.At(place);
            if (cost < merge.cost) {
                merge.cost = cost;
                merge.place = place;
            }
        }
        const double length = glm::length(pa - pb);
        merge.cost = std::max(merge.cost, 0.) / area + 1e-5 * length * length;
        m_Offers.push(merge);
    }

    bool IsCurrent(const Merge& merge) const {
        const Point& a = m_Points[merge.a];
        const Point& b = m_Points[merge.b];
        return !a.gone && !b.gone && a.version == merge.versionA && b.version == merge.versionB;
    }

    // The points around one point, itself included.
    std::vector<unsigned> Around(unsigned point) const {
        std::vector<unsigned> around;
        for (const unsigned triangle : m_Points[point].triangles)
            for (int k = 0; k < 3; k++) around.push_back(m_Shell.triangles[triangle][k]);
        std::sort(around.begin(), around.end());
        around.erase(std::unique(around.begin(), around.end()), around.end());
        return around;
    }

    bool KeepsShape(const Merge& merge) const {
        // More than two shared neighbours: the merge would pinch the shell.
        const std::vector<unsigned> aroundA = Around(merge.a), aroundB = Around(merge.b);
        std::vector<unsigned> shared;
        std::set_intersection(aroundA.begin(), aroundA.end(), aroundB.begin(), aroundB.end(),
                              std::back_inserter(shared));
        if (shared.size() != 4) return false;
        for (const unsigned moved : {merge.a, merge.b}) {
            for (const unsigned index : m_Points[moved].triangles) {
                const uvec3 triangle = m_Shell.triangles[index];
                if (!(Holds(triangle, merge.a) && Holds(triangle, merge.b)) &&
                    !StaysSound(triangle, moved, merge.place))
                    return false;
            }
        }
        return true;
    }

    // Neither a needle nor turned by more than 60 degrees.
    bool StaysSound(uvec3 triangle, unsigned moved, vec3 place) const {
        vec3 now[3];
        for (int k = 0; k < 3; k++) now[k] = triangle[k] == moved ? place : m_Shell.points[triangle[k]];
        const vec3 before = Cross(triangle);
        const vec3 after = glm::cross(now[1] - now[0], now[2] - now[0]);
        const float longest = std::max(
            {glm::distance(now[0], now[1]), glm::distance(now[1], now[2]), glm::distance(now[2], now[0])});
        const float area = glm::length(after);
        return area >= .08f * longest * longest &&
               glm::dot(before, after) >= .5f * glm::length(before) * area;
    }

    void Apply(const Merge& merge) {
        Point& a = m_Points[merge.a];
        Point& b = m_Points[merge.b];
        m_Shell.points[merge.a] = merge.place;
        a.error.Add(b.error);
        a.version++;
        b.gone = true;
        for (const unsigned index : b.triangles) {
            uvec3& triangle = m_Shell.triangles[index];
            if (Holds(triangle, merge.a)) {
                m_Gone[index] = 1;
                continue;
            }
            for (int k = 0; k < 3; k++)
                if (triangle[k] == merge.b) triangle[k] = merge.a;
            a.triangles.push_back(index);
        }
        const std::vector<unsigned> around = Around(merge.a);
        for (const unsigned point : around)
            std::erase_if(m_Points[point].triangles, [&](unsigned index) { return m_Gone[index] != 0; });
        for (const unsigned point : Around(merge.a))
            if (point != merge.a) Offer(merge.a, point);
    }

    const Field& m_Field;
    const float m_Cell;
    Shell& m_Shell;
    std::vector<Point> m_Points;
    std::vector<char> m_Gone;
    std::priority_queue<Merge> m_Offers;
};

}  // namespace

void Reduce(const Field& field, float cell, double error, Shell& shell) {
    Reducer(field, cell, shell).Run(error);
}

}  // namespace art
