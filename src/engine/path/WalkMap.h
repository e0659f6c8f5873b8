#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Shapes.h"

namespace game {

// The ground on which a character of a given radius can walk, and the ways over it. Built once from
// triangles; cuts come and go.
class WalkMap {
public:
    struct Source {
        std::vector<Triangle> m_Ground, m_Others;  // the others only stand in the way
        std::vector<Block> m_Blocks;               // whose insides are solid; their triangles are listed too
    };
    WalkMap(const Source& source, float radius);
    ~WalkMap();

    struct Way {
        // From the start to as near to the goal as one gets. Their heights are rough.
        std::vector<Vec3> m_Points;
        bool m_ReachesGoal = false;  // the goal's own ground, though perhaps beside it
    };
    std::optional<Way> Search(Vec3 from, Vec3 to) const;  // none when one of them lies near no ground
    std::optional<Vec3> FindNearest(Vec3 to) const;       // at any distance

    // Takes a rectangle out of the ground until Mend() is called. It is turned about y by `yaw` degrees.
    using Cut = std::vector<uint32_t>;
    Cut AddCut(Vec3 centre, Vec3 size, float yaw);
    void Mend(const Cut& cut);

private:
    struct Mesh;
    std::unique_ptr<Mesh> m_Mesh;
};

}  // namespace game
