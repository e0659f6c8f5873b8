#include "render/Stage.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <utility>

#include "render/Program.h"
#include "render/Spheres.h"
#include "widget/Root.h"

namespace game {
namespace {

constexpr uint32_t kFlushAfter = 12000;  // triangles
constexpr float kFarBelow = 120;         // figures less high than that in pixels have their coarse mesh
constexpr uint32_t kFighters =
    layers::MaskOf(layers::Player, layers::Monster, layers::Monster2, layers::NoShadowMonster, layers::Npc,
                   layers::IgnoreAirWall, layers::SceneUnit, layers::Bullet, layers::CameraEffect);

constexpr uint32_t kPlayerFirst = 0x40000000, kClearFirst = 0x80000000;  // of Call::m_Order

constexpr char kShadowPass[] = R"(
#ifdef VERTEX
void main() {
    vec3 world, normal;
    Pose(world, normal);
    gl_Position = uProjection * uView * vec4(world, 1);
}
#else
void main() {}
#endif
)";

// Who fights behind somebody else is seen as a shape of glass with a bright line around it. It lies a little
// nearer than he does, or whoever stands beside him would line his soles.
constexpr char kHiddenPass[] = R"(
#ifdef VERTEX
void main() {
    vec3 world, normal;
    Pose(world, normal);
    vec4 seen = uView * vec4(world, 1);
    seen.xyz *= 1.0 - 0.15 / length(seen.xyz);
    gl_Position = uProjection * seen;
#ifdef LINE
    vec2 way = (uProjection * vec4(mat3(uView) * normal, 0)).xy * uScreen.xy;
    gl_Position.xy += way / max(length(way), 1e-5) * 6.0 * uScreen.z / uScreen.xy * gl_Position.w;
#endif
}
#else
out vec4 color;
void main() {
#ifdef LINE
    color = vec4(0.62, 0.90, 1.0, 1);
#else
    color = vec4(0.17, 0.33, 0.60, 1);
#endif
}
#endif
)";

void PutRows(const Matrix& m, float* rows) {
    const float values[] = {m.x.x, m.y.x,  m.z.x, m.at.x, m.x.y, m.y.y,
                            m.z.y, m.at.y, m.x.z, m.y.z,  m.z.z, m.at.z};
    std::copy_n(values, 12, rows);
}

void SetBlend(Shader::Blend blend, bool writesDepth, bool writesColor = true) {
    glDepthMask(writesDepth);
    glColorMask(writesColor, writesColor, writesColor, writesColor);
    if (blend == Shader::Blend::None) return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // The picture's alpha tells what glows: light that is added does, veils cover it.
    if (blend == Shader::Blend::Premultiplied)
        glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    else if (blend == Shader::Blend::Add)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
}

void SetCull(Shader::Cull cull, bool isMirrored) {
    if (cull == Shader::Cull::None) return glDisable(GL_CULL_FACE);
    glEnable(GL_CULL_FACE);
    glCullFace(cull == Shader::Cull::Back ? GL_BACK : GL_FRONT);
    glFrontFace(isMirrored ? GL_CCW : GL_CW);
}

Shared<Mesh> MakeTriangle() {
    Shared<Mesh> mesh = new Mesh;
    mesh->m_IsLoose = true;
    mesh->m_Vertices.resize(3);
    mesh->m_Indices = {0, 1, 2};
    mesh->m_Parts = {{0, 3}};
    return mesh;
}

// What is only a veil throws no shadow.
bool IsSolid(const Renderer& renderer) {
    const std::vector<Shared<Material>>& materials = renderer.GetSharedMaterials();
    const Ptr<Shader> shader = materials.empty() || !materials[0] ? nullptr : materials[0]->GetShader();
    return !shader || shader->GetPasses()[0].m_WritesDepth;
}

}  // namespace

Shared<Shader> Stage::MakeShadowShader() { return Shader::Make("shadows", kShadowPass); }

Stage::Stage(const CameraTargets& targets)
    : m_Textures(targets, TextureCache::Use::World),
      m_ShadowShader(MakeShadowShader()),
      m_HiddenShaders{Shader::Make("hidden", std::string("#define LINE\n") + kHiddenPass),
                      Shader::Make("hidden", kHiddenPass)},
      m_Spheres(MakeSpheres()),
      m_Triangle(MakeTriangle()) {
    glGenBuffers(1, &m_FrameBuffer);
    glGenBuffers(1, &m_BoneBuffer);
    int alignment = 256;
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
    m_Alignment = static_cast<size_t>(std::max(alignment, 16)) / sizeof(float);
    m_IsSoftware = IsSoftware();
}

void Stage::BeginRehearsal(std::span<const Shared<Asset>> shaders) {
    m_IsRehearsal = true;
    m_SpareMaterials.clear();
    for (const Shared<Asset>& shader : shaders)
        m_SpareMaterials.emplace_back(new Material)->SetShader(dynamic_cast<Shader*>(shader.Get()));
}

void Stage::Gather(Picture& picture, const Quality& quality) {
    m_Quality = quality;
    m_Meshes.Sweep();
    m_Textures.Sweep();
    m_Shaders.Sweep();
    m_Look = picture.GetLook();
    m_Actors.clear();
    m_BoneRows.clear();
    const Ptr<Object> hero = picture.GetHero();
    for (const Renderer* renderer : m_IsRehearsal ? picture.GetAllRenderers() : picture.GetRenderers()) {
        const Mesh* mesh = renderer->GetMesh();
        if (m_IsRehearsal && mesh && mesh->m_IsLoose) mesh = m_Triangle;
        if (!mesh || mesh->m_Indices.empty()) continue;
        renderer->GetBones(m_Matrices);
        if (m_Matrices.empty()) continue;
        const size_t room = ShaderCache::GetRoom(mesh->m_Bones.size());
        const size_t start = (m_BoneRows.size() + m_Alignment - 1) / m_Alignment * m_Alignment;
        m_BoneRows.resize(start + std::max<size_t>(room, 1) * 12);
        const size_t count = std::min(m_Matrices.size(), std::max<size_t>(room, 1));
        for (size_t i = 0; i < count; ++i) PutRows(m_Matrices[i], &m_BoneRows[start + i * 12]);

        const Matrix& place = m_Matrices[0];
        const float size = std::max({Length(place.x), Length(place.y), Length(place.z)});
        // Limbs reach beyond the box of a figure at rest.
        const float radius = Length(mesh->m_High - mesh->m_Low) * 0.5f * size * (room ? 1.5f : 1);
        const int layer = renderer->GetObject().GetLayer();
        const bool isHero =
            layer == layers::Player && (m_IsRehearsal || (hero && renderer->GetObject().IsBelow(*hero)));
        const Vec3 centre = place * ((mesh->m_Low + mesh->m_High) * 0.5f);
        const Vec3 middle = mesh->m_IsLoose ? renderer->GetObject().GetPosition() : centre;
        m_Actors.push_back({renderer, mesh, place, start, centre, radius, middle, place.Determinant() < 0,
                            (kFighters & layers::Mask(layer)) != 0, isHero,
                            renderer->GetObject().GetAbove<WidgetRoot>() != nullptr});
    }
    glBindBuffer(GL_UNIFORM_BUFFER, m_BoneBuffer);
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(m_BoneRows.size() * sizeof(float)),
                 m_BoneRows.data(), GL_STREAM_DRAW);
}

void Stage::SendFrame(const Frame& frame) {
    glBindBuffer(GL_UNIFORM_BUFFER, m_FrameBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof frame, &frame, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, ShaderCache::kFrameBlock, m_FrameBuffer);
}

void Stage::PlaceActor(const ShaderPass& pass, const Actor& actor) {
    const float* rows = &m_BoneRows[actor.m_Bones];
    if (actor.m_Mesh->m_Bones.empty()) return glUniform4fv(pass.m_Place, 3, rows);
    const size_t size = ShaderCache::GetRoom(actor.m_Mesh->m_Bones.size()) * 12 * sizeof(float);
    glBindBufferRange(GL_UNIFORM_BUFFER, ShaderCache::kBonesBlock, m_BoneBuffer,
                      static_cast<GLintptr>(actor.m_Bones * sizeof(float)), static_cast<GLsizeiptr>(size));
}

void Stage::DrawPart(const Mesh::Part& part) const {
    const uint32_t count = m_IsRehearsal ? std::min(part.m_Count, 3u) : part.m_Count;
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(part.m_First * sizeof(uint32_t)));
}

void Stage::DrawShadows(const Camera& projector, Frame& frame) {
    const int height = m_Quality.m_Shadow;
    const int width =
        static_cast<int>(std::clamp(projector.GetAspect(), 0.25f, 4.0f) * static_cast<float>(height));
    m_ShadowMap.Begin(width, height, Target::Kind::Depth);
    Frame own = frame;
    own.Aim(projector, width, height, 0);
    SendFrame(own);
    SetBlend(Shader::Blend::None, true);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glClear(GL_DEPTH_BUFFER_BIT);
    const Matrix view = projector.GetView();
    for (const Actor& actor : m_Actors) {
        if (!IsSolid(*actor.m_Renderer) || !IsSeen(actor, projector, projector.GetLayers(), view)) continue;
        const Mesh& mesh = actor.m_Mesh->m_Far ? *actor.m_Mesh->m_Far : *actor.m_Mesh;
        const ShaderPass& pass = m_Shaders.Get(*m_ShadowShader, 0, actor.m_Mesh->m_Bones.size());
        glUseProgram(pass.m_Program);
        PlaceActor(pass, actor);
        m_Meshes.Bind(mesh);
        DrawPart({0, static_cast<uint32_t>(mesh.m_Indices.size())});
    }
    frame.SetShadow(own);
}

void Stage::AddCalls(const Actor& actor, const Mesh& mesh, float distance) {
    const std::vector<Shared<Material>>& materials = actor.m_Renderer->GetSharedMaterials();
    for (size_t part = 0; part < mesh.m_Parts.size() && !materials.empty(); ++part)
        if (const Material* material = materials[std::min(part, materials.size() - 1)])
            AddCalls(actor, mesh, distance, mesh.m_Parts[part], *material);
}

void Stage::AddCalls(const Actor& actor, const Mesh& mesh, float distance, const Mesh::Part& part,
                     const Material& material) {
    const Ptr<Shader> shader = material.GetShader();
    if (!shader) return;
    const bool isLit = GetLightmap(*actor.m_Renderer);
    const std::vector<Shader::Pass>& passes = shader->GetPasses();
    const bool isClear = std::any_of(passes.begin(), passes.end(), [](const Shader::Pass& pass) {
        return pass.m_Blend != Shader::Blend::None;
    });
    for (size_t i = 0; i < passes.size(); ++i) {
        const bool isOutline = i > 0 && passes[i].m_Cull == Shader::Cull::Front;
        if (isOutline && !actor.m_IsFighter && !m_Quality.m_OutlinesScenery) continue;
        const ShaderPass& pass = m_Shaders.Get(*shader, i, actor.m_Mesh->m_Bones.size(), isLit);
        if (!pass.m_Program) continue;
        const uint32_t order =
            isClear ? kClearFirst
                    : (actor.m_IsHero ? kPlayerFirst : 0) | static_cast<uint32_t>(i) << 24 | pass.m_Program;
        m_Calls.push_back({&pass, &passes[i], &material, &actor, &mesh, part, order, distance});
    }
}

// Whether the ball around it reaches into what the camera has before it.
bool Stage::IsSeen(const Actor& actor, const Camera& camera, uint32_t layers, const Matrix& view) const {
    if (m_IsRehearsal) return true;
    if (actor.m_IsFlat || !(layers & layers::Mask(actor.m_Renderer->GetObject().GetLayer()))) return false;
    const Vec3 seen = view * actor.m_Centre;
    const float radius = actor.m_Radius;
    if (seen.z + radius < camera.GetNear() || seen.z - radius > camera.GetFar()) return false;
    const auto isInside = [&](float place, float half) {
        if (camera.GetHeight() > 0) return std::abs(place) < half + radius;
        return std::abs(place) < half * seen.z + radius * std::sqrt(1 + half * half);
    };
    return isInside(seen.x, camera.GetHalf().x) && isInside(seen.y, camera.GetHalf().y);
}

void Stage::BindLight() {
    glActiveTexture(GL_TEXTURE0 + ShaderCache::kSpheresUnit);
    glBindTexture(GL_TEXTURE_2D_ARRAY, m_Spheres);
    glActiveTexture(GL_TEXTURE0 + ShaderCache::kShadowUnit);
    glBindTexture(GL_TEXTURE_2D, m_ShadowMap.GetTexture());
}

Rect Stage::GetCover(const std::vector<const Renderer*>& models, const Camera& camera, Vec2 window) const {
    const Matrix view = camera.GetView();
    Rect cover;
    for (const Actor& actor : m_Actors) {
        if (std::ranges::find(models, actor.m_Renderer) == models.end()) continue;
        const Vec3 seen = view * actor.m_Centre;
        const float away = camera.GetHeight() > 0 ? 1 : std::max(seen.z - actor.m_Radius, 0.01f);
        const Vec2 half = camera.GetHalf() * away;
        const auto toWindow = [&](float x, float y) {
            return Vec2{(x / half.x + 1) * window.x / 2, (y / half.y + 1) * window.y / 2};
        };
        const float radius = actor.m_Radius;
        cover = cover.Or(
            {toWindow(seen.x - radius, seen.y - radius), toWindow(seen.x + radius, seen.y + radius)});
    }
    return cover;
}

void Stage::DrawModels(const std::vector<const Renderer*>& models, const Camera& camera, Frame frame) {
    if (camera.GetHeight() > 0) {
        constexpr float kDeep = 10;  // the interface is 2 high
        frame.m_Projection.m[10] = -1 / kDeep;
        frame.m_Projection.m[14] = 0;
    }
    SendFrame(frame);
    BindLight();
    const Matrix view = camera.GetView();
    m_Calls.clear();
    for (const Actor& actor : m_Actors)
        if (std::find(models.begin(), models.end(), actor.m_Renderer) != models.end())
            AddCalls(actor, *actor.m_Mesh, (view * actor.m_Middle).z);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    Run({});
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_TRUE);  // it told what glows
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

void Stage::Draw(const Camera& camera, uint32_t layers, const Frame& frame,
                 const std::function<void()>& drawBackdrop) {
    SendFrame(frame);
    BindLight();
    const Matrix view = camera.GetView();
    const float half = camera.GetHalf().y;
    m_Calls.clear();
    for (const Actor& actor : m_Actors) {
        if (!IsSeen(actor, camera, layers, view)) continue;
        const float distance = (view * actor.m_Middle).z;
        const float height = (actor.m_Mesh->m_High.y - actor.m_Mesh->m_Low.y) * Length(actor.m_Place.y);
        const float away = camera.GetHeight() > 0 ? 1 : std::max(distance, 0.01f);
        const bool isFar = actor.m_Mesh->m_Far && frame.m_Screen[1] * height / (2 * half * away) < kFarBelow;
        AddCalls(actor, isFar ? *actor.m_Mesh->m_Far : *actor.m_Mesh, distance);
        if (!m_IsRehearsal || actor.m_Mesh->m_Bones.empty()) continue;
        for (const Shared<Material>& material : m_SpareMaterials)
            AddCalls(actor, *actor.m_Mesh, distance, actor.m_Mesh->m_Parts[0], *material);
    }
    Run(drawBackdrop);
}

const SceneLook::Lightmap* Stage::GetLightmap(const Renderer& renderer) const {
    const SceneLook* look = m_Look;
    const size_t index = static_cast<size_t>(renderer.m_LightmapIndex);
    const bool isLit = look && renderer.m_LightmapIndex >= 0 && index < look->m_Lightmaps.size();
    return isLit ? &look->m_Lightmaps[index] : nullptr;
}

void Stage::SetLightmap(const ShaderPass& pass, const Renderer& renderer) {
    const auto& [color, direction, mask] = *GetLightmap(renderer);
    m_Textures.Bind(ShaderCache::kLightmapUnit, color);
    m_Textures.Bind(ShaderCache::kLightmapUnit + 1, direction);
    m_Textures.Bind(ShaderCache::kLightmapUnit + 2, mask);
    const bool isDirected = direction && m_Look->m_LightmapMode == SceneLook::LightmapMode::Directional;
    glUniform1f(pass.m_Lightmap, isDirected ? 1 : 0);
    const Color part = renderer.m_LightmapScaleOffset;
    glUniform4f(pass.m_LightmapPart, part.r, part.g, part.b, part.a);
}

// The player's fighter, whose calls begin there, where somebody before him covers him. He himself does not
// stand in the picture's depth yet.
void Stage::DrawHidden(size_t first) {
    const auto isHim = [](const Call& call) {
        return call.m_Order >= kPlayerFirst && call.m_Order < kClearFirst;
    };
    const Actor& him = *m_Calls[first].m_Actor;
    const bool isCovered =
        std::any_of(m_Calls.begin(), m_Calls.begin() + static_cast<ptrdiff_t>(first), [&](const Call& other) {
            const float aside = std::abs(other.m_Actor->m_Centre.x - him.m_Centre.x);
            return other.m_Actor->m_IsFighter && other.m_Distance < m_Calls[first].m_Distance &&
                   other.m_Actor->m_Renderer->GetObject().GetLayer() != layers::Npc &&  // nobody fights there
                   aside < other.m_Actor->m_Radius + him.m_Radius;
        });
    if (!isCovered && !m_IsRehearsal) return;
    const auto draw = [&](const Shared<Shader>& shader) {
        for (size_t i = first; i < m_Calls.size() && isHim(m_Calls[i]); ++i) {
            const Call& call = m_Calls[i];
            if (call.m_Look != &call.m_Material->GetShader()->GetPasses()[0] || call.m_Mesh->m_IsLoose)
                continue;
            const ShaderPass& pass = m_Shaders.Get(*shader, 0, call.m_Actor->m_Mesh->m_Bones.size());
            glUseProgram(pass.m_Program);
            PlaceActor(pass, *call.m_Actor);
            m_Meshes.Bind(*call.m_Mesh);
            DrawPart(call.m_Part);
        }
    };
    const auto& [line, shape] = m_HiddenShaders;
    constexpr float kTint = 0.4f;
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    // The picture's alpha marks the shape: first to keep the line off it, then so that nothing is tinted
    // twice.
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_TRUE);
    glBlendFunc(GL_ONE, GL_ZERO);
    draw(shape);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    glBlendFunc(GL_ONE_MINUS_DST_ALPHA, GL_DST_ALPHA);
    draw(line);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_TRUE);
    glBlendColor(0, 0, 0, kTint);
    glBlendFunc(GL_CONSTANT_ALPHA, GL_ZERO);
    draw(shape);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glBlendFuncSeparate(GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_ZERO, GL_ZERO);
    draw(shape);
    glDepthFunc(GL_LEQUAL);
}

void Stage::Run(const std::function<void()>& drawBackdrop) {
    std::stable_sort(m_Calls.begin(), m_Calls.end(), [](const Call& a, const Call& b) {
        if (a.m_Order != b.m_Order) return a.m_Order < b.m_Order;
        // What covers others comes first, and what lets them shine through last.
        return a.m_Order == kClearFirst ? a.m_Distance > b.m_Distance : a.m_Distance < b.m_Distance;
    });
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    bool hasBackdrop = !drawBackdrop, hasPlayer = false;
    const ShaderPass* pass = nullptr;
    const Material* material = nullptr;
    uint32_t waiting = 0;  // triangles that nobody has begun to fill
    for (size_t i = 0; i < m_Calls.size(); ++i) {
        const Call& call = m_Calls[i];
        if (drawBackdrop && !hasPlayer && call.m_Order >= kPlayerFirst) {
            hasPlayer = true;
            if (call.m_Order < kClearFirst) DrawHidden(i);
            pass = nullptr;
        }
        if (call.m_Order == kClearFirst && !std::exchange(hasBackdrop, true)) {
            SetBlend(Shader::Blend::None, true);
            drawBackdrop();
            pass = nullptr;
        }
        if (call.m_Pass != pass) {
            glUseProgram(call.m_Pass->m_Program);
            SetBlend(call.m_Look->m_Blend, call.m_Look->m_WritesDepth, call.m_Look->m_WritesColor);
        }
        if (call.m_Pass != pass || call.m_Material != material)
            m_Shaders.SetValues(*call.m_Pass, *call.m_Material, m_Textures);
        pass = call.m_Pass;
        material = call.m_Material;
        SetCull(call.m_Look->m_Cull, call.m_Actor->m_IsMirrored);
        glUniform1f(pass->m_Actor, call.m_Actor->m_IsFighter ? 1 : 0);
        if (call.m_Mesh->m_IsLoose) {
            m_Loose.Add(*call.m_Mesh);
            const Call* next = i + 1 < m_Calls.size() ? &m_Calls[i + 1] : nullptr;
            const bool goesOn =
                next && next->m_Mesh->m_IsLoose && next->m_Pass == pass && next->m_Material == material;
            if (!goesOn) m_Loose.Draw();
            continue;
        }
        if (pass->m_Lightmap >= 0) SetLightmap(*pass, *call.m_Actor->m_Renderer);
        PlaceActor(*pass, *call.m_Actor);
        m_Meshes.Bind(*call.m_Mesh);
        DrawPart(call.m_Part);
        // Without a graphics card, other threads fill triangles while this one sets up the next, if told to.
        waiting += call.m_Part.m_Count / 3;
        if (m_IsSoftware && waiting > kFlushAfter) {
            glFlush();
            waiting = 0;
        }
    }
    SetBlend(Shader::Blend::None, true);
    if (!hasBackdrop) drawBackdrop();
}

}  // namespace game
