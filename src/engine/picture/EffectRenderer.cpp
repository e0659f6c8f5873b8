#include "engine/picture/EffectRenderer.h"

#include "base/Log.h"
#include "engine/World.h"

namespace game {
namespace {

constexpr const char* kAtlas = "Effects/Shapes.atlas";
constexpr const char* kMaterial = "Effects/Shapes.mat";

// Moves all effects, once a frame.
class Effects final : public System {
public:
    explicit Effects(World& world) : System(world, {Phase::Layout}) {}
    uint64_t Add(EffectRenderer& effect) {
        m_All.emplace_back(&effect);
        return ++m_Made;
    }

    // Kept between levels: the first effect of one must not wait until they are read.
    Shared<Atlas> m_Atlas;
    Shared<Material> m_Material;

private:
    void Run(Phase) override {
        std::erase_if(m_All, [](const Ref<EffectRenderer>& effect) { return !effect; });
        const float seconds = GetWorld().GetClock().m_FrameTime;
        for (size_t i = 0; i < m_All.size(); ++i)
            if (m_All[i] && m_All[i]->IsRunning()) m_All[i]->Advance(seconds);
    }
    std::vector<Ref<EffectRenderer>> m_All;
    uint64_t m_Made = 0;
};

}  // namespace

const ClassOf<EffectRenderer, Renderer> EffectRenderer::s_Class{
    "EffectRenderer",
    Property("Atlas", &EffectRenderer::GetAtlas, &EffectRenderer::SetAtlas),
    Property("Sprite", &EffectRenderer::GetSprite, &EffectRenderer::SetSprite),
    Field("Color", &EffectRenderer::m_Color),
    Field("Edge", &EffectRenderer::m_Edge),
    Field("Light", &EffectRenderer::m_Light),
    Field("Nearer", &EffectRenderer::m_Nearer),
};

EffectRenderer::EffectRenderer() {
    Effects& effects = GetWorld().Get<Effects>();
    m_Number = effects.Add(*this);
    m_Mesh->m_IsLoose = true;
    Assets& assets = GetWorld().GetAssets();
    if (!effects.m_Atlas && !assets.GetContent().Has(kAtlas)) return;
    m_Atlas = effects.m_Atlas = assets.Load<Atlas>(kAtlas);
    effects.m_Material = assets.Load<Material>(kMaterial);
    SetMaterials({effects.m_Material});
}

void EffectRenderer::SetSprite(const std::string& name) {
    m_Sprite = name;
    if (m_Atlas && !Find()) LogError(m_Atlas->GetName() + ": there is no " + name);
}

void EffectRenderer::SetAtlas(Ptr<Atlas> atlas) { m_Atlas = Shared<Atlas>(atlas); }

const AtlasSprite* EffectRenderer::Find() const { return m_Atlas ? m_Atlas->Find(m_Sprite) : nullptr; }

float EffectRenderer::GetTallness() const {
    const AtlasSprite* sprite = Find();
    return sprite ? sprite->m_Size.y / sprite->m_Size.x : 1;
}

void EffectRenderer::AddQuad(const Corner (&corners)[4], Color color, Sort sort) {
    const AtlasSprite* sprite = Find();
    const Rect part = sprite ? sprite->m_Uv : Rect{{0, 1}, {1, 0}};
    const bool isRamp = m_Edge.a > 0;
    const float nearer = sort == Sort::Flat ? 0.1f : m_Nearer;
    for (const Corner& corner : corners) {
        Mesh::Vertex vertex;
        vertex.m_Position = corner.m_Place;
        vertex.m_Normal = corner.m_Offset;
        vertex.m_Uv = {part.m_Low.x + (part.m_High.x - part.m_Low.x) * corner.m_Uv.x,
                       part.m_High.y + (part.m_Low.y - part.m_High.y) * corner.m_Uv.y};
        const uint8_t first[] = {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
        const uint8_t second[] = {ToByte(m_Edge.r), ToByte(m_Edge.g), ToByte(m_Edge.b), ToByte(m_Light)};
        const uint8_t kind[] = {uint8_t(isRamp ? 255 : 0), uint8_t(sort == Sort::Ribbon ? 255 : 0),
                                ToByte(nearer / 8 + 0.5f), 0};
        std::copy_n(first, 4, vertex.m_Color);
        std::copy_n(second, 4, vertex.m_Look);
        std::copy_n(kind, 4, vertex.m_Weights);
        m_Mesh->m_Vertices.push_back(vertex);
    }
}

void EffectRenderer::EndMesh() {
    Mesh& mesh = *m_Mesh;
    ++mesh.m_Version;
    const uint32_t quads = static_cast<uint32_t>(mesh.m_Vertices.size() / 4);
    mesh.m_Indices.resize(std::min<size_t>(mesh.m_Indices.size(), quads * size_t{6}));
    for (uint32_t quad = static_cast<uint32_t>(mesh.m_Indices.size() / 6); quad < quads; ++quad)
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.m_Indices.push_back(quad * 4 + corner);
    mesh.m_Parts = {{0, quads * 6}};
    if (mesh.m_Vertices.empty()) return;
    mesh.m_Low = mesh.m_High = mesh.m_Vertices[0].m_Position;
    for (const Mesh::Vertex& vertex : mesh.m_Vertices) {
        const Vec3 at = vertex.m_Position;
        const float size = Length(vertex.m_Normal);
        mesh.m_Low = {std::min(mesh.m_Low.x, at.x - size), std::min(mesh.m_Low.y, at.y - size),
                      std::min(mesh.m_Low.z, at.z - size)};
        mesh.m_High = {std::max(mesh.m_High.x, at.x + size), std::max(mesh.m_High.y, at.y + size),
                       std::max(mesh.m_High.z, at.z + size)};
    }
}

}  // namespace game
