/*
 * Joins the renderers below an object into one mesh for each layer. Combine only lists them; the
 * meshes come later, from OnLateUpdate, which has Update compare each part with what was kept of
 * it and calls Build when one differs. Build gathers the materials first and then has Join copy
 * the vertices and sort the triangles by material. The mark m_DrawnBy on a renderer tells which
 * batch has claimed it.
 */
#include "scene/look/StaticBatch.h"

#include <algorithm>
#include <map>
#include <utility>

namespace game {
namespace {

bool IsSolid(const Shared<Material>& material) {
    const Ptr<Shader> shader = material ? material->GetShader() : nullptr;
    // A missing material or shader counts as solid, while a single pass that blends is enough to
    // keep the renderer out.
    return !shader || std::ranges::all_of(shader->GetPasses(), [](const Shader::Pass& pass) {
        return pass.m_Blend == Shader::Blend::None;
    });
}

// What is seen through is drawn by its distance, and a lightmap has a place for each part.
bool CanJoin(const Renderer& renderer) {
    const Ptr<const Mesh> mesh = renderer.GetMesh();
    return mesh && !mesh->m_IsLoose && mesh->m_Bones.empty() && renderer.m_LightmapIndex < 0 &&
           std::ranges::all_of(renderer.GetSharedMaterials(), IsSolid);
}

// From the object's space to that of `top`; none when it no longer hangs there.
std::optional<Matrix> PlaceBelow(const Object& top, const Object& object) {
    Matrix place;
    // Goes up parent by parent and puts each one's matrix on the left: a child at x 1 below an
    // unturned, unscaled parent at x 10 lands at 11. The place of the top itself is left out,
    // because the batch hangs below it too and would otherwise be moved twice.
    for (const Object* at = &object; at != &top; at = at->GetParent()) {
        if (!at) return {};
        place = Matrix::Of(at->GetLocalPosition(), at->GetLocalRotation(), at->GetScale()) * place;
    }
    return place;
}

}  // namespace

const ClassOf<StaticBatch, Renderer> StaticBatch::s_Class{"StaticBatch"};

void StaticBatch::Combine(Object& object) {
    Separate(object);
    std::map<int, StaticBatch*> batches;  // by layer, since cameras choose by it
    for (Renderer* renderer : object.GetAllBelow<Renderer>()) {
        const int layer = renderer->GetObject().GetLayer();
        StaticBatch*& batch = batches[layer];
        if (!batch) {
            Object& own = object.AddChild("Batch");
            own.SetLayer(layer);
            batch = &own.Add<StaticBatch>();
        }
        // The part starts with m_IsIn false, so the first Update reports a change if it can join,
        // and that makes the first mesh.
        batch->m_Parts.push_back({renderer});
    }
}

void StaticBatch::Separate(Object& object) {
    for (StaticBatch* batch : object.GetAllBelow<StaticBatch>()) batch->GetObject().Destroy();
}

void StaticBatch::OnLateUpdate() {
    bool hasChanged = false;
    // Update has to run for each part, even after one has changed, since it also sets the claim
    // and the kept state; a short-circuiting "or" would skip the rest.
    for (Part& part : m_Parts) hasChanged |= Update(part);
    if (hasChanged) Build();
}

// Whether it is to be drawn otherwise than before.
bool StaticBatch::Update(Part& part) {
    Renderer* renderer = part.m_Renderer.Get();
    // Two batches can list one renderer when their tops hang one below the other. Whoever claims
    // it first keeps it, and the other neither draws nor releases it.
    const bool isOthers = renderer && renderer->m_DrawnBy && renderer->m_DrawnBy.Get() != this;
    std::optional<Matrix> place;
    if (renderer && !isOthers && renderer->IsRunning() && CanJoin(*renderer))
        place = PlaceBelow(*GetObject().GetParent(), renderer->GetObject());
    if (renderer && !isOthers) renderer->m_DrawnBy = place ? this : nullptr;
    const bool wasIn = std::exchange(part.m_IsIn, place.has_value());
    // A part that has just dropped out asks for one rebuild without it; one that was out already
    // asks for none.
    if (!place) return wasIn;
    // The mesh is compared by its handle, so another mesh is noticed, but not new vertices in the
    // same one.
    const Handle mesh = renderer->GetMesh()->GetHandle();
    if (wasIn && *place == part.m_Place && mesh == part.m_Mesh &&
        renderer->GetSharedMaterials() == part.m_Materials)
        return false;
    part.m_Place = *place;
    part.m_Mesh = mesh;
    part.m_Materials = renderer->GetSharedMaterials();
    return true;
}

void StaticBatch::Build() {
    std::vector<Shared<Material>> materials;
    for (const Part& part : m_Parts)
        for (const Shared<Material>& material : part.m_Materials)
            if (part.m_IsIn && material && std::ranges::count(materials, material) == 0)
                materials.push_back(material);
    // This has to come before Join, which sizes its lists by these materials and looks up their
    // places here.
    SetMaterials(materials);
    m_Mesh = Join(false);
    m_Mesh->m_Far = Join(true);
}

// For each material what it covers of all parts.
Shared<Mesh> StaticBatch::Join(bool isFar) const {
    Shared<Mesh> all = new Mesh;
    std::vector<std::vector<uint32_t>> indices(GetMaterialCount());
    for (const Part& part : m_Parts) {
        if (!part.m_IsIn || part.m_Materials.empty()) continue;
        const Mesh& near = *part.m_Renderer->GetMesh();
        const Mesh& mesh = isFar && near.m_Far ? *near.m_Far : near;
        // Indices count from the part's own first vertex: with 8 vertices already there, its index
        // 2 becomes 10.
        const uint32_t start = static_cast<uint32_t>(all->m_Vertices.size());
        for (Mesh::Vertex vertex : mesh.m_Vertices) {
            vertex.m_Position = part.m_Place * vertex.m_Position;
            vertex.m_Normal = part.m_Place.Turn(vertex.m_Normal);
            all->m_Vertices.push_back(vertex);
        }
        const bool isMirrored = part.m_Place.Determinant() < 0;
        for (size_t i = 0; i < mesh.m_Parts.size(); ++i) {
            // A mesh with more parts than materials uses the last one again: three parts with two
            // materials take 0, 1 and 1.
            const Shared<Material>& material = part.m_Materials[std::min(i, part.m_Materials.size() - 1)];
            if (!material) continue;
            const auto slot =
                std::ranges::find(GetSharedMaterials(), material) - GetSharedMaterials().begin();
            std::vector<uint32_t>& own = indices[static_cast<size_t>(slot)];
            const auto [first, count] = mesh.m_Parts[i];
            for (uint32_t at = first; at < first + count; ++at) own.push_back(start + mesh.m_Indices[at]);
            // Seen in a mirror, triangles run the other way.
            for (size_t at = own.size() - count; isMirrored && at + 2 < own.size(); at += 3)
                std::swap(own[at + 1], own[at + 2]);
        }
    }
    // Part number i must belong to material number i, so an empty list gets its entry too. Lists
    // of 6 and 9 indices give {0, 6} and {6, 9}.
    for (const std::vector<uint32_t>& own : indices) {
        all->m_Parts.push_back(
            {static_cast<uint32_t>(all->m_Indices.size()), static_cast<uint32_t>(own.size())});
        all->m_Indices.insert(all->m_Indices.end(), own.begin(), own.end());
    }
    all->Measure();
    return all;
}

}  // namespace game
