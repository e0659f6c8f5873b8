#include "engine/path/Paths.h"

#include "base/Log.h"
#include "engine/physics/Physics.h"

namespace game {
namespace {

constexpr uint32_t kSolid =
    layers::MaskOf(layers::Default, layers::Ground, layers::Wall, layers::Obstacle, layers::Scene);

WalkMap::Source CollectSolids(const World& world) {
    WalkMap::Source source;
    for (const Collider* collider : world.All<Collider>()) {
        const Object& object = collider->GetObject();
        const uint32_t layer = layers::Mask(object.GetLayer());
        if (collider->IsTrigger() || object.IsOfEntity() || !(layer & kSolid)) continue;
        auto& triangles = layer == layers::Mask(layers::Ground) ? source.m_Ground : source.m_Others;
        for (const Triangle& triangle : collider->GetTriangles())
            if (triangle.IsSound()) triangles.push_back(triangle);
        if (collider->GetClass() != &BoxCollider::s_Class) continue;
        const Block& block = static_cast<const BoxCollider*>(collider)->GetBlock();
        const Bounds bounds = block.GetBounds();
        if (std::isfinite(Length(bounds.m_High - bounds.m_Low))) source.m_Blocks.push_back(block);
    }
    return source;
}

}  // namespace

const ClassOf<Path> Path::s_Class{
    "Path",
    Field("Error", &Path::m_Error),
    Field("Points", &Path::m_Points),
    Field("End", &Path::m_End),
};
const ClassOf<PathGraph, Component> PathGraph::s_Class{"PathGraph", Field("Radius", &PathGraph::m_Radius)};
const ClassOf<PathCut, Component> PathCut::s_Class{
    "PathCut",
    Property("Size", &PathCut::GetSize, &PathCut::SetSize),
};

void PathGraph::OnEnabled() {
    Paths& paths = GetWorld().Get<Paths>();
    paths.m_Graphs.push_back(this);
    paths.Rebuild();
}

void PathGraph::OnDisabled() {
    Paths& paths = GetWorld().Get<Paths>();
    std::erase(paths.m_Graphs, this);
    paths.Rebuild();
}

void PathCut::SetSize(Vec3 size) {
    m_Size = size;
    m_IsStale = true;
}

void PathCut::OnEnabled() {
    m_IsStale = true;
    GetWorld().Get<Paths>().m_Cuts.push_back(this);
}

void PathCut::OnDisabled() {
    Paths& paths = GetWorld().Get<Paths>();
    std::erase(paths.m_Cuts, this);
    if (paths.m_Map) paths.m_Map->Mend(m_Cut);
    m_Cut.clear();
}

bool PathCut::Holds(Vec3 point) const {
    const Vec3 local = GetObject().GetRotation().Inverse() * (point - GetObject().GetPosition());
    return std::fabs(local.x) * 2 < m_Size.x && std::fabs(local.z) * 2 < m_Size.z;
}

bool Paths::CanSearch() {
    if (IsActive()) m_HasWarned = false;
    else if (!std::exchange(m_HasWarned, true)) LogWarning("no map has a PathGraph: nobody finds a way");
    return IsActive();
}

WalkMap* Paths::GetMap() {
    if (!IsActive()) return nullptr;
    if (!m_Map) {
        GetWorld().Get<Physics>().Update();
        m_Map = std::make_unique<WalkMap>(CollectSolids(GetWorld()), GetRadius());
        for (PathCut* cut : m_Cuts) {
            cut->m_Cut.clear();
            cut->m_IsStale = true;
        }
    }
    ApplyCuts();
    return m_Map.get();
}

void Paths::ApplyCuts() {
    for (PathCut* cut : m_Cuts) {
        const Object& object = cut->GetObject();
        if (!cut->m_IsStale && cut->m_Place == object.GetMatrix()) continue;
        cut->m_IsStale = false;
        cut->m_Place = object.GetMatrix();
        m_Map->Mend(cut->m_Cut);
        constexpr Vec3 kDeeper{0, 0.5f, 0};  // it may stand exactly on the ground
        cut->m_Cut =
            m_Map->AddCut(object.GetPosition() - kDeeper * 0.5f, cut->m_Size + kDeeper, object.GetEuler().y);
    }
}

std::optional<Vec3> Paths::FindNearest(Vec3 to) {
    const WalkMap* map = GetMap();
    const std::optional<Vec3> nearest = map ? map->FindNearest(to) : std::nullopt;
    if (!nearest) return {};
    return OnGround(*nearest);
}

void Paths::Run(Phase) {
    constexpr size_t kMost = 200;  // in a frame; the rest waits
    for (size_t left = std::min(m_Searches.size(), kMost); left > 0; --left) {
        const Request request = m_Searches.front();
        m_Searches.pop_front();
        Object* owner = request.m_Owner;
        if (!owner) continue;
        if (!request.m_Done) continue;
        const Path path = Find(request.m_From, request.m_To);
        LogErrors(owner->GetName() + ": the end of a path search", [&] { request.m_Done(path); });
    }
}

Path Paths::Find(Vec3 from, Vec3 to) {
    const WalkMap* map = GetMap();
    const std::optional<WalkMap::Way> way = map ? map->Search(from, to) : std::nullopt;
    if (!way) return {true, {}, to};
    Path path{false, way->m_Points, {}};
    for (Vec3& point : path.m_Points) point = OnGround(point);
    if (way->m_ReachesGoal && CanStandAt(to, path.m_Points.back())) path.m_Points.back() = to;
    path.m_End = path.m_Points.back();
    if (path.m_Points.size() == 1) path.m_Points.insert(path.m_Points.begin(), path.m_End);
    return path;
}

// The graph keeps a little further from walls than a walker must.
bool Paths::CanStandAt(Vec3 goal, Vec3 near) const {
    const Vec3 way{goal.x - near.x, 0, goal.z - near.z};
    const float distance = Length(way);
    if (distance < 0.01f) return true;
    if (distance > 1) return false;
    for (const PathCut* cut : m_Cuts)
        if (cut->Holds(goal)) return false;
    return GetWorld().Get<Physics>().CanWalk(near, way, GetRadius(), kSolid);
}

Vec3 Paths::OnGround(Vec3 point) const {
    constexpr float kOff = 1.5f;  // the graph's heights are rough
    const RayHit ground = GetWorld().Get<Physics>().Cast(point + Vec3{0, kOff, 0}, {0, -1, 0}, 2 * kOff,
                                                         layers::Mask(layers::Ground));
    return ground ? ground.m_Point : point;
}

}  // namespace game
