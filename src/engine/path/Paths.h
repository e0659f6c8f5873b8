#pragma once

#include <deque>
#include <memory>
#include <optional>

#include "core/Callback.h"
#include "engine/World.h"
#include "engine/path/WalkMap.h"

namespace game {

// A way over the ground, found for a walker.
struct Path {
    static const ClassOf<Path> s_Class;

    bool m_Error = false;        // the start or the goal lies near no walkable ground
    std::vector<Vec3> m_Points;  // the first one is the start
    Vec3 m_End;                  // the goal itself when one can stand there, else the nearest reachable point
};

// In a map: one can walk here. All such maps that are loaded make one graph, from their solid colliders; the
// walkable part is what lies on the layer Ground.
class PathGraph final : public Component {
public:
    static const ClassOf<PathGraph, Component> s_Class;
    float GetRadius() const { return m_Radius > 0 ? std::min(m_Radius, 4.0f) : 0; }

private:
    void OnEnabled() override;
    void OnDisabled() override;

    float m_Radius = 0.4f;  // of the walkers
};

// Takes a rectangle around its object out of the graph, while it runs.
class PathCut final : public Component {
public:
    static const ClassOf<PathCut, Component> s_Class;

    Vec3 GetSize() const { return m_Size; }  // in the world, turned like the object
    void SetSize(Vec3 size);

private:
    friend class Paths;
    void OnEnabled() override;
    void OnDisabled() override;
    bool Holds(Vec3 point) const;

    Vec3 m_Size{1, 1, 1};
    bool m_IsStale = true;
    Matrix m_Place;  // where it was cut
    WalkMap::Cut m_Cut;
};

// Finds ways and walkable points.
//     if (paths.CanSearch()) paths.Search(GetObject(), here, there, On(&Walker::OnPath, this));
//     void Walker::OnPath(const Path& path);
class Paths final : public System {
public:
    explicit Paths(World& world) : System(world, {Phase::Paths}) {}

    bool IsActive() const { return !m_Graphs.empty(); }
    bool CanSearch();  // IsActive(), or one line in the log, since nobody ever finds a way there
    float GetRadius() const { return IsActive() ? m_Graphs.front()->GetRadius() : 0; }  // of the walkers

    // The result comes in the next frame's Phase::Paths, or in this one's when that is still to come. It
    // never comes once the owner is hidden.
    void Search(Object& owner, Vec3 from, Vec3 to, const Callback<Path>& done) {
        m_Searches.push_back({&owner, from, to, done});
    }
    std::optional<Vec3> FindNearest(Vec3 to);  // none without a graph
    void Rebuild() { m_Map.reset(); }          // after solid parts of a map came, went or moved

private:
    friend class PathCut;
    friend class PathGraph;

    struct Request {
        Ref<Object> m_Owner;
        Vec3 m_From, m_To;
        Callback<Path> m_Done;
    };

    void Run(Phase phase) override;
    WalkMap* GetMap();  // built when it is missing; none without a graph
    void ApplyCuts();
    Path Find(Vec3 from, Vec3 to);
    bool CanStandAt(Vec3 goal, Vec3 near) const;
    Vec3 OnGround(Vec3 point) const;

    std::vector<PathGraph*> m_Graphs;  // those that run
    std::vector<PathCut*> m_Cuts;
    std::unique_ptr<WalkMap> m_Map;
    std::deque<Request> m_Searches;
    bool m_HasWarned = false;
};

}  // namespace game
