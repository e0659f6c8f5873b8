#include "Plain.h"

#include <GLES3/gl3.h>

#include "render/MeshCache.h"
#include "render/Spheres.h"
#include "widget/Screen.h"

using namespace game;

namespace {

constexpr size_t kAlignment = 64;  // floats

}  // namespace

unsigned Plain::MakeArray(const Mesh& mesh) {
    unsigned& array = m_Arrays[&mesh];
    if (array) return array;
    unsigned buffers[2];
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.m_Vertices.size() * sizeof(Mesh::Vertex)),
                 mesh.m_Vertices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.m_Indices.size() * sizeof(uint32_t)),
                 mesh.m_Indices.data(), GL_STATIC_DRAW);
    MeshCache::Describe();
    return array;
}

Plain::Call Plain::MakeCall(const Renderer& renderer, const Mesh& mesh, const Mesh::Part& part,
                            const ShaderPass& pass) {
    std::vector<Matrix> bones;
    renderer.GetBones(bones);
    Call call{pass.m_Program,
              pass.m_Place,
              pass.m_Actor,
              MakeArray(mesh),
              static_cast<int>(part.m_Count),
              part.m_First * sizeof(uint32_t),
              0,
              0,
              {},
              false,
              bones[0].Determinant() < 0,
              false};
    const auto put = [](const Matrix& m, float* rows) {
        const float values[] = {m.x.x, m.y.x,  m.z.x, m.at.x, m.x.y, m.y.y,
                                m.z.y, m.at.y, m.x.z, m.y.z,  m.z.z, m.at.z};
        std::copy_n(values, 12, rows);
    };
    put(bones[0], call.m_Rows);
    const size_t room = ShaderCache::GetRoom(mesh.m_Bones.size());
    if (!room) return call;
    const size_t start = (m_Rows.size() + kAlignment - 1) / kAlignment * kAlignment;
    m_Rows.resize(start + room * 12);
    for (size_t i = 0; i < bones.size(); ++i) put(bones[i], &m_Rows[start + i * 12]);
    call.m_Bones = start * sizeof(float);
    call.m_BonesSize = room * 12 * sizeof(float);
    return call;
}

Plain::Plain(World& world, const Painter& painter, int width, int height)
    : m_Width(width), m_Height(height), m_ShadowShader(Stage::MakeShadowShader()), m_Spheres(MakeSpheres()) {
    Picture& picture = world.Get<Picture>();
    const Camera& eye = *picture.GetMainCamera();
    m_Look = picture.GetLook();
    m_Filter = eye.GetObject().Get<ScreenFilter>();
    if (m_Filter && !m_Filter->IsRunning()) m_Filter = nullptr;
    m_Lights = picture.GetLights();
    m_Interface = world.Get<Screen>().Draw();
    m_Frame.SetLook(*m_Look);
    for (const Camera* camera : picture.GetCameras()) {
        if (!camera->ThrowsShadows()) continue;
        m_ShadowFrame = m_Frame;
        m_ShadowFrame.Aim(*camera, 1, 1, 0);
        m_ShadowMap.Begin(static_cast<int>(camera->GetAspect() * 1024), 1024, Target::Kind::Depth);
        m_Frame.SetShadow(m_ShadowFrame);
        for (const Renderer* renderer : picture.GetRenderers()) {
            if (!renderer->GetMesh()) continue;
            if (!(camera->GetLayers() & layers::Mask(renderer->GetObject().GetLayer()))) continue;
            const Mesh& whole = *renderer->GetMesh();
            const Mesh& mesh = whole.m_Far ? *whole.m_Far : whole;
            m_Shadows.push_back(MakeCall(*renderer, mesh, {0, static_cast<uint32_t>(mesh.m_Indices.size())},
                                         m_Shaders.Get(*m_ShadowShader, 0, mesh.m_Bones.size())));
        }
    }
    m_Frame.Aim(eye, width, height, 0);
    for (const Stage::Call& drawn : painter.GetStage().GetCalls()) {
        const Shader& shader = *drawn.m_Material->GetShader();
        const size_t index = static_cast<size_t>(drawn.m_Look - shader.GetPasses().data());
        const ShaderPass& pass = m_Shaders.Get(shader, index, drawn.m_Mesh->m_Bones.size());
        glUseProgram(pass.m_Program);
        m_Shaders.SetValues(pass, *drawn.m_Material, m_Textures);
        Call call = MakeCall(*drawn.m_Actor->m_Renderer, *drawn.m_Mesh, drawn.m_Part, pass);
        call.m_IsFighter = drawn.m_Actor->m_IsFighter;
        call.m_IsHull = drawn.m_Look->m_Cull == Shader::Cull::Front;
        m_Calls.push_back(call);
    }
    glGenBuffers(2, m_Buffers);
}

void Plain::Run(const std::vector<Call>& calls, unsigned bones) {
    unsigned program = 0;
    for (const Call& call : calls) {
        if (call.m_Program != program) glUseProgram(program = call.m_Program);
        if (call.m_BonesSize)
            glBindBufferRange(GL_UNIFORM_BUFFER, ShaderCache::kBonesBlock, bones,
                              static_cast<GLintptr>(call.m_Bones), static_cast<GLsizeiptr>(call.m_BonesSize));
        else glUniform4fv(call.m_Place, 3, call.m_Rows);
        glUniform1f(call.m_Actor, call.m_IsFighter ? 1 : 0);
        glCullFace(call.m_IsHull ? GL_FRONT : GL_BACK);
        glFrontFace(call.m_IsMirrored ? GL_CCW : GL_CW);
        glBindVertexArray(call.m_Array);
        glDrawElements(GL_TRIANGLES, call.m_Count, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(call.m_First));
    }
}

void Plain::Draw() {
    const auto sendFrame = [&](const Frame& frame) {
        glBindBuffer(GL_UNIFORM_BUFFER, m_Buffers[0]);
        glBufferData(GL_UNIFORM_BUFFER, sizeof frame, &frame, GL_STREAM_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, ShaderCache::kFrameBlock, m_Buffers[0]);
    };
    glBindBuffer(GL_UNIFORM_BUFFER, m_Buffers[1]);
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(m_Rows.size() * sizeof(float)), m_Rows.data(),
                 GL_STREAM_DRAW);
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    m_ShadowMap.Bind();
    glClear(GL_DEPTH_BUFFER_BIT);
    sendFrame(m_ShadowFrame);
    Run(m_Shadows, m_Buffers[1]);

    m_Scene.Begin(m_Width, m_Height, Target::Kind::ColorAndDepth);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    m_Backdrop.Draw(*m_Look, m_Frame);
    sendFrame(m_Frame);
    glActiveTexture(GL_TEXTURE0 + ShaderCache::kSpheresUnit);
    glBindTexture(GL_TEXTURE_2D_ARRAY, m_Spheres);
    glActiveTexture(GL_TEXTURE0 + ShaderCache::kShadowUnit);
    glBindTexture(GL_TEXTURE_2D, m_ShadowMap.GetTexture());
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    Run(m_Calls, m_Buffers[1]);
    m_Lamps.Draw(m_Lights, m_Frame);
    m_Picture.Begin(m_Width, m_Height, Target::Kind::Color);
    m_Finish.Draw(m_Scene, m_Filter, m_Picture, false);
    m_Picture.Bind();
    m_Widgets.Draw(m_Interface, {static_cast<float>(m_Width), static_cast<float>(m_Height)}, m_Width,
                   m_Height);
}
