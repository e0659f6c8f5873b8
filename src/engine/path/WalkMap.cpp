#include "engine/path/WalkMap.h"

#include "engine/path/WalkMesh.h"

namespace game {
namespace {

struct Place {
    dtPolyRef m_Polygon = 0;
    Vec3 m_Point;
};

// Looks near first, since what is just below counts more than what is beside.
Place Locate(const dtNavMeshQuery& query, const dtQueryFilter& filter, Vec3 point, float furthest) {
    Place place;
    for (float reach = 1; reach <= furthest && !place.m_Polygon; reach *= 4) {
        const Vec3 half{reach, 2 * reach, reach};
        query.findNearestPoly(&point.x, &half.x, &filter, &place.m_Polygon, &place.m_Point.x);
    }
    return place;
}

}  // namespace

WalkMap::WalkMap(const Source& source, float radius) : m_Mesh(std::make_unique<Mesh>(source, radius)) {}
WalkMap::~WalkMap() = default;

std::optional<WalkMap::Way> WalkMap::Search(Vec3 from, Vec3 to) const {
    constexpr float kNear = 16;
    constexpr int kMost = 256;
    if (m_Mesh->m_IsEmpty) return {};
    m_Mesh->Refresh();
    const dtNavMeshQuery& query = *m_Mesh->m_Query;
    const Place start = Locate(query, m_Mesh->m_Filter, from, kNear);
    Place goal = Locate(query, m_Mesh->m_Filter, to, kNear);
    if (!start.m_Polygon || !goal.m_Polygon) return {};

    dtPolyRef polygons[kMost];
    int count = 0;
    query.findPath(start.m_Polygon, goal.m_Polygon, &start.m_Point.x, &goal.m_Point.x, &m_Mesh->m_Filter,
                   polygons, &count, kMost);
    if (!count) return {};
    Way way;
    way.m_ReachesGoal = polygons[count - 1] == goal.m_Polygon;
    if (!way.m_ReachesGoal) {
        const Vec3 wish = goal.m_Point;
        query.closestPointOnPoly(polygons[count - 1], &wish.x, &goal.m_Point.x, nullptr);
    }
    way.m_Points.resize(kMost);
    int corners = 0;
    query.findStraightPath(&start.m_Point.x, &goal.m_Point.x, polygons, count, &way.m_Points[0].x, nullptr,
                           nullptr, &corners, kMost);
    way.m_Points.resize(static_cast<size_t>(corners));
    if (way.m_Points.empty()) return {};
    return way;
}

std::optional<Vec3> WalkMap::FindNearest(Vec3 to) const {
    if (m_Mesh->m_IsEmpty) return {};
    m_Mesh->Refresh();
    const Place place = Locate(*m_Mesh->m_Query, m_Mesh->m_Filter, to, 4096);
    if (!place.m_Polygon) return {};
    return place.m_Point;
}

// The library looks at eight tiles for each cut and leaves out the rest, so long ones go in pieces.
WalkMap::Cut WalkMap::AddCut(Vec3 centre, Vec3 size, float yaw) {
    constexpr float kLongest = 11, kMostPieces = 16;
    Cut cut;
    if (m_Mesh->m_IsEmpty || !(size.x > 0 && size.y > 0 && size.z > 0)) return cut;
    size.x = std::min(size.x, kLongest * kMostPieces);
    size.z = std::min(size.z, kLongest * kMostPieces);
    const float across = std::ceil(size.x / kLongest), along = std::ceil(size.z / kLongest);
    const Vec3 piece{size.x / across, size.y, size.z / along}, half = piece * 0.5f;
    const Quat turn = Turn({0, 1, 0}, yaw);
    for (float x = 0; x < across; ++x)
        for (float z = 0; z < along; ++z) {
            const Vec3 local{(x + 0.5f) * piece.x - size.x / 2, 0, (z + 0.5f) * piece.z - size.z / 2};
            const Vec3 middle = centre + turn * local;
            const auto add = [&](dtObstacleRef& made) {
                return m_Mesh->m_Tiles->addBoxObstacle(&middle.x, &half.x, yaw * 0.0174532925f, &made);
            };
            dtObstacleRef made = 0;
            m_Mesh->m_Changed = true;
            if (dtStatusFailed(add(made))) {  // it takes only so many at a time
                m_Mesh->Refresh();
                m_Mesh->m_Changed = true;
                if (dtStatusFailed(add(made))) continue;
            }
            cut.push_back(made);
        }
    return cut;
}

void WalkMap::Mend(const Cut& cut) {
    for (const uint32_t piece : cut) {
        m_Mesh->m_Changed = true;
        if (dtStatusSucceed(m_Mesh->m_Tiles->removeObstacle(piece))) continue;
        m_Mesh->Refresh();
        m_Mesh->m_Changed = true;
        m_Mesh->m_Tiles->removeObstacle(piece);
    }
}

}  // namespace game
