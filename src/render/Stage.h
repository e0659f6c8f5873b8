#pragma once

#include <functional>

#include "engine/picture/Picture.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/SceneLook.h"
#include "render/Frame.h"
#include "render/LooseMeshes.h"
#include "render/MeshCache.h"
#include "render/Quality.h"
#include "render/ShaderCache.h"
#include "render/Target.h"

namespace game {

// Draws the renderers of a world as its cameras see them.
class Stage {
public:
    // What shows a mesh in this frame.
    struct Actor {
        const Renderer* m_Renderer;
        const Mesh* m_Mesh;
        Matrix m_Place;  // of the whole mesh, or of its first bone
        size_t m_Bones;  // where they begin in m_BoneRows; for a mesh that moves as one: its own matrix
        Vec3 m_Centre;   // of the ball that holds it
        float m_Radius;
        Vec3 m_Middle;  // how far away it counts when it is see-through
        bool m_IsMirrored, m_IsFighter;
        bool m_IsHero;
        bool m_IsFlat;  // hangs among the widgets
    };
    // One part of a mesh in one pass.
    struct Call {
        const ShaderPass* m_Pass;
        const Shader::Pass* m_Look;
        const Material* m_Material;
        const Actor* m_Actor;
        const Mesh* m_Mesh;
        Mesh::Part m_Part;
        // Opaque ones first, the player's own fighter as the last of them, and all their first passes before
        // their second ones.
        uint32_t m_Order;
        float m_Distance;
    };

    static Shared<Shader> MakeShadowShader();
    explicit Stage(const CameraTargets& targets);

    // Once a frame: who is there, and where their bones stand.
    void Gather(Picture& picture, const Quality& quality);
    // Until EndRehearsal, a triangle of everything that is loaded is drawn, wherever it stands, and of all
    // figures with each of these shaders too.
    void BeginRehearsal(std::span<const Shared<Asset>> shaders);
    void EndRehearsal() { m_IsRehearsal = false; }
    void DrawShadows(const Camera& projector, Frame& frame);
    // `drawBackdrop` is called when all that is solid stands.
    void Draw(const Camera& camera, uint32_t layers, const Frame& frame,
              const std::function<void()>& drawBackdrop);
    // What hangs among the widgets, into the bound picture; flat cameras see all of its depth.
    void DrawModels(const std::vector<const Renderer*>& models, const Camera& camera, Frame frame);
    // The part of a window of this size that they may cover.
    Rect GetCover(const std::vector<const Renderer*>& models, const Camera& camera, Vec2 window) const;
    const std::vector<Call>& GetCalls() const { return m_Calls; }  // of the last camera, in order

private:
    void SendFrame(const Frame& frame);
    void BindLight();
    bool IsSeen(const Actor& actor, const Camera& camera, uint32_t layers, const Matrix& view) const;
    void AddCalls(const Actor& actor, const Mesh& mesh, float distance);
    void AddCalls(const Actor& actor, const Mesh& mesh, float distance, const Mesh::Part& part,
                  const Material& material);
    void Run(const std::function<void()>& drawBackdrop);
    void DrawHidden(size_t first);
    const SceneLook::Lightmap* GetLightmap(const Renderer& renderer) const;  // none = daylight
    void SetLightmap(const ShaderPass& pass, const Renderer& renderer);
    void PlaceActor(const ShaderPass& pass, const Actor& actor);
    void DrawPart(const Mesh::Part& part) const;

    std::vector<Actor> m_Actors;
    std::vector<float> m_BoneRows;
    std::vector<Matrix> m_Matrices;
    std::vector<Call> m_Calls;
    Ref<SceneLook> m_Look;
    MeshCache m_Meshes;
    LooseMeshes m_Loose;
    ShaderCache m_Shaders;
    TextureCache m_Textures;
    Target m_ShadowMap;
    Quality m_Quality;
    Shared<Shader> m_ShadowShader, m_HiddenShaders[2];  // its line, then what lies within
    unsigned m_Spheres, m_FrameBuffer = 0, m_BoneBuffer = 0;
    bool m_IsRehearsal = false;
    Shared<Mesh> m_Triangle;                         // stands for effects that show nothing yet
    std::vector<Shared<Material>> m_SpareMaterials;  // with the shaders that figures may change to
    size_t m_Alignment = 256;                        // of each mesh's bones in the buffer, in floats
    bool m_IsSoftware = false;                       // there is no graphics card
};

}  // namespace game
